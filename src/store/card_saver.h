#pragma once

#include "store/card_store.h"

#include <QObject>
#include <QTimer>

#include <functional>
#include <map>
#include <memory>

/// Keeps the store in step with the list of cards. Announced records are gathered for a moment and written together, so
/// that a hundred changes at once are one transaction; what could not be written is tried again after a while. Failures
/// to write are logged and told, never thrown. Without a store nothing is kept, and nothing fails.
class CardSaver : public QObject {
    Q_OBJECT

public:
    explicit CardSaver(std::unique_ptr<DatabaseManager> store, QObject* parent = nullptr);

    /// For a store that could not be opened: each save tries again, since a file in use may be free by then.
    void open_later(const QString& path) { path_to_open_ = path; }

    QList<StoredCard> load_cards();  ///< throws when they cannot be read
    QString set_aside_file() const;  ///< where a damaged store went; empty when there was none

    void announce(const QString& card_id, int card_number, const CardRecord& record);
    bool flush();  ///< writes what is announced now

    bool remove(const QStringList& card_ids);         ///< with what is announced of them; false: they are still there
    void renumber(const QStringList& card_id_order);  ///< 1 to n, in the list's order
    int save_all(const QList<StoredCard>& cards);     ///< gives how many could not be written
    void close();                                     ///< writes what is announced, then closes the store

signals:
    void failed(const QString& reason);

private:
    bool has_store();
    bool attempt(const QString& what, const std::function<void(DatabaseManager&)>& action);

    std::unique_ptr<DatabaseManager> store_;
    QString path_to_open_;
    std::map<QString, StoredCard> announced_;
    QStringList unwritten_order_;  ///< goes along with the next save, too
    QTimer timer_;
};
