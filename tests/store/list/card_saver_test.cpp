#include "store/list/card_saver.h"
#include "store/database/card_store_fixture.h"
#include "store/list/card_deck.h"
#include "store/list/card_loader.h"
#include "store/records/store_settings.h"
#include "support/store_format.h"

#include <QElapsedTimer>
#include <QFile>
#include <QSignalSpy>
#include <QTimer>

TEST_F(CardSaverTest, SavesDuringContinuousTyping) {
    CardSaver saver(file_, settings_);
    const auto typed = card(u"a"_s, u""_s);
    QString text;
    EXPECT_TRUE(wait_for([&] {
        retitle(*typed, text += u'x');
        saver.save_soon(*typed);
        return stored().size() == 1;
    }));
    EXPECT_GT(text.size(), 3) << "several keystrokes are written together";
    EXPECT_FALSE(stored()[0].isEmpty());
}

TEST_F(CardSaverTest, KeepsPendingChangesBesideLockedStore) {
    const auto online = card(u"a"_s, u"online"_s);
    const auto deleted = card(u"b"_s, u"deleted"_s);
    const auto typed = card(u"c"_s, u"typed"_s);
    DatabaseManager(file_).save_many_cards({{u"a"_s, 1, record(u"old"_s)}, {u"b"_s, 2, record(u"deleted"_s)}});
    const auto guard = std::make_shared<char>();
    {
        const Lock lock(file_);
        CardSaver saver(file_, settings_);
        const QSignalSpy failures(&saver, &CardSaver::failed);
        saver.save_now({online.get()});
        saver.save_submission({u"a"_s, SubmissionEvent::Started, record(u"online"_s)}, guard);
        EXPECT_TRUE(wait_for([&] { return guard.use_count() == 1; })) << "the run may submit the listing";
        saver.remove({deleted.get()});
        saver.save_soon(*typed);
        EXPECT_EQ(saver.write_all(), QString());
        EXPECT_TRUE(saver.is_locked());
        EXPECT_TRUE(failures.isEmpty()) << "nothing is lost";
    }  // destroys the saver while the store is still locked, as if the program ended
    EXPECT_EQ(titles_after_restart(), QStringList({u"online"_s, u"typed"_s}));
    EXPECT_FALSE(QFile::exists(pending_file()));
    EXPECT_EQ(titles_after_restart(DatabaseManager::CardSet::Session), QStringList({u"online"_s, u"typed"_s}));
}

TEST_F(CardSaverTest, AppliesPendingChangesSoonAfterUnlock) {
    CardSaver saver(file_, settings_);
    const auto typed = card(u"a"_s, u"typed"_s);
    auto lock = std::make_unique<Lock>(file_);
    saver.save_now({typed.get()});
    ASSERT_TRUE(wait_for([&] { return saver.is_locked(); }));
    lock.reset();
    EXPECT_TRUE(wait_for([this] { return stored().size() == 1; }, 15));
}

TEST_F(CardSaverTest, KeepsWindowResponsiveWhileStoreIsLocked) {
    CardSaver saver(file_, settings_);
    const auto typed = card(u"a"_s, u""_s);
    const Lock lock(file_);
    QElapsedTimer since_lock;
    since_lock.start();
    QElapsedTimer since_last_check = since_lock;
    qint64 longest_delay = 0;
    wait_for([&] {
        retitle(*typed, u"typed %1"_s.arg(since_lock.elapsed()));
        saver.save_soon(*typed);
        longest_delay = std::max(longest_delay, since_last_check.restart());
        return since_lock.hasExpired(2000);
    });
    EXPECT_LT(longest_delay, 4000)
        << "a busy computer causes some delay, but waiting for a locked database takes five seconds";
}

TEST_F(CardSaverTest, RollsBackDiscardedSessionAtNextStart) {
    DatabaseManager(file_).save_card(u"a"_s, 1, record(u"old"_s));
    const auto changed = card(u"a"_s, u"changed"_s);
    const auto added = card(u"b"_s, u"new"_s);
    {
        CardSaver saver(file_, settings_);
        saver.save_now({changed.get(), added.get()});
        ASSERT_EQ(saver.write_all(), QString());
        const Lock lock(file_);
        saver.discard_session_changes();
        saver.close();
    }
    EXPECT_EQ(stored().size(), 2);
    EXPECT_EQ(titles_after_restart(), QStringList{u"old"_s});
}

