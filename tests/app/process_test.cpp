/*
 * Runs the complete program as a separate process and judges it by exit code, printed text and the
 * files it leaves. Most tests name a scenario for CLOSING_PROGRAM, which plays the user, while
 * VANTRELLE_PROGRAM is started without one. Tests either wait for the exit at once, or first wait
 * for a printed line that proves the program has reached a certain state and then interfere. The
 * test and the started programs use the same data paths, so settings and damaged files must be
 * written before the start.
 */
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

constexpr int TIMEOUT_MS = 1'000'000;  // generous, because two uploads have taken 166 seconds on a busy machine

struct Outcome {
    int code;
    std::string output;
    std::string errors;
};

// The caller owns the process. Destroying a QProcess kills a program that is still running, so the
// pointer must be kept until the exit.
std::unique_ptr<QProcess> start(const QString& program, const QStringList& arguments = {}) {
    auto process = std::make_unique<QProcess>();
    process->start(program, arguments);
    EXPECT_TRUE(process->waitForStarted());
    return process;
}

/// Waits for the process to exit and returns its outcome. A timeout is a test failure.
Outcome wait_for_exit(QProcess& process) {
    const bool has_finished = process.waitForFinished(TIMEOUT_MS);
    EXPECT_TRUE(has_finished) << "the process did not end";
    EXPECT_EQ(process.exitStatus(), QProcess::NormalExit);
    // Contains only what has not been read yet. Text that start_and_wait_for has consumed is
    // missing here.
    return {process.exitCode(), process.readAllStandardOutput().toStdString(),
            process.readAllStandardError().toStdString()};
}

Outcome run_scenario(const QString& scenario) { return wait_for_exit(*start(CLOSING_PROGRAM, {scenario})); }

std::unique_ptr<QProcess> start_and_wait_for(const QString& scenario, const QByteArray& line) {
    auto process = start(CLOSING_PROGRAM, {scenario});
    // Collects everything, because the line can arrive in several pieces. The loop also ends if
    // the program exits or stays silent too long, and then the expectation below fails.
    QByteArray output;
    while (!output.contains(line) && process->waitForReadyRead(TIMEOUT_MS)) output += process->readAllStandardOutput();
    EXPECT_TRUE(output.contains(line)) << output.toStdString();
    return process;
}

}  // namespace

TEST(ProcessTest, ExitsWhenWindowIsClosed) {
    const Outcome outcome = run_scenario("plain");
    EXPECT_EQ(outcome.code, 0) << outcome.errors;
    // Compares the whole output, so an additional warning makes the test fail as well.
    EXPECT_EQ(QString::fromStdString(outcome.output).trimmed(),
              "[DEBUG] Auto-save is OFF. Skipping card save on exit.");
    EXPECT_TRUE(QFile::exists(AppPaths::PRICES_FILE()));
    EXPECT_TRUE(QFile::exists(AppPaths::COLORS_FILE()));
}

TEST(ProcessTest, DataIsReadableByOwnerOnly) {
#ifdef Q_OS_WIN
    GTEST_SKIP() << "Windows protects the user's folder";
#endif
    constexpr QFile::Permissions other_users =
        QFile::ReadGroup | QFile::WriteGroup | QFile::ExeGroup | QFile::ReadOther | QFile::WriteOther | QFile::ExeOther;
    AppPaths::init_dirs();
    // The temporary object writes the file when it is destroyed at the end of this statement, so
    // the file exists when its permissions are changed below.
    QSettings(AppPaths::APP_SETTINGS(), QSettings::IniFormat).setValue("AMAZON_EMAIL", "seller@example.com");
    // Simulate data stored by an older version, which let other users read it.
    for (const QString& path : {AppPaths::UPLOADER_DIR(), AppPaths::APP_SETTINGS()})
        ASSERT_TRUE(QFile::setPermissions(path, QFile::permissions(path) | QFile::ReadGroup | QFile::ReadOther));

    EXPECT_EQ(run_scenario("plain").code, 0);
    for (const QString& path : {AppPaths::UPLOADER_DIR(), AppPaths::APP_SETTINGS(), AppPaths::DB_FILE()}) {
        ASSERT_TRUE(QFile::exists(path)) << path.toStdString();
        EXPECT_FALSE(QFile::permissions(path) & other_users) << path.toStdString();
    }
}

