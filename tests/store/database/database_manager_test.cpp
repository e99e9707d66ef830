#include "store/database/database_manager.h"
#include "store/database/card_store_fixture.h"
#include "store/database/store_recovery.h"
#include "support/store_format.h"

#include <QFile>

TEST_F(CardStore, LoadsCardsInOrder) {
    {
        DatabaseManager store(file_);
        store.save_many_cards({{u"b"_s, 0, record(u"second"_s)}, {u"a"_s, 0, record(u"third"_s)}});
        store.save_card(u"c"_s, 0, record(u"first"_s));
        store.save_card(u"d"_s, 0, record(u"deleted"_s));
        StoreChanges changes;
        changes.order = {u"c"_s, u"b"_s, u"unknown"_s, u"a"_s, u"d"_s};
        changes.deleted = {u"d"_s, u"unknown id"_s};
        store.write(changes);
        store.close();
        store.close();
        EXPECT_THROW(store.save_card(u"e"_s, 1, {}), std::exception);
    }
    EXPECT_EQ(titles(DatabaseManager(file_).load_cards()), QStringList({u"first"_s, u"second"_s, u"third"_s}));
}

/// A file from another program may lack the other tables, even if its `user_version` is that of a complete store.
TEST_F(CardStore, OpensFileWithOnlyListingsTable) {
    for (const int user_version : {0, store_tables::FORMAT}) {
        SCOPED_TRACE(user_version);
        QFile::remove(file_);
        {
            SQLite::Database raw(file_.toStdString(), SQLite::OPEN_READWRITE | SQLite::OPEN_CREATE);
            raw.exec(
                "CREATE TABLE listings (id TEXT PRIMARY KEY, card_number INTEGER, image_path TEXT, data_json TEXT);"
                "INSERT INTO listings VALUES ('b', 2, '', '{\"automation_status\": \"Success\"}'), "
                "('a', 1, NULL, '{\"text_data\": {\"en\": {\"Title\": \"Dog\"}}}')");
        }
        set_store_format(file_, user_version);
        EXPECT_EQ(titles(DatabaseManager(file_).load_cards()), QStringList({u"Dog"_s, u""_s}));
        const QByteArray complete = contents(file_);
        DatabaseManager store(file_);
        EXPECT_FALSE(store.has_discarded_session());
        EXPECT_TRUE(store.load_cards()[1].data->design.may_be_online_without_url);
        EXPECT_EQ(contents(file_), complete) << "other instances would take a write for a change";
    }
}

TEST_F(CardStore, RaisesFormatOnlyWhenItWrites) {
    DatabaseManager(file_).save_card(u"a"_s, 1, record(u"Dog"_s));
    set_store_format(file_, 1);
    const QByteArray older = contents(file_);
    EXPECT_EQ(titles(DatabaseManager(file_).load_cards()), QStringList{u"Dog"_s});
    EXPECT_EQ(contents(file_), older) << "a write-protected store must remain readable";
    DatabaseManager(file_).save_card(u"a"_s, 1, record(u"Cat"_s));
    EXPECT_EQ(SQLite::Database(file_.toStdString()).execAndGet("PRAGMA user_version").getInt(), store_tables::FORMAT);
}

/// A newer version on another computer may change a shared file after this version has opened it.
TEST_F(CardStore, DoesNotWriteIfFormatWasRaisedMeanwhile) {
    constexpr int NEWER = store_tables::FORMAT + 1;
    DatabaseManager store(file_);
    store.set_on_replaced([this](const QString&) { set_store_format(file_, NEWER); });
    DatabaseManager(file_).save_card(u"a"_s, 1, record(u"Dog"_s));
    EXPECT_THROW(store.save_card(u"a"_s, 1, record(u"Cat"_s)), NewerStore);
    SQLite::Database raw(file_.toStdString());
    EXPECT_EQ(raw.execAndGet("PRAGMA user_version").getInt(), NEWER);
    EXPECT_EQ(raw.execAndGet("SELECT count(*) FROM listings WHERE data_json LIKE '%Dog%'").getInt(), 1);
}

