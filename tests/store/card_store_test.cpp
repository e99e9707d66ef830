#include "foundation/app_paths.h"
#include "foundation/user_folders.h"
#include "store/card_deck.h"
#include "store/card_loader.h"
#include "store/card_saver.h"
#include "support/disk.h"
#include "support/wait.h"

#include <SQLiteCpp/SQLiteCpp.h>

#include <gtest/gtest.h>

#include <QDir>
#include <QElapsedTimer>
#include <QFile>
#include <QSignalSpy>

using namespace Qt::StringLiterals;

namespace {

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
    static QStringList set_aside_files() { return QDir(AppPaths::UPLOADER_DIR()).entryList({u"data.db.damaged-*"_s}); }

    const QString file_ = AppPaths::DB_FILE();
};

}  // namespace

TEST_F(CardStore, KeepsCardsInTheirOrder) {
    {
        DatabaseManager store(file_);
        store.save_many_cards({{u"b"_s, 0, record(u"second"_s)}, {u"a"_s, 0, record(u"third"_s)}});
        store.save_card(u"c"_s, 0, record(u"first"_s));
        store.save_card(u"d"_s, 0, record(u"deleted"_s));
        store.update_card_numbers({u"c"_s, u"b"_s, u"unknown"_s, u"a"_s, u"d"_s});
        store.delete_multiple_cards({u"d"_s, u"nobody"_s});
        store.close();
        store.close();
        EXPECT_THROW(store.save_card(u"e"_s, 1, {}), std::exception);
    }
    EXPECT_EQ(titles(DatabaseManager(file_).load_cards()), QStringList({u"first"_s, u"second"_s, u"third"_s}));
}

TEST_F(CardStore, ADamagedRowDoesNotHideTheOthers) {
    DatabaseManager store(file_);
    for (const QString& id : {u"a"_s, u"b"_s, u"c"_s, u"d"_s}) store.save_card(id, 0, record(id));
    SQLite::Database raw(file_.toStdString(), SQLite::OPEN_READWRITE);
    raw.exec("UPDATE listings SET data_json = '{\"image_path\": ' WHERE id = 'b'");
    raw.exec("UPDATE listings SET data_json = NULL WHERE id = 'c'");

    EXPECT_EQ(titles(store.load_cards()), QStringList({u"a"_s, u"damaged"_s, u"damaged"_s, u"d"_s}));
    EXPECT_EQ(raw.execAndGet("SELECT count(*) FROM listings").getInt(), 4);
}

TEST_F(CardStore, AFileThatIsNoDatabaseIsKeptAside) {
    QFile file(file_);
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(QByteArray(5000, 'x'));
    file.close();

    DatabaseManager store(file_);
    EXPECT_TRUE(store.load_cards().isEmpty());
    store.save_card(u"a"_s, 1, record(u"new"_s));
    ASSERT_EQ(set_aside_files().size(), 1);
    EXPECT_EQ(QFile(store.set_aside_file()).size(), 5000);
}

TEST_F(CardStore, WhatCanStillBeReadOfADamagedFileIsTakenOver) {
    {
        DatabaseManager store(file_);
        QList<StoredCard> cards;
        for (int i = 0; i < 400; ++i) cards.append({u"card_%1"_s.arg(i), i, record(u"title %1"_s.arg(i))});
        store.save_many_cards(cards);
    }
    QFile file(file_);
    ASSERT_TRUE(file.open(QIODevice::ReadWrite));
    file.seek(file.size() / 2 / 4096 * 4096);
    file.write(QByteArray(4096 * 3, '\xee'));
    file.close();
    if (FullDisk::works()) {
        const FullDisk full;
        EXPECT_THROW(DatabaseManager(file_).load_cards(), std::exception);
        EXPECT_TRUE(set_aside_files().isEmpty());
    }

    DatabaseManager store(file_);
    const qsizetype saved = store.load_cards().size();
    EXPECT_GT(saved, 200);
    EXPECT_LT(saved, 400);
    EXPECT_EQ(set_aside_files().size(), 1);
}

TEST_F(CardStore, DamageThatShowsOnlyAtASaveCostsNothing) {
    DatabaseManager(file_).save_many_cards({{u"a"_s, 1, record(u"old"_s)}, {u"b"_s, 2, record(u"kept"_s)}});
    const auto page_of_ids = SQLite::Database(file_.toStdString())
                                 .execAndGet("SELECT rootpage FROM sqlite_master WHERE type = 'index'")
                                 .getInt64();
    QFile file(file_);
    ASSERT_TRUE(file.open(QIODevice::ReadWrite));
    file.seek((page_of_ids - 1) * 4096);
    file.write(QByteArray(4096, '\xee'));
    file.close();

    DatabaseManager store(file_);
    EXPECT_EQ(titles(store.load_cards()), QStringList({u"old"_s, u"kept"_s}));
    store.save_card(u"a"_s, 1, record(u"new"_s));
    EXPECT_EQ(titles(store.load_cards()), QStringList({u"new"_s, u"kept"_s}));
    EXPECT_EQ(set_aside_files().size(), 1);
}

