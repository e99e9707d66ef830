/*
 * Collects changes to cards on the GUI thread and writes them in batches on the store's thread.
 * The public methods add to `pending_` and start a timer; when it fires, write_pending() moves the
 * batch to `writing_` and sends a copy of its data to the worker, with at most one write under
 * way. The result passes through handle_report() to on_written(), which merges a failed batch back
 * into `pending_` and schedules the next attempt. Reads, repairs and closing use the same job
 * queue, so they run in the order in which they were requested.
 */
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

constexpr auto CARD_SAVE_DELAY = 700ms;
constexpr auto PENDING_POLL_INTERVAL = 250ms;
constexpr auto CARD_SAVE_RETRY_DELAY = 1s;
constexpr auto STORE_WRITE_TIMEOUT = 15s;  // idle timeout: starts again whenever data is written to disk

}  // namespace

CardSaver::CardSaver(const QString& path, const QSettings& settings, QObject* parent)
    : QObject(parent),
      worker_(std::make_shared<StoreWorker>(path)),
      settings_(settings),
      is_auto_save_on_(AUTO_SAVE_ON_EXIT.read(settings)) {
    // The timer fires once per schedule_write(), so anything still pending after a write needs to
    // be scheduled again; on_written() does that.
    timer_.setSingleShot(true);
    connect(&timer_, &QTimer::timeout, this, &CardSaver::write_pending);
}

/// Queues `work` for the store's thread, which runs one job at a time. When `work` has finished, calls `on_done` with
/// its result on the GUI thread.
template <typename Work, typename OnDone>
void CardSaver::run_on_store_thread(Work work, OnDone on_done) {
    // The job holds its own reference to the worker, so the worker outlives this object if a job
    // is still running when it is destroyed.
    run_in_background(
        pools::store(), this, [worker = worker_, work = std::move(work)] { return work(*worker); },
        [this, on_done = std::move(on_done)](const TaskResult<std::invoke_result_t<Work&, StoreWorker&>>& result) {
            std::invoke_result_t<Work&, StoreWorker&> report;
            // A job that failed without a result becomes a default report with only `problem` set,
            // so that handlers deal with a single kind of failure.
            if (result)
                report = *result;
            else
                report.problem = result.error().message;
            // This comes before `on_done`, so that `last_report_` is up to date and directly
            // connected receivers of store_replaced() have queued their rewrite by the time the
            // result is handled.
            handle_report(report);
            on_done(report);
        });
}

void CardSaver::handle_report(const StoreReport& report) {
    const StoreReport previous = std::exchange(last_report_, report);
    // Such a report has no usable row counts. Keeping the previous ones lets count_unlisted()
    // continue with the last known state.
    if (!report.problem.isEmpty() || report.is_locked) {
        last_report_.rows = previous.rows;
        last_report_.session_rows = previous.session_rows;
    }
    // Retries can fail with the same problem every second; only a change of the text is logged.
    if (!report.problem.isEmpty() && report.problem != previous.problem)
        log_warning(u"The card store: "_s + report.problem);
    last_report_.replaced.clear();  // frees memory: this list can be large, and nothing reads it later
    for (const StoreReplacement& store : report.replaced) emit store_replaced(store);
    if (report.is_newer && !std::exchange(has_found_newer_store_, true)) emit newer_store_found();
    if (report.has_lost_pending) emit pending_changes_lost();
}

// --- Collecting changes ----------------------------------------------------------------------------------------------

/// Starts the timer, but never postpones an earlier deadline, so that changes are also saved during continuous typing.
void CardSaver::schedule_write(std::chrono::milliseconds delay) {
    // For example, with 200 ms left, a call with 700 ms changes nothing, while a call with 0 ms
    // restarts the timer to fire at once.
    if (!timer_.isActive() || timer_.remainingTimeAsDuration() > delay) timer_.start(delay);
}

void CardSaver::save_soon(Card& card) {
    // Only the pointer is stored, under the card's ID. Repeated edits therefore share one entry,
    // and write_pending() reads the values that the card has at that time.
    pending_.cards[card.id] = &card;
    schedule_write(CARD_SAVE_DELAY);
}

