#pragma once

#include <QString>

class Card;

/// Filter of the card list by status and search text.
struct CardFilter {
    enum class Status { All, Successful, Failed, EditMode };

    Status status = Status::All;
    QString needle = {};  ///< search text, lowercase and trimmed; empty if not searching

    bool is_on() const { return status != Status::All || !needle.isEmpty(); }
    bool matches(const Card& card) const;
    bool operator==(const CardFilter&) const = default;
};
