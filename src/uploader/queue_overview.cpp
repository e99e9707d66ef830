#include "uploader/queue_overview.h"

#include "uploader/card_status.h"

using namespace Qt::StringLiterals;

namespace {

QString title_of(const CardWidget& card, const CardRecord& record) {
    const QString title = card.get_field_text(card.current_language(), Field::Title).trimmed();
    if (!title.isEmpty()) return title;
    const QString design_id = record.design_id.trimmed();
    return design_id.isEmpty() ? u"Untitled listing"_s : design_id;
}

QueueRow describe(CardWidget& card, const QString& markets) {
    const CardRecord record = card.get_data();
    const QString status = record.automation_status.trimmed();
    return {
        .card = &card,
        .listing = u"#%1 • %2"_s.arg(QString::number(card.card_number()), title_of(card, record)),
        .mode = record.is_edit_mode() ? u"Edit"_s : u"New"_s,
        .markets = markets,
        .status = status.isEmpty() ? CardStatus::QUEUED.text : status,
    };
}

}  // namespace

void QueueOverview::add_running(CardWidget& card, const QString& markets) {
    QueueRow row = describe(card, markets);
    row.order = u"Now"_s;
    row.status = u"In progress"_s;
    row.is_running = true;
    rows.prepend(row);
}

void QueueOverview::add_waiting(CardWidget& card, const QString& markets) {
    const bool is_first_running = !rows.isEmpty() && rows.first().is_running;
    rows.append(describe(card, markets));
    rows.last().order = QString::number(rows.size() - (is_first_running ? 1 : 0));
}

void QueueOverview::count(const QString& status_text) {
    const CardStatus status = CardStatus::restored(status_text.trimmed());
    ++total;
    if (status.is_final()) ++(status.text == CardStatus::SUCCESS.text ? succeeded : failed);
}
