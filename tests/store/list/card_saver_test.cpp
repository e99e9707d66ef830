#include "store/list/card_saver.h"
#include "store/database/card_store_fixture.h"
#include "store/list/card_deck.h"
#include "store/list/card_loader.h"
#include "store/records/store_settings.h"

#include <QElapsedTimer>
#include <QFile>
#include <QSignalSpy>
#include <QTimer>

TEST_F(Saver, GathersWhatIsTypedButNeverWaitsForTheEndOfTyping) {
    CardSaver saver(file_, settings_);
    const auto typed = card(u"a"_s, u""_s);
    QString text;
    EXPECT_TRUE(wait_for([&] {
        retitle(*typed, text += u'x');
        saver.save_soon(*typed);
        return stored().size() == 1;
    }));
    EXPECT_GT(text.size(), 3) << "each key would be a write of its own";
    EXPECT_FALSE(stored()[0].isEmpty());
}

TEST_F(Saver, KeepsBesideALockedStoreWhatItHasToLearn) {
    const auto online = card(u"a"_s, u"online"_s);
    const auto gone = card(u"b"_s, u"gone"_s);
    const auto typed = card(u"c"_s, u"typed"_s);
    DatabaseManager(file_).save_many_cards({{u"a"_s, 1, record(u"waits"_s)}, {u"b"_s, 2, record(u"gone"_s)}});
    const auto hold = std::make_shared<char>();
    {
        const Lock lock(file_);
        CardSaver saver(file_, settings_);
        const QSignalSpy failures(&saver, &CardSaver::failed);
        saver.save_now({online.get()});
        saver.note_sent({u"a"_s, SentCard::Begins, record(u"online"_s)}, hold);
        EXPECT_TRUE(wait_for([&] { return hold.use_count() == 1; })) << "the listing's last click may come";
        saver.remove({gone.get()});
        saver.save_soon(*typed);
        EXPECT_EQ(saver.write_all(), QString());
        EXPECT_TRUE(saver.is_locked());
        EXPECT_TRUE(failures.isEmpty()) << "nothing is lost";
    }  // and the program ends before the store is free
    EXPECT_EQ(found_by_next_start(), QStringList({u"online"_s, u"typed"_s}));
    EXPECT_FALSE(QFile::exists(waiting_file()));
    EXPECT_EQ(found_by_next_start(DatabaseManager::Which::Undecided), QStringList({u"online"_s, u"typed"_s}));
}

TEST_F(Saver, BringsIntoTheStoreWhatWaitedSoonAfterItsRelease) {
    CardSaver saver(file_, settings_);
    const auto typed = card(u"a"_s, u"typed"_s);
    auto lock = std::make_unique<Lock>(file_);
    saver.save_now({typed.get()});
    ASSERT_TRUE(wait_for([&] { return saver.is_locked(); }));
    lock.reset();
    EXPECT_TRUE(wait_for([this] { return stored().size() == 1; }, 15));
}

TEST_F(Saver, TheWindowAnswersWhileAnotherProgramHoldsTheFile) {
    CardSaver saver(file_, settings_);
    const auto typed = card(u"a"_s, u""_s);
    const Lock lock(file_);
    QElapsedTimer since_lock;
    since_lock.start();
    QElapsedTimer since_turn = since_lock;
    qint64 longest_turn = 0;
    wait_for([&] {
        retitle(*typed, u"typed %1"_s.arg(since_lock.elapsed()));
        saver.save_soon(*typed);
        longest_turn = std::max(longest_turn, since_turn.restart());
        return since_lock.hasExpired(2000);
    });
    EXPECT_LT(longest_turn, 4000) << "a busy computer may take a while, but a locked database takes five seconds";
}

