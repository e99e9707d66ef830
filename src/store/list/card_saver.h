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

/// Keeps the store in step with the cards. What has changed is gathered for a moment, copied and written by the store's
/// thread, all of it or nothing; nobody here waits for the disk. What could not be written stays here and is tried
/// again soon. Failures are told, never thrown.
class CardSaver : public QObject {
    Q_OBJECT

public:
    CardSaver(const QString& path, const QSettings& settings, QObject* parent = nullptr);

    void save_soon(Card& card);                ///< within a second
    void save_now(const QList<Card*>& cards);  ///< all of them or none
    void remove(const QList<Card*>& cards);    ///< `removal_failed` tells when they have to stay
    void restore(const QList<Card*>& cards);   ///< which were removed: they count as what they were
    void renumber(const QList<Card*>& cards);  ///< all that are in the list, in its order

    /// A listing's way to the marketplace. `hold` is kept until this is known even after a power cut.
    void note_sent(const SentCard& card, const std::shared_ptr<const void>& hold = {});

    void keep_trace(const EarlierListing& trace);  ///< along with the next change

    /// All cards go into the store, which is another one and may lack them, and the traces of others.
    void save_anew(const QList<Card*>& cards, const QList<EarlierListing>& traces);

    /// To be called when "Auto-save Cards on Exit" may have changed: switching it on keeps all that is in the list.
    void follow_settings();

    /// What no close has decided on yet goes back when the program has ended.
    void end_without_saving();

    /// Calls `done` when all that has changed until now is safe, or with the reason why it isn't.
    using Written = std::function<void(const QString& problem)>;
    void when_written(const Written& done);

    // For the program's end: the event loop turns meanwhile.
    QString write_all();  ///< gives why something is not safe; empty: all is
    void close();         ///< once no run can report any more

    /// Reads the whole file. One that proves damaged is replaced and gets all cards again.
    void check(const std::function<void()>& done);

    /// Lets go of the file, so that another one can take its place. What changes until reopen() waits.
    void release_file(const std::function<void(const StoreReport&)>& released);
    OnlineFacts unsaved_facts() const;  ///< what the file lacks: all cards that wait, sent or not, and traces
    void forget_all();                  ///< what waits does not belong into the file that is there now
    void reopen();

    /// Looks whether the store is the same file still. Should it be another one, `replaced` comes first.
    void look(const std::function<void(const StoreReport&)>& done);

    /// They read what was written before, and answer also when they cannot.
    void read_ids(DatabaseManager::Which which, const std::function<void(const StoreKeeper::Ids&)>& deliver);
    void read_cards(const QStringList& ids, const std::function<void(const StoreKeeper::Cards&)>& deliver);
    void read_sent(const std::function<void(const StoreKeeper::Sent&)>& deliver);

    int count_unsaved() const { return static_cast<int>(waiting_.cards.size() + sent_.cards.size()); }
    bool lacks_restored() const {  ///< they may have been kept, and are not in the store yet
        return !waiting_.changes.restored.isEmpty() || !sent_.changes.restored.isEmpty();
    }
    bool is_locked() const { return last_.is_locked; }  ///< by another program; what waits is safe beside the store
    int count_others() const;                           ///< stored for good and not in the list
    const QString& set_aside_file() const { return last_.set_aside_file; }  ///< of a damaged store; empty: none

signals:
    void failed(const QString& reason);  ///< once until a save works
    void removal_failed(const QStringList& ids, const QString& reason);
    void replaced(const ReplacedStore& store);  ///< it has to learn the cards, and the cards what it knows
    void newer_store_found();  ///< once; see NewerStore. Until it can be opened, changes stay beside it
    void waiting_lost();       ///< what was done while another program held the store: its file is damaged

private:
    /// What goes to the store in one piece, and who hears of it.
    struct Batch {
        StoreChanges changes;
        std::map<QString, QPointer<Card>> cards;  ///< copied only when they are sent
        bool is_anew = false;
        QList<std::shared_ptr<const void>> holds;
        QList<Written> listeners;
    };

    void send_in(std::chrono::milliseconds delay);
    void send();
    void on_written(const StoreReport& report);
    void take_back_unsaved(Batch batch, const StoreReport& report);
    bool is_anything_waiting() const;
    void take_in(const StoreReport& report);
    template <typename Work, typename Deliver>
    void ask(Work work, Deliver deliver);
    static void turn_until(const std::shared_ptr<const bool>& is_done);

    const std::shared_ptr<StoreKeeper> keeper_;
    const QSettings& settings_;
    bool keeps_all_;
    QStringList order_;
    Batch waiting_;
    Batch sent_;
    StoreReport last_;
    bool is_sending_ = false;
    bool is_released_ = false;
    bool is_failing_ = false;  ///< and the user knows
    bool has_found_newer_store_ = false;
    QTimer timer_;
};
