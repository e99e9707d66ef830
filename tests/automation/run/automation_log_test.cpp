/*
 * These tests record entries in an AutomationLog, which keeps them in memory and appends each as a
 * line of JSON to a session file, and read that file back with read_session(). They cover the
 * exact line format, concurrent writers, and folders or disks that fail for a while. Entries must
 * stay in memory even if the file can't take them, and a failed write must not spoil later lines.
 */
#include "automation/run/automation_log.h"
#include "foundation/app_paths.h"
#include "support/disk.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QFile>

#include <thread>
#include <vector>

using namespace Qt::StringLiterals;

TEST(AutomationLog, WritesOneLineForEachEntry) {
    AutomationLog log(AppPaths::LOGS_DIR());
    // The line break and the characters beyond ASCII have to be escaped, as a raw line break would
    // split the entry into two lines.
    log.record({u"2026-12-22 22:07:48.123"_s, u"INFO"_s, u"Test"_s, u"zwei\nZeilen “ä”"_s, {}});
    // The details must keep the order in which they were given, "z" before "a", rather than being
    // sorted.
    log.record({u"2026-12-22 22:07:49.000"_s, u"ERROR"_s, u"Test"_s, u"x"_s, {{"z", 1}, {"a", nullptr}}});

    EXPECT_EQ(QDir(AppPaths::LOGS_DIR()).entryList({u"log_*.json"_s}).size(), 1);
    const QByteArray text = contents(log.session_file());
    EXPECT_TRUE(text.startsWith(R"({"timestamp": "2026-12-22 22:07:48.123", "level": "INFO", "source": "Test", )"
                                R"("message": "zwei\nZeilen \u201c\u00e4\u201d", "details": {}})"
                                "\n"));
    EXPECT_TRUE(text.endsWith("\"details\": {\"z\": 1, \"a\": null}}\n"));
    EXPECT_EQ(AutomationLog::read_session(log.session_file()).first().message, u"zwei\nZeilen “ä”"_s);
}

TEST(AutomationLog, KeepsAllEntriesOfConcurrentThreads) {
    AutomationLog log(AppPaths::LOGS_DIR());
    std::vector<std::thread> writers;
    for (int writer = 0; writer < 8; ++writer)
        writers.emplace_back([&log, writer] {
            for (int i = 0; i < 100; ++i) log.record({{}, u"INFO"_s, QString::number(writer), QString::number(i), {}});
        });
    for (std::thread& writer : writers) writer.join();

    const QList<LogEntry> entries = AutomationLog::read_session(log.session_file());
    ASSERT_EQ(entries.size(), 800);
    // Holds the next expected number for each thread, starting at 0. Entries of different threads
    // may mix, but those of one thread must stay in order.
    QMap<QString, int> next;
    for (const LogEntry& entry : entries) EXPECT_EQ(entry.message, QString::number(next[entry.source]++));
}

TEST(AutomationLog, SurvivesMissingFolderAndIncompleteLine) {
    // A file in place of the base folder prevents the logs folder from being created in it.
    QFile blocked(AppPaths::BASE_DIR());
    ASSERT_TRUE(blocked.open(QIODevice::WriteOnly));
    AutomationLog log(AppPaths::LOGS_DIR());
    log.record({{}, u"INFO"_s, {}, u"first"_s, {}});
    EXPECT_TRUE(log.session_file().isEmpty());

    ASSERT_TRUE(blocked.remove());
    log.record({{}, u"INFO"_s, {}, u"second"_s, {}});
    // The file with the second entry is deleted here, so the log has to create the folder again.
    // The new file contains only the third entry, while all three are still in memory.
    ASSERT_TRUE(QDir(AppPaths::LOGS_DIR()).removeRecursively());
    log.record({{}, u"INFO"_s, {}, u"third"_s, {}});
    EXPECT_EQ(log.entries().size(), 3);
    EXPECT_EQ(AutomationLog::read_session(log.session_file()).size(), 1);

    QFile file(log.session_file());
    ASSERT_TRUE(file.open(QIODevice::Append));
    // Without a line break at its end, the line looks like one that is still being written. Once
    // the line break follows, it counts as complete and invalid, which must be reported.
    file.write("{\"timestamp\": \"cut o");
    file.flush();
    EXPECT_EQ(AutomationLog::read_session(log.session_file()).size(), 1) << "an incomplete last line is ignored";
    file.write("\n");
    file.flush();
    EXPECT_THROW(AutomationLog::read_session(log.session_file()), std::exception);
}

TEST(AutomationLog, WritesNoPartialLineToFullDisk) {
    if (!FullDisk::is_supported()) GTEST_SKIP();
    AutomationLog log(AppPaths::LOGS_DIR());
    log.record({{}, u"INFO"_s, {}, u"first"_s, {}});
    {
        // The 20 bytes left are fewer than any entry needs, so writing would stop in the middle of
        // the line. The limit ends with this block, before the third entry is recorded.
        const FullDisk disk(static_cast<unsigned long long>(QFile(log.session_file()).size()) + 20);
        log.record({{}, u"INFO"_s, {}, u"second"_s, {}});
    }
    log.record({{}, u"INFO"_s, {}, u"third"_s, {}});
    EXPECT_EQ(log.entries().size(), 3);
    const QList<LogEntry> kept = AutomationLog::read_session(log.session_file());
    // If a part of the second entry had remained, the third would have been appended to it and the
    // file could not be read.
    ASSERT_EQ(kept.size(), 2);
    EXPECT_EQ(kept.last().message, u"third"_s);
}