TEST_F(CardSaverTest, KeepsCardsAddedAfterDiscardedSession) {
    for (const bool is_end_stored : {false, true}) {
        SCOPED_TRACE(is_end_stored);
        const auto dropped = card(u"a"_s, u"dropped"_s);
        const auto fresh = card(u"b"_s, u"fresh"_s);
        std::unique_ptr<Lock> lock;
        {
            CardSaver saver(file_, settings_);
            saver.save_now({dropped.get()});
            if (!is_end_stored) lock = std::make_unique<Lock>(file_);
            saver.discard_session_changes();
            ASSERT_EQ(saver.write_all(), QString());
            if (is_end_stored) lock = std::make_unique<Lock>(file_);
        }  // destroys the saver without calling close(), as if the program were killed
        {
            CardSaver saver(file_, settings_);
            saver.save_now({fresh.get()});
            ASSERT_EQ(saver.write_all(), QString());
        }  // destroys the saver without calling close(), as if the program were killed again
        CardSaver saver(file_, settings_);
        ASSERT_EQ(saver.write_all(), QString());
        lock.reset();
        ASSERT_EQ(saver.write_all(), QString());
        EXPECT_EQ(stored(), QStringList{u"fresh"_s});
    }
}

TEST_F(CardSaverTest, SavesWholeListWhenAutoSaveIsSwitchedOn) {
    CardSaver saver(file_, settings_);
    const auto first = card(u"a"_s, u"first"_s);
    const auto second = card(u"b"_s, u"second"_s);
    saver.save_now({first.get()});
    saver.renumber({first.get()});
    ASSERT_EQ(saver.write_all(), QString());
    AUTO_SAVE_ON_EXIT.write(settings_, true);
    saver.apply_settings();
    ASSERT_EQ(saver.write_all(), QString());
    AUTO_SAVE_ON_EXIT.write(settings_, false);
    saver.apply_settings();
    retitle(*first, u"changed"_s);
    saver.save_now({first.get(), second.get()});
    saver.renumber({first.get(), second.get()});
    ASSERT_EQ(saver.write_all(), QString());
    EXPECT_EQ(DatabaseManager(file_).card_ids(DatabaseManager::CardSet::Session).size(), 2);
    saver.discard_session_changes();
    saver.close();
    EXPECT_EQ(stored(), QStringList{u"first"_s});
}

TEST_F(CardSaverTest, IgnoresAppliedChangesInFileThatCouldNotBeDeleted) {
    const auto typed = card(u"a"_s, u"old"_s);
    {
        const Lock lock(file_);
        CardSaver saver(file_, settings_);
        saver.save_now({typed.get()});
        ASSERT_EQ(saver.write_all(), QString());
    }
    const QByteArray pending = contents(pending_file());
    EXPECT_EQ(titles_after_restart(), QStringList{u"old"_s});
    put(pending_file(), pending);
    retitle(*typed, u"new"_s);
    {
        CardSaver saver(file_, settings_);
        saver.save_now({typed.get()});
        ASSERT_EQ(saver.write_all(), QString());
    }
    put(pending_file(), pending);
    EXPECT_EQ(titles_after_restart(), QStringList{u"new"_s});

    put(pending_file(), pending);
    const auto other = card(u"b"_s, u"other"_s);
    {
        const Lock lock(file_);
        CardSaver saver(file_, settings_);
        saver.save_now({other.get()});
        ASSERT_EQ(saver.write_all(), QString());
    }
    EXPECT_EQ(titles_after_restart(), QStringList({u"new"_s, u"other"_s}))
        << "new pending changes were added to the applied ones";
}

