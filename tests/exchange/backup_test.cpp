/*
 * Exercises backup and restore of the user's files from end to end. make_data() fills the files
 * with a version, a Backup packs them into an archive, and data_version() tells which version is
 * in place. A restore runs in a fixed order: unpack() prepares the files without touching the
 * current ones, merge_known_submissions() can add later submissions to the unpacked store,
 * replace_files() swaps the files in, and remove_leftovers() cleans up. Several tests cancel,
 * block or kill this work and then check that the data is neither mixed nor littered with
 * temporary files.
 */
#include "exchange/restore.h"
#include "exchange/zip_archive.h"
#include "foundation/app_paths.h"
#include "foundation/user_folders.h"
#include "store/database/database_manager.h"
#include "store/database/store_worker.h"
#include "support/archive.h"
#include "support/disk.h"
#include "support/store_format.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QFileInfo>
#include <QRandomGenerator>

#include <SQLiteCpp/Database.h>

#ifdef Q_OS_UNIX
#include <csignal>

#include <sys/wait.h>
#include <unistd.h>
#endif

using namespace Qt::StringLiterals;

namespace {

// The empty token can't be cancelled and the empty function receives no progress; tests that need
// either build their own control.
const TaskControl CONTROL({}, {});

void keep_settings(QSettings&) {}

/// Creates all files that a backup can contain and writes `version` into each.
void make_data(const QByteArray& version) {
    put(AppPaths::PRICES_FILE(), R"({"version": ")" + version + "\"}");
    put(AppPaths::COLORS_FILE(), R"({"version": ")" + version + "\"}");
    put(AppPaths::TEMPLATES_FILE(), R"({"version": ")" + version + "\"}");
    put(AppPaths::APP_SETTINGS(), "[General]\nversion=" + version + "\n");
    // Both the name and the content of this file carry the version. A later call with another
    // version leaves the earlier file in place, so tests that need a pure profile remove it first.
    QDir().mkpath(AppPaths::CHROME_PROFILE() + u"/Default/Übung"_s);
    put(AppPaths::CHROME_PROFILE() + u"/Default/Übung/"_s + QString::fromLatin1(version), version);
    DatabaseManager cards(AppPaths::DB_FILE());
    CardRecord record;
    record.texts.set_text(ENGLISH, Field::Title, QString::fromLatin1(version));
    cards.save_card(u"card_1"_s, 1, record);
}

/// Returns the version that make_data() has written into a file; "?" if there is none.
QString version_of_file(const QString& path) {
    const QByteArray bytes = contents(path);
    if (bytes.contains("old")) return u"old"_s;
    return bytes.contains("new") ? u"new"_s : u"?"_s;
}

/// Returns the version of the user's files, or all versions separated by "|" if the files differ.
QString data_version() {
    // Asks the items in the order of backup_items() and drops repeated answers. If the database is
    // "new" and the rest "old", the result is "new|old"; a profile with the files of both versions
    // answers "new+old".
    QStringList versions;
    for (const BackupItem& item : backup_items()) {
        QString version;
        if (item.kind == BackupItem::BrowserProfile)
            version = QDir(item.path + u"/Default/Übung"_s).entryList(QDir::Files).join(u'+');
        else if (item.kind == BackupItem::Cards)
            version = DatabaseManager(item.path)
                          .load_cards()
                          .value(0)
                          .data.value_or(CardRecord())
                          .texts.text(ENGLISH, Field::Title);
        else
            version = version_of_file(item.path);
        versions.append(version);
    }
    versions.removeDuplicates();
    return versions.join(u'|');
}

class BackupTest : public testing::Test {
protected:
    BackupTest() { AppPaths::init_dirs(); }

