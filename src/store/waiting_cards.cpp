#include "store/waiting_cards.h"

#include "foundation/debug_log.h"

using namespace Qt::StringLiterals;

WaitingCards::WaitingCards(const QString& store_path) : file_(store_path + u".waiting"_s) {}

void WaitingCards::keep(const QList<StoredCard>& cards) {
    if (cards.isEmpty()) {
        are_kept_ = !file_.remove();
        return;
    }
    Json rows = Json::object();
    for (const StoredCard& card : cards)
        rows[card.id.toStdString()] = {{"number", card.number}, {"data", card.data->to_json()}};
    are_kept_ = file_.write(json::dump_file(rows)) || are_kept_;
    files::make_private(file_.path());
}

void WaitingCards::move_into(DatabaseManager& store) {
    const std::optional<Json> rows = json::read_object(file_);
    if (file_.is_unread()) throw StoreLocked("Another program is using " + file_.path().toStdString());
    if (!rows) {
        if (file_.is_damaged()) keep({});  // which sets it aside
        return;
    }
    try {
        QList<StoredCard> cards;
        for (const auto& [id, row] : rows->items())
            cards.append(
                {QString::fromStdString(id), row.at("number").get<int>(), CardRecord::from_json(row.at("data"))});
        store.save_many_cards(cards);
        log_debug(u"WaitingCards: %1 came into the store"_s.arg(cards.size()));
    } catch (const StoreLocked&) {
        throw;
    } catch (const std::exception& error) {
        file_.mark_damaged(QString::fromUtf8(error.what()));  // which must not keep the others from being read
    }
    keep({});
}