TEST_F(CardStore, LoadsOtherRowsDespiteDamagedOnes) {
    DatabaseManager store(file_);
    for (const QString& id : {u"a"_s, u"b"_s, u"c"_s, u"d"_s}) store.save_card(id, 0, record(id));
    SQLite::Database raw(file_.toStdString(), SQLite::OPEN_READWRITE);
    raw.exec("UPDATE listings SET data_json = '{\"image_path\": ' WHERE id = 'b'");
    raw.exec("UPDATE listings SET data_json = NULL WHERE id = 'c'");

    EXPECT_EQ(titles(store.load_cards()), QStringList({u"a"_s, u"damaged"_s, u"damaged"_s, u"d"_s}));
    EXPECT_EQ(raw.execAndGet("SELECT count(*) FROM listings").getInt(), 4);
}

TEST_F(CardStore, PreservesFileThatIsNoDatabase) {
    QFile file(file_);
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(QByteArray(5000, 'x'));
    file.close();

    DatabaseManager store(file_);
    EXPECT_TRUE(store.load_cards().isEmpty());
    store.save_card(u"a"_s, 1, record(u"new"_s));
    ASSERT_EQ(preserved_files().size(), 1);
    EXPECT_EQ(QFile(store.preserved_file()).size(), 5000);
}

TEST_F(CardStore, RecoversReadableRowsOfDamagedFile) {
    {
        DatabaseManager store(file_);
        QList<StoredCard> cards;
        for (int i = 0; i < 400; ++i) cards.append({u"card_%1"_s.arg(i), i, record(u"title %1"_s.arg(i))});
        store.save_many_cards(cards);
        StoreChanges end;
        end.discards_session = true;
        store.write(end);
    }
    QFile file(file_);
    ASSERT_TRUE(file.open(QIODevice::ReadWrite));
    file.seek(file.size() / 2 / 4096 * 4096);
    file.write(QByteArray(4096 * 3, '\xee'));
    file.close();
    if (FullDisk::is_supported()) {
        const FullDisk full;
        EXPECT_THROW(DatabaseManager(file_).load_cards(), std::exception);
        EXPECT_TRUE(preserved_files().isEmpty());
    }

    DatabaseManager store(file_);
    const qsizetype saved = store.load_cards().size();
    EXPECT_GT(saved, 200);
    EXPECT_LT(saved, 400);
    EXPECT_TRUE(store.has_discarded_session());
    EXPECT_EQ(preserved_files().size(), 1);
}

TEST_F(CardStore, SavesDespiteDamageFoundDuringWrite) {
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
    EXPECT_EQ(preserved_files().size(), 1);
}

TEST_F(CardStore, ReportsDamagedFileUntilCallbackSucceeds) {
    put(file_, QByteArray(5000, 'x'));
    DatabaseManager store(file_);  // replaces the damaged file before a callback is set
    QStringList reported;
    bool is_locked = false;
    store.set_on_replaced([&](const QString& damaged_file) {
        reported.append(damaged_file);
        if (is_locked) throw StoreLocked("Another program is using the file");
    });
    DatabaseManager(file_).save_card(u"a"_s, 1, record(u"from another computer"_s));
    store.load_cards();
    EXPECT_EQ(reported, QStringList{QString()}) << "the replaced file was intact";

    reported.clear();
    put(file_, QByteArray(5000, 'x'));
    is_locked = true;
    EXPECT_THROW(store.load_cards(), StoreLocked);
    is_locked = false;
    store.load_cards();
    store.load_cards();
    EXPECT_EQ(reported, QStringList({store.preserved_file(), store.preserved_file()}));
}