    void make_backup() const { Backup(backup_items(), {u"secret"_s}).write(archive, CONTROL); }
    QList<BackupItem> items(const QStringList& names) const {
        QList<BackupItem> chosen = backup_items();
        // The result keeps the order of backup_items(), not that of the names. An unknown name
        // fails the test instead of silently shortening the list.
        chosen.removeIf([&](const BackupItem& item) { return !names.contains(item.name); });
        EXPECT_EQ(chosen.size(), names.size()) << names.join(u", "_s).toStdString();
        return chosen;
    }
    QString failure_of_unpacking(const QList<BackupItem>& chosen) const {
        try {
            restore::unpack(archive, chosen, keep_settings, CONTROL);
        } catch (const TaskFailure& failure) {
            return failure.error().message;
        }
        return {};
    }
    static QString names(const QList<BackupItem>& items) {
        QStringList names;
        for (const BackupItem& item : items) names.append(item.name);
        return names.join(u", "_s);
    }
    static QStringList data_folder() {
        // Hidden entries count too, so a leftover whose name starts with a dot is noticed.
        return QDir(AppPaths::UPLOADER_DIR()).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot);
    }

    const QString archive = user_folders::home() + u"/Sicherung.zip"_s;
};

}  // namespace

TEST_F(BackupTest, RestoresAllData) {
    make_data("old");
    // In this mode recent changes may still be in a separate file beside the database, so copying
    // data.db alone could miss them.
    SQLite::Database(AppPaths::DB_FILE().toStdString(), SQLite::OPEN_READWRITE).exec("PRAGMA journal_mode = WAL");
#ifdef Q_OS_UNIX
    QFile::link(archive, AppPaths::CHROME_PROFILE() + u"/SingletonLock"_s);
#endif
    make_backup();
    const ZipArchive written(archive);
    EXPECT_TRUE(written.names().contains(u"chrome_profile/Default/Übung/old"_s));
    // Five single files and one file of the profile make six.
    EXPECT_EQ(written.names().size(), 6) << "contains links or folders";

    QFile::remove(AppPaths::CHROME_PROFILE() + u"/Default/Übung/old"_s);
    make_data("new");
    put(AppPaths::DB_FILE() + u"-journal"_s, "journal of the current database");
    const QStringList before = data_folder();
    // Unpacking must leave the current files as they are; they change in replace_files().
    EXPECT_TRUE(restore::unpack(archive, backup_items(), keep_settings, CONTROL).missing.isEmpty());
    QFile::remove(AppPaths::DB_FILE() + u"-journal"_s);
    EXPECT_EQ(data_version(), u"new"_s);
    restore::remove_leftovers();  // must keep the unpacked files, because replace_files() still needs them
    restore::replace_files();
    // The filter matches parts of names, so it would also find data.db-wal or data.db-journal.
    EXPECT_EQ(data_folder().filter(u"data.db"_s), QStringList{u"data.db"_s}) << "the journal was not removed";
    EXPECT_EQ(data_version(), u"old"_s);
    restore::remove_leftovers();
    EXPECT_TRUE(data_folder().filter(u"restore"_s).isEmpty()) << data_folder().join(u' ').toStdString();
#ifdef Q_OS_UNIX
    // The archive holds copies of the settings and the browser profile, so other accounts on the
    // computer must not be able to read it.
    for (const QString& path : {archive, AppPaths::APP_SETTINGS(), AppPaths::DB_FILE()})
        EXPECT_EQ(QFile::permissions(path) & (QFile::ReadGroup | QFile::ReadOther), 0) << path.toStdString();
#endif
}

