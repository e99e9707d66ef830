#pragma once

#include "foundation/json.h"
#include "store/records/card_status.h"
#include "store/records/known_design.h"
#include "store/records/listing_texts.h"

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
    QString status_note;         ///< more about it, for people: why it failed, what was not done as the card says
    QString thumbnail_bg_color;  ///< a name of the thumbnail colours; none: the default
    ListingTexts texts;

    KnownDesign design;

    bool is_edit_mode() const { return design.is_there(); }  ///< the card corrects a design
    bool has_content_of(const CardRecord& other) const;      ///< what goes to the marketplace is the same
    CardMarks marks() const;                                 ///< of just that

    Json to_json() const;

    /// Reads any subset of the keys; what is missing stays as in a new card. Throws std::invalid_argument when the
    /// shape is wrong.
    static CardRecord from_json(const Json& record);

    bool operator==(const CardRecord&) const = default;
};
Q_DECLARE_METATYPE(CardRecord)
