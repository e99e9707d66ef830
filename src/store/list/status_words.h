#pragma once

#include <QString>

class Card;

/// Texts about the status of a card, and about its changes since the last upload.
namespace status_words {

QString line(const Card& card);            ///< status in one line, such as "Success (changed since)"
QString failure_reason(const Card& card);  ///< why the last run has not succeeded, in one line; may be empty
QString details(const Card& card);         ///< explanations of the status, and advice; one per line

}  // namespace status_words
