#include "automation/run/submission_log.h"
#include "exchange/zip_archive.h"
#include "foundation/app_paths.h"
#include "foundation/settings.h"
#include "services/service_settings.h"
#include "services/stored_login.h"
#include "settings/backup_actions.h"
#include "settings_fixture.h"
#include "store/records/store_settings.h"
#include "support/archive.h"
#include "support/sent.h"
#include "widgets/dialog_text.h"

#include <SQLiteCpp/Database.h>

#include <QDir>
#include <QPushButton>
#include <QSemaphore>

using namespace Qt::StringLiterals;

namespace {

/// Fixture with the program's data at its usual paths, because backups always use them.
class BackupActionsTest : public testing::Test {
protected:
    BackupActionsTest() {
        AppPaths::init_dirs();
        user.chosen_path = archive;
        QObject::connect(&actions, &BackupActions::imported, &page,
                         [this](const auto& items) { imported = items.size(); });
    }
    ~BackupActionsTest() override { wait_for(pools::all_idle); }

    static QList<BackupItem> all_but_browser() { return backup_items().first(5); }
    void add_card(const QString& title) {
        CardRecord record;
        record.texts.set_text(ENGLISH, Field::Title, title);
        deck.add_new_cards(-1, {record});
    }
    QStringList stored_titles() {
        saver.write_all();
        QStringList titles;
        for (const StoredCard& card : DatabaseManager(AppPaths::DB_FILE()).load_cards())
            titles.append(card.data->texts.text(ENGLISH, Field::Title));
        return titles;
    }
    /// Waits until the latest dialog is not the question "Confirm Import", then returns the dialog's title and message.
    QString take_message() {
        wait_for([&] { return !user.dialogs.isEmpty() && user.dialogs.last().title != u"Confirm Import"_s; });
        const FakeUser::Shown shown = user.dialogs.value(user.dialogs.size() - 1);
        user.dialogs.clear();
        return shown.title + u": "_s + shown.message;
    }

    const QString archive = QDir::homePath() + u"/backup.zip"_s;
    FakeUser user;
    QSettings settings{AppPaths::APP_SETTINGS(), QSettings::IniFormat};
    CardSaver saver{AppPaths::DB_FILE(), settings};
    CardDeck deck{settings, saver};
    UserCatalog catalog;
    TemplateStore templates{AppPaths::TEMPLATES_FILE()};
    Browser browser;
    bool is_automation_active = false;
    int loads = 0;
    qsizetype imported = 0;
    QWidget page;
    BackupActions actions{settings,
                          {.saver = saver,
                           .deck = deck,
                           .templates = templates,
                           .catalog = catalog,
                           .browser = browser,
                           .is_automation_active = [this] { return is_automation_active; },
                           .load_cards = [this] { ++loads; }},
                          &page};
};

}  // namespace

TEST_F(BackupActionsTest, RestoresLatestChangesIntoRunningProgram) {
    AUTO_SAVE_ON_EXIT.write(settings, true);
    add_card(u"Dog"_s);
    deck.cards()[0]->set_text(ENGLISH, Field::Title, u"typed a moment ago"_s);
    templates.add(TemplateRecord(Json{{"name", "Shirts"}}));
    settings.setValue(u"speed"_s, u"old"_s);
    QList<BackupItem> without_prices = all_but_browser();
    without_prices.removeIf([](const BackupItem& item) { return item.name == u"Price Defaults"_s; });
    actions.export_settings(without_prices);
    EXPECT_TRUE(take_message().startsWith(u"Export Successful"_s));
    EXPECT_TRUE(user.prompts.last().start.contains(u"/Loomwright_Backup_20"_s));

    AUTO_SAVE_ON_EXIT.write(settings, false);
    settings.setValue(u"speed"_s, u"new"_s);
    settings.setValue(u"more"_s, 1);
    add_card(u"Cat"_s);
    actions.import_settings(all_but_browser());
    const QString message = take_message();
    EXPECT_TRUE(message.startsWith(u"Import Successful: The selected settings have been imported and applied."_s));
    EXPECT_TRUE(message.contains(u"Not found in this backup: Price Defaults"_s)) << message.toStdString();
    EXPECT_TRUE(deck.cards().isEmpty());
    EXPECT_TRUE(wait_for([&] { return loads == 1; }));
    EXPECT_EQ(stored_titles(), QStringList{u"typed a moment ago"_s});
    EXPECT_EQ(settings.value(u"speed"_s), u"old"_s);
    EXPECT_FALSE(settings.contains(u"more"_s));
    EXPECT_EQ(imported, 4);
}

