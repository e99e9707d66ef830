#pragma once

#include "foundation/json.h"

#include <QUrl>

#include <stop_token>

/// Promotions that the Dashboard shows, from the developer's server. The functions block until the response arrives, so
/// call them on a background thread.
namespace promotions {

/// Returns the promotions as a JSON array without validating its elements, or JSON null on failure.
Json fetch_promotions(const std::stop_token& stop);

/// Returns the bytes of a picture, or an empty QByteArray on failure.
QByteArray fetch_picture(const QUrl& address, const std::stop_token& stop);

}  // namespace promotions
