#include "store/list/status_words.h"

#include "store/list/card.h"
#include "store/list/unsent_changes.h"
#include "store/records/run_notices.h"

#include <QDateTime>
#include <QLocale>
#include <QStringList>

using namespace Qt::StringLiterals;

namespace {

/// "Published, 24 Dec 2026 10:35"
QString sent_text(const KnownDesign& design) {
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

/// What stays online as it is, whatever the user starts.
QString staying_text(const QList<int>& languages) {
    return u"The marketplace keeps its texts in %1: the template has no country for %2 any more."_s.arg(
        names_of(languages), languages.size() == 1 ? u"it"_s : u"them"_s);
}

QStringList unsent_texts(const Card& card) {
    const UnsentChanges changes(card);
    if (!card.is_edit_mode())
        return {u"Changed since. Type in its Design ID first: without it, nothing can be changed online."_s};
    if (changes.are_texts_skipped())
        return {u"Changed since. \"Run Edit Listing\" sends no texts while \"Skip Fields: Listing\" is on."_s};
    const QList<int> staying = changes.languages_without_country();
    if (!staying.isEmpty() && !changes.is_listing_changed_except(staying))
        return {u"Changed since. "_s + staying_text(staying)};
    const bool is_left_out = card.is_left_out() || card.is_submission_unproven();
    QStringList lines{u"Changed since. \"Run Edit Listing\" sends the changes; "_s +
                      (is_left_out ? u"Run All leaves it out."_s : u"Run All does, too."_s)};
    if (!staying.isEmpty()) lines.append(staying_text(staying));
    return lines;
}

}  // namespace

QString status_words::line(const Card& card) {
    const QString status = card.status().text();
    if (card.holds_up_run()) return status + u", waits until you stop typing"_s;
    const UnsentChanges changes(card);
    QStringList parts{status};
    if (changes.is_listing_changed()) parts = {status.isEmpty() ? u"Changed since"_s : status + u" (changed since)"_s};
    if (changes.is_template_changed()) parts.append(u"Template changed"_s);
    if (!changes.extra_products().isEmpty()) parts.append(u"Also offered"_s);
    parts.removeAll(QString());
    return parts.join(u" · "_s);
}

QString status_words::details(const Card& card) {
    const UnsentChanges changes(card);
    QStringList lines;
    if (card.holds_up_run()) lines.append(u"It is uploaded 30 seconds after the last key."_s);
    if (changes.is_listing_changed()) lines += unsent_texts(card);
    if (changes.is_template_changed()) {
        const QString name = TemplateRecord::display_name(card.templates()->name(card.template_choice()));
        lines.append(u"The template \"%1\" has changed since."_s.arg(name) +
                     (card.is_edit_mode()
                          ? u" \"Run Edit Listing\" sends what it says now, and takes nothing off the marketplace."_s
                          : QString()));
    }
    if (const QString products = changes.extra_products(); !products.isEmpty())
        lines.append(
            u"Also offered: %1. The template didn't have that when this was last sent. You can take it off on the marketplace."_s
                .arg(products));
    if (changes.are_known() && changes.keeps_old_front()) lines.append(FRONT_STAYS);
    if (card.status() == CardStatus::Success) lines.append(sent_text(card.design()));
    lines.append(card.status_note());
    lines.removeAll(QString());
    return lines.join(u'\n');
}
