#pragma once

#include <QString>

class Card;

/// What people read of a card's last run, and of what the marketplace has of it since.
namespace status_words {

QString line(const Card& card);     ///< "Success (changed since)"
QString details(const Card& card);  ///< the reasons and what helps, each in a line

}  // namespace status_words
