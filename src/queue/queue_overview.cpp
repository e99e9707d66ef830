#include "queue/queue_overview.h"

using namespace Qt::StringLiterals;

namespace {

QString title_of(const Card& card) {
    const QString title = card.text(card.language(), Field::Title).trimmed();
    if (!title.isEmpty()) return title;
    const QString design_id = card.design().design_id.trimmed();
    return design_id.isEmpty() ? u"Untitled listing"_s : design_id;
}

QueueRow make_row(Card& card, bool is_edit_mode, const QString& markets) {
    const QString status = card.status().text().trimmed();
    return {
        .card = &card,
        .listing = u"#%1 • %2"_s.arg(QString::number(card.number()), title_of(card)),
        .mode = is_edit_mode ? u"Edit"_s : u"New"_s,
        .markets = markets,
        .status = status.isEmpty() ? CardStatus(CardStatus::Queued).text() : status,
    };
}

}  // namespace

void QueueOverview::add_running(Card& card, bool is_edit_mode, const QString& markets) {
    QueueRow row = make_row(card, is_edit_mode, markets);
    row.order = u"Now"_s;
    row.status = u"In progress"_s;
    row.is_running = true;
    rows.prepend(row);
}

void QueueOverview::add_waiting(Card& card, const QString& markets) {
    const bool is_first_running = !rows.isEmpty() && rows.first().is_running;
    rows.append(make_row(card, card.is_edit_mode(), markets));
    rows.last().order = QString::number(rows.size() - (is_first_running ? 1 : 0));
}
