#pragma once

#include <QString>

class Card;

/// Which cards the list shows.
namespace card_filter {

enum class Status { All, Successful, Failed, EditMode };

/// Whatever was neither successful nor only waits is worth a look, so "Failed" shows running cards, too.
bool has_status(const Card& card, Status status);

/// Looks in the Brand and Title of the language that the card shows. `needle` is in lower case and trimmed.
bool mentions(const Card& card, const QString& needle);

}  // namespace card_filter
