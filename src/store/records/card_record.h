#pragma once

#include "foundation/json.h"
#include "store/records/card_status.h"
#include "store/records/known_design.h"
#include "store/records/listing_texts.h"

#include <QMetaType>
#include <QString>

/// Data of one listing card: its pictures, texts, template and status, and its design on the marketplace. A null
/// QString means "none".
struct CardRecord {
    QString image_path;
    QString second_image_path;
    QString template_name;  ///< shown to users; identifies the template only if template_id is missing
    QString template_id;    ///< ID of the template; "custom" if "Custom settings" is chosen
    CardStatus automation_status;
    QString status_note;         ///< details for the user, such as why a run failed or what it left out
    QString thumbnail_bg_color;  ///< name of a thumbnail color; null for the default
    ListingTexts texts;

    KnownDesign design;

    bool is_edit_mode() const { return design.has_edit_url(); }  ///< whether a run edits an existing design
    bool has_same_content(const CardRecord& other) const;        ///< compares texts, template ID and picture paths
    CardFingerprints fingerprints() const;                       ///< of the texts, template ID and picture paths

    Json to_json() const;

    /// Reads a record. Missing keys get the values of a new card, but a missing state of the design is derived from the
    /// status. Throws std::invalid_argument if the record has the wrong structure.
    static CardRecord from_json(const Json& record);

    bool operator==(const CardRecord&) const = default;
};
Q_DECLARE_METATYPE(CardRecord)
