#include "store/list/card_loader.h"

#include "foundation/debug_log.h"
#include "store/list/card_deck.h"
#include "store/list/card_saver.h"

#include <chrono>
#include <utility>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr qsizetype CARDS_PER_BATCH = 100;  // few enough to be inserted without a noticeable delay
constexpr auto LOCK_POLL_INTERVAL = 250ms;
constexpr int DELAY_REPORT_TIMEOUT_MS = 5000;

}  // namespace

CardLoader::CardLoader(CardSaver& saver, CardDeck& deck, QObject* parent)
    : QObject(parent), saver_(saver), deck_(deck) {}

void CardLoader::start(DatabaseManager::CardSet set) {
    ++load_number_;
    set_ = set;
    ids_.clear();
    processed_ = 0;
    is_loading_ = true;
    problems_.clear();
    restart_progress_timer();
    read_ids();
}

void CardLoader::stop() { is_loading_ = false; }

/// Wraps a handler so that it ignores replies that arrive after stop() or after the next start().
template <typename Report>
auto CardLoader::for_current_load(void (CardLoader::*handler)(const Report&)) {
    return [this, alive = QPointer(this), number = load_number_, handler](const Report& report) {
        if (alive && is_loading_ && number == load_number_) (this->*handler)(report);
    };
}

/// Schedules a retry if the store is temporarily unavailable, and returns whether it did. After several seconds without
/// success, emits delayed() once, unless the problem has already been reported.
bool CardLoader::retry_if_unavailable(const StoreReport& report, void (CardLoader::*retry)()) {
    if (!report.can_retry) return false;
    QTimer::singleShot(LOCK_POLL_INTERVAL, this, [this, number = load_number_, retry] {
        if (is_loading_ && number == load_number_) (this->*retry)();
    });
    const bool is_reported = report.is_newer;  // if so, CardSaver::newer_store_found() has reported the problem
    if (!is_reported && since_progress_.hasExpired(DELAY_REPORT_TIMEOUT_MS) &&
        !std::exchange(has_reported_delay_, true))
        emit delayed(report.problem);
    return true;
}

/// Restarts the timeout after which delayed() is emitted, and allows the signal to be emitted again.
void CardLoader::restart_progress_timer() {
    since_progress_.start();
    has_reported_delay_ = false;
}

void CardLoader::read_ids() { saver_.read_ids(set_, for_current_load(&CardLoader::on_ids_read)); }

void CardLoader::on_ids_read(const StoreWorker::IdsReport& report) {
    if (retry_if_unavailable(report, &CardLoader::read_ids)) return;
    restart_progress_timer();
    if (!report.problem.isEmpty()) {
        is_loading_ = false;
        emit failed(report.problem);
        return;
    }
    ids_ = report.ids;
    ids_.removeIf([this](const QString& id) { return deck_.has_card(id); });
    if (ids_.isEmpty()) {
        finish();
        return;
    }
    emit progress(0, static_cast<int>(ids_.size()));
    read_next();
}

void CardLoader::read_next() {
    saver_.read_cards(ids_.mid(processed_, CARDS_PER_BATCH), for_current_load(&CardLoader::on_cards_read));
}

void CardLoader::on_cards_read(const StoreWorker::CardsReport& report) {
    if (retry_if_unavailable(report, &CardLoader::read_next)) return;
    restart_progress_timer();
    const QStringList requested = ids_.mid(processed_, CARDS_PER_BATCH);
    processed_ += requested.size();
    const auto add_problem = [this](const QString& id, const QString& reason) {
        problems_.append(u"Card ID '%1' failed: %2"_s.arg(id, reason));
    };
    if (!report.problem.isEmpty())
        for (const QString& id : requested) add_problem(id, report.problem);
    if (processed_ < ids_.size()) read_next();  // reads the next batch while this one is being inserted
    for (const StoredCard& card : report.cards)
        if (!card.data) add_problem(card.id, u"its stored record is damaged"_s);
    deck_.append_stored_cards(report.cards);
    emit progress(static_cast<int>(processed_), static_cast<int>(ids_.size()));
    if (processed_ == ids_.size()) finish();
}

void CardLoader::finish() {
    is_loading_ = false;
    if (!ids_.isEmpty()) deck_.renumber();
    emit finished(std::exchange(problems_, {}));
}
