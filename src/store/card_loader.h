#pragma once

#include <QElapsedTimer>
#include <QObject>
#include <QStringList>
#include <QTimer>

#include <optional>

class CardDeck;
class CardSaver;

/// Reads the stored cards into the deck, some in each turn of the event loop, so that the window goes on answering.
/// While another program holds the store, it waits: a listing that is only late must not look lost.
class CardLoader : public QObject {
    Q_OBJECT

public:
    CardLoader(CardSaver& saver, CardDeck& deck, QObject* parent = nullptr);

    bool start();  ///< false: there are none; throws when they cannot be read
    void stop();
    bool is_loading() const { return timer_.isActive(); }

signals:
    void progress(int processed, int total);
    void held_up(const QString& reason);         ///< once, after some seconds; the cards come when the store is free
    void finished(const QStringList& problems);  ///< one line for each card that could not be read

private:
    void process_batch();
    void load_next();
    void wait_for_store(const QString& reason);

    CardSaver& saver_;
    CardDeck& deck_;
    std::optional<QStringList> ids_;  ///< nothing: not known yet
    qsizetype processed_ = 0;
    QElapsedTimer since_progress_;
    bool has_told_ = false;  ///< of the store that is held
    QStringList problems_;
    QTimer timer_;
};
