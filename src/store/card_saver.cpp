#include "store/card_saver.h"

#include "foundation/debug_log.h"

#include <QScopedValueRollback>

#include <algorithm>
#include <utility>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr auto GATHER = 700ms;
// In between, it is twenty times what the last try took: some systems wait longer for a file in use than they are told.
constexpr std::chrono::milliseconds SOONEST_RETRY = 1s;
constexpr std::chrono::milliseconds LATEST_RETRY = 20s;
constexpr auto WORTH_TELLING = 5s;
// Both take less time to write than a hand would notice.
constexpr std::size_t CARDS_A_TURN = 100;
constexpr qsizetype NUMBERS_A_TURN = 1000;

QList<StoredCard> rows_of(const QList<Card*>& cards) {
    QList<StoredCard> rows;
    for (const Card* const card : cards) rows.append({card->id, card->number(), card->record_to_store()});
    return rows;
}

bool is_lock(const std::exception& error) { return dynamic_cast<const StoreLocked*>(&error) != nullptr; }

}  // namespace

CardSaver::CardSaver(const QString& path, QObject* parent) : QObject(parent), path_(path), waiting_cards_(path) {
    timer_.setSingleShot(true);
    connect(&timer_, &QTimer::timeout, this, &CardSaver::work);
    is_failing_ = !open(patience::SHORT) && !is_locked_;  // the start tells of it
}

// --- The store's file ------------------------------------------------------------------------------------------------

bool CardSaver::open(std::chrono::milliseconds patience) {
    is_closed_ = false;
    if (store_) return true;
    try {
        auto store = std::make_unique<DatabaseManager>(path_, patience);
        waiting_cards_.move_into(*store);
        store_ = std::move(store);
        problem_.clear();
    } catch (const std::exception& error) {
        is_locked_ = is_lock(error);
        const QString problem = QString::fromUtf8(error.what());
        if (std::exchange(problem_, problem) != problem) log_warning(u"The card store cannot be opened: "_s + problem);
    }
    return store_ != nullptr;
}

void CardSaver::close() {
    const bool must_wait = !flush() && is_locked_;
    if (!is_held_back_ && (must_wait || waiting_cards_.are_kept())) keep_waiting_cards();
    timer_.stop();
    is_waiting_to_retry_ = false;
    store_.reset();
    is_closed_ = true;
}

QString CardSaver::set_aside_file() const { return store_ ? store_->set_aside_file() : QString(); }

DatabaseManager& CardSaver::store_to_read() {
    if (!open(patience::UNNOTICED)) {
        if (is_locked_) throw StoreLocked(problem_.toStdString());
        throw std::runtime_error(problem_.toStdString());
    }
    store_->set_patience(patience::UNNOTICED);
    return *store_;
}

QStringList CardSaver::card_ids() { return store_to_read().card_ids(); }

QList<StoredCard> CardSaver::load_cards(const QStringList& ids) { return store_to_read().load_cards(ids); }

bool CardSaver::attempt(const QString& what, const std::function<void(DatabaseManager&)>& action) {
    if (is_closed_) return false;
    last_try_.start();
    is_locked_ = false;
    if (!open(patience_)) {
        last_failure_ = problem_;
        return false;
    }
    store_->set_patience(patience_);
    const int replacements_before = store_->replacements();
    try {
        action(*store_);
    } catch (const std::exception& error) {
        is_locked_ = is_lock(error);
        const QString reason = QString::fromUtf8(error.what());
        if (std::exchange(last_failure_, reason) != reason || !is_failing_)
            log_warning(u"The card store could not %1: %2"_s.arg(what, reason));
        return false;
    }
    locked_since_.invalidate();
    if (store_->replacements() != replacements_before) emit replaced(store_->set_aside_file());
    return true;
}

bool CardSaver::attempt_write(const QString& what, const std::function<void(DatabaseManager&)>& action) {
    if (attempt(what, action)) {
        is_failing_ = false;
        return true;
    }
    if (is_locked_ && !locked_since_.isValid()) locked_since_.start();
    const bool may_pass = is_locked_ && !locked_since_.hasExpired(WORTH_TELLING / 1ms);
    if (!may_pass && !std::exchange(is_failing_, true)) emit failed(last_failure_);
    return false;
}

// --- What waits ------------------------------------------------------------------------------------------------------

/// Never later than what was promised before: who types without a pause is saved, too.
void CardSaver::wait_for(std::chrono::milliseconds delay) {
    if (is_closed_ || is_held_back_ || is_waiting_to_retry_) return;
    if (!timer_.isActive() || timer_.remainingTimeAsDuration() > delay) timer_.start(delay);
}

void CardSaver::save_soon(Card& card) {
    unsaved_[card.id] = &card;
    wait_for(GATHER);
}

void CardSaver::save_next(Card& card) {
    unsaved_[card.id] = &card;
    wait_for(0ms);
}

void CardSaver::hold_back(bool is_held_back) {
    is_held_back_ = is_held_back;
    is_waiting_to_retry_ = false;  // its timer ends here
    if (is_held_back)
        timer_.stop();
    else if (!unsaved_.empty() || !unwritten_order_.isEmpty())
        wait_for(GATHER);
}

