#include "store/list/card_saver.h"

#include "foundation/background_task.h"
#include "foundation/debug_log.h"
#include "foundation/disk_progress.h"
#include "store/records/store_settings.h"

#include <QCoreApplication>
#include <QDeadlineTimer>

#include <algorithm>
#include <utility>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr auto GATHER = 700ms;
constexpr auto LOOK_AGAIN = 250ms;  // whether another program has let the store go
constexpr auto RETRY = 1s;
constexpr auto LONGEST_WRITE = 15s;  // it waits for the disk up to four times

}  // namespace

CardSaver::CardSaver(const QString& path, const QSettings& settings, QObject* parent)
    : QObject(parent),
      keeper_(std::make_shared<StoreKeeper>(path)),
      settings_(settings),
      keeps_all_(AUTO_SAVE_ON_EXIT.read(settings)) {
    timer_.setSingleShot(true);
    connect(&timer_, &QTimer::timeout, this, &CardSaver::send);
}

/// Everything that the store does, one after another on its thread.
template <typename Work, typename Deliver>
void CardSaver::ask(Work work, Deliver deliver) {
    run_in_background(
        pools::store(), this, [keeper = keeper_, work = std::move(work)] { return work(*keeper); },
        [this, deliver = std::move(deliver)](const TaskResult<std::invoke_result_t<Work&, StoreKeeper&>>& result) {
            std::invoke_result_t<Work&, StoreKeeper&> answer;
            if (result)
                answer = *result;
            else
                answer.problem = result.error().message;
            take_in(answer);
            deliver(answer);
        });
}

void CardSaver::take_in(const StoreReport& report) {
    const StoreReport before = std::exchange(last_, report);
    if (!report.problem.isEmpty() || report.is_locked) {
        last_.rows = before.rows;
        last_.undecided_rows = before.undecided_rows;
    }
    if (!report.problem.isEmpty() && report.problem != before.problem)
        log_warning(u"The card store: "_s + report.problem);
    last_.replaced.clear();  // it may be large
    for (const ReplacedStore& store : report.replaced) emit replaced(store);
    if (report.is_newer && !std::exchange(has_found_newer_store_, true)) emit newer_store_found();
    if (report.has_lost_waiting) emit waiting_lost();
}

// --- What has changed ------------------------------------------------------------------------------------------------

/// Never later than what was promised before: who types without a pause is saved, too.
void CardSaver::send_in(std::chrono::milliseconds delay) {
    if (!timer_.isActive() || timer_.remainingTimeAsDuration() > delay) timer_.start(delay);
}

void CardSaver::save_soon(Card& card) {
    waiting_.cards[card.id] = &card;
    send_in(GATHER);
}

void CardSaver::save_now(const QList<Card*>& cards) {
    for (Card* const card : cards) waiting_.cards[card->id] = card;
    send_in(0ms);
}

void CardSaver::remove(const QList<Card*>& cards) {
    for (const Card* const card : cards) waiting_.changes.deleted.append(card->id);
    send_in(0ms);
}

void CardSaver::restore(const QList<Card*>& cards) {
    if (cards.isEmpty()) return;
    QStringList ids;
    for (const Card* const card : cards) ids.append(card->id);
    waiting_.changes.bring_back(ids);
    save_now(cards);
}

void CardSaver::renumber(const QList<Card*>& cards) {
    order_.clear();
    order_.reserve(cards.size());
    for (const Card* const card : cards) order_.append(card->id);
    waiting_.changes.order = order_;
    send_in(GATHER);
}

void CardSaver::note_sent(const SentCard& card, const std::shared_ptr<const void>& hold) {
    waiting_.changes.sent.append(card);
    if (hold) waiting_.holds.append(hold);
    send_in(0ms);
}

void CardSaver::keep_trace(const EarlierListing& trace) { waiting_.changes.traces.append(trace); }

void CardSaver::save_anew(const QList<Card*>& cards, const QList<EarlierListing>& traces) {
    waiting_.is_anew = true;
    waiting_.changes.traces += traces;
    waiting_.changes.order = order_;
    save_now(cards);
}

void CardSaver::follow_settings() {
    const bool keeps_all = AUTO_SAVE_ON_EXIT.read(settings_);
    if (std::exchange(keeps_all_, keeps_all) == keeps_all) return;
    waiting_.changes.order = order_;
    send_in(0ms);
}

void CardSaver::end_without_saving() {
    waiting_.changes.ends_without_saving = true;
    send_in(0ms);
}

void CardSaver::when_written(const Written& done) {
    waiting_.listeners.append(done);
    send_in(0ms);
}

// --- To the store ----------------------------------------------------------------------------------------------------

void CardSaver::send() {
    if (is_sending_ || is_released_) return;  // it goes on afterwards
    follow_settings();
    timer_.stop();
    is_sending_ = true;
    sent_ = std::exchange(waiting_, {});
    std::erase_if(sent_.cards, [](const auto& entry) { return !entry.second; });
    StoreChanges changes = sent_.changes;
    changes.keeps_all = keeps_all_;
    changes.cards.reserve(static_cast<qsizetype>(sent_.cards.size()));
    for (const auto& [id, card] : sent_.cards) changes.cards.append({id, card->number(), card->record_to_store()});
    ask(
        [changes = std::move(changes), is_anew = sent_.is_anew, file = last_.file](StoreKeeper& keeper) {
            const StoreReport report = keeper.write(changes, file);
            const bool goes_anew = !report.replaced.isEmpty();  // once more, since the list has to hear of that file
            return is_anew && report.is_safe && !report.is_pending && !goes_anew ? keeper.keep_as_they_are() : report;
        },
        [this](const StoreReport& report) { on_written(report); });
}