TEST_F(Saver, CarriesOutAtTheNextStartWhatTheLastEndCouldNot) {
    DatabaseManager(file_).save_card(u"a"_s, 1, record(u"old"_s));
    const auto changed = card(u"a"_s, u"changed"_s);
    const auto added = card(u"b"_s, u"new"_s);
    {
        CardSaver saver(file_, settings_);
        saver.save_now({changed.get(), added.get()});
        ASSERT_EQ(saver.write_all(), QString());
        const Lock lock(file_);
        saver.end_without_saving();
        saver.close();
    }
    EXPECT_EQ(stored().size(), 2);
    EXPECT_EQ(found_by_next_start(), QStringList{u"old"_s});
}

TEST_F(Saver, TakesBackNothingThatWasAddedSinceTheEndWithoutSaving) {
    for (const bool is_noted_in_store : {false, true}) {
        SCOPED_TRACE(is_noted_in_store);
        const auto dropped = card(u"a"_s, u"dropped"_s);
        const auto fresh = card(u"b"_s, u"fresh"_s);
        std::unique_ptr<Lock> lock;
        {
            CardSaver saver(file_, settings_);
            saver.save_now({dropped.get()});
            if (!is_noted_in_store) lock = std::make_unique<Lock>(file_);
            saver.end_without_saving();
            ASSERT_EQ(saver.write_all(), QString());
            if (is_noted_in_store) lock = std::make_unique<Lock>(file_);
        }  // killed before the last run has reported
        {
            CardSaver saver(file_, settings_);
            saver.save_now({fresh.get()});
            ASSERT_EQ(saver.write_all(), QString());
        }  // and again
        CardSaver saver(file_, settings_);
        ASSERT_EQ(saver.write_all(), QString());
        lock.reset();
        ASSERT_EQ(saver.write_all(), QString());
        EXPECT_EQ(stored(), QStringList{u"fresh"_s});
    }
}

TEST_F(Saver, KeepsAllThatIsInTheListWhenAutoSaveIsSwitchedOn) {
    CardSaver saver(file_, settings_);
    const auto first = card(u"a"_s, u"first"_s);
    const auto second = card(u"b"_s, u"second"_s);
    saver.save_now({first.get()});
    saver.renumber({first.get()});
    ASSERT_EQ(saver.write_all(), QString());
    AUTO_SAVE_ON_EXIT.write(settings_, true);
    saver.follow_settings();
    ASSERT_EQ(saver.write_all(), QString());
    AUTO_SAVE_ON_EXIT.write(settings_, false);
    saver.follow_settings();
    retitle(*first, u"changed"_s);
    saver.save_now({first.get(), second.get()});
    saver.renumber({first.get(), second.get()});
    ASSERT_EQ(saver.write_all(), QString());
    EXPECT_EQ(DatabaseManager(file_).card_ids(DatabaseManager::Which::Undecided).size(), 2);
    saver.end_without_saving();
    saver.close();
    EXPECT_EQ(stored(), QStringList{u"first"_s});
}

TEST_F(Saver, BringsNoOldTextsBackWithAFileThatCouldNotBeDeleted) {
    const auto typed = card(u"a"_s, u"old"_s);
    {
        const Lock lock(file_);
        CardSaver saver(file_, settings_);
        saver.save_now({typed.get()});
        ASSERT_EQ(saver.write_all(), QString());
    }
    const QByteArray waited = contents(waiting_file());
    EXPECT_EQ(found_by_next_start(), QStringList{u"old"_s});
    put(waiting_file(), waited);
    retitle(*typed, u"new"_s);
    {
        CardSaver saver(file_, settings_);
        saver.save_now({typed.get()});
        ASSERT_EQ(saver.write_all(), QString());
    }
    put(waiting_file(), waited);
    EXPECT_EQ(found_by_next_start(), QStringList{u"new"_s});

    put(waiting_file(), waited);
    const auto other = card(u"b"_s, u"other"_s);
    {
        const Lock lock(file_);
        CardSaver saver(file_, settings_);
        saver.save_now({other.get()});
        ASSERT_EQ(saver.write_all(), QString());
    }
    EXPECT_EQ(found_by_next_start(), QStringList({u"new"_s, u"other"_s})) << "what came later joined the old texts";
}