// --- The saver -------------------------------------------------------------------------------------------------------

namespace {

class Saver : public CardStore {
protected:
    std::unique_ptr<Card> card(const QString& id, const QString& title) const {
        return std::make_unique<Card>(id, record(title), settings_, std::make_shared<const TemplateList>());
    }
    QStringList stored() const { return titles(DatabaseManager(file_).load_cards()); }
    static void retitle(Card& card, const QString& title) { card.set_text(0, Field::Title, title); }

    const QSettings settings_{user_folders::home() + u"/settings.conf"_s, QSettings::IniFormat};
};

}  // namespace

TEST_F(Saver, GathersWhatIsTypedButNeverWaitsForTheEndOfTyping) {
    CardSaver saver(file_);
    const auto typed = card(u"a"_s, u""_s);
    const auto gone = card(u"b"_s, u"gone"_s);
    saver.save_soon(*gone);
    saver.forget({gone.get()});
    QString text;
    EXPECT_TRUE(wait_for([&] {
        retitle(*typed, text += u'x');
        saver.save_soon(*typed);
        return stored().size() == 1;
    }));
    EXPECT_GT(text.size(), 3) << "each key would be a write of its own";
    EXPECT_FALSE(stored()[0].isEmpty());
}

TEST_F(Saver, SurvivesALockedFileAndWritesTheOrderWithTheNextSave) {
    CardSaver saver(file_);
    const auto first = card(u"a"_s, u"first"_s);
    const auto late = card(u"c"_s, u"late"_s);
    EXPECT_TRUE(saver.save({first.get()}));
    const QSignalSpy failures(&saver, &CardSaver::failed);
    {
        SQLite::Database other(file_.toStdString(), SQLite::OPEN_READWRITE);
        SQLite::Transaction lock(other, SQLite::TransactionBehavior::EXCLUSIVE);
        EXPECT_FALSE(saver.save({late.get()}));
        saver.renumber({late.get(), first.get()});
        EXPECT_FALSE(saver.remove({first.get()}));
        EXPECT_TRUE(failures.isEmpty()) << "it may be free again in a moment";
        EXPECT_EQ(saver.save_all({late.get(), first.get()}), 1) << "only one of them is not stored";
        EXPECT_TRUE(wait_for([&] { return !failures.isEmpty(); }));
        EXPECT_FALSE(saver.flush());
        EXPECT_EQ(failures.count(), 1);
    }
    saver.hold_back(true);
    saver.hold_back(false);  // which must not leave the next try forgotten
    EXPECT_TRUE(wait_for([this] { return stored().size() == 2; }));
    saver.close();
    EXPECT_EQ(stored(), QStringList({u"late"_s, u"first"_s}));
}

TEST_F(Saver, TheWindowAnswersWhileAnotherProgramHoldsTheFile) {
    CardSaver saver(file_);
    const auto typed = card(u"a"_s, u""_s);
    const auto submitted = card(u"b"_s, u"submitted"_s);
    const auto hold = std::make_shared<char>();
    {
        SQLite::Database other(file_.toStdString(), SQLite::OPEN_READWRITE);
        other.exec("BEGIN EXCLUSIVE");
        QElapsedTimer since_lock;
        since_lock.start();
        QElapsedTimer since_turn = since_lock;
        qint64 longest_turn = 0;
        saver.save_at_once(*submitted, hold);
        wait_for([&] {
            retitle(*typed, u"typed"_s);
            saver.save_soon(*typed);
            longest_turn = std::max(longest_turn, since_turn.restart());
            return since_lock.hasExpired(3000);
        });
        EXPECT_LT(longest_turn, 2000);
        EXPECT_GT(hold.use_count(), 1) << "it waits for the card";
    }
    EXPECT_TRUE(wait_for([&] { return hold.use_count() == 1 && typed->is_saved(); }));
    EXPECT_EQ(stored().size(), 2);
}