TEST(ProcessTest, FileDialogsDoNotOpenInProgramFolder) {
    const QString documents = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
    const QString elsewhere = QDir::homePath();
    ASSERT_TRUE(QDir().mkpath(documents));
    // The program must leave its own folder for the documents folder, but keep any other folder it
    // was started in.
    for (const auto& [started_in, shown] :
         {std::pair(QFileInfo(CLOSING_PROGRAM).path(), documents), std::pair(elsewhere, elsewhere)}) {
        QProcess process;
        process.setWorkingDirectory(started_in);
        process.start(CLOSING_PROGRAM, {"folder"});
        // The line break marks the end of the path. Without it, the home folder would also match a
        // documents folder inside it.
        EXPECT_THAT(wait_for_exit(process).output, HasSubstr(shown.toStdString() + '\n'));
    }
}

TEST(ProcessTest, ExitsDespiteHangingTaskAfterFiveSeconds) {
    QElapsedTimer timer;
    timer.start();
    const Outcome outcome = run_scenario("hanging-task");
    // Shows that the program really gave the task its time. The task queued behind it must not
    // start afterwards.
    EXPECT_GE(timer.elapsed(), 5000);
    EXPECT_EQ(outcome.code, 0) << outcome.errors;
    EXPECT_THAT(outcome.output, HasSubstr("Timeout while waiting for background tasks"));
    EXPECT_THAT(outcome.output, Not(HasSubstr("The waiting task ran")));
}

TEST(ProcessTest, ExitsEvenIfGuiThreadHangs) {
    // The GUI thread never returns from the closing signal, so the exit can't come from main
    // returning.
    const Outcome outcome = run_scenario("hanging-page");
    EXPECT_EQ(outcome.code, 0) << outcome.errors;
}

TEST(ProcessTest, ExitsWithOpenDialog) {
    const Outcome outcome = run_scenario("open-dialog");
    EXPECT_EQ(outcome.code, 0) << outcome.errors;
    EXPECT_THAT(outcome.output, HasSubstr("open dialog rejected"));
}

TEST(ProcessTest, ShowsNoDialogsWhileClosing) {
    const Outcome outcome = run_scenario("late-dialog");
    EXPECT_EQ(outcome.code, 0) << outcome.errors;
    // The dialog was requested 300 ms after the task started, while the window was closing. It
    // must return as rejected without ever having been visible.
    EXPECT_THAT(outcome.output, HasSubstr("late dialog rejected"));
    EXPECT_THAT(outcome.output, Not(HasSubstr("late dialog is visible")));
}

TEST(ProcessTest, ClosesCleanlyOnTerminationRequest) {
    // The line shows that the window is open. An earlier request could hit the program during
    // startup.
    const auto process = start_and_wait_for("on-request", "open");
    process->terminate();
    const Outcome outcome = wait_for_exit(*process);
    EXPECT_EQ(outcome.code, 0) << outcome.errors;
    // This message belongs to the normal closing path, so the program wasn't simply killed.
    EXPECT_THAT(outcome.output, HasSubstr("Skipping card save on exit"));
}

TEST(ProcessTest, ClosesCleanlyWhenOutputPipeIsClosed) {
    const auto shell =
        start(u"sh"_s,
              {u"-c"_s, u"{ '%1' on-request; echo code $? >&2; } | head -n 1"_s.arg(QStringLiteral(CLOSING_PROGRAM))});
    EXPECT_TRUE(shell->waitForReadyRead(TIMEOUT_MS));
    // Ends standard input, which makes the on-request scenario close its window.
    shell->closeWriteChannel();
    EXPECT_THAT(wait_for_exit(*shell).errors, HasSubstr("code 0"));
}

TEST(ProcessTest, ClosesCleanlyWhenOutputIsNeverRead) {
    const auto shell =
        start(u"sh"_s, {u"-c"_s, u"mkfifo \"$HOME/pipe\"; exec 3<>\"$HOME/pipe\"; '%1' chatter >&3"_s.arg(
                                     QStringLiteral(CLOSING_PROGRAM))});
    EXPECT_EQ(wait_for_exit(*shell).code, 0);
}

/// A question to the user would keep the program running and prevent the computer from shutting down.
TEST(ProcessTest, AsksNothingOnTerminationRequest) {
    AppPaths::init_dirs();
    for (const bool saves : {true, false}) {
        {
            // The inner block destroys the settings object, which writes the file before the
            // program starts.
            QSettings settings(AppPaths::APP_SETTINGS(), QSettings::IniFormat);
            AUTO_SAVE_ON_EXIT.write(settings, saves);
        }
        const auto process = start_and_wait_for("locked-store", "open");
        process->terminate();
        EXPECT_EQ(wait_for_exit(*process).code, 0);
    }
}

TEST(ProcessTest, ClosesOnTerminationRequestDespiteOpenQuestion) {
    // The text of the question proves that the dialog is open before the request is sent.
    const auto process = start_and_wait_for("question", "One listing hasn't been uploaded yet.");
    process->terminate();
    EXPECT_EQ(wait_for_exit(*process).code, 0);
}

