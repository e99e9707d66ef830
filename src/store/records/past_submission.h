#pragma once

#include "store/records/card_record.h"

#include <QDate>
#include <QString>

#include <optional>

/// Summary of a submitted listing, by which the same listing can be recognized even after it has been deleted.
struct PastSubmission {
    QString id;               ///< id of the listing, with a suffix if this is an earlier version of the listing
    Fingerprint content = 0;  ///< result of content_fingerprint()
    Fingerprint template_id = 0;
    QDate sent_on;             ///< invalid if unknown
    bool is_certain = true;    ///< whether the marketplace has confirmed the submission
    bool is_archived = false;  ///< the listing has since been deleted or replaced; only this summary is left

    /// Returns nullopt if the listing was never submitted, or has neither a title nor a picture.
    static std::optional<PastSubmission> from_record(const QString& id, const CardRecord& record);
    PastSubmission as_archived() const;

    /// Returns a summary to keep when the listing is edited and submitted again. With it, copies of this earlier
    /// version are still recognized as resubmissions, but the listing itself is not.
    PastSubmission as_earlier_version() const;
    bool belongs_to(const QString& listing_id) const;            ///< true for earlier versions of the listing, too
    bool is_same_submission(const PastSubmission& other) const;  ///< compares only id, content and template

    Json to_json() const;  ///< leaves out is_archived, since only archived submissions are stored
    static PastSubmission from_json(const Json& json);

    bool operator==(const PastSubmission&) const = default;
};

/// Returns the fingerprint of the title and the picture's path, by which users recognize a listing; 0 if it has
/// neither.
Fingerprint content_fingerprint(const CardRecord& record);
