#pragma once

#include "store/card_store.h"
#include "store/waiting_changes.h"

#include <memory>
#include <optional>

/// How a job for the card store has ended.
struct StoreReport {
    bool is_safe = false;     ///< in the store, or beside it until another program lets it go
    bool is_locked = false;   ///< by another program
    bool is_refused = false;  ///< by that, or by the disk: the same may work later
    bool is_open = false;     ///< the store could be opened since the program's start; if not, it knows no card yet
    QString problem = {};     ///< why it isn't safe, or why nothing can be read

    std::optional<QString> replaced = {};  ///< a new file, which lacks cards: where the damaged one went, if anywhere
    QString set_aside_file = {};           ///< where a damaged store went since the start
    bool has_lost_waiting = false;         ///< what waited beside the store could not be read, and is missing now
    int rows = 0;                          ///< in the store
    int undecided_rows = 0;                ///< of these: in the list, and no close has decided on them yet
};

/// Works for the CardSaver on the store's own thread. Nothing is thrown. It waits only moments for another program that
/// holds the file, so that whoever comes next need not wait: what is told meanwhile is kept beside the store.
class StoreKeeper {
public:
    explicit StoreKeeper(const QString& path);

    StoreReport write(StoreChanges changes);
    StoreReport keep_as_they_are();  ///< see DatabaseManager
    StoreReport check();             ///< a store that proves damaged is replaced
    StoreReport close();             ///< the next job opens it again

    /// The program ends: takes back what its user does not want to keep, and closes the store.
    StoreReport end();

    struct Ids : StoreReport {
        QStringList ids;
    };
    Ids card_ids(DatabaseManager::Which which);
    struct Cards : StoreReport {
        QList<StoredCard> cards;
    };
    Cards load_cards(const QStringList& ids);
    struct Sent : StoreReport {
        QList<EarlierListing> listings;
    };
    Sent earlier_listings();

private:
    DatabaseManager& open();
    template <typename Report = StoreReport, typename Action>
    Report attempt(Action action);
    void tell_replacement(StoreReport& report, bool is_start);

    const QString path_;
    std::unique_ptr<DatabaseManager> store_;
    QString set_aside_file_;
    WaitingChanges waiting_;
    bool has_begun_ = false;
    bool has_written_ = false;
};
