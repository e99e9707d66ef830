#include "store/database/store_worker.h"

#include "foundation/debug_log.h"
#include "foundation/files.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {
constexpr auto STORE_LOCK_TIMEOUT = 50ms;

/// Returns a fingerprint of a card's texts, template ID and picture paths. Don't write it to a file: Qt's hash values
/// may differ between versions.
Fingerprint entered_fingerprint(const CardRecord& card) {
    const CardFingerprints parts = card.fingerprints();
    return qHashMulti(0, parts.texts, parts.template_id, parts.front, parts.back);
}

}  // namespace

StoreWorker::StoreWorker(const QString& path) : path_(path), pending_(path) {}

/// Opens the store if it isn't open yet. Then writes pending changes to it, and rolls back the last session if the user
/// closed the program without saving. If there is nothing to write or roll back, leaves the file unchanged, so that
/// cards can be read even if the disk is full.
DatabaseManager& StoreWorker::open() {
    if (is_closed_) throw StoreUnavailable("A backup is being restored. Try again when it has finished.");
    if (!was_opened_) remove_leftovers_of_card_store(path_);
    pending_.read();  // first, so that damage to the pending-changes file is reported even if the store is locked
    if (!store_) store_ = std::make_unique<DatabaseManager>(path_, STORE_LOCK_TIMEOUT);
    pending_.apply_to(*store_);
    if (!has_written_ && store_->has_discarded_session()) store_->roll_back_session();
    was_opened_ = true;
    return *store_;
}

template <typename Report, typename Action>
Report StoreWorker::attempt(Action action) {
    Report report;
    try {
        DatabaseManager& store = open();
        action(store, report);
        report.is_saved = true;
        report.rows = store.count(DatabaseManager::CardSet::All);
        report.session_rows = store.count(DatabaseManager::CardSet::Session);
    } catch (const StoreLocked& lock) {
        report.is_locked = report.can_retry = true;
        report.problem = QString::fromUtf8(lock.what());
    } catch (const NewerStore& newer) {
        report.is_newer = report.can_retry = true;
        report.problem = QString::fromUtf8(newer.what());
    } catch (const StoreUnavailable& error) {
        report.can_retry = true;
        report.problem = QString::fromUtf8(error.what());
    } catch (const std::exception& error) {
        report.problem = QString::fromUtf8(error.what());
    }
    if (store_) {
        report.preserved_file = store_->preserved_file();
        // Set only after the first job. When the program starts, no cards have been loaded until then, so there is
        // nothing to merge with a file that replaces the store.
        store_->set_on_replaced([this](const QString& damaged_file) { on_file_replaced(damaged_file); });
    }
    report.replaced = std::exchange(replaced_, {});
    report.file_number = file_number_;
    report.is_merged = file_number_ == merged_file_;
    report.has_lost_pending = pending_.take_loss_flag();
    report.was_opened = was_opened_;
    return report;
}

// --- Replaced files --------------------------------------------------------------------------------------------------

void StoreWorker::remember_texts(const QList<StoredCard>& cards) {
    for (const StoredCard& card : cards) {
        if (!card.data) continue;
        const Fingerprint texts = entered_fingerprint(*card.data);
        if (!known_texts_.contains(card.id, texts)) known_texts_.insert(card.id, texts);
    }
}

/// Returns whether writing the card list to the store would lose content of this stored card. It would if other
/// versions of the card are known, but this one was never loaded, written or preserved in a copy of the store.
bool StoreWorker::would_lose_texts(const StoredCard& card) const {
    return known_texts_.contains(card.id) && !known_texts_.contains(card.id, entered_fingerprint(*card.data));
}

