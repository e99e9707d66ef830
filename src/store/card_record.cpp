#include "store/card_record.h"

#include <stdexcept>

using namespace Qt::StringLiterals;

namespace {

Json text_or_null(const QString& text) { return text.isNull() ? Json() : json::from_text(text); }

QString text_of(const Json& record, const char* key) {
    const auto member = record.find(key);
    return member == record.end() ? QString() : json::to_text(*member);
}

}  // namespace

bool CardRecord::has_content_of(const CardRecord& other) const {
    return texts == other.texts && template_id == other.template_id && image_path == other.image_path &&
           second_image_path == other.second_image_path;
}

Json CardRecord::to_json() const {
    Json record = Json::object();
    record["image_path"] = text_or_null(image_path);
    record["second_image_path"] = text_or_null(second_image_path);
    record["template_name"] = text_or_null(template_name);
    record["template_id"] = text_or_null(template_id);
    record["automation_status"] = json::from_text(automation_status.text());
    record["edit_url"] = text_or_null(edit_url);
    record["design_id"] = text_or_null(design_id);
    record["thumbnail_bg_color"] = text_or_null(thumbnail_bg_color);
    record["text_data"] = texts.to_json();
    if (!status_note.isEmpty()) record["status_note"] = json::from_text(status_note);
    if (may_be_submitted) record["may_be_submitted"] = true;
    if (is_changed_since_sent) record["is_changed_since_sent"] = true;
    if (!sent_action.isNull()) record["sent_action"] = json::from_text(sent_action);
    if (!sent_at.isNull()) record["sent_at"] = json::from_text(sent_at);
    if (!sent.is_empty()) record["sent"] = sent.to_json();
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
    card.edit_url = text_of(record, "edit_url");
    card.design_id = text_of(record, "design_id");
    card.thumbnail_bg_color = text_of(record, "thumbnail_bg_color");
    card.may_be_submitted = record.value("may_be_submitted", Json()) == true;
    card.is_changed_since_sent = record.value("is_changed_since_sent", Json()) == true;
    card.sent_action = text_of(record, "sent_action");
    card.sent_at = text_of(record, "sent_at");
    if (const auto sent = record.find("sent"); sent != record.end()) card.sent = SentListing::from_json(*sent);
    if (const auto texts = record.find("text_data"); texts != record.end()) card.texts.load(*texts);
    return card;
}
