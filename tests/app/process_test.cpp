#include "automation/run/automation_settings.h"
#include "foundation/app_paths.h"
#include "practice/home/practice_home.h"
#include "store/records/store_settings.h"
#include "support/disk.h"
#include "support/flawless_site.h"

#include <gmock/gmock.h>

#include <QDir>
#include <QElapsedTimer>
#include <QFile>
#include <QFileInfo>
#include <QProcess>
#include <QSettings>
#include <QStandardPaths>

#include <memory>

using namespace Qt::StringLiterals;

using testing::HasSubstr;
using testing::Not;

namespace {

constexpr int PATIENCE_MS = 1'000'000;  // for a busy machine: two uploads took it 166 seconds

struct Outcome {
    int code;
    std::string output;
    std::string errors;
};

std::unique_ptr<QProcess> start(const QString& program, const QStringList& arguments = {}) {
    auto process = std::make_unique<QProcess>();
    process->start(program, arguments);
    EXPECT_TRUE(process->waitForStarted());
    return process;
}

/// Waits for the process to go; one that stays is a failure of its own.
Outcome outcome_of(QProcess& process) {
    const bool went = process.waitForFinished(PATIENCE_MS);
    EXPECT_TRUE(went) << "the process did not end";
    EXPECT_EQ(process.exitStatus(), QProcess::NormalExit);
    return {process.exitCode(), process.readAllStandardOutput().toStdString(),
            process.readAllStandardError().toStdString()};
}

Outcome close_with(const QString& scenario) { return outcome_of(*start(CLOSING_PROGRAM, {scenario})); }

std::unique_ptr<QProcess> start_and_wait_for(const QString& scenario, const QByteArray& line) {
    auto process = start(CLOSING_PROGRAM, {scenario});
    QByteArray output;
    while (!output.contains(line) && process->waitForReadyRead(PATIENCE_MS)) output += process->readAllStandardOutput();
    EXPECT_TRUE(output.contains(line)) << output.toStdString();
    return process;
}

}  // namespace

TEST(ProcessTest, EndsAfterItsWindowIsClosed) {
    const Outcome outcome = close_with("plain");
    EXPECT_EQ(outcome.code, 0) << outcome.errors;
    EXPECT_EQ(QString::fromStdString(outcome.output).trimmed(),
              "[DEBUG] Auto-save is OFF. Skipping card save on exit.");
    EXPECT_TRUE(QFile::exists(AppPaths::PRICES_FILE()));
    EXPECT_TRUE(QFile::exists(AppPaths::COLORS_FILE()));
}

TEST(ProcessTest, OnlyTheirOwnerReadsTheLoginAndTheCards) {
#ifdef Q_OS_WIN
    GTEST_SKIP() << "there the user's folder is closed to others";
#endif
    constexpr QFile::Permissions others =
        QFile::ReadGroup | QFile::WriteGroup | QFile::ExeGroup | QFile::ReadOther | QFile::WriteOther | QFile::ExeOther;
    AppPaths::init_dirs();
    QSettings(AppPaths::APP_SETTINGS(), QSettings::IniFormat).setValue("AMAZON_EMAIL", "seller@example.com");
    for (const QString& path : {AppPaths::UPLOADER_DIR(), AppPaths::APP_SETTINGS()})  // as older versions left them
        ASSERT_TRUE(QFile::setPermissions(path, QFile::permissions(path) | QFile::ReadGroup | QFile::ReadOther));

    EXPECT_EQ(close_with("plain").code, 0);
    for (const QString& path : {AppPaths::UPLOADER_DIR(), AppPaths::APP_SETTINGS(), AppPaths::DB_FILE()}) {
        ASSERT_TRUE(QFile::exists(path)) << path.toStdString();
        EXPECT_FALSE(QFile::permissions(path) & others) << path.toStdString();
    }
}