TEST_F(Saver, LoadsAllCardsWhenTwoLoadsMeet) {
    QList<StoredCard> rows;
    for (int i = 0; i < 1000; ++i) rows.append({u"card_%1"_s.arg(i), i, record(u"title"_s)});
    DatabaseManager(file_).save_many_cards(rows);
    CardSaver saver(file_, settings_);
    for (const int late_after : {0, 1, 300}) {
        SCOPED_TRACE(late_after);
        CardDeck deck(settings_, saver);
        CardLoader loader(saver, deck);
        const QSignalSpy finished(&loader, &CardLoader::finished);
        loader.start(DatabaseManager::Which::All);
        ASSERT_TRUE(wait_for([&] { return deck.cards().size() >= late_after; }));
        loader.start(DatabaseManager::Which::All);
        ASSERT_TRUE(wait_for([&] { return !finished.isEmpty(); }));
        EXPECT_EQ(deck.cards().size(), 1000);
    }
}

/// Else nobody would be asked before the same designs go online again.
TEST_F(Saver, KnowsWhatWasSentAsSoonAsALockedStoreIsFree) {
    CardRecord sent = record(u"Dog"_s);
    sent.design.sent_at = u"2026-12-23T09:00:00"_s;
    DatabaseManager(file_).save_card(u"a"_s, 1, sent);
    CardSaver saver(file_, settings_);
    CardDeck deck(settings_, saver);
    const QList<Card*> cards = deck.add_new_cards(-1, {record(u"Dog"_s)});
    auto lock = std::make_unique<Lock>(file_);
    bool has_answered = false;
    deck.earlier_listings().read([&has_answered] { has_answered = true; });
    ASSERT_TRUE(wait_for([&has_answered] { return has_answered; }));
    const auto count = [&] {
        return deck.earlier_listings().find_repeated(cards, EarlierListings::Template::Any).cards.size();
    };
    EXPECT_EQ(count(), 0);
    lock.reset();
    EXPECT_TRUE(wait_for([&count] { return count() == 1; }));
}

/// The user goes back to an older version of the program, or another computer has a newer one.
TEST_F(Saver, KeepsChangesBesideAStoreOfANewerVersionAndLeavesItAlone) {
    const auto set_format = [this](int format) {
        SQLite::Database(file_.toStdString(), SQLite::OPEN_READWRITE)
            .exec("PRAGMA user_version = " + std::to_string(format));
    };
    const auto typed = card(u"a"_s, u"typed"_s);
    const auto deleted = card(u"b"_s, u"deleted"_s);
    for (const bool is_open_before : {false, true}) {
        for (const bool is_cut_short : {false, true}) {
            SCOPED_TRACE(testing::Message() << is_open_before << is_cut_short);
            QFile::remove(file_);
            DatabaseManager(file_).save_many_cards(
                QList<StoredCard>(1, {u"old"_s, 1, record(u"old"_s.repeated(9999))}));
            CardSaver saver(file_, settings_);
            const QSignalSpy found(&saver, &CardSaver::newer_store_found);
            const QSignalSpy failures(&saver, &CardSaver::failed);
            if (is_open_before) saver.write_all();
            set_format(2);
            const QByteArray whole = contents(file_);
            if (is_cut_short) QFile(file_).resize(whole.size() / 2);
            const QByteArray newer = contents(file_);

            saver.save_now({typed.get(), deleted.get()});
            EXPECT_EQ(saver.write_all(), QString());
            saver.remove({deleted.get()});
            bool is_checked = false;
            saver.check([&is_checked] { is_checked = true; });
            EXPECT_TRUE(wait_for([&is_checked] { return is_checked; }));
            saver.close();
            EXPECT_EQ(contents(file_), newer);
            EXPECT_EQ(set_aside_files(), QStringList());
            EXPECT_EQ(found.size(), 1);
            EXPECT_EQ(failures.size(), 0);

            put(file_, whole);
            set_format(1);
            EXPECT_EQ(found_by_next_start().size(), 2) << "as the newer version finds it";
            EXPECT_FALSE(QFile::exists(waiting_file()));
        }
    }
}

