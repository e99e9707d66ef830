#include "store/database/store_changes.h"

#include <QHash>
#include <QSet>

namespace {

Json list_of(const QStringList& texts) {
    Json list = Json::array();
    for (const QString& text : texts) list.push_back(text.toStdString());
    return list;
}

QStringList texts_in(const Json& list) {
    QStringList texts;
    for (const Json& text : list) texts.append(QString::fromStdString(text.get<std::string>()));
    return texts;
}

}  // namespace

bool StoreChanges::is_empty() const {
    return cards.isEmpty() && sent.isEmpty() && traces.isEmpty() && deleted.isEmpty() && order.isEmpty() &&
           !ends_without_saving;
}

void StoreChanges::bring_back(const QStringList& ids) {
    const QSet<QString> not_yet_deleted(deleted.begin(), deleted.end());
    const QSet<QString> wanted(ids.begin(), ids.end());
    for (const QString& id : ids)
        if (!not_yet_deleted.contains(id)) restored.append(id);
    deleted.removeIf([&wanted](const QString& id) { return wanted.contains(id); });
}

bool StoreChanges::take_in(const StoreChanges& later) {
    if (later.is_start || keeps_all != later.keeps_all || ends_without_saving) return false;
    QHash<QString, qsizetype> places;
    for (qsizetype i = 0; i < cards.size(); ++i) places.insert(cards[i].id, i);
    QSet<QString> present;
    for (const StoredCard& card : later.cards) {
        if (const auto place = places.constFind(card.id); place != places.cend())
            cards[*place] = card;
        else
            cards.append(card);
        present.insert(card.id);
    }
    bring_back(later.restored);
    deleted.removeIf([&present](const QString& id) { return present.contains(id); });
    sent += later.sent;
    traces += later.traces;
    deleted += later.deleted;
    if (!later.order.isEmpty()) order = later.order;
    ends_without_saving = later.ends_without_saving;
    return true;
}

Json StoreChanges::to_json() const {
    Json changes = {{"restored", list_of(restored)}, {"cards", Json::array()}, {"sent", Json::array()}};
    for (const StoredCard& card : cards)
        changes["cards"].push_back(
            {{"id", card.id.toStdString()}, {"number", card.number}, {"data", card.data->to_json()}});
    for (const SentCard& card : sent)
        changes["sent"].push_back(
            {{"id", card.id.toStdString()}, {"outcome", int(card.outcome)}, {"data", card.data.to_json()}});
    for (const EarlierListing& trace : traces) changes["traces"].push_back(trace.to_json());
    changes["mark"] = mark.toStdString();
    changes["deleted"] = list_of(deleted);
    changes["order"] = list_of(order);
    changes["is_start"] = is_start;
    changes["keeps_all"] = keeps_all;
    changes["ends_without_saving"] = ends_without_saving;
    return changes;
}

StoreChanges StoreChanges::from_json(const Json& json) {
    StoreChanges changes;
    changes.mark = json::to_text(json.at("mark"));
    changes.restored = texts_in(json.at("restored"));
    for (const Json& card : json.at("cards"))
        changes.cards.append({QString::fromStdString(card.at("id").get<std::string>()), card.at("number").get<int>(),
                              CardRecord::from_json(card.at("data"))});
    for (const Json& card : json.at("sent"))
        changes.sent.append({QString::fromStdString(card.at("id").get<std::string>()),
                             static_cast<SentCard::Outcome>(card.at("outcome").get<int>()),
                             CardRecord::from_json(card.at("data"))});
    if (json.contains("traces"))
        for (const Json& trace : json.at("traces")) changes.traces.append(EarlierListing::from_json(trace));
    changes.deleted = texts_in(json.at("deleted"));
    changes.order = texts_in(json.at("order"));
    changes.is_start = json.at("is_start").get<bool>();
    changes.keeps_all = json.at("keeps_all").get<bool>();
    changes.ends_without_saving = json.at("ends_without_saving").get<bool>();
    return changes;
}