TEST_F(CardSaverTest, LoadsAllCardsWhenLoadIsRestarted) {
    QList<StoredCard> rows;
    for (int i = 0; i < 1000; ++i) rows.append({u"card_%1"_s.arg(i), i, record(u"title"_s)});
    DatabaseManager(file_).save_many_cards(rows);
    CardSaver saver(file_, settings_);
    for (const int loaded_before : {0, 1, 300}) {
        SCOPED_TRACE(loaded_before);
        CardDeck deck(settings_, saver);
        CardLoader loader(saver, deck);
        const QSignalSpy finished(&loader, &CardLoader::finished);
        loader.start(DatabaseManager::CardSet::All);
        ASSERT_TRUE(wait_for([&] { return deck.cards().size() >= loaded_before; }));
        loader.start(DatabaseManager::CardSet::All);
        ASSERT_TRUE(wait_for([&] { return !finished.isEmpty(); }));
        EXPECT_EQ(deck.cards().size(), 1000);
    }
}

/// Even if the store was locked at first, the user must be warned before the same designs are published again.
TEST_F(CardSaverTest, FindsResubmissionsOnceStoreIsUnlocked) {
    CardRecord sent = record(u"Dog"_s);
    sent.design.sent_at = u"2026-12-23T09:00:00"_s;
    DatabaseManager(file_).save_card(u"a"_s, 1, sent);
    CardSaver saver(file_, settings_);
    CardDeck deck(settings_, saver);
    const QList<Card*> cards = deck.add_new_cards(-1, {record(u"Dog"_s)});
    auto lock = std::make_unique<Lock>(file_);
    bool has_replied = false;
    deck.resubmission_finder().read([&has_replied] { has_replied = true; });
    ASSERT_TRUE(wait_for([&has_replied] { return has_replied; }));
    const auto count = [&] {
        return deck.resubmission_finder()
            .find_resubmissions(cards, ResubmissionFinder::TemplateMatch::Any)
            .cards.size();
    };
    EXPECT_EQ(count(), 0);
    lock.reset();
    EXPECT_TRUE(wait_for([&count] { return count() == 1; }));
}

/// The store has a newer format if the user has downgraded the program, or if another computer uses a newer version.
TEST_F(CardSaverTest, KeepsChangesBesideStoreOfNewerVersion) {
    const auto typed = card(u"a"_s, u"typed"_s);
    const auto deleted = card(u"b"_s, u"deleted"_s);
    for (const bool is_open_before : {false, true}) {
        for (const bool is_truncated : {false, true}) {
            SCOPED_TRACE(testing::Message() << is_open_before << is_truncated);
            QFile::remove(file_);
            DatabaseManager(file_).save_many_cards(
                QList<StoredCard>(1, {u"old"_s, 1, record(u"old"_s.repeated(9999))}));
            CardSaver saver(file_, settings_);
            const QSignalSpy found(&saver, &CardSaver::newer_store_found);
            const QSignalSpy failures(&saver, &CardSaver::failed);
            if (is_open_before) saver.write_all();
            set_store_format(file_, store_tables::FORMAT + 1);
            const QByteArray whole = contents(file_);
            if (is_truncated) QFile(file_).resize(whole.size() / 2);
            const QByteArray newer = contents(file_);

            saver.save_now({typed.get(), deleted.get()});
            EXPECT_EQ(saver.write_all(), QString());
            saver.remove({deleted.get()});
            bool is_checked = false;
            saver.repair_if_damaged([&is_checked] { is_checked = true; });
            EXPECT_TRUE(wait_for([&is_checked] { return is_checked; }));
            saver.close();
            EXPECT_EQ(contents(file_), newer);
            EXPECT_EQ(preserved_files(), QStringList());
            EXPECT_EQ(found.size(), 1);
            EXPECT_EQ(failures.size(), 0);

            put(file_, whole);
            set_store_format(file_, store_tables::FORMAT);
            EXPECT_EQ(titles_after_restart().size(), 2) << "the pending changes were applied";
            EXPECT_FALSE(QFile::exists(pending_file()));
        }
    }
}

TEST_F(CardSaverTest, ReportsFailureIfPendingChangesAreOfNewerVersion) {
    const QByteArray newer = json::dump_line({{"format", store_tables::FORMAT + 1}, {"changes", Json::object()}});
    put(pending_file(), newer);
    CardSaver saver(file_, settings_);
    const QSignalSpy failures(&saver, &CardSaver::failed);
    const auto typed = card(u"a"_s, u"typed"_s);
    saver.save_now({typed.get()});
    EXPECT_NE(saver.write_all(), QString());
    EXPECT_EQ(failures.size(), 1);
    saver.close();
    EXPECT_EQ(contents(pending_file()), newer);
}