TEST_F(Saver, ReportsWhatItCannotAddToChangesOfANewerVersion) {
    const QByteArray newer = R"({"format": 2, "changes": {}})";
    put(waiting_file(), newer);
    CardSaver saver(file_, settings_);
    const QSignalSpy failures(&saver, &CardSaver::failed);
    const auto typed = card(u"a"_s, u"typed"_s);
    saver.save_now({typed.get()});
    EXPECT_NE(saver.write_all(), QString());
    EXPECT_EQ(failures.size(), 1);
    saver.close();
    EXPECT_EQ(contents(waiting_file()), newer);
}

TEST_F(Saver, ReadsTheCardsFromAFullDisk) {
    if (!FullDisk::works()) GTEST_SKIP() << FullDisk::WHY_NOT;
    DatabaseManager(file_).save_card(u"a"_s, 1, record(u"kept"_s));
    for (const bool has_ended_without_saving : {false, true}) {
        SCOPED_TRACE(has_ended_without_saving);
        if (has_ended_without_saving) {
            StoreChanges end = changes_of({{u"b"_s, 2, record(u"dropped"_s)}});
            end.ends_without_saving = true;
            DatabaseManager(file_).write(end);
        }
        auto full = std::make_unique<FullDisk>();
        CardSaver saver(file_, settings_);
        CardDeck deck(settings_, saver);
        CardLoader loader(saver, deck);
        const QSignalSpy failures(&loader, &CardLoader::failed);
        loader.start(DatabaseManager::Which::All);
        bool is_refused = false;
        saver.read_ids(DatabaseManager::Which::All, [&](const auto& answer) {
            is_refused = answer.is_refused;
            full.reset();
        });
        ASSERT_TRUE(wait_for([&] { return !full; }));
        EXPECT_EQ(is_refused, has_ended_without_saving) << "what a close has noted comes first";
        EXPECT_TRUE(wait_for([&] { return deck.cards().size() == 1; }));
        EXPECT_EQ(failures.count(), 0);
    }
}

/// Each time it takes long, whoever looks at the window hears why, and can work on.
TEST_F(Saver, LoadsAllCardsThoughAnotherProgramHoldsTheFileInBetween) {
    QList<StoredCard> rows;
    for (int i = 0; i < 500; ++i) rows.append({u"card_%1"_s.arg(i), i, record(u"title"_s)});
    DatabaseManager(file_).save_many_cards(rows);
    CardSaver saver(file_, settings_);
    CardDeck deck(settings_, saver);
    CardLoader loader(saver, deck);
    const QSignalSpy finished(&loader, &CardLoader::finished);
    const QSignalSpy held_up(&loader, &CardLoader::held_up);
    SQLite::Database other(file_.toStdString(), SQLite::OPEN_READWRITE, 5000);
    for (const int times : {1, 2}) {
        other.exec("BEGIN EXCLUSIVE");
        if (times == 1) loader.start(DatabaseManager::Which::All);
        ASSERT_TRUE(wait_for([&] { return held_up.size() == times; }));
        other.exec("ROLLBACK");
        ASSERT_TRUE(wait_for([&] { return !deck.cards().isEmpty(); }));
    }
    ASSERT_TRUE(wait_for([&] { return !finished.isEmpty(); }));
    EXPECT_EQ(finished[0][0].toStringList(), QStringList());
    EXPECT_EQ(deck.cards().size(), 500);
}