void CardSaver::on_written(const StoreReport& report) {
    is_sending_ = false;
    const Batch batch = std::exchange(sent_, {});
    if (report.is_safe)
        is_failing_ = false;
    else
        take_back_unsaved(batch, report);
    if (!batch.changes.deleted.isEmpty() && !report.is_safe && report.is_open) {
        QStringList ids = batch.changes.deleted;
        const QStringList since = waiting_.changes.restored + waiting_.changes.deleted;
        ids.removeIf([&since](const QString& id) { return since.contains(id); });
        if (!ids.isEmpty()) emit removal_failed(ids, report.problem);
    }
    for (const Written& done : batch.listeners) done(report.is_safe ? QString() : report.problem);

    if (report.is_pending)
        send_in(LOOK_AGAIN);
    else if (is_anything_waiting() && !timer_.isActive())
        send_in(report.is_safe ? 0ms : RETRY);
}

/// It goes along with the next try, before whatever has changed since. Deletions don't: the cards come back.
void CardSaver::take_back_unsaved(Batch batch, const StoreReport& report) {
    if (!report.is_open)
        for (const QString& id : std::as_const(batch.changes.deleted)) batch.cards.erase(id);  // these have gone
    const bool has_lost_work = !batch.cards.empty() || !batch.changes.sent.isEmpty();
    waiting_.cards.merge(batch.cards);
    waiting_.changes.sent = batch.changes.sent + waiting_.changes.sent;
    waiting_.changes.traces = batch.changes.traces + waiting_.changes.traces;
    waiting_.changes.restored = batch.changes.restored + waiting_.changes.restored;
    waiting_.changes.order = order_;
    waiting_.changes.ends_without_saving |= batch.changes.ends_without_saving;
    waiting_.is_anew |= batch.is_anew;
    if (has_lost_work && !std::exchange(is_failing_, true)) emit failed(report.problem);
}

bool CardSaver::is_anything_waiting() const {
    return !waiting_.cards.empty() || !waiting_.changes.is_empty() || !waiting_.listeners.isEmpty();
}

// --- The program's end -----------------------------------------------------------------------------------------------

/// As long as the disk goes on taking what is written, however slowly.
void CardSaver::turn_until(const std::shared_ptr<const bool>& is_done) {
    int writes = disk_progress::count_writes();
    for (QDeadlineTimer end(LONGEST_WRITE); !*is_done && !end.hasExpired();) {
        if (disk_progress::count_writes() != writes) end.setRemainingTime(LONGEST_WRITE);
        writes = disk_progress::count_writes();
        pools::store().waitForDone(10);
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
    }
}

QString CardSaver::write_all() {
    if (is_released_) return u"The listings' file is being replaced."_s;
    const auto problem = std::make_shared<QString>(u"The disk does not answer."_s);
    const auto is_done = std::make_shared<bool>(false);
    when_written([problem, is_done](const QString& reason) {
        *problem = reason;
        *is_done = true;
    });
    turn_until(is_done);
    return *problem;
}

void CardSaver::close() {
    write_all();
    const auto is_done = std::make_shared<bool>(false);
    check([is_done] { *is_done = true; });
    turn_until(is_done);
    constexpr int MOST_FILES = 10;  // of others, each of which may come while the list is being written
    for (int i = 0; i < MOST_FILES && (is_anything_waiting() || is_sending_); ++i)
        if (!write_all().isEmpty()) break;
    is_released_ = true;
    *is_done = false;
    ask([](StoreKeeper& keeper) { return keeper.end(); }, [is_done](const StoreReport&) { *is_done = true; });
    turn_until(is_done);
}

// --- The file --------------------------------------------------------------------------------------------------------

void CardSaver::check(const std::function<void()>& done) {
    ask([](StoreKeeper& keeper) { return keeper.check(); }, [done](const StoreReport&) { done(); });
}

void CardSaver::look(const std::function<void(const StoreReport&)>& done) {
    ask([](StoreKeeper& keeper) { return keeper.look(); }, done);
}

void CardSaver::release_file(const std::function<void(const StoreReport&)>& released) {
    when_written([this, released](const QString&) {
        is_released_ = true;
        ask([](StoreKeeper& keeper) { return keeper.close(); }, released);
    });
}

OnlineFacts CardSaver::unsaved_facts() const {
    OnlineFacts facts{.traces = waiting_.changes.traces};
    for (const auto& [id, card] : waiting_.cards)
        if (card) facts.listings.append({id, card->number(), card->record_to_store()});
    return facts;
}

void CardSaver::forget_all() {
    waiting_ = {};
    order_.clear();
}

void CardSaver::reopen() {
    is_released_ = false;
    ask([](StoreKeeper& keeper) { return keeper.reopen(); }, [](const StoreReport&) {});
    send_in(0ms);
}

void CardSaver::read_ids(DatabaseManager::Which which, const std::function<void(const StoreKeeper::Ids&)>& deliver) {
    ask([which](StoreKeeper& keeper) { return keeper.card_ids(which); }, deliver);
}

void CardSaver::read_cards(const QStringList& ids, const std::function<void(const StoreKeeper::Cards&)>& deliver) {
    ask([ids](StoreKeeper& keeper) { return keeper.load_cards(ids); }, deliver);
}

void CardSaver::read_sent(const std::function<void(const StoreKeeper::Sent&)>& deliver) {
    ask([](StoreKeeper& keeper) { return keeper.earlier_listings(); }, deliver);
}

int CardSaver::count_others() const {
    return std::max(0, last_.rows - (keeps_all_ ? static_cast<int>(order_.size()) : last_.undecided_rows));
}
