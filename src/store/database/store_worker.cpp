#include "store/database/store_worker.h"

#include "foundation/debug_log.h"
#include "foundation/files.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {
constexpr auto PATIENCE = 50ms;

/// Of all that people enter in it. Good until the program ends.
Mark texts_of(const CardRecord& card) {
    const CardMarks marks = card.marks();
    return qHashMulti(0, marks.texts, marks.template_id, marks.front, marks.back);
}

}  // namespace

StoreKeeper::StoreKeeper(const QString& path) : path_(path), waiting_(path) {}

/// A start writes only what the last end has left to do. Whatever else there is to write, a full disk must not keep the
/// cards from being read.
DatabaseManager& StoreKeeper::open() {
    if (is_closed_) throw StoreRefused("The listings' file is being replaced.");
    if (!has_begun_) remove_leftovers_of_card_store(path_);
    waiting_.read();  // if it is damaged, the start tells so, also of a store that is locked
    if (!store_) store_ = std::make_unique<DatabaseManager>(path_, PATIENCE);
    waiting_.move_into(*store_);
    if (!has_written_ && store_->has_ended_without_saving()) store_->take_back();
    has_begun_ = true;
    return *store_;
}

template <typename Report, typename Action>
Report StoreKeeper::attempt(Action action) {
    Report report;
    try {
        DatabaseManager& store = open();
        action(store, report);
        report.is_safe = true;
        report.rows = store.count(DatabaseManager::Which::All);
        report.undecided_rows = store.count(DatabaseManager::Which::Undecided);
    } catch (const StoreLocked& lock) {
        report.is_locked = report.is_refused = true;
        report.problem = QString::fromUtf8(lock.what());
    } catch (const NewerStore& newer) {
        report.is_newer = report.is_refused = true;
        report.problem = QString::fromUtf8(newer.what());
    } catch (const StoreRefused& refusal) {
        report.is_refused = true;
        report.problem = QString::fromUtf8(refusal.what());
    } catch (const std::exception& error) {
        report.problem = QString::fromUtf8(error.what());
    }
    if (store_) {
        report.set_aside_file = store_->set_aside_file();
        // At the start there are no cards yet that could be missing.
        store_->when_replaced([this](const QString& damaged_file) { meet_another(damaged_file); });
    }
    report.replaced = std::exchange(replaced_, {});
    report.file = file_;
    report.is_known = file_ == known_file_;
    report.has_lost_waiting = waiting_.was_lost();
    report.is_open = has_begun_;
    return report;
}

// --- A file that others have put in its place ------------------------------------------------------------------------

void StoreKeeper::remember(const QList<StoredCard>& cards) {
    for (const StoredCard& card : cards) {
        if (!card.data) continue;
        const Mark texts = texts_of(*card.data);
        if (!known_texts_.contains(card.id, texts)) known_texts_.insert(card.id, texts);
    }
}

/// The list's own texts go over it.
bool StoreKeeper::is_lost_in_list(const StoredCard& card) const {
    return known_texts_.contains(card.id) && !known_texts_.contains(card.id, texts_of(*card.data));
}

/// Nothing goes into it before that.
void StoreKeeper::meet_another(const QString& damaged_file) {
    constexpr qsizetype CARDS_AT_ONCE = 500;
    const int file = file_;
    ReplacedStore another{.damaged_file = damaged_file, .facts = {.traces = store_->traces()}};
    QList<StoredCard> lost;
    const QStringList ids = store_->card_ids();
    for (qsizetype i = 0; i < ids.size(); i += CARDS_AT_ONCE)
        for (const StoredCard& card : store_->load_cards(ids.mid(i, CARDS_AT_ONCE))) {
            if (!card.data) continue;
            if (EarlierListing::of(card.id, *card.data)) another.facts.listings.append(card);
            if (is_lost_in_list(card)) lost.append(card);
        }
    if (file_ != file) return;  // it proved damaged meanwhile, or the next one came: that is told already
    if (!lost.isEmpty()) another.copy = copy_aside();
    remember(lost);  // another sync of the same texts needs no other copy
    replaced_.append(another);
    ++file_;
}

QString StoreKeeper::copy_aside() const {
    const QString copy = files::aside_name(path_, u"replaced"_s);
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

StoreReport StoreKeeper::write(StoreChanges changes, int known_file) {
    changes.is_start = !has_written_ && !changes.is_empty();  // with nothing to write, a full disk does no harm
    known_file_ = known_file;
    StoreReport report = attempt([&](DatabaseManager& store, auto&) {
        if (known_file == file_) store.count_as_known();
        store.write(changes);
    });
    remember(changes.cards);
    for (const QString& id : std::as_const(changes.deleted)) known_texts_.remove(id);
    if (report.is_locked || report.is_newer)
        report.is_safe = report.is_pending =
            waiting_.keep(changes, store_ ? store_->state() : QByteArray(), report.problem);
    if (report.is_safe && !changes.is_empty()) has_written_ = true;
    return report;
}

StoreReport StoreKeeper::keep_as_they_are() {
    return attempt([](DatabaseManager& store, auto&) { store.keep_as_they_are(); });
}

StoreReport StoreKeeper::look() {
    return attempt([](DatabaseManager& store, auto&) { store.count(DatabaseManager::Which::Undecided); });
}

StoreReport StoreKeeper::check() {
    return attempt([](DatabaseManager& store, auto&) { store.check(); });
}

StoreReport StoreKeeper::close() {
    StoreReport report = attempt([](auto&, auto&) {});
    store_.reset();
    waiting_ = WaitingChanges(path_);  // another file may get a place there
    known_texts_.clear();
    has_written_ = false;
    is_closed_ = true;
    return report;
}

StoreReport StoreKeeper::reopen() {
    is_closed_ = false;
    return attempt([](auto&, auto&) {});
}

StoreReport StoreKeeper::end() {
    StoreReport report = attempt([](DatabaseManager& store, auto&) {
        if (store.has_ended_without_saving()) store.take_back();
    });
    store_.reset();
    return report;
}

StoreKeeper::Ids StoreKeeper::card_ids(DatabaseManager::Which which) {
    return attempt<Ids>([which](DatabaseManager& store, Ids& report) { report.ids = store.card_ids(which); });
}

StoreKeeper::Cards StoreKeeper::load_cards(const QStringList& ids) {
    return attempt<Cards>([&](DatabaseManager& store, Cards& report) {
        report.cards = store.load_cards(ids);
        remember(report.cards);
    });
}

StoreKeeper::Sent StoreKeeper::earlier_listings() {
    return attempt<Sent>([](DatabaseManager& store, Sent& report) { report.listings = store.earlier_listings(); });
}
