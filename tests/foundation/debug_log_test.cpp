#include "foundation/debug_log.h"
#include "foundation/user_folders.h"
#include "support/disk.h"
#include "support/wait.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QFileInfo>
#include <QRegularExpression>

#include <cstdio>
#include <stdexcept>
#include <thread>

TEST(DebugLog, WritesEveryEntryInOrder) {
    ASSERT_TRUE(QDir().mkpath(QFileInfo(debug_log::path()).path()));
    put(debug_log::path(), "the last run");
    debug_log::start();
    log_debug("one");
    std::thread([] { log_warning("two"); }).join();
    log_fatal("three");
    try {
        throw std::runtime_error("the disk is gone");
    } catch (...) {
        log_exception("Uploader.save");
    }
    debug_log::close();
    debug_log::close();
    log_debug("too late");

    const QString stamp = R"(\[\d{4}-\d\d-\d\d \d\d:\d\d:\d\d\.\d{6}\] )";
    const QRegularExpression expected("^--- New run: \\d{4}-\\d\\d-\\d\\dT\\d\\d:\\d\\d:\\d\\d(\\.\\d{6})? ---\n" +
                                      stamp + "DEBUG: one\n" + stamp + "WARNING: two\n" + stamp +
                                      "\\[FATAL ERROR\\] three\n" + stamp +
                                      "ERROR in Uploader.save: std::runtime_error: the disk is gone\n\n$");
    QString text;
    const auto is_written = [&] {
        text = QString::fromUtf8(contents(debug_log::path()).replace("\r\n", "\n"));
        return expected.match(text).hasMatch();
    };
    // close() waits at most half a second for the writer, which may not be enough on a busy machine.
    EXPECT_TRUE(wait_for(is_written)) << text.toStdString();
}

TEST(DebugLog, ReportsUnwritableFolderOnce) {
    // Runs in a separate process, because each process has only one debug log.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto log_to_unwritable_folder = [] {
        const QString folder = QFileInfo(debug_log::path()).path();
        QDir(folder).removeRecursively();
        QDir().mkpath(QFileInfo(folder).path());
        put(folder, "a file where the folder should be");
        const QString console = "console";
        if (!QDir::setCurrent(user_folders::home()) || !std::freopen("console", "w", stdout)) std::exit(2);
        debug_log::start();
        log_debug("before");
        debug_log::close();
        log_debug("after");
        wait_for([&] { return !contents(console).isEmpty(); });
        const QByteArray printed = contents(console);
        std::fputs(printed.constData(), stderr);
        std::exit(printed.count('\n'));
    };
    EXPECT_EXIT(log_to_unwritable_folder(), testing::ExitedWithCode(1), "\\[debug-log-init-error\\] .*folder");
}

TEST(DebugLog, DescribesExceptionsOfAnyType) {
    EXPECT_EQ(describe_current_exception(), "no exception");
    try {
        throw 42;
    } catch (...) {
        EXPECT_EQ(describe_current_exception(), "an exception of unknown type");
    }
}