TEST(ProcessTest, FileDialogsDoNotBeginInTheProgramsFolder) {
    const QString documents = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
    const QString elsewhere = QDir::homePath();
    ASSERT_TRUE(QDir().mkpath(documents));
    for (const auto& [started_in, shown] :
         {std::pair(QFileInfo(CLOSING_PROGRAM).path(), documents), std::pair(elsewhere, elsewhere)}) {
        QProcess process;
        process.setWorkingDirectory(started_in);
        process.start(CLOSING_PROGRAM, {"folder"});
        EXPECT_THAT(outcome_of(process).output, HasSubstr(shown.toStdString() + '\n'));
    }
}

TEST(ProcessTest, GivesATaskFiveSecondsAndEndsWithoutIt) {
    QElapsedTimer timer;
    timer.start();
    const Outcome outcome = close_with("hanging-task");
    EXPECT_GE(timer.elapsed(), 5000);
    EXPECT_EQ(outcome.code, 0) << outcome.errors;
    EXPECT_THAT(outcome.output, HasSubstr("Timeout while waiting for background tasks"));
    EXPECT_THAT(outcome.output, Not(HasSubstr("The waiting task ran")));
}

TEST(ProcessTest, EndsEvenWhenItsGuiThreadHangs) {
    const Outcome outcome = close_with("hanging-page");
    EXPECT_EQ(outcome.code, 0) << outcome.errors;
}

TEST(ProcessTest, EndsWithADialogOpen) {
    const Outcome outcome = close_with("open-dialog");
    EXPECT_EQ(outcome.code, 0) << outcome.errors;
    EXPECT_THAT(outcome.output, HasSubstr("open dialog rejected"));
}

TEST(ProcessTest, ShowsNoDialogOnceItCloses) {
    const Outcome outcome = close_with("late-dialog");
    EXPECT_EQ(outcome.code, 0) << outcome.errors;
    EXPECT_THAT(outcome.output, HasSubstr("late dialog rejected"));
    EXPECT_THAT(outcome.output, Not(HasSubstr("late dialog is visible")));
}

TEST(ProcessTest, ClosesInOrderWhenAskedToEnd) {
    const auto process = start_and_wait_for("on-request", "open");
    process->terminate();
    const Outcome outcome = outcome_of(*process);
    EXPECT_EQ(outcome.code, 0) << outcome.errors;
    EXPECT_THAT(outcome.output, HasSubstr("Skipping card save on exit"));
}

TEST(ProcessTest, ClosesInOrderWhenNobodyReadsItsOutputAnyMore) {
    const auto shell =
        start(u"sh"_s,
              {u"-c"_s, u"{ '%1' on-request; echo code $? >&2; } | head -n 1"_s.arg(QStringLiteral(CLOSING_PROGRAM))});
    EXPECT_TRUE(shell->waitForReadyRead(PATIENCE_MS));
    shell->closeWriteChannel();
    EXPECT_THAT(outcome_of(*shell).errors, HasSubstr("code 0"));
}

TEST(ProcessTest, ClosesInOrderWhenItsOutputIsNeverRead) {
    const auto shell =
        start(u"sh"_s, {u"-c"_s, u"mkfifo \"$HOME/pipe\"; exec 3<>\"$HOME/pipe\"; '%1' chatter >&3"_s.arg(
                                     QStringLiteral(CLOSING_PROGRAM))});
    EXPECT_EQ(outcome_of(*shell).code, 0);
}

/// Nobody may sit at the desk then: a question would keep the program, and the computer, from going.
TEST(ProcessTest, AsksNothingWhenTheSystemEndsIt) {
    AppPaths::init_dirs();
    for (const bool saves : {true, false}) {
        {
            QSettings settings(AppPaths::APP_SETTINGS(), QSettings::IniFormat);
            AUTO_SAVE_ON_EXIT.write(settings, saves);
        }
        const auto process = start_and_wait_for("locked-store", "open");
        process->terminate();
        EXPECT_EQ(outcome_of(*process).code, 0);
    }
}