TEST_F(Saver, WaitsWhileItsFileIsReleased) {
    CardSaver saver(file_, settings_);
    const auto changed = card(u"a"_s, u"old"_s);
    saver.save_now({changed.get()});
    bool is_released = false;
    saver.release_file([&](const StoreReport&) { is_released = true; });
    ASSERT_TRUE(wait_for([&] { return is_released; }));
    retitle(*changed, u"meanwhile"_s);
    saver.save_now({changed.get()});
    EXPECT_FALSE(saver.write_all().isEmpty());
    EXPECT_EQ(stored(), QStringList{u"old"_s});
    saver.reopen();
    EXPECT_TRUE(wait_for([this] { return stored() == QStringList{u"meanwhile"_s}; }));
}

TEST_F(Saver, AStoreThatIsLostMeanwhileIsMadeAnewAndGetsAllCards) {
    const struct {
        const char* name;
        std::function<void()> lose;
    } cases[] = {
        {"emptied",
         [this] { SQLite::Database(file_.toStdString(), SQLite::OPEN_READWRITE).exec("DROP TABLE listings"); }},
        {"cut off", [this] { QFile(file_).resize(0); }},
#ifndef Q_OS_WIN  // where nobody can delete an open file
        {"deleted", [this] { QFile::remove(file_); }},
        {"deleted with its folder", [] { QDir(AppPaths::BASE_DIR()).removeRecursively(); }},
#endif
    };
    CardSaver saver(file_, settings_);
    CardDeck deck(settings_, saver);
    deck.add_new_cards(-1, {record(u"first"_s), record(u"second"_s)});
    ASSERT_EQ(saver.write_all(), QString());
    const QSignalSpy replaced(&saver, &CardSaver::replaced);
    for (const auto& [name, lose] : cases) {
        SCOPED_TRACE(name);
        const qsizetype before = replaced.count();
        lose();
        deck.cards()[0]->set_text(0, Field::Title, QString::fromLatin1(name));
        EXPECT_TRUE(wait_for([&] { return replaced.count() == before + 1; }));
        EXPECT_EQ(saver.write_all(), QString());
        EXPECT_EQ(stored(), QStringList({QString::fromLatin1(name), u"second"_s}));
    }
    saver.end_without_saving();
    saver.close();
    EXPECT_EQ(stored().size(), 2) << "nobody knows any more which of them are new";
}

TEST_F(Saver, FindsAtTheEndWhatAnotherProgramHasTakenFromTheStore) {
    const QString other = user_folders::home() + u"/other.db"_s;
    for (int save = 0; save < 5; ++save) DatabaseManager(other).save_card(u"other"_s, 3, record(u"other"_s));
    const QStringList both{u"first"_s, u"second"_s};
    const QStringList all = both + QStringList{u"other"_s};
    const struct {
        const char* name;
        std::function<void()> change;
        QStringList left;
    } cases[] = {
        {"rows deleted",
         [this] { SQLite::Database(file_.toStdString(), SQLite::OPEN_READWRITE).exec("DELETE FROM listings"); }, both},
        {"another database copied over it", [&] { put(file_, contents(other)); }, all},
#ifndef Q_OS_WIN  // where nobody can delete an open file
        {"another database in its place", [&] { QFile::remove(file_) && QFile::copy(other, file_); }, all},
        {"deleted", [this] { QFile::remove(file_); }, both},
#endif
    };
    for (const auto& [name, change, left] : cases) {
        SCOPED_TRACE(name);
        QFile::remove(file_);
        CardSaver saver(file_, settings_);
        CardDeck deck(settings_, saver);
        deck.add_new_cards(-1, {record(u"first"_s), record(u"second"_s)});
        ASSERT_EQ(saver.write_all(), QString());
        change();
        saver.close();
        EXPECT_EQ(stored(), left);
    }
}