/// Designs submitted after the backup must survive a restore, even if the current database is damaged.
TEST_F(BackupActionsTest, KeepsDesignsOfDamagedDatabase) {
    for (int i = 0; i < 200; ++i) add_card(u"Dog %1 "_s.arg(i).repeated(20));
    actions.export_settings(all_but_browser());
    EXPECT_TRUE(take_message().startsWith(u"Export Successful"_s));
    for (Card* const card : deck.cards()) mark_sent(*card, u"Publish"_s, u"DESIGN%1"_s.arg(card->number()));
    ASSERT_EQ(saver.write_all(), QString());
    QFile store(AppPaths::DB_FILE());
    ASSERT_TRUE(store.open(QIODevice::ReadWrite) && store.seek(store.size() / 2));
    store.write(QByteArray(store.size() / 10, 'x'));
    store.close();
    actions.import_settings(all_but_browser());
    EXPECT_TRUE(take_message().startsWith(u"Import Successful"_s));
    const QList<StoredCard> restored = DatabaseManager(AppPaths::DB_FILE()).load_cards();
    EXPECT_EQ(restored.size(), 200);
    for (const StoredCard& card : restored)
        EXPECT_EQ(card.data->design.design_id, u"DESIGN%1"_s.arg(card.number)) << card.number;
}

TEST_F(BackupActionsTest, SkipsAndReportsDamagedItems) {
    settings.setValue(u"speed"_s, u"old"_s);
    put(AppPaths::TEMPLATES_FILE(), "{\"cut off");
    actions.export_settings(all_but_browser());
    const QString exported = take_message();
    EXPECT_TRUE(exported.startsWith(u"Export Incomplete"_s) && exported.contains(u"were not exported: Templates\n"_s))
        << exported.toStdString();

    // This value must be longer than "old". Qt may not notice that a settings file was replaced if its size and time
    // stay the same.
    settings.setValue(u"speed"_s, u"newer"_s);
    make_archive(archive, {{"templates.json", "{\"cut off"}, {"app_settings.conf", "[General]\nspeed=old\n"}});
    actions.import_settings(all_but_browser());
    const QString message = take_message();
    EXPECT_TRUE(message.startsWith(u"Import Incomplete"_s) && message.contains(u"were not imported: Templates\n"_s))
        << message.toStdString();
    EXPECT_EQ(settings.value(u"speed"_s), u"old"_s);
    EXPECT_EQ(imported, 1);
}

TEST_F(BackupActionsTest, KeepsLoginAndKeysOfThisComputer) {
    StoredLogin login(settings);
    ServiceKeys keys(settings);
    login.save(u"old@example.com"_s, u"old"_s);
    keys.store(ServiceKey::DeepL, u"old:fx"_s);
    settings.setValue(u"speed"_s, u"old"_s);
    ASSERT_TRUE(write_settings(settings));
    const QByteArray settings_with_secrets = contents(AppPaths::APP_SETTINGS());
    actions.export_settings(all_but_browser());
    EXPECT_TRUE(take_message().startsWith(u"Export Successful"_s));
    const ZipArchive written(archive);
    const auto pieces = written.pieces(written.find(u"app_settings.conf"_s));
    EXPECT_EQ(pieces().toByteArray().simplified(), "[General] speed=old");

    login.save(u"new@example.com"_s, u"new"_s);
    keys.forget(ServiceKey::DeepL);
    const auto restore = [&] {
        settings.setValue(u"speed"_s, u"new"_s);
        actions.import_settings(all_but_browser());
        EXPECT_TRUE(take_message().startsWith(u"Import Successful"_s));
        EXPECT_EQ(settings.value(u"speed"_s), u"old"_s);
        EXPECT_EQ(login.read().login.email, u"new@example.com"_s);
    };
    restore();
    EXPECT_EQ(keys.state(ServiceKey::DeepL), SecretState::None);
    make_archive(archive, {{"app_settings.conf", settings_with_secrets}});
    restore();
    EXPECT_EQ(keys.read(ServiceKey::DeepL), u"old:fx"_s) << "restored from the older backup, because there was no key";
}

TEST_F(BackupActionsTest, KeepsModelOfCurrentKey) {
    make_archive(archive, {{"app_settings.conf", "[General]\nspeed=old\n"}});
    const QStringList models{u"models/a"_s, u"models/b"_s};
    ServiceKeys(settings).store(ServiceKey::Gemini, u"key"_s);
    GEMINI_MODEL.write(settings, models[1]);
    AVAILABLE_MODELS.write(settings, models);
    actions.import_settings(all_but_browser());
    EXPECT_TRUE(take_message().startsWith(u"Import Successful"_s));
    EXPECT_EQ(settings.value(u"speed"_s), u"old"_s);
    EXPECT_EQ(GEMINI_MODEL.read(settings), models[1]);
    EXPECT_EQ(AVAILABLE_MODELS.read(settings), models);
}