void CardSaver::save_now(const QList<Card*>& cards) {
    for (Card* const card : cards) pending_.cards[card->id] = card;
    // Even with 0 ms, the write starts from the event loop, so several calls in a row end up in
    // one batch.
    schedule_write(0ms);
}

void CardSaver::remove(const QList<Card*>& cards) {
    for (const Card* const card : cards) pending_.changes.deleted.append(card->id);
    schedule_write(0ms);
}

void CardSaver::restore(const QList<Card*>& cards) {
    if (cards.isEmpty()) return;
    QStringList ids;
    for (const Card* const card : cards) ids.append(card->id);
    pending_.changes.undelete(ids);
    save_now(cards);
}

void CardSaver::renumber(const QList<Card*>& cards) {
    // `order_` outlives the batch, because requeue(), rewrite_all() and apply_settings() must be
    // able to send the complete order again.
    order_.clear();
    order_.reserve(cards.size());
    for (const Card* const card : cards) order_.append(card->id);
    pending_.changes.order = order_;
    schedule_write(CARD_SAVE_DELAY);
}

void CardSaver::save_submission(const SubmissionEvent& event, const std::shared_ptr<const void>& guard) {
    pending_.changes.submissions.append(event);
    // Shared ownership keeps the guard alive while the event waits in `pending_` and then in
    // `writing_`.
    if (guard) pending_.guards.append(guard);
    schedule_write(0ms);
}

void CardSaver::save_past_submission(const PastSubmission& submission) {
    // This doesn't start the timer: the submission goes out with the next batch that another call
    // schedules.
    pending_.changes.past_submissions.append(submission);
}

void CardSaver::rewrite_all(const QList<Card*>& cards, const QList<PastSubmission>& submissions) {
    pending_.is_rewrite = true;
    pending_.changes.past_submissions += submissions;
    pending_.changes.order = order_;
    save_now(cards);
}

void CardSaver::apply_settings() {
    const bool is_on = AUTO_SAVE_ON_EXIT.read(settings_);
    if (std::exchange(is_auto_save_on_, is_on) == is_on) return;
    pending_.changes.order = order_;
    schedule_write(0ms);
}

void CardSaver::discard_session_changes() {
    pending_.changes.discards_session = true;
    schedule_write(0ms);
}

// The callback runs once, after the batch that contains it, with an empty string on success or the
// problem otherwise. A batch is written even if it contains nothing but callbacks.
void CardSaver::notify_when_written(const OnWritten& on_written) {
    pending_.callbacks.append(on_written);
    schedule_write(0ms);
}

// --- Writing ---------------------------------------------------------------------------------------------------------

void CardSaver::write_pending() {
    if (is_writing_ || is_released_) return;  // on_written() or reopen() will send the changes
    apply_settings();
    // This must follow apply_settings(), which may have started the timer for an order that is
    // already part of this batch.
    timer_.stop();
    is_writing_ = true;
    // Changes made during the write go into the new, empty `pending_`, so they can't mix with the
    // batch whose outcome is still unknown.
    writing_ = std::exchange(pending_, {});
    // Pointers can have become null since the card was queued, and the loop below dereferences
    // them.
    std::erase_if(writing_.cards, [](const auto& entry) { return !entry.second; });
    StoreChanges changes = writing_.changes;
    changes.keeps_session = is_auto_save_on_;
    changes.cards.reserve(static_cast<qsizetype>(writing_.cards.size()));
    // The records are built here, on the GUI thread, so that the store's thread never touches a
    // card that the user may be editing.
    for (const auto& [id, card] : writing_.cards) changes.cards.append({id, card->number(), card->record_to_store()});
    run_on_store_thread(
        [changes = std::move(changes), is_rewrite = writing_.is_rewrite,
         file = last_report_.file_number](StoreWorker& worker) {
            const StoreReport report = worker.write(changes, file);
            // If the store's file has been replaced again, this rewrite isn't the last one: the receiver of the signal
            // store_replaced() will call rewrite_all() once more.
            const bool is_replaced_again = !report.replaced.isEmpty();
            const bool is_complete = report.is_saved && !report.is_pending && !is_replaced_again;
            return is_rewrite && is_complete ? worker.reset_snapshots() : report;
        },
        [this](const StoreReport& report) { on_written(report); });
}

