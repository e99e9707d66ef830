#include "store/store_keeper.h"

#include "foundation/debug_log.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {
constexpr auto PATIENCE = 50ms;
}  // namespace

StoreKeeper::StoreKeeper(const QString& path) : path_(path), waiting_(path) {}

/// A start writes only what the last end has left to do. Whatever else there is to write, a full disk must not keep the
/// cards from being read.
DatabaseManager& StoreKeeper::open() {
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
    const bool is_start = !has_begun_;
    try {
        DatabaseManager& store = open();
        action(store, report);
        report.is_safe = true;
        report.rows = store.count(DatabaseManager::Which::All);
        report.undecided_rows = store.count(DatabaseManager::Which::Undecided);
    } catch (const StoreLocked& lock) {
        report.is_locked = report.is_refused = true;
        report.problem = QString::fromUtf8(lock.what());
    } catch (const StoreRefused& refusal) {
        report.is_refused = true;
        report.problem = QString::fromUtf8(refusal.what());
    } catch (const std::exception& error) {
        report.problem = QString::fromUtf8(error.what());
    }
    if (store_) tell_replacement(report, is_start);
    report.set_aside_file = set_aside_file_;
    report.has_lost_waiting = waiting_.was_lost();
    report.is_open = has_begun_;
    return report;
}

/// At the start there are no cards yet that could be missing.
void StoreKeeper::tell_replacement(StoreReport& report, bool is_start) {
    if (!store_->was_replaced()) return;
    set_aside_file_ = store_->set_aside_file();
    if (!is_start) report.replaced = set_aside_file_;
}

StoreReport StoreKeeper::write(StoreChanges changes) {
    changes.is_start = !has_written_ && !changes.is_empty();  // with nothing to write, a full disk does no harm
    StoreReport report = attempt([&](DatabaseManager& store, auto&) { store.write(changes); });
    if (report.is_locked) report.is_safe = waiting_.keep(changes, report.problem);
    if (report.is_safe && !changes.is_empty()) has_written_ = true;
    return report;
}

StoreReport StoreKeeper::keep_as_they_are() {
    return attempt([](DatabaseManager& store, auto&) { store.keep_as_they_are(); });
}

StoreReport StoreKeeper::check() {
    return attempt([](DatabaseManager& store, auto&) { store.check(); });
}

StoreReport StoreKeeper::close() {
    StoreReport report = attempt([](auto&, auto&) {});
    store_.reset();
    waiting_ = WaitingChanges(path_);  // another file may get a place there
    has_written_ = false;
    return report;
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
    return attempt<Cards>([&](DatabaseManager& store, Cards& report) { report.cards = store.load_cards(ids); });
}

StoreKeeper::Sent StoreKeeper::earlier_listings() {
    return attempt<Sent>([](DatabaseManager& store, Sent& report) { report.listings = store.earlier_listings(); });
}
