#pragma once

#include "store/card.h"
#include "store/card_store.h"
#include "store/waiting_cards.h"

#include <QElapsedTimer>
#include <QMultiHash>
#include <QObject>
#include <QPointer>
#include <QTimer>

#include <functional>
#include <map>
#include <memory>

/// Keeps the store in step with the cards. What has changed is gathered for a moment and written together, a part in
/// each turn of the event loop, so that typing and runs never wait for the disk. What could not be written is tried
/// again soon, and as often as takes no more than a small part of the time. Failures are logged and told, never thrown.
class CardSaver : public QObject {
    Q_OBJECT

public:
    /// Opens the store. When that fails, problem() says why, and each save tries again: a file in use may be free then.
    explicit CardSaver(const QString& path, QObject* parent = nullptr);

    const QString& problem() const { return problem_; }  ///< why the store cannot be used; empty: it can
    bool is_locked() const { return is_locked_; }  ///< by another program, at the last try: the next may wait, too
    const QString& last_failure() const { return last_failure_; }  ///< why the last save that failed did
    QString set_aside_file() const;  ///< where a damaged store went; empty when there was none

    // They open the store when it isn't open yet. Both throw when it cannot be read; StoreLocked: soon, perhaps.
    QStringList card_ids();
    QList<StoredCard> load_cards(const QStringList& ids);

    void save_soon(Card& card);                                       ///< within a second
    void save_next(Card& card);                                       ///< in the next turn of the event loop
    bool save(const QList<Card*>& cards);                             ///< now, together; else they are tried again
    bool flush(std::chrono::milliseconds patience = patience::LONG);  ///< writes all that waits now

    /// Even while others wait for their next try. `hold` is kept as long as a locked store keeps the card waiting.
    bool save_at_once(Card& card, const std::shared_ptr<const void>& hold = {});

    bool remove(const QList<Card*>& cards);    ///< false: they are still there
    void forget(const QList<Card*>& cards);    ///< what waits of them is not written
    void renumber(const QList<Card*>& cards);  ///< 1 to n, in the list's order, with the next save

    /// Saves those that the store lacks. Gives how many could not be written.
    int save_all(const QList<Card*>& cards, std::chrono::milliseconds patience = patience::LONG);

    /// While saves are held back, what changes waits; nothing is lost.
    void hold_back(bool is_held_back);
    bool open(std::chrono::milliseconds patience = patience::LONG);
    void close();  ///< writes what waits, then closes the store; until it is opened again, everything waits

signals:
    void failed(const QString& reason);           ///< once until a save works; not of a file that is soon free again
    void deletion_failed(const QString& reason);  ///< each time
    void replaced(const QString& damaged_file);   ///< the store is a new one, which lacks cards; empty: it had gone

private:
    DatabaseManager& store_to_read();
    bool attempt(const QString& what, const std::function<void(DatabaseManager&)>& action);
    bool attempt_write(const QString& what, const std::function<void(DatabaseManager&)>& action);
    void wait_for(std::chrono::milliseconds delay);
    void work();
    bool write(const QList<Card*>& cards);
    bool write_or_retry(const QList<Card*>& cards);
    void retry_later();
    void keep_waiting_cards();
    bool write_order(qsizetype most);
    QList<Card*> next_unsaved(std::size_t limit);

    const QString path_;
    QString problem_;
    QString last_failure_;
    std::unique_ptr<DatabaseManager> store_;
    std::map<QString, QPointer<Card>> unsaved_;
    WaitingCards waiting_cards_;
    QMultiHash<QString, std::shared_ptr<const void>> holds_;  ///< by the card that they wait for
    QStringList unwritten_order_;
    std::chrono::milliseconds patience_ = patience::UNNOTICED;
    QElapsedTimer last_try_;      ///< since it began
    QElapsedTimer locked_since_;  ///< invalid when it isn't
    bool is_closed_ = false;
    bool is_failing_ = false;  ///< and the user knows
    bool is_locked_ = false;
    bool is_held_back_ = false;
    bool is_waiting_to_retry_ = false;
    QTimer timer_;
};