void CardSaver::on_written(const StoreReport& report) {
    is_writing_ = false;
    const Batch batch = std::exchange(writing_, {});
    // Read these before requeue(), which adds the batch's own changes to the pending ones.
    const QStringList changed_since = pending_.changes.undeleted + pending_.changes.deleted;
    if (report.is_saved)
        has_reported_failure_ = false;
    else
        requeue(batch, report);
    if (!batch.changes.deleted.isEmpty() && !report.is_saved && report.was_opened) {
        QStringList ids = batch.changes.deleted;
        // A later deletion or restoration overrides this one. If a card was deleted in this batch
        // and restored during the write, for example, its failed deletion no longer matters.
        ids.removeIf([&changed_since](const QString& id) { return changed_since.contains(id); });
        if (!ids.isEmpty()) emit removal_failed(ids, report.problem);
    }
    // The loop runs over the local batch, so a callback may call notify_when_written() without
    // changing the list being iterated.
    for (const OnWritten& callback : batch.callbacks) callback(report.is_saved ? QString() : report.problem);

    // A pending write is polled by sending another batch, even an empty one. Otherwise, remaining
    // changes follow immediately after a success, or after 1 s if the write failed.
    if (report.is_pending)
        schedule_write(PENDING_POLL_INTERVAL);
    else if (has_pending() && !timer_.isActive())
        schedule_write(report.is_saved ? 0ms : CARD_SAVE_RETRY_DELAY);
}

/// Adds the changes in a failed batch to the pending ones again, except for deletions: the deleted cards return to the
/// list. They stay deleted only if the store has not been opened since the program started: in that case, it doesn't
/// contain them.
void CardSaver::requeue(Batch batch, const StoreReport& report) {
    if (!report.was_opened)
        for (const QString& id : std::as_const(batch.changes.deleted)) batch.cards.erase(id);
    // Check this before merge(), which moves entries out of the batch.
    const bool has_lost_work = !batch.cards.empty() || !batch.changes.submissions.isEmpty();
    // merge() keeps entries that already exist in `pending_`. The lists below put the batch's
    // items first, so that they stay in chronological order.
    pending_.cards.merge(batch.cards);
    pending_.changes.submissions = batch.changes.submissions + pending_.changes.submissions;
    pending_.changes.past_submissions = batch.changes.past_submissions + pending_.changes.past_submissions;
    pending_.changes.undeleted = batch.changes.undeleted + pending_.changes.undeleted;
    pending_.changes.order = order_;
    pending_.changes.discards_session |= batch.changes.discards_session;
    pending_.is_rewrite |= batch.is_rewrite;
    // Reported once per series of failures; on_written() resets the flag after a successful write.
    if (has_lost_work && !std::exchange(has_reported_failure_, true)) emit failed(report.problem);
}

bool CardSaver::has_pending() const {
    return !pending_.cards.empty() || !pending_.changes.is_empty() || !pending_.callbacks.isEmpty();
}

// --- The program's end -----------------------------------------------------------------------------------------------

/// Processes events until a job is done, or until no data has been written for STORE_WRITE_TIMEOUT.
void CardSaver::process_events_until(const std::shared_ptr<const bool>& is_done) {
    int writes = disk_progress::write_count();
    for (QDeadlineTimer end(STORE_WRITE_TIMEOUT); !*is_done && !end.hasExpired();) {
        // Any progress restarts the full timeout: a write to disk after 14 s allows another 15 s
        // from then on.
        if (disk_progress::write_count() != writes) end.setRemainingTime(STORE_WRITE_TIMEOUT);
        writes = disk_progress::write_count();
        pools::store().waitForDone(10);
        // Results arrive through the event loop, so it must run here. User input is held back so
        // that nothing is edited meanwhile.
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
    }
}

