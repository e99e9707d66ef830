/*
 * Reduces a card's record to what identifies its submission later: marks of its look and template,
 * the day, and whether it surely arrived.
 */
#include "store/earlier_listing.h"

using namespace Qt::StringLiterals;

Mark look_of(const CardRecord& record) {
    QString title;
    // The first language with a title that isn't blank decides.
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
    // Without a title or picture, there is nothing to compare other cards with.
    if (look == 0) return std::nullopt;
    // A `sent_at` of "2024-03-05T14:30" gives 5 March 2024; an empty one gives an invalid date.
    return EarlierListing{.id = id,
                          .look = look,
                          .template_id = quick_mark(record.template_id),
                          .sent_on = QDate::fromString(design.sent_at.left(10), Qt::ISODate),
                          .is_certain = has_arrived};
}
