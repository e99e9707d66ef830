/*
 * Turns a card's status and its differences from the last upload into texts for the user: a short
 * line, a failure reason and a longer explanation. line() and details() each create their own
 * UnsentChanges, so nothing is kept between calls. Both collect parts in a list, where an empty
 * string stands for something that doesn't apply, and drop the empty ones before joining.
 * details() calls unsent_texts() only if the listing has changed, since that function doesn't
 * check this itself.
 */
#include "store/list/status_words.h"

#include "store/list/card.h"
#include "store/list/unsent_changes.h"
#include "store/records/run_notices.h"

#include <QDateTime>
#include <QLocale>
#include <QStringList>

using namespace Qt::StringLiterals;

namespace {

/// Returns how and when the design was last saved, such as "Published, 12/24/26 10:35 AM". Empty if unknown.
QString sent_text(const KnownDesign& design) {
    // A missing or malformed time gives an invalid QDateTime, which the next line turns into an
    // empty result.
    const QDateTime time = QDateTime::fromString(design.sent_at, Qt::ISODateWithMs).toLocalTime();
    if (design.sent_action.isEmpty() || !time.isValid()) return {};
    const QString what = design.is_draft() ? u"Saved as a draft"_s : u"Published"_s;
    return what + u", "_s + QLocale().toString(time, QLocale::ShortFormat);
}

QString names_of(const QList<int>& languages) {
    QStringList names;
    for (const int language : languages) names.append(language_name(language));
    return names.join(u", "_s);
}

QString not_updated_text(const QList<int>& languages) {
    return u"These texts won't be updated online because the template no longer includes a country for them: %1."_s.arg(
        names_of(languages));
}

// The first matching case wins. Skipped texts come before missing countries, because the
// template's countries don't matter while no texts are uploaded.
QStringList unsent_texts(const Card& card) {
    const UnsentChanges changes(card);
    if (!card.is_edit_mode())
        return {u"Changed since the last upload. Enter the Design ID to update the design online."_s};
    if (changes.are_texts_skipped())
        return {
            u"Changed since the last upload. \"Run Edit Listing\" doesn't upload texts while "
            "\"Listing\" is ticked under Settings > Marketplace > Skip Fields During Upload."_s};
    const QList<int> not_updated = changes.languages_without_country();
    // If German is the only change and the template has no country for it, an edit would upload
    // nothing new, so the advice to run one is left out. If the back image has changed too, the
    // code below gives both the advice and the note about German.
    if (!not_updated.isEmpty() && !changes.is_listing_changed_except(not_updated))
        return {u"Changed since the last upload. "_s + not_updated_text(not_updated)};
    const bool is_skipped = card.is_skipped_by_run_all() || card.is_submission_unconfirmed();
    QStringList lines{u"Changed since the last upload. \"Run Edit Listing\" uploads the changes. "_s +
                      (is_skipped ? u"Run All skips this listing."_s : u"So does Run All."_s)};
    if (!not_updated.isEmpty()) lines.append(not_updated_text(not_updated));
    return lines;
}

}  // namespace

QString status_words::line(const Card& card) {
    const QString status = card.status().text();
    if (card.blocks_queue()) return status + u", waiting for you to stop typing"_s;
    const UnsentChanges changes(card);
    QStringList parts{status};
    // Replaces the status instead of adding a part, so "Success" becomes "Success (changed
    // since)". If the template has changed too, the line ends with " · Template changed".
    if (changes.is_listing_changed())
        parts = {status.isEmpty() ? u"Changed since upload"_s : status + u" (changed since)"_s};
    if (changes.is_template_changed()) parts.append(u"Template changed"_s);
    if (!changes.extra_offers_text().isEmpty()) parts.append(u"More online than in the template"_s);
    parts.removeAll(QString());
    return parts.join(u" · "_s);
}

QString status_words::failure_reason(const Card& card) {
    // A run that is still going has no failure reason yet, hence the check for a final status.
    // Line breaks are replaced last, so that the inserted text stays on one line too.
    const bool has_failed = card.status().is_final() && card.status() != CardStatus::Success;
    return has_failed ? card.status_note().replace(MAYBE_SUBMITTED, CHECK_MARKETPLACE).replace(u'\n', u' ') : QString();
}

QString status_words::details(const Card& card) {
    const UnsentChanges changes(card);
    QStringList lines;
    if (card.blocks_queue()) lines.append(u"The upload starts 30 seconds after your last keystroke."_s);
    if (changes.is_listing_changed()) lines += unsent_texts(card);
    if (changes.is_template_changed()) {
        const QString name = TemplateRecord::display_name(card.templates()->name(card.template_choice()));
        lines.append(
            u"The template \"%1\" has changed since the last upload."_s.arg(name) +
            (card.is_edit_mode()
                 ? u" \"Run Edit Listing\" uploads the new version but doesn't remove anything from the marketplace."_s
                 : QString()));
    }
    if (const QString products = changes.extra_offers_text(); !products.isEmpty())
        lines.append(
            u"More online than in the template: %1. None of this was in the template at the last upload. You can "
            "remove it on the marketplace."_s.arg(products));
    // keeps_old_front() doesn't call can_compare() itself, unlike the checks above, so without
    // this condition the note could appear for a queued or running card.
    if (changes.can_compare() && changes.keeps_old_front()) lines.append(FRONT_NOT_REPLACED);
    if (card.status() == CardStatus::Success) lines.append(sent_text(card.design()));
    lines.append(card.status_note());
    if (card.is_submission_unconfirmed() && changes.can_compare() && !card.is_edit_mode())
        lines.append(ENTER_DESIGN_ID);
    lines.removeAll(QString());
    return lines.join(u'\n');
}
