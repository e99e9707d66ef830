#pragma once

#include "foundation/app_paths.h"
#include "foundation/user_folders.h"
#include "store/database/store_worker.h"
#include "store/list/card.h"
#include "support/disk.h"
#include "support/wait.h"

#include <SQLiteCpp/SQLiteCpp.h>

#include <gtest/gtest.h>

#include <QDir>
#include <QSettings>

#include <memory>

using namespace Qt::StringLiterals;

class CardStore : public testing::Test {
protected:
    CardStore() { AppPaths::init_dirs(); }

    static CardRecord record(const QString& title) {
        CardRecord record;
        record.texts.set_text(0, Field::Title, title);
        return record;
    }
    static QStringList titles(const QList<StoredCard>& cards) {
        QStringList titles;
        for (const StoredCard& card : cards)
            titles.append(card.data ? card.data->texts.text(0, Field::Title) : u"damaged"_s);
        return titles;
    }
    static StoreChanges changes_of(const QList<StoredCard>& cards) {
        StoreChanges changes;
        changes.cards = cards;
        for (const StoredCard& card : cards) changes.order.append(card.id);
        return changes;
    }
    static QStringList preserved_files() { return QDir(AppPaths::UPLOADER_DIR()).entryList({u"data.db.damaged-*"_s}); }

    const QString file_ = AppPaths::DB_FILE();
};

class CardSaverTest : public CardStore {
protected:
    std::unique_ptr<Card> card(const QString& id, const QString& title) const {
        return std::make_unique<Card>(id, record(title), settings_, std::make_shared<const TemplateList>());
    }
    QStringList stored() const { return titles(DatabaseManager(file_).load_cards()); }
    static void retitle(Card& card, const QString& title) { card.set_text(0, Field::Title, title); }
    QString pending_file() const { return file_ + u".waiting"_s; }

    /// Returns the titles of the listings that the program loads at its next start, including pending changes.
    QStringList titles_after_restart(DatabaseManager::CardSet set = DatabaseManager::CardSet::All) const {
        StoreWorker worker(file_);
        return titles(worker.load_cards(worker.card_ids(set).ids).cards);
    }

    QSettings settings_{user_folders::home() + u"/settings.conf"_s, QSettings::IniFormat};
};

/// Lock on the store's file, as if another program were using it.
class Lock {
public:
    explicit Lock(const QString& file)
        : other_(file.toStdString(), SQLite::OPEN_READWRITE | SQLite::OPEN_CREATE, 5000) {
        other_.exec("BEGIN EXCLUSIVE");
    }

private:
    SQLite::Database other_;
};
