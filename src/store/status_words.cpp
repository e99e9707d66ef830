#include "store/status_words.h"

#include "store/card.h"
#include "store/run_notices.h"

#include <QDateTime>
#include <QLocale>
#include <QStringList>

using namespace Qt::StringLiterals;

namespace {

/// "Published, 24 Dec 2026 10:35"
QString sent_text(const CardRecord& record) {
    const QDateTime time = QDateTime::fromString(record.sent_at, Qt::ISODateWithMs);
    if (record.sent_action.isEmpty() || !time.isValid()) return {};
    const QString what = record.sent_action == u"Publish" ? u"Published"_s : u"Saved as a draft"_s;
    return what + u", "_s + QLocale().toString(time, QLocale::ShortFormat);
}

QString unsent_text(const Card& card) {
    if (card.holds_back_texts())
        return u"Changed since. \"Run Edit Listing\" sends no texts while \"Skip Fields: Listing\" is on."_s;
    return u"Changed since. \"Run Edit Listing\" sends the changes; "_s +
           (card.is_left_out() ? u"Run All leaves it out."_s : u"Run All does, too."_s);
}

}  // namespace

QString status_words::line(const Card& card) {
    const QString status = card.status().text();
    if (card.holds_up_run()) return status + u", waits until you stop typing"_s;
    QStringList parts{status};
    if (card.waits_to_be_sent_again()) parts = {status.isEmpty() ? u"Changed since"_s : status + u", changed since"_s};
    if (card.has_changed_template()) parts.append(u"Template changed"_s);
    return parts.join(u" · "_s);
}

QString status_words::details(const Card& card) {
    QStringList lines;
    if (card.holds_up_run()) lines.append(u"It is uploaded 30 seconds after the last key."_s);
    if (card.waits_to_be_sent_again()) lines.append(unsent_text(card));
    if (card.has_changed_template())
        lines.append(u"The template \"%1\" has changed since. \"Run Edit Listing\" sends what it says now."_s.arg(
            card.templates()->name(card.template_choice())));
    if (card.status() == CardStatus::Success) {
        if (card.keeps_front_online()) lines.append(FRONT_STAYS);
        lines.append(sent_text(card.record()));
    }
    lines.append(card.status_note());
    lines.removeAll(QString());
    return lines.join(u'\n');
}