QList<Card*> CardSaver::next_unsaved(std::size_t limit) {
    QList<Card*> cards;
    std::erase_if(unsaved_, [](const auto& entry) { return !entry.second; });
    for (const auto& [id, card] : unsaved_) {
        if (static_cast<std::size_t>(cards.size()) == limit) break;
        cards.append(card);
    }
    return cards;
}

void CardSaver::work() {
    is_waiting_to_retry_ = false;
    if (write(next_unsaved(CARDS_A_TURN)) && (!unsaved_.empty() || write_order(NUMBERS_A_TURN))) {
        if (!unsaved_.empty() || !unwritten_order_.isEmpty()) timer_.start(0ms);
        return;
    }
    retry_later();
}

void CardSaver::retry_later() {
    if (is_closed_) return;
    is_waiting_to_retry_ = true;
    timer_.start(std::clamp(20 * std::chrono::milliseconds(last_try_.elapsed()), SOONEST_RETRY, LATEST_RETRY));
}

void CardSaver::keep_waiting_cards() { waiting_cards_.keep(rows_of(next_unsaved(unsaved_.size()))); }

bool CardSaver::write(const QList<Card*>& cards) {
    if (cards.isEmpty()) return true;
    const QList<StoredCard> rows = rows_of(cards);
    if (!attempt_write(u"save"_s, [&rows](DatabaseManager& store) { store.save_many_cards(rows); })) return false;
    for (Card* const card : cards) {
        card->mark_saved();
        unsaved_.erase(card->id);
        holds_.remove(card->id);
    }
    if (waiting_cards_.are_kept()) keep_waiting_cards();
    return true;
}

/// From the end: a new card on top moves all others on, and what is written in parts keeps their order meanwhile.
bool CardSaver::write_order(qsizetype most) {
    if (unwritten_order_.isEmpty()) return true;
    const qsizetype first = std::max<qsizetype>(unwritten_order_.size() - most, 0);
    const QStringList part = unwritten_order_.mid(first);
    const auto renumber = [&](DatabaseManager& store) { store.update_card_numbers(part, static_cast<int>(first) + 1); };
    if (!attempt_write(u"renumber"_s, renumber)) return false;
    unwritten_order_.resize(first);
    return true;
}

bool CardSaver::save(const QList<Card*>& cards) {
    for (Card* const card : cards) unsaved_[card->id] = card;
    return !is_closed_ && !is_held_back_ && !is_waiting_to_retry_ && write_or_retry(cards);
}

bool CardSaver::save_at_once(Card& card, const std::shared_ptr<const void>& hold) {
    unsaved_[card.id] = &card;
    const bool is_saved = !is_closed_ && !is_held_back_ && write_or_retry({&card});
    if (is_saved || !is_locked_) return is_saved;
    keep_waiting_cards();
    if (hold) holds_.insert(card.id, hold);
    return false;
}

bool CardSaver::write_or_retry(const QList<Card*>& cards) {
    const bool is_written = write(cards);
    if (!is_written) retry_later();
    return is_written;
}

bool CardSaver::flush(std::chrono::milliseconds patience) {
    const QScopedValueRollback waiting(patience_, patience);
    timer_.stop();
    is_waiting_to_retry_ = false;
    if (is_held_back_) return unsaved_.empty() && unwritten_order_.isEmpty();
    if (write(next_unsaved(unsaved_.size())) && write_order(unwritten_order_.size())) return true;
    retry_later();
    return false;
}

// --- The whole list --------------------------------------------------------------------------------------------------

bool CardSaver::remove(const QList<Card*>& cards) {
    QStringList ids;
    for (const Card* const card : cards) ids.append(card->id);
    const QScopedValueRollback waiting(patience_, patience::SHORT);
    // A store that could never be opened has none of them.
    if (store_ && !attempt(u"delete"_s, [&ids](DatabaseManager& store) { store.delete_multiple_cards(ids); })) {
        emit deletion_failed(last_failure_);
        return false;
    }
    forget(cards);
    return true;
}

void CardSaver::forget(const QList<Card*>& cards) {
    for (const Card* const card : cards) {
        unsaved_.erase(card->id);
        holds_.remove(card->id);
    }
    if (waiting_cards_.are_kept()) keep_waiting_cards();
}

void CardSaver::renumber(const QList<Card*>& cards) {
    unwritten_order_.clear();
    for (const Card* const card : cards) unwritten_order_.append(card->id);
    wait_for(GATHER);
}

int CardSaver::save_all(const QList<Card*>& cards, std::chrono::milliseconds patience) {
    const QScopedValueRollback waiting(patience_, patience);
    QList<Card*> changed = cards;
    changed.removeIf([](const Card* card) { return card->is_saved(); });
    for (Card* const card : changed) unsaved_[card->id] = card;
    timer_.stop();
    is_waiting_to_retry_ = false;
    if (write(changed)) {
        renumber(cards);
        return write_order(unwritten_order_.size()) ? 0 : static_cast<int>(cards.size());
    }
    retry_later();
    if (is_locked_ || !store_) return static_cast<int>(changed.size());  // one by one, each would wait in vain
    return static_cast<int>(std::ranges::count_if(changed, [this](Card* card) { return !write({card}); }));
}
