#include "store/records/past_submission.h"

using namespace Qt::StringLiterals;

namespace {
const QString FORMER = u"/sent"_s;  // after the listing's own id
}  // namespace

Mark look_of(const CardRecord& record) {
    QString title;
    for (int language = 0; language < LANGUAGE_COUNT && title.isEmpty(); ++language)
        title = record.texts.text(language, Field::Title).trimmed();
    return title.isEmpty() && record.image_path.isEmpty() ? 0 : quick_mark(title + u'\n' + record.image_path);
}

std::optional<EarlierListing> EarlierListing::of(const QString& id, const CardRecord& record) {
    const KnownDesign& design = record.design.of_listing();
    const bool has_arrived =
        record.automation_status == CardStatus::Success || (design.was_sent() && !design.may_be_submitted);
    if (!has_arrived && !design.may_be_submitted) return std::nullopt;
    const Mark look = look_of(record);
    if (look == 0) return std::nullopt;
    return EarlierListing{.id = id,
                          .look = look,
                          .template_id = quick_mark(record.template_id),
                          .sent_on = QDate::fromString(design.sent_at.left(10), Qt::ISODate),
                          .is_certain = has_arrived};
}

EarlierListing EarlierListing::as_trace() const {
    EarlierListing trace = *this;
    trace.is_gone = true;
    return trace;
}

EarlierListing EarlierListing::as_former() const {
    EarlierListing former = as_trace();
    former.id += FORMER;
    return former;
}

bool EarlierListing::is_of(const QString& listing_id) const { return id == listing_id || id == listing_id + FORMER; }

bool EarlierListing::tells_the_same_as(const EarlierListing& other) const {
    return id == other.id && look == other.look && template_id == other.template_id;
}

Json EarlierListing::to_json() const {
    return {{"id", json::from_text(id)},
            {"look", look},
            {"template_id", template_id},
            {"sent_on", json::from_text(sent_on.toString(Qt::ISODate))},
            {"is_certain", is_certain}};
}

EarlierListing EarlierListing::from_json(const Json& trace) {
    return {.id = json::to_text(trace.at("id")),
            .look = trace.at("look").get<Mark>(),
            .template_id = trace.at("template_id").get<Mark>(),
            .sent_on = QDate::fromString(json::to_text(trace.at("sent_on")), Qt::ISODate),
            .is_certain = trace.at("is_certain").get<bool>(),
            .is_gone = true};
}