/// Another program, such as a virus scanner, can prevent the program from renaming the files.
TEST_F(CardStore, ContinuesFailedRecovery) {
    if (!WriteProtection::is_supported()) GTEST_SKIP() << WriteProtection::SKIP_REASON;
    {
        DatabaseManager store(file_);
        put(file_, QByteArray(5000, 'x'));
        auto protection = std::make_unique<WriteProtection>(file_);
        EXPECT_THROW(store.save_card(u"a"_s, 1, record(u"new"_s)), StoreUnavailable);
        protection.reset();
        store.save_card(u"a"_s, 1, record(u"new"_s));
        EXPECT_EQ(titles(store.load_cards()), QStringList{u"new"_s});
        EXPECT_EQ(preserved_files().size(), 1);
    }
    ASSERT_TRUE(QFile::rename(file_, recovery_copy_path(file_)));  // as if only the damaged file had been renamed
    StoreWorker next_start(file_);
    EXPECT_EQ(titles(next_start.load_cards({u"a"_s}).cards), QStringList{u"new"_s});
}

/// Restoring a backup may be the user's only way to replace such a store.
TEST_F(CardStore, UnreadableStoreDoesNotPreventRestore) {
    const QString missing = AppPaths::UPLOADER_DIR() + u"/missing.db"_s;
    const QString folder = AppPaths::UPLOADER_DIR() + u"/folder.db"_s;
    ASSERT_TRUE(QDir().mkdir(folder));
    DatabaseManager(file_).save_card(u"a"_s, 1, record(u"from the backup"_s));
    for (const QString& unreadable : {missing, folder}) transfer_submissions(unreadable, {}, file_);
    EXPECT_EQ(titles(DatabaseManager(file_).load_cards()), QStringList{u"from the backup"_s});
}

// --- Sessions --------------------------------------------------------------------------------------------------------

TEST_F(CardStore, RollsBackDiscardedSession) {
    DatabaseManager store(file_);
    store.save_many_cards({{u"kept"_s, 1, record(u"kept"_s)}, {u"old"_s, 2, record(u"old"_s)}});
    store.save_card(u"unwanted"_s, 3, record(u"unwanted"_s));
    store.write(changes_of({{u"old"_s, 1, record(u"changed"_s)}, {u"new"_s, 2, record(u"new"_s)}}));
    store.write(changes_of({{u"old"_s, 1, record(u"changed twice"_s)}}));
    StoreChanges deletion;
    deletion.deleted = {u"unwanted"_s};
    store.write(deletion);
    EXPECT_EQ(store.card_ids(DatabaseManager::CardSet::Session), QStringList({u"old"_s, u"new"_s}));
    EXPECT_FALSE(store.has_discarded_session());

    StoreChanges end;
    end.discards_session = true;
    store.write(end);
    EXPECT_TRUE(store.has_discarded_session());
    store.roll_back_session();
    EXPECT_EQ(titles(store.load_cards()), QStringList({u"kept"_s, u"old"_s}));
    EXPECT_FALSE(store.has_discarded_session());
    EXPECT_TRUE(store.card_ids(DatabaseManager::CardSet::Session).isEmpty());
}

TEST_F(CardStore, RollbackKeepsSavedAndSubmittedCards) {
    const struct {
        const char* name;
        SubmissionEvent::Stage last_stage;
        QString expected_title;
    } cases[] = {
        {"before the response to the submission", SubmissionEvent::Started, u"as sent"_s},
        {"online", SubmissionEvent::MayBeOnline, u"as sent"_s},
        {"not submitted", SubmissionEvent::NotSubmitted, u"old"_s},
    };
    DatabaseManager store(file_);
    for (const auto& [name, last_stage, expected_title] : cases) {
        SCOPED_TRACE(name);
        store.save_card(u"a"_s, 1, record(u"old"_s));
        StoreChanges changes = changes_of({{u"a"_s, 1, record(u"as sent"_s)}});
        changes.submissions = {{u"a"_s, SubmissionEvent::Started, record(u"as sent"_s)},
                               {u"a"_s, last_stage, record(u"as sent"_s)}};
        store.write(changes);
        store.write(changes_of({{u"a"_s, 1, record(u"typed since"_s)}}));
        store.roll_back_session();
        EXPECT_EQ(titles(store.load_cards()), QStringList{expected_title});
    }
    StoreChanges kept = changes_of({{u"a"_s, 1, record(u"kept"_s)}});
    store.write(changes_of({{u"a"_s, 1, record(u"typed"_s)}}));
    kept.keeps_session = true;
    store.write(kept);
    store.roll_back_session();
    EXPECT_EQ(titles(store.load_cards()), QStringList{u"kept"_s});
}

