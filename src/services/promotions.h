#pragma once

#include "foundation/json.h"

#include <QUrl>

#include <stop_token>

/// What the maker's service shows on the Dashboard. Both wait for the answer: work for a pool.
namespace promotions {

/// An array; what its elements are has not been looked at. Null: there was no good answer.
Json of_today(const std::stop_token& stop);

/// The bytes of a picture. Null: there was no good answer.
QByteArray picture(const QUrl& address, const std::stop_token& stop);

}  // namespace promotions
