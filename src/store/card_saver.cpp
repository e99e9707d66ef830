#include "store/card_saver.h"

#include "foundation/debug_log.h"

using namespace Qt::StringLiterals;

namespace {
constexpr int GATHER_MS = 50;
constexpr int RETRY_MS = 20'000;  // a locked file stops the window for seconds, which must not happen at every key
}  // namespace

CardSaver::CardSaver(std::unique_ptr<DatabaseManager> store, QObject* parent)
    : QObject(parent), store_(std::move(store)) {
    timer_.setSingleShot(true);
    connect(&timer_, &QTimer::timeout, this, &CardSaver::flush);
}

bool CardSaver::has_store() {
    if (store_ || path_to_open_.isEmpty()) return store_ != nullptr;
    try {
        store_ = std::make_unique<DatabaseManager>(path_to_open_);
    } catch (const std::exception& error) {
        log_warning(u"The card store still cannot be opened: "_s + QString::fromUtf8(error.what()));
    }
    return store_ != nullptr;
}

bool CardSaver::attempt(const QString& what, const std::function<void(DatabaseManager&)>& action) {
    if (!has_store()) return path_to_open_.isEmpty();
    try {
        action(*store_);
        return true;
    } catch (const std::exception& error) {
        const QString reason = QString::fromUtf8(error.what());
        log_warning(u"The card store could not %1: %2"_s.arg(what, reason));
        emit failed(reason);
        return false;
    }
}

QList<StoredCard> CardSaver::load_cards() { return store_ ? store_->load_cards() : QList<StoredCard>(); }

QString CardSaver::set_aside_file() const { return store_ ? store_->set_aside_file() : QString(); }

void CardSaver::announce(const QString& card_id, int card_number, const CardRecord& record) {
    announced_[card_id] = {card_id, card_number, record};
    if (!timer_.isActive()) timer_.start(GATHER_MS);
}

bool CardSaver::flush() {
    timer_.stop();
    if (announced_.empty() && unwritten_order_.isEmpty()) return true;
    QList<StoredCard> cards;
    for (const auto& [id, card] : announced_) cards.append(card);
    const bool saved = attempt(u"save"_s, [&cards](DatabaseManager& store) { store.save_many_cards(cards); });
    if (!saved) {
        timer_.start(RETRY_MS);
        return false;
    }
    announced_.clear();
    renumber(unwritten_order_);
    return true;
}

bool CardSaver::remove(const QStringList& card_ids) {
    if (store_ && !attempt(u"delete"_s, [&](DatabaseManager& store) { store.delete_multiple_cards(card_ids); }))
        return false;
    for (const QString& id : card_ids) announced_.erase(id);
    return true;
}

void CardSaver::renumber(const QStringList& card_id_order) {
    int number = 0;
    for (const QString& id : card_id_order) {
        ++number;
        if (const auto card = announced_.find(id); card != announced_.end()) card->second.number = number;
    }
    if (card_id_order.isEmpty()) return;
    const bool is_waiting_to_retry = timer_.isActive() && timer_.interval() == RETRY_MS;
    if (is_waiting_to_retry) {
        unwritten_order_ = card_id_order;
        return;
    }
    const bool is_written =
        attempt(u"renumber"_s, [&](DatabaseManager& store) { store.update_card_numbers(card_id_order); });
    unwritten_order_ = is_written ? QStringList() : card_id_order;
}

int CardSaver::save_all(const QList<StoredCard>& cards) {
    for (const StoredCard& card : cards) announced_[card.id] = card;
    if (!has_store()) return static_cast<int>(cards.size());
    try {
        store_->save_many_cards(cards);
        for (const StoredCard& card : cards) announced_.erase(card.id);
        return 0;
    } catch (const StoreLocked& error) {
        log_warning(u"The cards could not be saved: "_s + QString::fromUtf8(error.what()));
        return static_cast<int>(cards.size());  // one by one, each of a thousand cards would wait in vain
    } catch (const std::exception& error) {
        log_warning(u"The cards could not be saved together: "_s + QString::fromUtf8(error.what()));
    }
    int failures = 0;
    for (const StoredCard& card : cards) {
        if (attempt(u"save "_s + card.id, [&card](DatabaseManager& store) { store.save_many_cards({card}); }))
            announced_.erase(card.id);
        else
            ++failures;
    }
    return failures;
}

void CardSaver::close() {
    flush();
    path_to_open_.clear();
    if (store_) store_->close();
    store_.reset();
}
