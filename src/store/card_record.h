#pragma once

#include "foundation/json.h"
#include "store/card_status.h"
#include "store/listing_texts.h"
#include "store/sent_listing.h"

#include <QMetaType>
#include <QString>

/// Everything a listing card knows: what the store keeps, the queue runs and the spreadsheets hold. In every text of
/// it a null QString means "none" (null in JSON).
struct CardRecord {
    QString image_path;
    QString second_image_path;
    QString template_name;  ///< the template's own name, for people and for records without an id
    QString template_id;    ///< "custom" for "Custom settings"
    CardStatus automation_status;
    QString status_note;  ///< more about it, for people: why it failed, what was not done as the card says
    QString edit_url;     ///< canonical; not empty: the card edits that design
    QString design_id;
    QString thumbnail_bg_color;  ///< a name of the thumbnail colours; none: the default
    ListingTexts texts;

    /// The design was or may have been submitted, and nobody knows its address: another run could create it twice.
    bool may_be_submitted = false;

    /// Somebody has worked on it since the marketplace got it, or before it ever did: an edit that waits to be sent.
    bool is_changed_since_sent = false;

    QString sent_action;  ///< what its last save was, as the marketplace's page calls it: "Publish", "Save Draft"
    QString sent_at;      ///< and when; both none where nobody knows
    SentListing sent;     ///< what the marketplace got then

    bool is_edit_mode() const { return !edit_url.isEmpty(); }

    /// The marketplace has saved it unasked, and it may lack anything: its next run is its first.
    bool is_early_draft() const { return is_edit_mode() && !sent_action.isEmpty() && sent_at.isEmpty(); }
    bool has_content_of(const CardRecord& other) const;  ///< what goes to the marketplace is the same

    Json to_json() const;

    /// Reads any subset of the keys; what is missing stays as in a new card. Throws std::invalid_argument when the
    /// shape is wrong.
    static CardRecord from_json(const Json& record);

    bool operator==(const CardRecord&) const = default;
};
Q_DECLARE_METATYPE(CardRecord)
