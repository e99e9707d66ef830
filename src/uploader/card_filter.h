#pragma once

#include <QString>

class Card;

/// Which cards the list shows: those that have the chosen status and mention what is searched.
struct CardFilter {
    enum class Status { All, Successful, Failed, EditMode };

    Status status = Status::All;
    QString needle = {};  ///< in lower case and trimmed; empty: no search

    bool is_on() const { return status != Status::All || !needle.isEmpty(); }
    bool lets_through(const Card& card) const;
    bool operator==(const CardFilter&) const = default;
};
