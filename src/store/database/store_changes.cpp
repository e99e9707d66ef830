/*
 * Combines batches of changes to a card store and converts them to and from JSON. PendingChanges
 * merges new changes into its last batch where possible, writes all batches to its file and later
 * reads them back. In a merged batch, the later state of a card replaces the earlier one, and
 * restoring a card cancels a deletion that is still pending.
 */
#include "store/database/store_changes.h"

#include <QHash>
#include <QSet>

namespace {

Json to_json_list(const QStringList& texts) {
    Json list = Json::array();
    for (const QString& text : texts) list.push_back(text.toStdString());
    return list;
}

QStringList to_string_list(const Json& list) {
    QStringList texts;
    for (const Json& text : list) texts.append(QString::fromStdString(text.get<std::string>()));
    return texts;
}

}  // namespace

// IDs in `undeleted`, `is_start` and `keeps_session` don't count on their own.
// PendingChanges::add() doesn't store a batch that is empty in this sense.
bool StoreChanges::is_empty() const {
    return cards.isEmpty() && submissions.isEmpty() && past_submissions.isEmpty() && deleted.isEmpty() &&
           order.isEmpty() && !discards_session;
}

// A deletion that is still pending is just dropped; other IDs are recorded for the store to
// restore. With `deleted` = [a, b], restoring [b, c] leaves `deleted` = [a] and adds only c to
// `undeleted`.
void StoreChanges::undelete(const QStringList& ids) {
    const QSet<QString> pending_deletions(deleted.begin(), deleted.end());
    const QSet<QString> restored(ids.begin(), ids.end());
    for (const QString& id : ids)
        if (!pending_deletions.contains(id)) undeleted.append(id);
    deleted.removeIf([&restored](const QString& id) { return restored.contains(id); });
}

bool StoreChanges::merge(const StoreChanges& later) {
    // Must precede all modifications: on false, this batch is unchanged and the caller appends
    // `later` as a batch of its own. Nothing may be merged into a batch that discards the session.
    if (later.is_start || keeps_session != later.keeps_session || discards_session) return false;
    QHash<QString, qsizetype> positions;
    for (qsizetype i = 0; i < cards.size(); ++i) positions.insert(cards[i].id, i);
    QSet<QString> changed_ids;
    for (const StoredCard& card : later.cards) {
        if (const auto position = positions.constFind(card.id); position != positions.cend())
            cards[*position] = card;
        else
            cards.append(card);
        changed_ids.insert(card.id);
    }
    // The order matters. Restored and saved cards cancel only the earlier deletions; the later
    // ones are appended afterwards, so a card that `later` both saves and deletes stays deleted.
    undelete(later.undeleted);
    deleted.removeIf([&changed_ids](const QString& id) { return changed_ids.contains(id); });
    submissions += later.submissions;
    past_submissions += later.past_submissions;
    deleted += later.deleted;
    // An empty order means that `later` doesn't renumber, so the earlier order still applies.
    if (!later.order.isEmpty()) order = later.order;
    discards_session = later.discards_session;
    return true;
}

// Each card must have its data, which is dereferenced here. The keys differ from the field names,
// and from_json() must use the same ones.
Json StoreChanges::to_json() const {
    Json changes = {{"restored", to_json_list(undeleted)}, {"cards", Json::array()}, {"sent", Json::array()}};
    for (const StoredCard& card : cards)
        changes["cards"].push_back(
            {{"id", card.id.toStdString()}, {"number", card.number}, {"data", card.data->to_json()}});
    for (const SubmissionEvent& event : submissions)
        changes["sent"].push_back(
            {{"id", event.id.toStdString()}, {"outcome", int(event.stage)}, {"data", event.data.to_json()}});
    // Without past submissions the key is absent, because push_back() creates the array on first
    // use.
    for (const PastSubmission& submission : past_submissions) changes["traces"].push_back(submission.to_json());
    changes["mark"] = batch_id.toStdString();
    changes["deleted"] = to_json_list(deleted);
    changes["order"] = to_json_list(order);
    changes["is_start"] = is_start;
    changes["keeps_all"] = keeps_session;
    changes["ends_without_saving"] = discards_session;
    return changes;
}

// A missing key or a wrong type throws, except for the optional "traces". PendingChanges::read()
// then treats its whole file as damaged.
StoreChanges StoreChanges::from_json(const Json& json) {
    StoreChanges changes;
    changes.batch_id = json::to_text(json.at("mark"));
    changes.undeleted = to_string_list(json.at("restored"));
    for (const Json& card : json.at("cards"))
        changes.cards.append({QString::fromStdString(card.at("id").get<std::string>()), card.at("number").get<int>(),
                              CardRecord::from_json(card.at("data"))});
    for (const Json& event : json.at("sent"))
        changes.submissions.append({QString::fromStdString(event.at("id").get<std::string>()),
                                    static_cast<SubmissionEvent::Stage>(event.at("outcome").get<int>()),
                                    CardRecord::from_json(event.at("data"))});
    if (json.contains("traces"))
        for (const Json& submission : json.at("traces"))
            changes.past_submissions.append(PastSubmission::from_json(submission));
    changes.deleted = to_string_list(json.at("deleted"));
    changes.order = to_string_list(json.at("order"));
    changes.is_start = json.at("is_start").get<bool>();
    changes.keeps_session = json.at("keeps_all").get<bool>();
    changes.discards_session = json.at("ends_without_saving").get<bool>();
    return changes;
}