TEST_F(Saver, ACardThatTheStoreCannotDeleteComesBackToItsPlace) {
    if (!FullDisk::works()) GTEST_SKIP() << FullDisk::WHY_NOT;
    CardSaver saver(file_, settings_);
    CardDeck deck(settings_, saver);
    deck.add_new_cards(-1, {record(u"first"_s), record(u"second"_s), record(u"third"_s)});
    ASSERT_EQ(saver.write_all(), QString());
    const QSignalSpy refusals(&saver, &CardSaver::removal_failed);
    const QSignalSpy failures(&saver, &CardSaver::failed);
    const QList<Card*> before = deck.cards();
    {
        const FullDisk full;
        deck.remove({before[1]});
        EXPECT_EQ(deck.cards().size(), 2);
        EXPECT_TRUE(wait_for([&] { return refusals.count() == 1; }));
        EXPECT_EQ(deck.cards(), before);
        saver.write_all();
        EXPECT_EQ(failures.count(), 0) << "nothing that was typed is in danger";
        retitle(*before[1], u"typed and deleted"_s);
        deck.remove({before[1]});
        EXPECT_TRUE(wait_for([&] { return refusals.count() == 2; }));
    }
    EXPECT_EQ(saver.write_all(), QString());
    EXPECT_EQ(stored(), QStringList({u"first"_s, u"typed and deleted"_s, u"third"_s}));
}

TEST_F(Saver, FindsDamageAtTheEndAndWritesAllCardsIntoANewStore) {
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
    EXPECT_EQ(set_aside_files().size(), 1);
    EXPECT_NO_THROW(check_card_store(file_));
}

TEST_F(Saver, AStoreThatCouldNotBeOpenedIsTriedAgain) {
    const QString folder = user_folders::home() + u"/on a stick"_s;
    CardSaver saver(folder + u"/data.db"_s, settings_);
    const auto kept = card(u"a"_s, u"typed meanwhile"_s);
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
    EXPECT_EQ(titles(DatabaseManager(folder + u"/data.db"_s).load_cards()), QStringList{u"typed meanwhile"_s});
}

TEST_F(Saver, WritesAgainOnceAStoreIsNoLongerWriteProtected) {
    if (!WriteProtection::works()) GTEST_SKIP() << WriteProtection::WHY_NOT;
    DatabaseManager(file_).save_card(u"a"_s, 1, record(u"old"_s));
    auto protection = std::make_unique<WriteProtection>(file_);  // before SQLite opens it
    CardSaver saver(file_, settings_);
    const auto typed = card(u"a"_s, u"typed"_s);
    const QSignalSpy replaced(&saver, &CardSaver::replaced);
    saver.save_now({typed.get()});
    for (const int tries : {1, 2}) EXPECT_EQ(saver.write_all(), u"The file is write-protected"_s) << tries;
    EXPECT_EQ(stored(), QStringList{u"old"_s});
    protection.reset();
    EXPECT_TRUE(wait_for([this] { return stored() == QStringList{u"typed"_s}; }));
    EXPECT_TRUE(replaced.isEmpty()) << "no other program has changed it";
}

TEST_F(Saver, TellsOnceWhenWhatHasWaitedIsDamaged) {
    DatabaseManager(file_).save_card(u"a"_s, 1, record(u"kept"_s));
    for (const bool is_locked_still : {false, true}) {
        SCOPED_TRACE(is_locked_still);
        put(waiting_file(), "{ \"half");
        auto lock = is_locked_still ? std::make_unique<Lock>(file_) : nullptr;
        CardSaver saver(file_, settings_);
        const QSignalSpy losses(&saver, &CardSaver::waiting_lost);
        CardDeck deck(settings_, saver);
        CardLoader loader(saver, deck);
        loader.start(DatabaseManager::Which::All);
        ASSERT_TRUE(wait_for([&losses] { return !losses.isEmpty(); }));
        lock.reset();
        EXPECT_TRUE(wait_for([&deck] { return deck.cards().size() == 1; }));
        EXPECT_EQ(losses.size(), 1);
        EXPECT_FALSE(QFile::exists(waiting_file()));
    }
    EXPECT_EQ(kept_aside(waiting_file()).size(), 2);
}