TEST_F(CardSaverTest, ReadsCardsFromFullDisk) {
    if (!FullDisk::is_supported()) GTEST_SKIP() << FullDisk::SKIP_REASON;
    DatabaseManager(file_).save_card(u"a"_s, 1, record(u"kept"_s));
    for (const bool is_session_discarded : {false, true}) {
        SCOPED_TRACE(is_session_discarded);
        if (is_session_discarded) {
            StoreChanges end = changes_of({{u"b"_s, 2, record(u"dropped"_s)}});
            end.discards_session = true;
            DatabaseManager(file_).write(end);
        }
        auto full = std::make_unique<FullDisk>();
        CardSaver saver(file_, settings_);
        CardDeck deck(settings_, saver);
        CardLoader loader(saver, deck);
        const QSignalSpy failures(&loader, &CardLoader::failed);
        loader.start(DatabaseManager::CardSet::All);
        bool can_retry = false;
        saver.read_ids(DatabaseManager::CardSet::All, [&](const auto& report) {
            can_retry = report.can_retry;
            full.reset();
        });
        ASSERT_TRUE(wait_for([&] { return !full; }));
        EXPECT_EQ(can_retry, is_session_discarded) << "a discarded session must be rolled back before reading";
        EXPECT_TRUE(wait_for([&] { return deck.cards().size() == 1; }));
        EXPECT_EQ(failures.count(), 0);
    }
}

/// The loader must report each long lock of the store, and continue loading afterwards.
TEST_F(CardSaverTest, LoadsAllCardsDespiteTemporaryLocks) {
    QList<StoredCard> rows;
    for (int i = 0; i < 500; ++i) rows.append({u"card_%1"_s.arg(i), i, record(u"title"_s)});
    DatabaseManager(file_).save_many_cards(rows);
    CardSaver saver(file_, settings_);
    CardDeck deck(settings_, saver);
    CardLoader loader(saver, deck);
    const QSignalSpy finished(&loader, &CardLoader::finished);
    const QSignalSpy delays(&loader, &CardLoader::delayed);
    SQLite::Database other(file_.toStdString(), SQLite::OPEN_READWRITE, 5000);
    for (const int times : {1, 2}) {
        other.exec("BEGIN EXCLUSIVE");
        if (times == 1) loader.start(DatabaseManager::CardSet::All);
        ASSERT_TRUE(wait_for([&] { return delays.size() == times; }));
        other.exec("ROLLBACK");
        ASSERT_TRUE(wait_for([&] { return !deck.cards().isEmpty(); }));
    }
    ASSERT_TRUE(wait_for([&] { return !finished.isEmpty(); }));
    EXPECT_EQ(finished[0][0].toStringList(), QStringList());
    EXPECT_EQ(deck.cards().size(), 500);
}

TEST_F(CardSaverTest, KeepsChangesPendingWhileFileIsReleased) {
    CardSaver saver(file_, settings_);
    const auto changed = card(u"a"_s, u"old"_s);
    saver.save_now({changed.get()});
    bool is_released = false;
    saver.release_file([&](const StoreReport&) { is_released = true; });
    ASSERT_TRUE(wait_for([&] { return is_released; }));
    retitle(*changed, u"changed later"_s);
    saver.save_now({changed.get()});
    EXPECT_FALSE(saver.write_all().isEmpty());
    EXPECT_EQ(stored(), QStringList{u"old"_s});
    saver.reopen();
    EXPECT_TRUE(wait_for([this] { return stored() == QStringList{u"changed later"_s}; }));
}