// Makes backups fail for several reasons, from a missing target folder to a chosen item without a
// file. The archive that was there before must stay unchanged.
TEST_F(BackupTest, KeepsExistingArchiveOnFailure) {
    make_data("old");
    put(archive, "an older backup");
    try {
        Backup(items({u"Chrome Profile"_s}), {}).write(user_folders::home() + u"/missing/backup.zip"_s, CONTROL);
        ADD_FAILURE();
    } catch (const TaskFailure&) {
    }
    if (FullDisk::is_supported()) {
        const FullDisk full(100);
        EXPECT_THROW(make_backup(), TaskFailure);
    }
    EXPECT_EQ(contents(archive), "an older backup");
    {
        // A second connection holds the database in an exclusive transaction. It closes at the end
        // of the block, which releases the lock for the steps below.
        SQLite::Database other_program(AppPaths::DB_FILE().toStdString(), SQLite::OPEN_READWRITE, 5000);
        other_program.exec("BEGIN EXCLUSIVE");
        EXPECT_THROW(make_backup(), TaskFailure);
    }
    EXPECT_EQ(contents(archive), "an older backup");
    for (const BackupItem& item : items({u"Templates"_s})) QFile::remove(item.path);
    EXPECT_THROW(Backup(items({u"Templates"_s}), {}).write(archive, CONTROL), TaskFailure);
    EXPECT_EQ(contents(archive), "an older backup");
}

TEST_F(BackupTest, CanBeCancelledAtAnyMoment) {
    make_data("old");
    // Random bytes hardly compress, so they add real work that can be interrupted partway. The
    // fixed seed produces the same 10 MB, which are 2,500,000 numbers of 4 bytes, in each run.
    QByteArray noise(10'000'000, Qt::Uninitialized);
    QRandomGenerator(1).fillRange(reinterpret_cast<quint32*>(noise.data()), noise.size() / 4);
    put(AppPaths::CHROME_PROFILE() + u"/noise"_s, noise);
    make_backup();
    const QByteArray older = contents(archive);
    make_data("new");
    const QString version = data_version();
    const QStringList before = data_folder();
    // Requests the stop from inside the progress report, at the first report that reaches the
    // percentage. Multiplying both sides avoids a division that would round: with 50 percent and a
    // total of 8, 3 * 100 is below 400 and 4 * 100 reaches it. For 0 the stop is requested before
    // the work begins. Work that returns normally fails the test.
    const auto cancel_at = [](int percent, const std::function<void(const TaskControl&)>& work) {
        std::stop_source cancel;
        const TaskControl control(cancel.get_token(), [&](int done, int total) {
            if (done * 100 >= percent * total) cancel.request_stop();
        });
        if (percent == 0) cancel.request_stop();
        try {
            work(control);
            ADD_FAILURE() << percent;
        } catch (const TaskFailure& failure) {
            EXPECT_EQ(failure.error().kind, TaskError::Cancelled) << failure.error().message.toStdString();
        }
    };
    for (const int percent : {0, 1, 50, 100}) {
        // At 100 percent just the unpacking is tried: a stop requested at its last report must
        // still undo it.
        if (percent < 100)
            cancel_at(percent,
                      [this](const TaskControl& control) { Backup(backup_items(), {}).write(archive, control); });
        EXPECT_EQ(contents(archive), older);
        EXPECT_EQ(QDir(user_folders::home()).entryList({u"Sicherung*"_s}, QDir::Files).size(), 1);
        cancel_at(percent, [this](const TaskControl& control) {
            restore::unpack(archive, backup_items(), keep_settings, control);
        });
        EXPECT_EQ(data_folder(), before);
    }
    // The profile holds the old and the new file here, so the expected value is the one read
    // before, not a plain "new".
    EXPECT_EQ(data_version(), version);
}

/// Some users back up to another disk because the disk with their data is full.
TEST_F(BackupTest, NeedsNoSpaceInDataFolder) {
    make_data("old");
    const QString copy_path = backup_copy_path(AppPaths::DB_FILE());
    // A folder that isn't empty now occupies the path for the copy of the database, so no file can
    // be written there and the backup has to manage without it.
    ASSERT_TRUE(QDir().mkpath(copy_path + u"/taken"_s));
    make_backup();
    ASSERT_TRUE(QDir(copy_path).removeRecursively());
    EXPECT_EQ(QDir(user_folders::home()).entryList({u"Sicherung*"_s}, QDir::Files).size(), 1)
        << "leaves temporary files";
    make_data("new");
    restore::unpack(archive, backup_items(), keep_settings, CONTROL);
    restore::replace_files();
    // The profile held files of both versions before. A plain "old" shows that its folder was
    // replaced, not merged.
    EXPECT_EQ(data_version(), u"old"_s);
}

