/*
 * Converts a listing card to and from its JSON record and compares the content of cards through
 * fingerprints. The design's values lie in the same JSON object as the card's own: to_json()
 * writes the edit URL and the Design ID itself and lets the design add the rest, whereas
 * from_json() has the design read them all.
 */
#include "store/records/card_record.h"

#include <stdexcept>

using namespace Qt::StringLiterals;

namespace {

Json text_or_null(const QString& text) { return text.isNull() ? Json() : json::from_text(text); }

QString text_of(const Json& record, const char* key) {
    const auto member = record.find(key);
    return member == record.end() ? QString() : json::to_text(*member);
}

/// Derives the design's state from the listing's status, edit URL and Design ID. Used for records that lack the state.
void derive_design(CardRecord& card) {
    const bool has_arrived = card.automation_status == CardStatus::Success;
    const bool is_unconfirmed = card.automation_status == CardStatus::Unconfirmed;
    if (!has_arrived && !is_unconfirmed) return;
    KnownDesign& design = card.design;
    // A Design ID counts even if no edit URL is known. With neither, the design can't be edited,
    // so it is marked as possibly online to show that another run could duplicate it.
    const bool has_design_id = design.has_edit_url() || !design.design_id.isEmpty();
    if (!has_design_id) design.may_be_online_without_url = true;
    // Any non-empty text makes was_submitted() true. This one can't be read as a time, so it
    // counts as 0 milliseconds and thus as older than dated submissions.
    if (has_design_id && has_arrived) design.sent_at = u"unknown"_s;
    // This must precede mark_as_sent(), which stores the card's fingerprints in `unconfirmed` if
    // that is set and in `sent` otherwise.
    if (is_unconfirmed) design.unconfirmed = design.sent;
    design.mark_as_sent(card.fingerprints());
}

}  // namespace

bool CardRecord::has_same_content(const CardRecord& other) const { return fingerprints() == other.fingerprints(); }

// Hashes all texts anew on each call, so keep the result when comparing one card with many.
CardFingerprints CardRecord::fingerprints() const { return {texts, template_id, image_path, second_image_path}; }

Json CardRecord::to_json() const {
    Json record = Json::object();
    record["image_path"] = text_or_null(image_path);
    record["second_image_path"] = text_or_null(second_image_path);
    record["template_name"] = text_or_null(template_name);
    record["template_id"] = text_or_null(template_id);
    record["automation_status"] = json::from_text(automation_status.text());
    record["edit_url"] = text_or_null(design.edit_url);
    record["design_id"] = text_or_null(design.design_id);
    record["thumbnail_bg_color"] = text_or_null(thumbnail_bg_color);
    record["text_data"] = texts.to_json();
    if (!status_note.isEmpty()) record["status_note"] = json::from_text(status_note);
    design.write_to(record);
    return record;
}

CardRecord CardRecord::from_json(const Json& record) {
    if (!record.is_object()) throw std::invalid_argument("the record of a card is not an object");
    CardRecord card;
    card.image_path = text_of(record, "image_path");
    card.second_image_path = text_of(record, "second_image_path");
    if (card.second_image_path.isEmpty()) card.second_image_path = text_of(record, "secondary_image_path");
    card.template_name = text_of(record, "template_name");
    card.template_id = text_of(record, "template_id");
    card.automation_status = CardStatus::from_text(text_of(record, "automation_status"));
    card.status_note = text_of(record, "status_note");
    card.design = KnownDesign::from_record(record);
    card.thumbnail_bg_color = text_of(record, "thumbnail_bg_color");
    if (const auto texts = record.find("text_data"); texts != record.end()) card.texts.load(*texts);
    // This must stay the last step, because derive_design() takes fingerprints of the texts,
    // template and pictures loaded above.
    if (!record.contains("sent") && !record.contains("tried")) derive_design(card);
    return card;
}