TEST(ProcessTest, ListsDamagedFiles) {
    AppPaths::init_dirs();
    const QString pending_changes = AppPaths::DB_FILE() + u".waiting"_s;
    for (const QString& path : {AppPaths::PRICES_FILE(), AppPaths::COLORS_FILE(), pending_changes}) {
        QFile file(path);
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        // Incomplete JSON, as if writing had been interrupted.
        file.write("{ \"half");
    }
    const Outcome outcome = run_scenario("first-message");
    EXPECT_EQ(outcome.code, 0) << outcome.errors;
    // The text "in" directly after the second name shows that the list ends there, without the
    // file of pending changes.
    EXPECT_THAT(outcome.output, HasSubstr("price_defaults.json\ncolor_preferences.json\nin "))
        << "pending changes are lost, which a separate message reports";
    EXPECT_EQ(preserved_copies(pending_changes).size(), 1);
}

TEST(ProcessTest, SecondInstanceDoesNotStart) {
    const auto first = start_and_wait_for("on-request", "open");
    // The first program has printed "open", so it already holds the data folder.
    const Outcome second = wait_for_exit(*start(VANTRELLE_PROGRAM));
    EXPECT_EQ(second.code, 1);
    EXPECT_EQ(second.errors, "Vantrelle is already running.\n");
    first->closeWriteChannel();
    EXPECT_EQ(wait_for_exit(*first).code, 0);
}

TEST(ProcessTest, SecondInstanceWaitsForClosingOne) {
    // This line appears once closing has begun. The hanging task then keeps the first program
    // alive for seconds, and the second must wait for it instead of giving up.
    const auto first = start_and_wait_for("hanging-task", "Auto-save is OFF");
    const Outcome second = run_scenario("plain");
    EXPECT_EQ(second.code, 0) << second.errors;
    EXPECT_EQ(wait_for_exit(*first).code, 0);
}

TEST(ProcessTest, FailedStartPrintsReasonInOneLine) {
    // A file at the folder's path makes it impossible to create the folder. The folder must not
    // exist yet, or the file can't be opened.
    QFile blocking_file(AppPaths::BASE_DIR());
    ASSERT_TRUE(blocking_file.open(QIODevice::WriteOnly));
    const Outcome outcome = wait_for_exit(*start(VANTRELLE_PROGRAM));
    EXPECT_EQ(outcome.code, 1);
    EXPECT_EQ(outcome.errors,
              "Vantrelle could not start: The folder " + AppPaths::BASE_DIR().toStdString() + " cannot be created.\n");
}

TEST(ProcessTest, StartWithoutDisplayPrintsReason) {
    QProcess process;
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    // Demands the X11 plugin with a display that doesn't exist, whatever platform the tests
    // themselves use.
    environment.insert("QT_QPA_PLATFORM", "xcb");
    environment.insert("DISPLAY", ":no-such-display");
    process.setProcessEnvironment(environment);
    process.start(VANTRELLE_PROGRAM, {});
    const Outcome outcome = wait_for_exit(process);
    EXPECT_EQ(outcome.code, 1);
    EXPECT_EQ(outcome.errors, "Vantrelle could not start: no display is available.\n");
}

/// End-to-end test: uploads all listings, then restarts the program and checks their status.
TEST(ProcessTest, UploadsListingsAndStoresResults) {
    FlawlessSite site;
    // Child processes inherit these variables, so they must be set before the program starts.
    qputenv("VANTRELLE_MARKETPLACE_HOST", site.host().toUtf8());
    qputenv("VANTRELLE_CHROME_ARGS",
            "--headless=new --no-first-run --disable-background-networking --disable-sync "
            "--disable-dev-shm-usage " +
                site.chrome_argument().toUtf8());
    make_practice_home();
    {
        QSettings settings(AppPaths::APP_SETTINGS(), QSettings::IniFormat);
        AUTOMATION_SPEED.write(settings, MAX_AUTOMATION_SPEED);
    }

    const Outcome run = run_scenario("run-all");
    const QList<PracticeDesign> designs = site.designs();
    // Stops here on any other count, because both designs are accessed by index below.
    ASSERT_EQ(designs.size(), 2) << run.output << run.errors;
    const std::string cards = "#1 Success " + site.address("/designs/" + designs[0].id + "/edit").toStdString() +
                              "\n#2 Success " + site.address("/designs/" + designs[1].id + "/edit").toStdString() +
                              "\n";
    EXPECT_THAT(run.output, HasSubstr(cards));

    // A new process has to print the same lines, so status and address must come from stored data.
    EXPECT_THAT(run_scenario("print-cards").output, HasSubstr(cards));
    // The restart must not have uploaded anything again.
    EXPECT_EQ(site.designs().size(), 2);
}
