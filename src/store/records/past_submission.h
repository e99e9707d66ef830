#pragma once

#include "store/records/card_record.h"

#include <QDate>
#include <QString>

#include <optional>

/// Summary of a submitted listing, by which the same listing can be recognized even after it has been deleted.
struct PastSubmission {
    QString id;               ///< ID of the listing, with a suffix if the summary describes an earlier version of it
    Fingerprint content = 0;  ///< result of content_fingerprint()
    Fingerprint template_id = 0;
    QDate sent_on;             ///< invalid if unknown
    bool is_certain = true;    ///< whether the listing is known to have a design on the marketplace
    bool is_archived = false;  ///< whether this summary is kept even if the listing is edited or deleted

    /// Returns nullopt if the listing was never submitted, or has neither a title nor a picture.
    static std::optional<PastSubmission> from_record(const QString& id, const CardRecord& record);
    PastSubmission as_archived() const;

    /// Returns a summary of the submitted version, to be kept when the listing is edited. Other listings with the same
    /// content then still count as resubmissions, but this listing itself doesn't.
    PastSubmission as_earlier_version() const;
    /// Returns whether this is a summary of the listing with this ID, or of an earlier version of it.
    bool belongs_to(const QString& listing_id) const;
    bool is_same_submission(const PastSubmission& other) const;  ///< compares only ID, content and template

    Json to_json() const;  ///< leaves out is_archived, since only archived submissions are stored
    static PastSubmission from_json(const Json& json);

    bool operator==(const PastSubmission&) const = default;
};

/// Returns the fingerprint of the title and the picture's path, by which users recognize a listing; 0 if it has
/// neither.
Fingerprint content_fingerprint(const CardRecord& record);
