#pragma once

#include "store/database/store_worker.h"

#include <QElapsedTimer>
#include <QObject>
#include <QStringList>
#include <QTimer>

class CardDeck;
class CardSaver;

/// Loads stored cards into the deck in batches, so that the window stays responsive. Retries while the store is
/// unavailable, for example locked, instead of reporting the cards as unreadable.
class CardLoader : public QObject {
    Q_OBJECT

public:
    CardLoader(CardSaver& saver, CardDeck& deck, QObject* parent = nullptr);

    void start(DatabaseManager::CardSet set);  ///< loads those cards of the set that aren't in the deck yet
    void stop();
    bool is_loading() const { return is_loading_; }
    const QStringList& ids() const { return ids_; }  ///< IDs of all cards of the current or last load

signals:
    void progress(int processed, int total);  ///< first emitted with `processed` = 0; not emitted if there are no cards
    void delayed(const QString& reason);      ///< the store has been unavailable for several seconds; retries continue
    void failed(const QString& reason);
    void finished(const QStringList& problems);  ///< one line for each card that could not be read

private:
    void restart_progress_timer();
    void read_ids();
    void read_next();
    void on_ids_read(const StoreWorker::IdsReport& report);
    void on_cards_read(const StoreWorker::CardsReport& report);
    bool retry_if_unavailable(const StoreReport& report, void (CardLoader::*retry)());
    template <typename Report>
    auto for_current_load(void (CardLoader::*handler)(const Report&));
    void finish();

    CardSaver& saver_;
    CardDeck& deck_;
    DatabaseManager::CardSet set_ = DatabaseManager::CardSet::All;
    QStringList ids_;
    qsizetype processed_ = 0;
    bool is_loading_ = false;
    int load_number_ = 0;  ///< incremented by start(), so that replies to earlier loads are ignored
    bool has_reported_delay_ = false;
    QElapsedTimer since_progress_;
    QStringList problems_;
};