TEST_F(CardSaverTest, RecreatesLostStoreWithAllCards) {
    const struct {
        const char* name;
        std::function<void()> lose;
    } cases[] = {
        {"emptied",
         [this] { SQLite::Database(file_.toStdString(), SQLite::OPEN_READWRITE).exec("DROP TABLE listings"); }},
        {"truncated", [this] { QFile(file_).resize(0); }},
#ifndef Q_OS_WIN  // Windows can't delete an open file
        {"deleted", [this] { QFile::remove(file_); }},
        {"deleted with its folder", [] { QDir(AppPaths::BASE_DIR()).removeRecursively(); }},
#endif
    };
    CardSaver saver(file_, settings_);
    CardDeck deck(settings_, saver);
    deck.add_new_cards(-1, {record(u"first"_s), record(u"second"_s)});
    ASSERT_EQ(saver.write_all(), QString());
    const QSignalSpy replaced(&saver, &CardSaver::store_replaced);
    for (const auto& [name, lose] : cases) {
        SCOPED_TRACE(name);
        const qsizetype before = replaced.count();
        lose();
        deck.cards()[0]->set_text(0, Field::Title, QString::fromLatin1(name));
        EXPECT_TRUE(wait_for([&] { return replaced.count() == before + 1; }));
        EXPECT_EQ(saver.write_all(), QString());
        EXPECT_EQ(stored(), QStringList({QString::fromLatin1(name), u"second"_s}));
    }
    saver.discard_session_changes();
    saver.close();
    EXPECT_EQ(stored().size(), 2) << "cards count as saved once the snapshots are lost";
}

TEST_F(CardSaverTest, RestoresRowsAtEndThatOtherProgramRemoved) {
    const QString other = user_folders::home() + u"/other.db"_s;
    for (int save = 0; save < 5; ++save) DatabaseManager(other).save_card(u"other"_s, 3, record(u"other"_s));
    const QStringList both{u"first"_s, u"second"_s};
    const QStringList all = both + QStringList{u"other"_s};
    const struct {
        const char* name;
        std::function<void()> change;
        QStringList expected_titles;
    } cases[] = {
        {"rows deleted",
         [this] { SQLite::Database(file_.toStdString(), SQLite::OPEN_READWRITE).exec("DELETE FROM listings"); }, both},
        {"another database copied over it", [&] { put(file_, contents(other)); }, all},
#ifndef Q_OS_WIN  // Windows can't delete an open file
        {"another database in its place", [&] { QFile::remove(file_) && QFile::copy(other, file_); }, all},
        {"deleted", [this] { QFile::remove(file_); }, both},
#endif
    };
    for (const auto& [name, change, expected_titles] : cases) {
        SCOPED_TRACE(name);
        QFile::remove(file_);
        CardSaver saver(file_, settings_);
        CardDeck deck(settings_, saver);
        deck.add_new_cards(-1, {record(u"first"_s), record(u"second"_s)});
        ASSERT_EQ(saver.write_all(), QString());
        change();
        saver.close();
        EXPECT_EQ(stored(), expected_titles);
    }
}

TEST_F(CardSaverTest, ReturnsCardThatStoreCannotDeleteToItsPosition) {
    if (!FullDisk::is_supported()) GTEST_SKIP() << FullDisk::SKIP_REASON;
    CardSaver saver(file_, settings_);
    CardDeck deck(settings_, saver);
    deck.add_new_cards(-1, {record(u"first"_s), record(u"second"_s), record(u"third"_s)});
    ASSERT_EQ(saver.write_all(), QString());
    const QSignalSpy failed_removals(&saver, &CardSaver::removal_failed);
    const QSignalSpy failures(&saver, &CardSaver::failed);
    const QList<Card*> before = deck.cards();
    {
        const FullDisk full;
        deck.remove({before[1]});
        EXPECT_EQ(deck.cards().size(), 2);
        EXPECT_TRUE(wait_for([&] { return failed_removals.count() == 1; }));
        EXPECT_EQ(deck.cards(), before);
        saver.write_all();
        EXPECT_EQ(failures.count(), 0) << "no edits are at risk";
        retitle(*before[1], u"typed and deleted"_s);
        deck.remove({before[1]});
        EXPECT_TRUE(wait_for([&] { return failed_removals.count() == 2; }));
    }
    EXPECT_EQ(saver.write_all(), QString());
    EXPECT_EQ(stored(), QStringList({u"first"_s, u"typed and deleted"_s, u"third"_s}));

    deck.remove({before[1]});
    ASSERT_EQ(saver.write_all(), QString());
    {
        const FullDisk full;
        deck.restore({before[1]->id});
        deck.remove({before[1]});
        EXPECT_TRUE(wait_for([&] { return failed_removals.count() == 3; }));
    }
    EXPECT_EQ(saver.write_all(), QString());
    EXPECT_EQ(stored().size(), deck.cards().size()) << "a deleted card would return at the next start";
}

