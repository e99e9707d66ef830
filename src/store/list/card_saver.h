#pragma once

#include "store/database/store_worker.h"
#include "store/list/card.h"

#include <QObject>
#include <QPointer>
#include <QSettings>
#include <QTimer>

#include <functional>
#include <map>
#include <memory>

/// Saves changes to the cards. Collects them for a moment, then writes them in one transaction on the store's thread,
/// without blocking the GUI. Retries failed writes except deletions, and reports failures by signals.
class CardSaver : public QObject {
    Q_OBJECT

public:
    CardSaver(const QString& path, const QSettings& settings, QObject* parent = nullptr);

    void save_soon(Card& card);                ///< writes the card after a short delay
    void save_now(const QList<Card*>& cards);  ///< writes the cards as soon as possible, in one transaction
    void remove(const QList<Card*>& cards);    ///< deletes the cards from the store; see removal_failed()
    void restore(const QList<Card*>& cards);   ///< undoes remove(), as if the cards had never been deleted
    void renumber(const QList<Card*>& cards);  ///< saves the order of the list; `cards` must contain all of its cards

    /// Writes a submission event as soon as possible. Keeps a copy of `guard` until the write has succeeded or failed,
    /// so that a run can wait for that.
    void save_submission(const SubmissionEvent& event, const std::shared_ptr<const void>& guard = {});

    /// Saves the submission together with the next change, or at the latest when the program ends.
    void save_past_submission(const PastSubmission& submission);

    /// Writes the whole list and past submissions to the store. Call this after store_replaced(), since the new file
    /// may lack some of them.
    void rewrite_all(const QList<Card*>& cards, const QList<PastSubmission>& submissions);

    /// Applies the setting "Auto-save Cards on Exit". Switching it on keeps all changes of this session so far: closing
    /// without saving no longer discards them, even if the setting is switched off again.
    void apply_settings();

    /// Discards the session's unsaved changes when the program ends. Call this if the user closes without saving.
    void discard_session_changes();

    /// `problem` is the reason for a failure; empty on success.
    using OnWritten = std::function<void(const QString& problem)>;
    /// Calls `on_written` when all changes so far are in a file, or when writing them has failed. While the store is
    /// locked, that is the file of pending changes.
    void notify_when_written(const OnWritten& on_written);

    // write_all() and close() process events while they wait, so call them only when the program is about to end.
    QString write_all();  ///< returns why changes could not be written; empty on success
    void close();         ///< writes all changes and closes the store; call it after the last run

    /// Checks the whole store for damage. If it is damaged, replaces the file and emits store_replaced().
    void repair_if_damaged(const std::function<void()>& on_done);

    /// Writes all changes if possible, then closes the store's file, so that a backup can replace it. Later changes
    /// stay pending until reopen().
    void release_file(const std::function<void(const StoreReport&)>& on_released);
    /// Returns the submissions that are not in the store yet: past submissions, and the records of all cards with
    /// unsaved changes. Some of these cards may never have been submitted; transfer_submissions() ignores them.
    KnownSubmissions unsaved_submissions() const;
    void discard_pending();  ///< call this before loading cards from another store
    void reopen();

    /// Checks whether another program has replaced the store's file. If so, store_replaced() is emitted before the
    /// callback runs.
    void check_if_replaced(const std::function<void(const StoreReport&)>& on_done);

    // These functions read the store when running writes have finished. On failure, StoreReport::problem is set.
    void read_ids(DatabaseManager::CardSet set, const std::function<void(const StoreWorker::IdsReport&)>& on_read);
    void read_cards(const QStringList& ids, const std::function<void(const StoreWorker::CardsReport&)>& on_read);
    void read_past_submissions(const std::function<void(const StoreWorker::SubmissionsReport&)>& on_read);

    int count_unsaved() const { return static_cast<int>(pending_.cards.size() + writing_.cards.size()); }
    /// Whether cards whose deletion was already saved have been restored, but not saved again yet.
    bool has_unsaved_restored_cards() const {
        return !pending_.changes.undeleted.isEmpty() || !writing_.changes.undeleted.isEmpty();
    }
    /// Whether another program has locked the store or its pending-changes file.
    bool is_locked() const { return last_report_.is_locked; }
    int count_unlisted() const;  ///< number of saved cards that are not in the list
    /// Path of the preserved copy of a damaged store; empty if no damage has been found since the store was opened.
    const QString& preserved_file() const { return last_report_.preserved_file; }

signals:
    void failed(const QString& reason);  ///< saving has failed; not emitted again until a save has succeeded
    void removal_failed(const QStringList& ids, const QString& reason);
    /// The store's file has been replaced, for example by another program. The receiver must merge the submissions in
    /// `store` into the list, then call rewrite_all().
    void store_replaced(const StoreReplacement& store);
    /// A newer version of the program has written the store or its pending-changes file. Emitted only once.
    void newer_store_found();
    void pending_changes_lost();  ///< the pending-changes file was damaged, so its changes are lost

private:
    /// Changes that are written in one transaction.
    struct Batch {
        StoreChanges changes;
        std::map<QString, QPointer<Card>> cards;  ///< changed cards; their records are read just before the write
        bool is_rewrite = false;                  ///< whether the batch contains the whole list; see rewrite_all()
        QList<std::shared_ptr<const void>> guards;
        QList<OnWritten> callbacks;
    };

    void schedule_write(std::chrono::milliseconds delay);
    void write_pending();
    void on_written(const StoreReport& report);
    void requeue(Batch batch, const StoreReport& report);
    bool has_pending() const;
    void handle_report(const StoreReport& report);
    template <typename Work, typename OnDone>
    void run_on_store_thread(Work work, OnDone on_done);
    static void process_events_until(const std::shared_ptr<const bool>& is_done);

    const std::shared_ptr<StoreWorker> worker_;
    const QSettings& settings_;
    bool is_auto_save_on_;
    QStringList order_;
    Batch pending_;
    Batch writing_;
    StoreReport last_report_;
    bool is_writing_ = false;
    bool is_released_ = false;
    bool has_reported_failure_ = false;
    bool has_found_newer_store_ = false;
    QTimer timer_;
};
