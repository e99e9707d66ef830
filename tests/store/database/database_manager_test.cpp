#include "store/database/database_manager.h"
#include "store/database/card_store_fixture.h"

#include <QFile>

TEST_F(CardStore, KeepsCardsInTheirOrder) {
    {
        DatabaseManager store(file_);
        store.save_many_cards({{u"b"_s, 0, record(u"second"_s)}, {u"a"_s, 0, record(u"third"_s)}});
        store.save_card(u"c"_s, 0, record(u"first"_s));
        store.save_card(u"d"_s, 0, record(u"deleted"_s));
        StoreChanges changes;
        changes.order = {u"c"_s, u"b"_s, u"unknown"_s, u"a"_s, u"d"_s};
        changes.deleted = {u"d"_s, u"nobody"_s};
        store.write(changes);
        store.close();
        store.close();
        EXPECT_THROW(store.save_card(u"e"_s, 1, {}), std::exception);
    }
    EXPECT_EQ(titles(DatabaseManager(file_).load_cards()), QStringList({u"first"_s, u"second"_s, u"third"_s}));
}

/// Other programs may number their files, too, or not at all.
TEST_F(CardStore, OpensAFileThatHoldsNothingButListings) {
    for (const int user_version : {0, 1}) {
        SCOPED_TRACE(user_version);
        QFile::remove(file_);
        {
            SQLite::Database raw(file_.toStdString(), SQLite::OPEN_READWRITE | SQLite::OPEN_CREATE);
            raw.exec(
                "CREATE TABLE listings (id TEXT PRIMARY KEY, card_number INTEGER, image_path TEXT, data_json TEXT);"
                "INSERT INTO listings VALUES ('b', 2, '', '{\"automation_status\": \"Success\"}'), "
                "('a', 1, NULL, '{\"text_data\": {\"en\": {\"Title\": \"Dog\"}}}')");
            raw.exec("PRAGMA user_version = " + std::to_string(user_version));
        }
        EXPECT_EQ(titles(DatabaseManager(file_).load_cards()), QStringList({u"Dog"_s, u""_s}));
        const QByteArray complete = contents(file_);
        DatabaseManager store(file_);
        EXPECT_FALSE(store.has_ended_without_saving());
        EXPECT_TRUE(store.load_cards()[1].data->design.may_be_submitted);
        EXPECT_EQ(contents(file_), complete) << "a write would look like another program's change";
    }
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
        StoreChanges end;
        end.ends_without_saving = true;
        store.write(end);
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
    EXPECT_TRUE(store.has_ended_without_saving());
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

// --- What a close decides --------------------------------------------------------------------------------------------

TEST_F(CardStore, TakesBackWhatNoCloseHasDecidedOn) {
    DatabaseManager store(file_);
    store.save_many_cards({{u"kept"_s, 1, record(u"kept"_s)}, {u"old"_s, 2, record(u"old"_s)}});
    store.save_card(u"unwanted"_s, 3, record(u"unwanted"_s));
    store.write(changes_of({{u"old"_s, 1, record(u"changed"_s)}, {u"new"_s, 2, record(u"new"_s)}}));
    store.write(changes_of({{u"old"_s, 1, record(u"changed twice"_s)}}));
    StoreChanges deletion;
    deletion.deleted = {u"unwanted"_s};
    store.write(deletion);
    EXPECT_EQ(store.card_ids(DatabaseManager::Which::Undecided), QStringList({u"old"_s, u"new"_s}));
    EXPECT_FALSE(store.has_ended_without_saving());

    StoreChanges end;
    end.ends_without_saving = true;
    store.write(end);
    EXPECT_TRUE(store.has_ended_without_saving());
    store.take_back();
    EXPECT_EQ(titles(store.load_cards()), QStringList({u"kept"_s, u"old"_s}));
    EXPECT_FALSE(store.has_ended_without_saving());
    EXPECT_TRUE(store.card_ids(DatabaseManager::Which::Undecided).isEmpty());
}

TEST_F(CardStore, KeepsWhatWasStoredForGoodAndWhatTheMarketplaceHas) {
    const struct {
        const char* name;
        SentCard::Outcome outcome;
        QString left;
    } cases[] = {
        {"before its last click's answer", SentCard::Begins, u"as sent"_s},
        {"online", SentCard::Arrived, u"as sent"_s},
        {"refused", SentCard::NeverArrived, u"old"_s},
    };
    DatabaseManager store(file_);
    for (const auto& [name, outcome, left] : cases) {
        SCOPED_TRACE(name);
        store.save_card(u"a"_s, 1, record(u"old"_s));
        StoreChanges changes = changes_of({{u"a"_s, 1, record(u"as sent"_s)}});
        changes.sent = {{u"a"_s, SentCard::Begins, record(u"as sent"_s)}, {u"a"_s, outcome, record(u"as sent"_s)}};
        store.write(changes);
        store.write(changes_of({{u"a"_s, 1, record(u"typed since"_s)}}));
        store.take_back();
        EXPECT_EQ(titles(store.load_cards()), QStringList{left});
    }
    StoreChanges kept = changes_of({{u"a"_s, 1, record(u"kept"_s)}});
    store.write(changes_of({{u"a"_s, 1, record(u"typed"_s)}}));
    kept.keeps_all = true;
    store.write(kept);
    store.take_back();
    EXPECT_EQ(titles(store.load_cards()), QStringList{u"kept"_s});
}

/// Else the same workbook, imported once more, would have its designs online twice.
TEST_F(CardStore, KnowsADeletedListingThatWasSent) {
    CardRecord sent = record(u"Dog"_s);
    sent.design = KnownDesign().saved({}, u"Publish"_s, u"https://divav.amazon.com/designs/A1/edit"_s);
    CardRecord unproven = record(u"Cat"_s);
    unproven.design = KnownDesign().unanswered({}, true, {});
    DatabaseManager(file_).save_many_cards(
        {{u"sent"_s, 1, sent}, {u"unproven"_s, 2, unproven}, {u"new"_s, 3, record(u"Fox"_s)}});
    const auto known = [this] {
        QStringList ids;
        for (const EarlierListing& listing : DatabaseManager(file_).traces())
            ids.append(listing.id + (listing.is_certain ? u""_s : u"?"_s));
        return ids;
    };
    StoreChanges deletion;
    deletion.deleted = {u"sent"_s, u"unproven"_s, u"new"_s};
    StoreChanges undo;
    undo.restored = {u"unproven"_s};
    undo.cards = {{u"unproven"_s, 2, unproven}};
    StoreChanges next_start;
    next_start.is_start = true;
    const QList<EarlierListing> before = DatabaseManager(file_).earlier_listings();
    DatabaseManager(file_).write(deletion);
    EXPECT_EQ(known(), QStringList({u"sent"_s, u"unproven?"_s}));
    EXPECT_EQ(DatabaseManager(file_).earlier_listings().first().look, before.first().look);
    EXPECT_EQ(DatabaseManager(file_).earlier_listings().first().sent_on, before.first().sent_on);
    DatabaseManager(file_).write(undo);
    EXPECT_EQ(known(), QStringList{u"sent"_s}) << "an undo brings the listing itself back";
    DatabaseManager(file_).write(next_start);
    EXPECT_EQ(known(), QStringList{u"sent"_s});
}

/// It may have been sent on two computers, or before and after a restore.
TEST_F(CardStore, KeepsEachTraceOfAListing) {
    const EarlierListing dog{.id = u"a"_s, .look = 1, .sent_on = QDate(2026, 1, 2), .is_gone = true};
    EarlierListing cat = dog;
    cat.look = 2;
    const auto looks = [this] {
        QList<Mark> found;
        for (const EarlierListing& trace : DatabaseManager(file_).traces()) found.append(trace.look);
        std::ranges::sort(found);
        return found;
    };
    StoreChanges traces;
    traces.traces = {dog, cat};
    DatabaseManager(file_).write(traces);
    EXPECT_EQ(looks(), QList<Mark>({1, 2}));
    CardRecord never_sent = record(u"Dog"_s);
    DatabaseManager(file_).save_card(u"a"_s, 1, never_sent);
    StoreChanges deletion;
    deletion.deleted = {u"a"_s};
    DatabaseManager(file_).write(deletion);
    StoreChanges undo;
    undo.restored = {u"a"_s};
    undo.cards = {{u"a"_s, 1, never_sent}};
    DatabaseManager(file_).write(undo);
    EXPECT_EQ(looks(), QList<Mark>({1, 2})) << "that deletion has left none of them";
}
