#pragma once

#include "store/database/database_manager.h"
#include "store/database/known_submissions.h"
#include "store/database/pending_changes.h"

#include <QMultiHash>

#include <memory>

/// Another file in the store's place, or what others have written into it.
struct ReplacedStore {
    QString damaged_file = {};  ///< of which it holds what could be read; none: somebody else has made it
    QString copy = {};          ///< of what it held, when some of that was not in the list; none: nothing was lost
    OnlineFacts facts = {};
};

/// How a job for the card store has ended.
struct StoreReport {
    bool is_safe = false;     ///< in the store, or beside it
    bool is_pending = false;  ///< only in the file beside the store, which can't be opened now
    bool is_locked = false;   ///< by another program
    bool is_newer = false;    ///< a newer version of the program has made the file; see NewerStore
    bool is_refused = false;  ///< by that, or by the disk: the same may work later
    bool is_open = false;     ///< the store could be opened since the program's start; if not, it knows no card yet
    QString problem = {};     ///< why it isn't safe, or why nothing can be read

    QList<ReplacedStore> replaced = {};  ///< one after another; they may lack cards. Told once
    int file = 0;                        ///< its number: each replacement has the next one
    bool is_known = true;                ///< the list has heard of that file, as far as this job knew
    QString set_aside_file = {};         ///< where a damaged store went since the start
    bool has_lost_waiting = false;       ///< what waited beside the store could not be read, and is missing now
    int rows = 0;                        ///< in the store
    int undecided_rows = 0;              ///< of these: in the list, and no close has decided on them yet
};

/// Works for the CardSaver on the store's own thread. Nothing is thrown. It waits only moments for another program that
/// holds the file, so that whoever comes next need not wait: what is told meanwhile is kept beside the store.
class StoreKeeper {
public:
    explicit StoreKeeper(const QString& path);

    /// `known_file` is the newest one that the list has heard of: what others know goes before what it says of an older
    /// one.
    StoreReport write(StoreChanges changes, int known_file = 0);
    StoreReport keep_as_they_are();  ///< see DatabaseManager
    StoreReport look();              ///< whether it is the same file still
    StoreReport check();             ///< a store that proves damaged is replaced
    StoreReport close();             ///< nobody opens it again before reopen()
    StoreReport reopen();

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
    void remember(const QList<StoredCard>& cards);
    bool is_lost_in_list(const StoredCard& card) const;
    void meet_another(const QString& damaged_file);
    QString copy_aside() const;

    const QString path_;
    std::unique_ptr<DatabaseManager> store_;
    QMultiHash<QString, Mark> known_texts_;  ///< all that the list has said of each listing, and what a copy holds
    QList<ReplacedStore> replaced_;
    int file_ = 0;
    int known_file_ = 0;
    bool is_closed_ = false;
    WaitingChanges waiting_;
    bool has_begun_ = false;
    bool has_written_ = false;
};
