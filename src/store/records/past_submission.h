#pragma once

#include "store/records/card_record.h"

#include <QDate>
#include <QString>

#include <optional>

/// What remains of a listing that went to the marketplace: enough to know it again, also once it is deleted here.
struct EarlierListing {
    QString id;     ///< see also as_former()
    Mark look = 0;  ///< of its title and picture
    Mark template_id = 0;
    QDate sent_on;           ///< invalid where nobody knows
    bool is_certain = true;  ///< else nobody saw it arrive
    bool is_gone = false;    ///< deleted, or another has taken its place: this trace is all that is left

    static std::optional<EarlierListing> of(const QString& id, const CardRecord& record);  ///< none: it was never sent
    EarlierListing as_trace() const;

    /// A trace of how a listing was sent that is still there, and may be sent otherwise since. The listing knows that
    /// itself, so this is none of its own, and says nothing against a new design of it.
    EarlierListing as_former() const;
    bool is_of(const QString& listing_id) const;
    bool tells_the_same_as(const EarlierListing& other) const;  ///< whenever it was sent

    Json to_json() const;  ///< of a trace
    static EarlierListing from_json(const Json& trace);

    bool operator==(const EarlierListing&) const = default;
};

/// A mark of the title and picture by which people know a listing; 0 when it has neither.
Mark look_of(const CardRecord& record);
