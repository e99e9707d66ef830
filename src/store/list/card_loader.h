#pragma once

#include "store/database/store_worker.h"

#include <QElapsedTimer>
#include <QObject>
#include <QStringList>
#include <QTimer>

class CardDeck;
class CardSaver;

/// Brings stored cards into the deck, some in each turn of the event loop, so that the window goes on answering. While
/// another program holds the store, it waits: a listing that is only late must not look lost.
class CardLoader : public QObject {
    Q_OBJECT

public:
    CardLoader(CardSaver& saver, CardDeck& deck, QObject* parent = nullptr);

    void start(DatabaseManager::Which which);  ///< those that the deck lacks
    void stop();
    bool is_loading() const { return is_loading_; }
    const QStringList& ids() const { return ids_; }  ///< of the cards that came, or come

signals:
    void progress(int processed, int total);  ///< first when it is known how many there are; not at all without any
    void held_up(const QString& reason);      ///< after some seconds; the cards come when that has passed
    void failed(const QString& reason);
    void finished(const QStringList& problems);  ///< one line for each card that could not be read

private:
    void note_progress();
    void read_ids();
    void read_next();
    void take_in_ids(const StoreKeeper::Ids& answer);
    void take_in_cards(const StoreKeeper::Cards& answer);
    bool must_wait(const StoreReport& report, void (CardLoader::*again)());
    template <typename Answer>
    auto for_this_load(void (CardLoader::*take_in)(const Answer&));
    void finish();

    CardSaver& saver_;
    CardDeck& deck_;
    DatabaseManager::Which which_ = DatabaseManager::Which::All;
    QStringList ids_;
    qsizetype processed_ = 0;
    bool is_loading_ = false;
    int number_ = 0;         ///< of the load: what an earlier one has asked for is no answer to this one
    bool has_told_ = false;  ///< of the store that is held
    QElapsedTimer since_progress_;
    QStringList problems_;
};