TEST_F(BackupActionsTest, KeepsSubmissionsMadeSinceBackup) {
    append_submission(settings, u"Publish"_s, false);
    actions.export_settings(all_but_browser());
    EXPECT_TRUE(take_message().startsWith(u"Export Successful"_s));
    append_submission(settings, u"Save Draft"_s, false);
    const QList<SubmissionRecord> submitted = read_submissions(settings);
    for (int times = 1; times <= 2; ++times) {
        actions.import_settings(all_but_browser());
        EXPECT_TRUE(take_message().startsWith(u"Import Successful"_s));
        EXPECT_EQ(read_submissions(settings), submitted);
    }
}

TEST_F(BackupActionsTest, ChangesNothingIfArchiveIsInvalid) {
    add_card(u"Dog"_s);
    put(archive, "no archive");
    actions.import_settings(backup_items());
    const QString question = user.dialogs.value(0).message;
    EXPECT_TRUE(question.contains(u"\nThe listing on the Uploader page will be replaced by those in the backup."_s))
        << question.toStdString();
    EXPECT_FALSE(DialogText(question).is_long()) << "the warning must be visible without scrolling";
    const QString unchanged = u"\n\nYour current data was not changed."_s;
    const QString failure = take_message();
    EXPECT_TRUE(failure.startsWith(u"Import Failed: An error occurred during import: "_s));
    EXPECT_TRUE(failure.endsWith(unchanged)) << failure.toStdString();
    add_card(u"Cat"_s);
    EXPECT_EQ(stored_titles().size(), 2) << "the database is still in use";

    const QString not_put_back = AppPaths::UPLOADER_DIR() + u"/restore-old"_s;
    ASSERT_TRUE(QDir().mkpath(not_put_back + u"/Profile"_s));
    actions.import_settings(backup_items());
    const QString second_failure = take_message();
    EXPECT_FALSE(second_failure.endsWith(unchanged)) << "an earlier restore has not put back all data";
    EXPECT_EQ(loads, 0);
    EXPECT_EQ(imported, 0);
}

TEST_F(BackupActionsTest, FailsIfLatestSettingsCannotBeSaved) {
    if (!FullDisk::is_supported()) GTEST_SKIP();
    ASSERT_EQ(saver.write_all(), QString());
    settings.setValue(u"speed"_s, u"changed on a full disk"_s);
    {
        const FullDisk full;
        actions.export_settings(all_but_browser());
        EXPECT_EQ(take_message(),
                  u"Export Failed: An error occurred during export: The latest changes to the settings could not be "
                  "saved."_s);
    }
    EXPECT_FALSE(QFile::exists(archive));
}

TEST_F(BackupActionsTest, ExportsOnceOtherProgramUnlocksListings) {
    add_card(u"Cat"_s);
    ASSERT_EQ(saver.write_all(), QString());
    for (const bool saves_on_exit : {true, false}) {
        AUTO_SAVE_ON_EXIT.write(settings, saves_on_exit);
        SQLite::Database other(AppPaths::DB_FILE().toStdString(), SQLite::OPEN_READWRITE, 5000);
        other.exec("BEGIN EXCLUSIVE");
        add_card(u"Dog"_s);
        QTimer::singleShot(500, &page,
                           [&other] { other.exec("ROLLBACK"); });  // only runs if the window stays responsive
        actions.export_settings(all_but_browser());
        EXPECT_TRUE(take_message().startsWith(u"Export Successful"_s));
        EXPECT_EQ(stored_titles().size(), deck.cards().size());
    }
}