TEST_F(BackupTest, RejectsHarmfulArchivesWithoutChangingData) {
    make_data("new");
    const QStringList before = data_folder();
    const QString untrusted = user_folders::home() + u"/stranger.db"_s;
    // If this trigger survived a restore, the next listing inserted would wipe the whole table.
    SQLite::Database(untrusted.toStdString(), SQLite::OPEN_READWRITE | SQLite::OPEN_CREATE)
        .exec("CREATE TABLE listings (id); CREATE TRIGGER t AFTER INSERT ON listings BEGIN DELETE FROM listings; END");
    const QString newer = user_folders::home() + u"/newer.db"_s;
    DatabaseManager(newer).close();
    set_store_format(newer, store_tables::FORMAT + 1);
    struct Case {
        QList<std::pair<QByteArray, QByteArray>> members;
        QString item;
        QString reason;
    };
    // The first two cases have names that nearly match an item, such as "/templates.json" for
    // templates.json, and must not be taken for it. The others have the right name but unusable
    // content; a JSON list, for example, is refused where an object is expected.
    const Case cases[] = {
        {{{"Templates.json", "{}"}, {"/templates.json", "{}"}, {"templates.json/x", "{}"}},
         u"Templates"_s,
         u"not found in this backup"_s},
        {{{"chrome_profile", "a file"}, {"chrome_profile/..", "too"}},
         u"Chrome Profile"_s,
         u"not found in this backup"_s},
        {{{"templates.json", "[]"}},
         u"Templates"_s,
         u"These items in the backup are damaged: Templates (it contains no JSON object)"_s},
        {{{"data.db", "no database"}}, u"Database"_s, u"damaged: Database ("_s},
        {{{"data.db", contents(untrusted)}}, u"Database"_s, u"it contains database triggers"_s},
        {{{"data.db", contents(newer)}}, u"Database"_s, u"were saved by a newer version of Vantrelle"_s},
    };
    for (const Case& each : cases) {
        make_archive(archive, each.members);
        EXPECT_TRUE(failure_of_unpacking(items({each.item})).contains(each.reason)) << each.reason.toStdString();
    }
    put(archive, "no archive");
    EXPECT_FALSE(failure_of_unpacking(backup_items()).isEmpty());

    EXPECT_EQ(data_version(), u"new"_s);
    EXPECT_EQ(data_folder(), before);

    // Followed literally, the first profile path would end outside the data folder. Its ".." parts
    // must lose their effect, so that "evil" lands directly in the profile.
    make_archive(archive,
                 {{"templates.json", "{}"}, {"chrome_profile/../../../evil", "x"}, {"chrome_profile/a/../b", "y"}});
    const QList<BackupItem> chosen = items({u"Templates"_s, u"Chrome Profile"_s, u"Database"_s});
    EXPECT_EQ(names(restore::unpack(archive, chosen, keep_settings, CONTROL).missing), u"Database"_s);
    restore::replace_files();
    EXPECT_EQ(contents(AppPaths::CHROME_PROFILE() + u"/evil"_s), "x") << "must stay in the profile's folder";
    EXPECT_TRUE(QFileInfo::exists(AppPaths::DB_FILE())) << "files that the archive lacks must stay";
}

