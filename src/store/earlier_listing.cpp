#include "store/earlier_listing.h"

using namespace Qt::StringLiterals;

QString look_of(const CardRecord& record) {
    QString title;
    for (int language = 0; language < LANGUAGE_COUNT && title.isEmpty(); ++language)
        title = record.texts.text(language, Field::Title).trimmed();
    return title.isEmpty() && record.image_path.isEmpty() ? QString() : title + u'\n' + record.image_path;
}

std::optional<EarlierListing> EarlierListing::of(const QString& id, const CardRecord& record) {
    const bool has_arrived =
        record.automation_status == CardStatus::Success || (!record.sent_at.isNull() && !record.may_be_submitted);
    if (!has_arrived && !record.may_be_submitted) return std::nullopt;
    const QString look = look_of(record);
    if (look.isNull()) return std::nullopt;
    return EarlierListing{.id = id,
                          .look = look,
                          .template_id = record.template_id,
                          .sent_on = QDate::fromString(record.sent_at.left(10), Qt::ISODate),
                          .is_certain = has_arrived};
}
