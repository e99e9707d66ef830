#pragma once

#include <QElapsedTimer>
#include <QObject>
#include <QStringList>
#include <QTimer>

class CardDeck;
class CardSaver;

/// Reads the stored cards into the deck, some in each turn of the event loop, so that the window goes on answering.
class CardLoader : public QObject {
    Q_OBJECT

public:
    CardLoader(CardSaver& saver, CardDeck& deck, QObject* parent = nullptr);

    qsizetype start();  ///< gives how many there are; throws when they cannot be read
    void stop();

signals:
    void progress(int processed, int total);
    void finished(const QStringList& problems);  ///< one line for each card that could not be read

private:
    void process_batch();

    CardSaver& saver_;
    CardDeck& deck_;
    QStringList ids_;
    qsizetype processed_ = 0;
    QElapsedTimer since_progress_;
    QStringList problems_;
    QTimer timer_;
};