TEST_F(BackupTest, RestoresOnlyListingsOfUntrustedDatabase) {
    const QString untrusted = user_folders::home() + u"/stranger.db"_s;
    {
        DatabaseManager cards(untrusted);
        CardRecord record;
        record.texts.set_text(ENGLISH, Field::Title, u"old"_s);
        // The image on the private network keeps its path, while the path to the other server is
        // dropped and the status says so.
        record.image_path = u"//192.168.178.20/art/a.png"_s;
        record.second_image_path = u"//art.invalid/a.png"_s;
        cards.save_card(u"card_1"_s, 1, record);
    }
    // For ids that aren't empty, length(id) > 0 is 1, so this unique index allows a single such
    // listing. If it survived the restore, saving more cards below would fail.
    SQLite::Database(untrusted.toStdString(), SQLite::OPEN_READWRITE)
        .exec("CREATE UNIQUE INDEX one ON listings (length(id) > 0); CREATE TABLE other (a)");
    make_archive(archive, {{"data.db", contents(untrusted)}});
    restore::unpack(archive, items({u"Database"_s}), keep_settings, CONTROL);
    restore::replace_files();

    DatabaseManager cards(AppPaths::DB_FILE());
    const CardRecord restored = *cards.load_cards().value(0).data;
    EXPECT_EQ(restored.image_path, u"//192.168.178.20/art/a.png"_s);
    EXPECT_EQ(restored.second_image_path, QString()) << "Windows would send the user's login to this server";
    EXPECT_TRUE(restored.automation_status.text().startsWith(u"Image left out: the server"));
    for (int number = 2; number < 5; ++number) cards.save_card(u"card_%1"_s.arg(number), number, restored);
    EXPECT_EQ(cards.card_ids().size(), 4) << "the untrusted index must not be restored";
    EXPECT_FALSE(SQLite::Database(AppPaths::DB_FILE().toStdString()).tableExists("other"));
}