/// Without a record of past submissions, importing the same workbook again could publish its designs twice.
TEST_F(CardStore, RemembersSubmissionsOfDeletedListings) {
    CardRecord sent = record(u"Dog"_s);
    sent.design = KnownDesign().saved({}, u"Publish"_s, u"https://divav.amazon.com/designs/A1/edit"_s);
    CardRecord unconfirmed = record(u"Cat"_s);
    unconfirmed.design = KnownDesign().unconfirmed_save({}, true, {});
    DatabaseManager(file_).save_many_cards(
        {{u"sent"_s, 1, sent}, {u"unconfirmed"_s, 2, unconfirmed}, {u"new"_s, 3, record(u"Fox"_s)}});
    const auto archived_ids = [this] {
        QStringList ids;
        for (const PastSubmission& listing : DatabaseManager(file_).archived_submissions())
            ids.append(listing.id + (listing.is_certain ? u""_s : u"?"_s));
        return ids;
    };
    StoreChanges deletion;
    deletion.deleted = {u"sent"_s, u"unconfirmed"_s, u"new"_s};
    StoreChanges undo;
    undo.undeleted = {u"unconfirmed"_s};
    undo.cards = {{u"unconfirmed"_s, 2, unconfirmed}};
    StoreChanges next_start;
    next_start.is_start = true;
    const QList<PastSubmission> before = DatabaseManager(file_).past_submissions();
    DatabaseManager(file_).write(deletion);
    EXPECT_EQ(archived_ids(), QStringList({u"sent"_s, u"unconfirmed?"_s}));
    EXPECT_EQ(DatabaseManager(file_).past_submissions().first().content, before.first().content);
    EXPECT_EQ(DatabaseManager(file_).past_submissions().first().sent_on, before.first().sent_on);
    DatabaseManager(file_).write(undo);
    EXPECT_EQ(archived_ids(), QStringList{u"sent"_s}) << "the listing itself was restored";
    DatabaseManager(file_).write(next_start);
    EXPECT_EQ(archived_ids(), QStringList{u"sent"_s});
}

/// A listing may have been submitted on two computers, or before and after a backup was restored.
TEST_F(CardStore, KeepsEachPastSubmissionOfListing) {
    const PastSubmission dog{.id = u"a"_s, .content = 1, .sent_on = QDate(2026, 1, 2), .is_archived = true};
    PastSubmission cat = dog;
    cat.content = 2;
    const auto archived_contents = [this] {
        QList<Fingerprint> found;
        for (const PastSubmission& submission : DatabaseManager(file_).archived_submissions())
            found.append(submission.content);
        std::ranges::sort(found);
        return found;
    };
    StoreChanges submissions;
    submissions.past_submissions = {dog, cat};
    DatabaseManager(file_).write(submissions);
    EXPECT_EQ(archived_contents(), QList<Fingerprint>({1, 2}));
    CardRecord never_sent = record(u"Dog"_s);
    DatabaseManager(file_).save_card(u"a"_s, 1, never_sent);
    StoreChanges deletion;
    deletion.deleted = {u"a"_s};
    DatabaseManager(file_).write(deletion);
    StoreChanges undo;
    undo.undeleted = {u"a"_s};
    undo.cards = {{u"a"_s, 1, never_sent}};
    DatabaseManager(file_).write(undo);
    EXPECT_EQ(archived_contents(), QList<Fingerprint>({1, 2})) << "they do not come from the undone deletion";
}