/// Reads the submissions from the store's new file, and preserves a copy of that file if writing the card list to it
/// would lose content. Must run before the first write to the new file. `damaged_file` is the path of the preserved old
/// file if that was damaged; otherwise empty.
void StoreWorker::on_file_replaced(const QString& damaged_file) {
    constexpr qsizetype CARDS_PER_BATCH = 500;
    const int file_number = file_number_;
    StoreReplacement replaced{.damaged_file = damaged_file, .submissions = {.past = store_->archived_submissions()}};
    QList<StoredCard> overwritten;
    const QStringList ids = store_->card_ids();
    for (qsizetype i = 0; i < ids.size(); i += CARDS_PER_BATCH)
        for (const StoredCard& card : store_->load_cards(ids.mid(i, CARDS_PER_BATCH))) {
            if (!card.data) continue;
            if (PastSubmission::from_record(card.id, *card.data)) replaced.submissions.listings.append(card);
            if (would_lose_texts(card)) overwritten.append(card);
        }
    // If the file was replaced again during this call, a nested call has already reported the newest file.
    if (file_number_ != file_number) return;
    if (!overwritten.isEmpty()) replaced.copy = preserve_copy();
    // A copy of the store now preserves the overwritten texts. Remember them, so that no second copy is made if another
    // file with the same texts replaces the store.
    remember_texts(overwritten);
    replaced_.append(replaced);
    ++file_number_;
}

QString StoreWorker::preserve_copy() const {
    const QString copy = files::preserved_copy_path(path_, u"replaced"_s);
    try {
        copy_card_store(path_, copy);
    } catch (...) {
        QFile::remove(copy);
        throw;
    }
    files::make_private(copy);
    return copy;
}

// --- Jobs ------------------------------------------------------------------------------------------------------------

StoreReport StoreWorker::write(StoreChanges changes, int merged_file) {
    // `is_start` makes the store remove data of the last session. Without changes, the store must write nothing,
    // since writing would fail on a full disk.
    changes.is_start = !has_written_ && !changes.is_empty();
    merged_file_ = merged_file;
    StoreReport report = attempt([&](DatabaseManager& store, auto&) {
        if (merged_file == file_number_) store.mark_merged();
        store.write(changes);
    });
    remember_texts(changes.cards);
    for (const QString& id : std::as_const(changes.deleted)) known_texts_.remove(id);
    if (report.is_locked || report.is_newer)
        report.is_saved = report.is_pending =
            pending_.add(changes, store_ ? store_->state() : QByteArray(), report.problem);
    if (report.is_saved && !changes.is_empty()) has_written_ = true;
    return report;
}

StoreReport StoreWorker::reset_snapshots() {
    return attempt([](DatabaseManager& store, auto&) { store.reset_snapshots(); });
}

StoreReport StoreWorker::check_if_replaced() {
    return attempt([](DatabaseManager& store, auto&) { store.count(DatabaseManager::CardSet::Session); });
}

StoreReport StoreWorker::repair_if_damaged() {
    return attempt([](DatabaseManager& store, auto&) { store.repair_if_damaged(); });
}

StoreReport StoreWorker::close() {
    StoreReport report = attempt([](auto&, auto&) {});
    store_.reset();
    pending_ = PendingChanges(path_);  // must be read again, since restoring a backup may remove the file
    known_texts_.clear();
    has_written_ = false;
    is_closed_ = true;
    return report;
}

StoreReport StoreWorker::reopen() {
    is_closed_ = false;
    return attempt([](auto&, auto&) {});
}

StoreReport StoreWorker::end() {
    StoreReport report = attempt([](DatabaseManager& store, auto&) {
        if (store.has_discarded_session()) store.roll_back_session();
    });
    store_.reset();
    return report;
}

StoreWorker::IdsReport StoreWorker::card_ids(DatabaseManager::CardSet set) {
    return attempt<IdsReport>([set](DatabaseManager& store, IdsReport& report) { report.ids = store.card_ids(set); });
}

StoreWorker::CardsReport StoreWorker::load_cards(const QStringList& ids) {
    return attempt<CardsReport>([&](DatabaseManager& store, CardsReport& report) {
        report.cards = store.load_cards(ids);
        remember_texts(report.cards);
    });
}

StoreWorker::SubmissionsReport StoreWorker::past_submissions() {
    return attempt<SubmissionsReport>(
        [](DatabaseManager& store, SubmissionsReport& report) { report.listings = store.past_submissions(); });
}