/// The user closes anyway, or the power fails. The marketplace has the design all the same.
TEST_F(Saver, WhatIsOnlineIsKnownThoughTheProgramEndsBeforeTheStoreIsFree) {
    const auto online = card(u"a"_s, u"online"_s);
    const auto gone = card(u"b"_s, u"gone"_s);
    DatabaseManager(file_).save_card(u"a"_s, 1, record(u"waits"_s));
    {
        CardSaver saver(file_);
        SQLite::Database other(file_.toStdString(), SQLite::OPEN_READWRITE);
        other.exec("BEGIN EXCLUSIVE");
        online->set_status(CardStatus::Success);
        EXPECT_FALSE(saver.save_at_once(*online));
        EXPECT_FALSE(saver.save_at_once(*gone));
        saver.forget({gone.get()});
    }
    CardSaver next(file_);
    ASSERT_EQ(next.card_ids(), QStringList{u"a"_s});
    EXPECT_EQ(next.load_cards({u"a"_s})[0].data->automation_status, CardStatus::Success);
    retitle(*online, u"changed since"_s);
    EXPECT_TRUE(next.save({online.get()}));
    EXPECT_TRUE(CardSaver(file_).problem().isEmpty());
    EXPECT_EQ(stored(), QStringList{u"changed since"_s});
}

TEST_F(Saver, LoadsAllCardsThoughAnotherProgramHoldsTheFileInBetween) {
    QList<StoredCard> rows;
    for (int i = 0; i < 50; ++i) rows.append({u"card_%1"_s.arg(i), i, record(u"title"_s)});
    DatabaseManager(file_).save_many_cards(rows);
    CardSaver saver(file_);
    CardDeck deck(settings_, saver);
    CardLoader loader(saver, deck);
    const QSignalSpy finished(&loader, &CardLoader::finished);
    ASSERT_TRUE(loader.start());
    SQLite::Database other(file_.toStdString(), SQLite::OPEN_READWRITE);
    other.exec("BEGIN EXCLUSIVE");
    QTimer::singleShot(500, &loader, [&other] { other.exec("ROLLBACK"); });  // only a window that answers gets there
    ASSERT_TRUE(wait_for([&] { return !finished.isEmpty(); }));
    EXPECT_EQ(finished[0][0].toStringList(), QStringList());
    EXPECT_EQ(deck.cards().size(), 50);
}

TEST_F(Saver, WaitsWhileTheStoreIsClosedOrHeldBack) {
    CardSaver saver(file_);
    const auto changed = card(u"a"_s, u"old"_s);
    EXPECT_EQ(saver.save_all({changed.get()}), 0);
    saver.hold_back(true);
    retitle(*changed, u"held"_s);
    EXPECT_FALSE(saver.save({changed.get()}));
    EXPECT_FALSE(saver.flush());
    EXPECT_EQ(stored(), QStringList{u"old"_s});
    saver.hold_back(false);
    EXPECT_TRUE(wait_for([this] { return stored() == QStringList{u"held"_s}; }));

    saver.close();
    retitle(*changed, u"meanwhile"_s);
    EXPECT_FALSE(saver.save({changed.get()}));
    EXPECT_TRUE(saver.open());
    EXPECT_TRUE(saver.flush());
    EXPECT_EQ(stored(), QStringList{u"meanwhile"_s});
}

TEST_F(Saver, AStoreThatIsDeletedMeanwhileIsMadeAnew) {
#ifdef Q_OS_WIN
    GTEST_SKIP() << "there nobody can delete an open file";
#endif
    CardSaver saver(file_);
    const auto typed = card(u"a"_s, u"first"_s);
    EXPECT_TRUE(saver.save({typed.get()}));
    const QSignalSpy replaced(&saver, &CardSaver::replaced);
    ASSERT_TRUE(QFile::remove(file_));
    EXPECT_TRUE(saver.save({typed.get()})) << saver.last_failure().toStdString();
    ASSERT_TRUE(QDir(AppPaths::BASE_DIR()).removeRecursively());
    EXPECT_TRUE(saver.save({typed.get()})) << saver.last_failure().toStdString();
    EXPECT_EQ(stored(), QStringList{u"first"_s});
    EXPECT_EQ(replaced.count(), 2);
}

TEST_F(Saver, AStoreThatCouldNotBeOpenedIsTriedAgain) {
    const QString folder = user_folders::home() + u"/on a stick"_s;
    CardSaver saver(folder + u"/data.db"_s);
    EXPECT_FALSE(saver.problem().isEmpty());
    const auto kept = card(u"a"_s, u"typed meanwhile"_s);
    const auto deleted = card(u"b"_s, u"deleted"_s);
    EXPECT_FALSE(saver.save({kept.get(), deleted.get()}));
    EXPECT_TRUE(saver.remove({deleted.get()}));
    EXPECT_EQ(saver.save_all({kept.get()}), 1);
    QDir().mkpath(folder);
    saver.close();
    EXPECT_EQ(titles(DatabaseManager(folder + u"/data.db"_s).load_cards()), QStringList{u"typed meanwhile"_s});
}
