#include "store/list/card_loader.h"

#include "foundation/debug_log.h"
#include "store/list/card_deck.h"
#include "store/list/card_saver.h"

#include <chrono>
#include <utility>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr qsizetype CARDS_A_TURN = 100;  // less than a hand notices
constexpr auto LOCK_POLL_INTERVAL = 250ms;
constexpr int WORTH_TELLING_MS = 5000;

}  // namespace

CardLoader::CardLoader(CardSaver& saver, CardDeck& deck, QObject* parent)
    : QObject(parent), saver_(saver), deck_(deck) {}

void CardLoader::start(DatabaseManager::Which which) {
    ++number_;
    which_ = which;
    ids_.clear();
    processed_ = 0;
    is_loading_ = true;
    problems_.clear();
    note_progress();
    read_ids();
}

void CardLoader::stop() { is_loading_ = false; }

/// The store answers in its own time, perhaps after the next start.
template <typename Answer>
auto CardLoader::for_this_load(void (CardLoader::*take_in)(const Answer&)) {
    return [this, alive = QPointer(this), number = number_, take_in](const Answer& answer) {
        if (alive && is_loading_ && number == number_) (this->*take_in)(answer);
    };
}

/// Looks again by itself when only another program or the user can help; after some seconds the user is told and works
/// on.
bool CardLoader::must_wait(const StoreReport& report, void (CardLoader::*again)()) {
    if (!report.is_refused) return false;
    QTimer::singleShot(LOCK_POLL_INTERVAL, this, [this, number = number_, again] {
        if (is_loading_ && number == number_) (this->*again)();
    });
    const bool is_reported = report.is_newer;  // at once, by CardSaver::newer_store_found
    if (!is_reported && since_progress_.hasExpired(WORTH_TELLING_MS) && !std::exchange(has_told_, true))
        emit held_up(report.problem);
    return true;
}

/// Whoever was told that it waits sees it go on, and has to hear it when it waits again.
void CardLoader::note_progress() {
    since_progress_.start();
    has_told_ = false;
}

void CardLoader::read_ids() { saver_.read_ids(which_, for_this_load(&CardLoader::take_in_ids)); }

void CardLoader::take_in_ids(const StoreKeeper::Ids& answer) {
    if (must_wait(answer, &CardLoader::read_ids)) return;
    note_progress();
    if (!answer.problem.isEmpty()) {
        is_loading_ = false;
        emit failed(answer.problem);
        return;
    }
    ids_ = answer.ids;
    ids_.removeIf([this](const QString& id) { return deck_.has_card(id); });
    if (ids_.isEmpty()) return finish();
    emit progress(0, static_cast<int>(ids_.size()));
    read_next();
}

void CardLoader::read_next() {
    saver_.read_cards(ids_.mid(processed_, CARDS_A_TURN), for_this_load(&CardLoader::take_in_cards));
}

void CardLoader::take_in_cards(const StoreKeeper::Cards& answer) {
    if (must_wait(answer, &CardLoader::read_next)) return;
    note_progress();
    const QStringList wanted = ids_.mid(processed_, CARDS_A_TURN);
    processed_ += wanted.size();
    const auto note_failure = [this](const QString& id, const QString& reason) {
        problems_.append(u"Card ID '%1' failed: %2"_s.arg(id, reason));
    };
    if (!answer.problem.isEmpty())
        for (const QString& id : wanted) note_failure(id, answer.problem);
    if (processed_ < ids_.size()) read_next();  // while these come into the list
    for (const StoredCard& card : answer.cards)
        if (!card.data) note_failure(card.id, u"its stored record is damaged"_s);
    deck_.append_stored_cards(answer.cards);
    emit progress(static_cast<int>(processed_), static_cast<int>(ids_.size()));
    if (processed_ == ids_.size()) finish();
}

void CardLoader::finish() {
    is_loading_ = false;
    if (!ids_.isEmpty()) deck_.renumber();
    emit finished(std::exchange(problems_, {}));
}