/// A locked database can't be read, so replacing it would lose the submissions in it.
TEST_F(BackupActionsTest, DoesNotReplaceLockedDatabase) {
    add_card(u"Dog"_s);
    actions.export_settings(all_but_browser());
    EXPECT_TRUE(take_message().startsWith(u"Export Successful"_s));
    SQLite::Database other(AppPaths::DB_FILE().toStdString(), SQLite::OPEN_READWRITE, 5000);
    other.exec("BEGIN EXCLUSIVE");
    deck.cards()[0]->set_text(ENGLISH, Field::Title, u"changed since the backup"_s);
    add_card(u"Cat"_s);
    actions.import_settings(all_but_browser());
    const QString refusal = take_message();
    EXPECT_TRUE(refusal.startsWith(u"Import Failed: An error occurred during import: Another program is using"_s))
        << refusal.toStdString();
    EXPECT_EQ(deck.cards().size(), 2);
    EXPECT_TRUE(saver.write_all().isEmpty()) << "changes are still saved";

    QTimer::singleShot(500, &page, [&other] { other.exec("ROLLBACK"); });
    actions.import_settings(all_but_browser());
    EXPECT_TRUE(take_message().startsWith(u"Import Successful"_s));
    EXPECT_EQ(stored_titles(), QStringList{u"Dog"_s}) << "without the changes that were pending";
}

TEST_F(BackupActionsTest, CancelsImmediatelyWhileDiskIsBusy) {
    put(archive, "an older backup");
    add_card(u"Dog"_s);
    ASSERT_EQ(saver.write_all(), QString());
    const auto progress_dialog = [this] { return page.findChild<ImportProgressDialog*>(); };
    for (const bool restores : {false, true}) {
        QSemaphore disk;
        const int threads = pools::files().maxThreadCount();
        for (int i = 0; i < threads; ++i) pools::files().start([&disk] { disk.acquire(); });
        if (restores)
            actions.import_settings(all_but_browser());
        else
            actions.export_settings(all_but_browser());
        ASSERT_TRUE(progress_dialog());
        QTimer::singleShot(0, progress_dialog(), [&] { click(*progress_dialog(), u"Cancel"_s); });
        EXPECT_TRUE(wait_for([&] { return !progress_dialog(); }));
        disk.release(threads);
        EXPECT_TRUE(wait_for(pools::all_idle));
        QCoreApplication::processEvents();
        EXPECT_EQ(contents(archive), "an older backup");
    }
    EXPECT_EQ(user.dialogs.size(), 1) << "only the confirmation of the restore";
    user.dialogs.clear();
    actions.export_settings(all_but_browser());
    EXPECT_TRUE(take_message().startsWith(u"Export Successful"_s));
}

TEST_F(BackupActionsTest, CannotBeCancelledWhileReplacingFiles) {
    add_card(u"Dog"_s);
    actions.export_settings(all_but_browser());
    EXPECT_TRUE(take_message().startsWith(u"Export Successful"_s));
    add_card(u"Cat"_s);
    ASSERT_EQ(saver.write_all(), QString());
    QSemaphore store;
    pools::store().start([&store] { store.acquire(); });
    actions.import_settings(all_but_browser());
    auto* const progress_dialog = page.findChild<ImportProgressDialog*>();
    ASSERT_TRUE(progress_dialog && progress_dialog->findChild<QPushButton*>());
    EXPECT_TRUE(wait_for([&] { return !progress_dialog->findChild<QPushButton*>(); }));
    QTest::keyClick(progress_dialog, Qt::Key_Escape);
    EXPECT_TRUE(progress_dialog->isVisible());
    store.release();
    EXPECT_TRUE(take_message().startsWith(u"Import Successful"_s));
    EXPECT_EQ(stored_titles(), QStringList{u"Dog"_s});
}

TEST_F(BackupActionsTest, RequiresAutomationToBeIdle) {
    actions.export_settings({});
    EXPECT_TRUE(take_message().startsWith(u"No Files Selected"_s));
    is_automation_active = true;
    actions.export_settings(backup_items());
    EXPECT_EQ(take_message(), u"Automation Running: Please wait for the queue to finish, or cancel it first."_s);
    actions.import_settings(all_but_browser());
    EXPECT_TRUE(take_message().startsWith(u"Automation Running"_s));
    EXPECT_TRUE(user.prompts.isEmpty());
    add_card(u"Dog"_s);
    actions.export_settings(all_but_browser());
    EXPECT_TRUE(take_message().startsWith(u"Export Successful"_s));
}

TEST_F(BackupActionsTest, KeepsLoginIfSettingsFileWasDeleted) {
    StoredLogin login(settings);
    login.save(u"own@example.com"_s, u"own"_s);
    ASSERT_TRUE(write_settings(settings));
    make_archive(archive, {{"app_settings.conf", "[General]\nspeed=old\n"}});
    ASSERT_TRUE(QFile::remove(AppPaths::APP_SETTINGS()));
    actions.import_settings(all_but_browser());
    take_message();
    EXPECT_EQ(settings.value(u"speed"_s), u"old"_s);
    EXPECT_EQ(login.read().login.email, u"own@example.com"_s);
}