/// Restoring a backup doesn't change which designs are online, so the program must still know them afterwards.
TEST_F(BackupTest, KeepsKnownSubmissionsOnRestore) {
    const auto listing = [](const QString& title, const QString& design_id) {
        CardRecord record;
        record.texts.set_text(ENGLISH, Field::Title, title);
        if (!design_id.isEmpty())
            record.design = KnownDesign().saved({}, u"Publish"_s, KnownDesign::entered_by_user(design_id).edit_url);
        return record;
    };
    // Deletes through the store's own write(), which keeps the submission of a deleted listing on
    // record.
    const auto remove = [](const QStringList& ids) {
        StoreChanges deletion;
        deletion.deleted = ids;
        DatabaseManager(AppPaths::DB_FILE()).write(deletion);
    };
    const QList<BackupItem> cards = items({u"Database"_s});
    // The backup knows "new" as a listing without a design. If it was uploaded afterwards, the
    // restored listing must take over the design. If it was also deleted, its submission survives
    // as "new-gone" and the restored listing stays without one. A deleted or damaged store has
    // nothing to add, so the backup's own records remain.
    const struct {
        const char* name;
        /// Changes the store after the backup. If null, the store doesn't change, but merge_known_submissions() is
        /// given a submission that is not in the store.
        std::function<void()> change;
        QStringList expected;  ///< submissions known after the restore; "-gone" marks those of deleted listings
    } cases[] = {
        {"nothing", [] {}, {u"before-gone"_s, u"old:OLD"_s}},
        {"uploaded",
         [&] { DatabaseManager(AppPaths::DB_FILE()).save_card(u"new"_s, 1, listing(u"New"_s, u"NEW"_s)); },
         {u"before-gone"_s, u"new:NEW"_s, u"old:OLD"_s}},
        {"uploaded and deleted",
         [&] {
             DatabaseManager(AppPaths::DB_FILE()).save_card(u"new"_s, 1, listing(u"Newer"_s, u"NEW"_s));
             remove({u"new"_s, u"old"_s});
         },
         {u"before-gone"_s, u"new-gone"_s, u"old-gone"_s, u"old:OLD"_s}},
        {"unsaved", {}, {u"before-gone"_s, u"new:NEW"_s, u"old:OLD"_s}},
        {"store deleted", [] { QFile::remove(AppPaths::DB_FILE()); }, {u"before-gone"_s, u"old:OLD"_s}},
        {"store damaged", [] { put(AppPaths::DB_FILE(), QByteArray(20'000, 'x')); }, {u"before-gone"_s, u"old:OLD"_s}},
    };
    for (const auto& [name, change, expected] : cases) {
        SCOPED_TRACE(name);
        QFile::remove(AppPaths::DB_FILE());
        DatabaseManager(AppPaths::DB_FILE())
            .save_many_cards({{u"new"_s, 1, listing(u"New"_s, {})},
                              {u"old"_s, 2, listing(u"Old"_s, u"OLD"_s)},
                              {u"before"_s, 3, listing(u"Before"_s, u"BEFORE"_s)}});
        // Deleted before the backup is made, so the archive already contains this submission and
        // each case expects "before-gone".
        remove({u"before"_s});
        Backup(cards, {}).write(archive, CONTROL);
        if (change) change();
        restore::unpack(archive, cards, keep_settings, CONTROL);
        // Has to run between unpacking and replacing, while the current store with its later
        // submissions and the unpacked one both exist.
        restore::merge_known_submissions(change ? KnownSubmissions()
                                                : KnownSubmissions{{{u"new"_s, 1, listing(u"New"_s, u"NEW"_s)}}});
        EXPECT_EQ(data_folder().filter(u"data.db.new"_s), QStringList());
        restore::replace_files();
        restore::remove_leftovers();
        DatabaseManager store(AppPaths::DB_FILE());
        QStringList known;
        for (const PastSubmission& each : store.past_submissions())
            known.append(each.is_archived ? each.id + u"-gone"_s
                                          : each.id + u':' + store.load_cards({each.id})[0].data->design.design_id);
        // The character '-' sorts before ':', so "old-gone" precedes "old:OLD" in the expected
        // lists.
        known.sort();
        EXPECT_EQ(known, expected) << known.join(u' ').toStdString();
        // Texts come from the backup: the later title "Newer" must not return along with the
        // submission.
        EXPECT_EQ(store.load_cards({u"new"_s})[0].data->texts.text(ENGLISH, Field::Title), u"New"_s);
    }
}

TEST_F(BackupTest, NeitherReadsNorReplacesStoreOfNewerVersion) {
    make_data("old");
    make_backup();
    // The format is raised after the backup, so the archive stays readable while the current store
    // becomes too new.
    set_store_format(AppPaths::DB_FILE(), store_tables::FORMAT + 1);
    const QByteArray newer = contents(AppPaths::DB_FILE());
    const QByteArray older_archive = contents(archive);
    const QStringList before = data_folder();
    EXPECT_THROW(make_backup(), TaskFailure);
    EXPECT_EQ(contents(archive), older_archive);
    restore::unpack(archive, items({u"Database"_s}), keep_settings, CONTROL);
    // Going on would replace a store whose submissions can't be read. The merge therefore fails,
    // and the folder must look as it did before unpacking.
    EXPECT_THROW(restore::merge_known_submissions({}), TaskFailure);
    EXPECT_EQ(contents(AppPaths::DB_FILE()), newer);
    EXPECT_EQ(data_folder(), before);
}

TEST_F(BackupTest, IsRestoredDespiteInvalidPastSubmissions) {
    const QString untrusted = user_folders::home() + u"/stranger.db"_s;
    // The SQL runs after the table of past submissions has been dropped. The last case creates it
    // anew with untyped columns and puts NULL, text and a blob among the values; two of its four
    // rows must come through.
    const struct {
        const char* table;
        int past_submissions;
    } cases[] = {
        {"", 0},
        {"CREATE TABLE traces (id TEXT)", 0},
        {"CREATE TABLE traces (id, look, template_id, sent_on, is_certain);"
         "INSERT INTO traces VALUES ('a', 1, 2, '2026-12-24', 1), ('b', 'x', 2, NULL, 1), (NULL, 1, 2, '', 1), "
         "('c', 3, 4, x'00ff', 0)",
         2},
    };
    for (const auto& [table, past_submissions] : cases) {
        SCOPED_TRACE(table);
        QFile::remove(untrusted);
        DatabaseManager(untrusted).save_card(u"card_1"_s, 1, {});
        SQLite::Database(untrusted.toStdString(), SQLite::OPEN_READWRITE)
            .exec(std::string("DROP TABLE traces;") + table);
        make_archive(archive, {{"data.db", contents(untrusted)}});
        restore::unpack(archive, items({u"Database"_s}), keep_settings, CONTROL);
        restore::merge_known_submissions({});
        restore::replace_files();
        restore::remove_leftovers();
        DatabaseManager cards(AppPaths::DB_FILE());
        EXPECT_EQ(cards.card_ids(), QStringList{u"card_1"_s});
        EXPECT_EQ(cards.past_submissions().size(), past_submissions);
        // Otherwise the next merge would carry the submissions of this case over into the
        // following one.
        QFile::remove(AppPaths::DB_FILE());
    }
}

TEST_F(BackupTest, SkipsOnlyDamagedFiles) {
    make_data("old");
    put(AppPaths::TEMPLATES_FILE(), "{\"cut off");
    const Backup backup(backup_items(), {});
    EXPECT_EQ(names(backup.left_out()), u"Templates"_s);
    backup.write(archive, CONTROL);
    make_data("new");
    QByteArray bytes = contents(archive);
    // Damage a byte of the database, which fills most of the backup.
    bytes[bytes.size() / 3] = char(bytes[bytes.size() / 3] ^ 0x55);
    put(archive, bytes);
    const restore::UnpackedBackup unpacked = restore::unpack(archive, backup_items(), keep_settings, CONTROL);
    // The templates never got into the archive, so they are missing, while the database is there
    // but damaged.
    EXPECT_EQ(names(unpacked.damaged), u"Database"_s);
    EXPECT_EQ(names(unpacked.missing), u"Templates"_s);
    restore::replace_files();
    // The database comes first and stays "new", like the templates; the remaining items are "old".
    EXPECT_EQ(data_version(), u"new|old"_s);
    restore::remove_leftovers();

    make_data("new");
    // Mixes usable and unusable members. The color file is valid JSON, but 100 MB of spaces follow
    // the object, and that is enough for it to be refused.
    make_archive(archive, {{"templates.json", "{\"cut off"},
                           {"price_defaults.json", "{\"version\": \"old\"}"},
                           {"color_preferences.json", "{}" + QByteArray(100'000'000, ' ')},
                           {"data.db", "no database"},
                           {"app_settings.conf", "[General]\nversion=old\nDEEP=@Variant(x)\n"}});
    const restore::UnpackedBackup older = restore::unpack(archive, backup_items(), keep_settings, CONTROL);
    EXPECT_EQ(names(older.intact), u"Price Defaults, App Settings"_s);
    EXPECT_EQ(names(older.damaged), u"Database, Color Preferences, Templates"_s);
    restore::replace_files();
    // The settings are restored without the @Variant entry rather than refused as a whole.
    EXPECT_EQ(contents(AppPaths::APP_SETTINGS()), "[General]\nversion=old\n");
    EXPECT_TRUE(contents(AppPaths::PRICES_FILE()).contains("old"));
    for (const QString& kept : {AppPaths::TEMPLATES_FILE(), AppPaths::COLORS_FILE()})
        EXPECT_TRUE(contents(kept).contains("new")) << kept.toStdString();
}

TEST_F(BackupTest, RollsBackIfOneItemCannotBeMoved) {
    make_data("old");
    make_backup();
    // Removes the profile's old file, so that data_version() can return a plain "new" at the end.
    QDir(AppPaths::CHROME_PROFILE()).removeRecursively();
    make_data("new");
    restore::unpack(archive, backup_items(), keep_settings, CONTROL);
    if (LockedFile::is_supported()) {
        // Since the locked file comes last, other items have already been moved and must be moved
        // back.
        const LockedFile held(AppPaths::TEMPLATES_FILE());  // the restore replaces this file last
        try {
            restore::replace_files();
            ADD_FAILURE();
        } catch (const TaskFailure& failure) {
            EXPECT_EQ(failure.error().message,
                      u"templates.json could not be moved: Another program has the file open."_s);
        }
    } else {
        // The folder for the replaced files is a link into the profile here, so moving the profile
        // there fails.
        const QString inside = AppPaths::CHROME_PROFILE() + u"/inside"_s;  // the profile can't be moved into itself
        QDir().mkpath(inside);
        QFile::link(inside, AppPaths::UPLOADER_DIR() + u"/restore-old"_s);
        EXPECT_THROW(restore::replace_files(), TaskFailure);
        EXPECT_TRUE(QDir(inside).isEmpty());
    }
    EXPECT_EQ(data_version(), u"new"_s);
}

/// If the program is killed while it replaces the files, the data must be either all old or all restored.
TEST_F(BackupTest, IsRestoredCompletelyOrNotAtAllWhenKilled) {
#ifdef Q_OS_UNIX
    make_data("old");
    make_backup();
    int interrupted = 0;
    int restored = 0;
    bool had_prices = false;
    // The time until the kill grows by a tenth per round, from 100 microseconds to 110, 121 and so
    // on, so the kills reach later and later stages. The loop ends once five restores were
    // complete.
    for (double microseconds = 100; restored < 5; microseconds *= 1.1) {
        QDir(AppPaths::CHROME_PROFILE()).removeRecursively();
        make_data("new");
        // The price file is absent in every second round. Rolling back then has to delete the
        // restored file, and because a missing file reads as "?", the expected version is "new|?".
        had_prices = !had_prices;
        if (!had_prices) QFile::remove(AppPaths::PRICES_FILE());
        restore::unpack(archive, backup_items(), keep_settings, CONTROL);
        const pid_t child = fork();
        if (child == 0) {
            restore::replace_files();
            // Leaves without running the exit handlers that the child has copied from the test
            // process.
            _exit(0);
        }
        usleep(useconds_t(microseconds));
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        // This folder exists while files are being replaced; if it is still there, the kill came
        // before the restore was complete.
        interrupted += QFileInfo::exists(AppPaths::UPLOADER_DIR() + u"/restore-old"_s);
        restore::roll_back_interrupted_restore();
        restore::remove_leftovers();
        const QString version = data_version();
        restored += version == u"old";
        EXPECT_TRUE(version == u"old" || version == (had_prices ? u"new"_s : u"new|?"_s)) << version.toStdString();
        EXPECT_TRUE(data_folder().filter(u"restore"_s).isEmpty());
    }
    RecordProperty("interrupted", interrupted);
#else
    GTEST_SKIP() << "killing the program at any moment requires fork()";
#endif
}

TEST_F(BackupTest, LeavesNoTemporaryFilesWhenKilled) {
#ifdef Q_OS_UNIX
    make_data("old");
    const QStringList before = data_folder();
    const QString temporary = user_folders::home() + u"/temporary"_s;
    QDir().mkdir(temporary);
    // Qt takes its folder for temporary files from this variable, so files put there would land
    // where the test can see them.
    qputenv("TMPDIR", temporary.toUtf8());
    const pid_t child = fork();
    if (child == 0) {
        // The child kills itself at the first progress report, when the backup is under way.
        // Without such a report it would exit normally and the check of the status would fail.
        Backup(backup_items(), {}).write(archive, TaskControl({}, [](int, int) { raise(SIGKILL); }));
        _exit(0);
    }
    int status = 0;
    waitpid(child, &status, 0);
    ASSERT_TRUE(WIFSIGNALED(status));
    EXPECT_GT(data_folder().size(), before.size()) << "the snapshot of the listings is missing";
    EXPECT_TRUE(QDir(temporary).isEmpty());
    StoreWorker(AppPaths::DB_FILE()).load_cards({});  // deletes leftover copies, as at each start of the program
    EXPECT_EQ(data_folder(), before);
#else
    GTEST_SKIP() << "killing the program requires fork()";
#endif
}