TEST(ProcessTest, NamesTheDamagedFiles) {
    AppPaths::init_dirs();
    const QString waiting = AppPaths::DB_FILE() + u".waiting"_s;
    for (const QString& path : {AppPaths::PRICES_FILE(), AppPaths::COLORS_FILE(), waiting}) {
        QFile file(path);
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        file.write("{ \"half");
    }
    const Outcome outcome = close_with("first-message");
    EXPECT_EQ(outcome.code, 0) << outcome.errors;
    EXPECT_THAT(outcome.output, HasSubstr("price_defaults.json\ncolor_preferences.json\nin "))
        << "of what waited something is lost, so it has a message of its own";
    EXPECT_EQ(kept_aside(waiting).size(), 1);
}

TEST(ProcessTest, ASecondStartLeavesTheFirstItsData) {
    const auto first = start_and_wait_for("on-request", "open");
    const Outcome second = outcome_of(*start(VANTRELLE_PROGRAM));
    EXPECT_EQ(second.code, 1);
    EXPECT_EQ(second.errors, "Vantrelle is already running.\n");
    first->closeWriteChannel();
    EXPECT_EQ(outcome_of(*first).code, 0);
}

TEST(ProcessTest, ASecondStartWaitsForOneThatIsClosing) {
    const auto first = start_and_wait_for("hanging-task", "Auto-save is OFF");
    const Outcome second = close_with("plain");
    EXPECT_EQ(second.code, 0) << second.errors;
    EXPECT_EQ(outcome_of(*first).code, 0);
}

TEST(ProcessTest, AFailedStartSaysWhyInOneLine) {
    QFile in_the_way(AppPaths::BASE_DIR());
    ASSERT_TRUE(in_the_way.open(QIODevice::WriteOnly));
    const Outcome outcome = outcome_of(*start(VANTRELLE_PROGRAM));
    EXPECT_EQ(outcome.code, 1);
    EXPECT_EQ(outcome.errors,
              "Vantrelle could not start: The folder " + AppPaths::BASE_DIR().toStdString() + " cannot be created.\n");
}

TEST(ProcessTest, AStartWithoutADisplaySaysSo) {
    QProcess process;
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert("QT_QPA_PLATFORM", "xcb");
    environment.insert("DISPLAY", ":no-such-display");
    process.setProcessEnvironment(environment);
    process.start(VANTRELLE_PROGRAM, {});
    const Outcome outcome = outcome_of(process);
    EXPECT_EQ(outcome.code, 1);
    EXPECT_EQ(outcome.errors, "Vantrelle could not start: there is no display to show its window on.\n");
}

/// What the program is for, from the first click to the next morning.
TEST(ProcessTest, UploadsTheListingsAndRemembersIt) {
    FlawlessSite site;
    qputenv("VANTRELLE_MARKETPLACE_HOST", site.host().toUtf8());
    qputenv("VANTRELLE_CHROME_ARGS",
            "--headless=new --no-first-run --disable-background-networking --disable-sync "
            "--disable-dev-shm-usage " +
                site.chrome_argument().toUtf8());
    make_practice_home();
    {
        QSettings settings(AppPaths::APP_SETTINGS(), QSettings::IniFormat);
        AUTOMATION_SPEED.write(settings, FASTEST_AUTOMATION);
    }

    const Outcome evening = close_with("run-all");
    const QList<PracticeDesign> designs = site.designs();
    ASSERT_EQ(designs.size(), 2) << evening.output << evening.errors;
    const std::string cards = "#1 Success " + site.address("/designs/" + designs[0].id + "/edit").toStdString() +
                              "\n#2 Success " + site.address("/designs/" + designs[1].id + "/edit").toStdString() +
                              "\n";
    EXPECT_THAT(evening.output, HasSubstr(cards));

    EXPECT_THAT(close_with("look").output, HasSubstr(cards));
    EXPECT_EQ(site.designs().size(), 2);
}