QString CardSaver::write_all() {
    if (is_released_) return u"A backup is being restored. Try again when it has finished."_s;
    // This text is the result if the wait times out. Both values are shared because the callback
    // may still run after this function has returned.
    const auto problem = std::make_shared<QString>(u"The disk is not responding."_s);
    const auto is_done = std::make_shared<bool>(false);
    notify_when_written([problem, is_done](const QString& reason) {
        *problem = reason;
        *is_done = true;
    });
    process_events_until(is_done);
    return *problem;
}

void CardSaver::close() {
    write_all();
    const auto is_done = std::make_shared<bool>(false);
    repair_if_damaged([is_done] { *is_done = true; });
    process_events_until(is_done);
    constexpr int MAX_REPLACED_FILES =
        10;  // store files to write before giving up, if another program keeps replacing them
    // Writing can reveal that the file was replaced, which queues another rewrite. The loop
    // repeats until nothing is left, a write fails or the limit is reached.
    for (int i = 0; i < MAX_REPLACED_FILES && (has_pending() || is_writing_); ++i)
        if (!write_all().isEmpty()) break;
    // From here on, write_pending() does nothing, so no write can be queued behind end().
    is_released_ = true;
    *is_done = false;
    run_on_store_thread([](StoreWorker& worker) { return worker.end(); },
                        [is_done](const StoreReport&) { *is_done = true; });
    process_events_until(is_done);
}

// --- The file --------------------------------------------------------------------------------------------------------

void CardSaver::repair_if_damaged(const std::function<void()>& on_done) {
    run_on_store_thread([](StoreWorker& worker) { return worker.repair_if_damaged(); },
                        [on_done](const StoreReport&) { on_done(); });
}

void CardSaver::check_if_replaced(const std::function<void(const StoreReport&)>& on_done) {
    run_on_store_thread([](StoreWorker& worker) { return worker.check_if_replaced(); }, on_done);
}

void CardSaver::release_file(const std::function<void(const StoreReport&)>& on_released) {
    // The file is closed after the pending changes have been written, or after that attempt has
    // failed. Setting `is_released_` first holds back later changes until reopen().
    notify_when_written([this, on_released](const QString&) {
        is_released_ = true;
        run_on_store_thread([](StoreWorker& worker) { return worker.close(); }, on_released);
    });
}

KnownSubmissions CardSaver::unsaved_submissions() const {
    KnownSubmissions submissions{.past = pending_.changes.past_submissions};
    for (const auto& [id, card] : pending_.cards)
        if (card) submissions.listings.append({id, card->number(), card->record_to_store()});
    return submissions;
}

void CardSaver::discard_pending() {
    pending_ = {};
    // Without this, a later rewrite or retry would send the order of the discarded list.
    order_.clear();
}

void CardSaver::reopen() {
    is_released_ = false;
    // This job is queued before the timer can fire, so the file is open again when the changes
    // collected in the meantime are written.
    run_on_store_thread([](StoreWorker& worker) { return worker.reopen(); }, [](const StoreReport&) {});
    schedule_write(0ms);
}

void CardSaver::read_ids(DatabaseManager::CardSet set,
                         const std::function<void(const StoreWorker::IdsReport&)>& on_read) {
    run_on_store_thread([set](StoreWorker& worker) { return worker.card_ids(set); }, on_read);
}

void CardSaver::read_cards(const QStringList& ids,
                           const std::function<void(const StoreWorker::CardsReport&)>& on_read) {
    run_on_store_thread([ids](StoreWorker& worker) { return worker.load_cards(ids); }, on_read);
}

void CardSaver::read_past_submissions(const std::function<void(const StoreWorker::SubmissionsReport&)>& on_read) {
    run_on_store_thread([](StoreWorker& worker) { return worker.past_submissions(); }, on_read);
}

int CardSaver::count_unlisted() const {
    // With auto-save on, 120 stored rows and 100 listed cards give 20. Listed cards that aren't
    // stored yet could make the difference negative, hence the lower limit of 0.
    return std::max(
        0, last_report_.rows - (is_auto_save_on_ ? static_cast<int>(order_.size()) : last_report_.session_rows));
}