TEST_F(CardSaverTest, ReplacesDamagedStoreAtEnd) {
    CardSaver saver(file_, settings_);
    CardDeck deck(settings_, saver);
    AUTO_SAVE_ON_EXIT.write(settings_, true);
    deck.add_new_cards(-1, QList<CardRecord>(200, record(u"title"_s.repeated(40))));
    ASSERT_EQ(saver.write_all(), QString());
    QFile file(file_);
    ASSERT_TRUE(file.open(QIODevice::ReadWrite));
    file.seek(file.size() / 2 / 4096 * 4096);
    file.write(QByteArray(4096 * 3, '\xee'));
    file.close();
    saver.close();
    EXPECT_EQ(stored().size(), 200);
    EXPECT_EQ(preserved_files().size(), 1);
    EXPECT_NO_THROW(require_valid_card_store(file_));
}

TEST_F(CardSaverTest, RetriesStoreThatCouldNotBeOpened) {
    const QString folder = user_folders::home() + u"/on a stick"_s;
    CardSaver saver(folder + u"/data.db"_s, settings_);
    const auto kept = card(u"a"_s, u"typed later"_s);
    const auto deleted = card(u"b"_s, u"deleted"_s);
    const QSignalSpy failures(&saver, &CardSaver::failed);
    saver.save_now({kept.get(), deleted.get()});
    EXPECT_FALSE(saver.write_all().isEmpty());
    saver.remove({deleted.get()});
    EXPECT_FALSE(saver.write_all().isEmpty());
    EXPECT_EQ(failures.count(), 1);
    EXPECT_EQ(saver.count_unsaved(), 1);
    QDir().mkpath(folder);
    saver.close();
    EXPECT_EQ(titles(DatabaseManager(folder + u"/data.db"_s).load_cards()), QStringList{u"typed later"_s});
}

TEST_F(CardSaverTest, SavesAfterWriteProtectionIsRemoved) {
    if (!WriteProtection::is_supported()) GTEST_SKIP() << WriteProtection::SKIP_REASON;
    DatabaseManager(file_).save_card(u"a"_s, 1, record(u"old"_s));
    auto protection = std::make_unique<WriteProtection>(file_);  // must exist before SQLite opens the file
    CardSaver saver(file_, settings_);
    const auto typed = card(u"a"_s, u"typed"_s);
    const QSignalSpy replaced(&saver, &CardSaver::store_replaced);
    saver.save_now({typed.get()});
    for (const int tries : {1, 2}) EXPECT_EQ(saver.write_all(), u"The file is write-protected"_s) << tries;
    EXPECT_EQ(stored(), QStringList{u"old"_s});
    protection.reset();
    EXPECT_TRUE(wait_for([this] { return stored() == QStringList{u"typed"_s}; }));
    EXPECT_TRUE(replaced.isEmpty()) << "no other program has changed it";
}

TEST_F(CardSaverTest, ReportsDamagedPendingChangesOnce) {
    DatabaseManager(file_).save_card(u"a"_s, 1, record(u"kept"_s));
    for (const bool is_locked : {false, true}) {
        SCOPED_TRACE(is_locked);
        put(pending_file(), "{ \"half");
        auto lock = is_locked ? std::make_unique<Lock>(file_) : nullptr;
        CardSaver saver(file_, settings_);
        const QSignalSpy losses(&saver, &CardSaver::pending_changes_lost);
        CardDeck deck(settings_, saver);
        CardLoader loader(saver, deck);
        loader.start(DatabaseManager::CardSet::All);
        ASSERT_TRUE(wait_for([&losses] { return !losses.isEmpty(); }));
        lock.reset();
        EXPECT_TRUE(wait_for([&deck] { return deck.cards().size() == 1; }));
        EXPECT_EQ(losses.size(), 1);
        EXPECT_FALSE(QFile::exists(pending_file()));
    }
    EXPECT_EQ(preserved_copies(pending_file()).size(), 2);
}
