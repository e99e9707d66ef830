/*
 * Writes submissions to settings files and reads them back as records with a date, a time, an
 * action and an edit flag. The tests cover entries written by append_submission(), other spellings
 * that must stay readable, a file that can't be read for a while, and the merge of two logs. The
 * merge draws on both the list in ANALYTICS_SUBMISSION_LOG and single entries under
 * ANALYTICS_SUBMISSIONS_LATER.
 */
#include "automation/run/submission_log.h"
#include "automation/run/automation_settings.h"
#include "foundation/clock.h"
#include "foundation/settings_format.h"
#include "support/disk.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QTemporaryDir>

using namespace Qt::StringLiterals;

namespace {

class SubmissionLog : public testing::Test {
protected:
    // Puts the entry between two invalid ones, which must neither add records nor keep the entry
    // from being read.
    QList<SubmissionRecord> read(const QString& entry) {
        ANALYTICS_SUBMISSION_LOG.write(settings, {u"nonsense"_s, entry, u",Publish"_s});
        return read_submissions(settings);
    }

    // Must be declared before the settings, whose path depends on it. Members are destroyed in
    // reverse order, so QSettings writes its last changes while the folder still exists.
    QTemporaryDir folder;
    QSettings settings{folder.filePath(u"settings.conf"_s), QSettings::IniFormat};
};

}  // namespace

TEST_F(SubmissionLog, ReadsWrittenSubmissions) {
    // The log keeps whole seconds, so the 123 ms are missing from the expected times.
    const QDateTime now(QDate(2025, 3, 1), QTime(14, 5, 9, 123));
    clock_time::set_source([&] { return clock_time::TimePoint(std::chrono::milliseconds(now.toMSecsSinceEpoch())); });
    append_submission(settings, u"Publish"_s, true);
    // Leaves no record: the expected list contains just the other two actions.
    append_submission(settings, u"Cancelled"_s, false);
    append_submission(settings, u"Save Draft"_s, false);
    // The clock source refers to a local variable, so it must not outlive this test.
    clock_time::set_source({});
    EXPECT_EQ(read_submissions(settings),
              (QList<SubmissionRecord>{{now.date(), QTime(14, 5, 9), u"Publish"_s, true},
                                       {now.date(), QTime(14, 5, 9), u"Save Draft"_s, false}}));
}

/// If the settings file can't be read for a while, submissions must be kept and added to the file's log later.
TEST_F(SubmissionLog, KeepsSubmissionsWhileFileCannotBeRead) {
    const QString path = folder.filePath(u"held.conf"_s);
    put(path + u".away"_s, "[General]\nANALYTICS_SUBMISSION_LOG=\"2025-03-01,Publish\", \"2025-03-02,Publish\"\n");
    ASSERT_TRUE(QDir().mkdir(path));  // a folder at this path simulates an unreadable file
    QSettings held(path, settings_format());
    append_submission(held, u"Publish"_s, false);
    append_submission(held, u"Save Draft"_s, false);
    EXPECT_EQ(read_submissions(held).size(), 2);

    ASSERT_TRUE(QDir().rmdir(path) && QFile::rename(path + u".away"_s, path));
    // sync() makes QSettings read the file that has now returned, so its two entries join the two
    // that were kept: 2 + 2 = 4.
    held.sync();
    EXPECT_EQ(read_submissions(held).size(), 4);
    append_submission(held, u"Publish"_s, true);
    const QList<SubmissionRecord> records = read_submissions(held);
    ASSERT_EQ(records.size(), 5);
    // Records 0 and 1 come from the file, 2 and 3 were kept while it was unreadable, and 4 was
    // added last.
    EXPECT_EQ(records[0].date, QDate(2025, 3, 1));
    EXPECT_EQ(records[3].action, u"Save Draft");
    EXPECT_TRUE(records[4].is_edit);
    // The list itself must also hold five entries, which shows that the kept ones have moved into
    // it.
    EXPECT_EQ(ANALYTICS_SUBMISSION_LOG.read(held).size(), 5);
}

/// A submission that appears in both the current and the restored log is counted once. Equal entries within one log are
/// separate submissions.
TEST_F(SubmissionLog, MergesEachSubmissionOnce) {
    // March 2 occurs twice here and once in the restored log. The result must contain it twice:
    // one of the two matches the restored entry, the other is a separate submission.
    ANALYTICS_SUBMISSION_LOG.write(settings,
                                   {u"2025-03-02,Publish"_s, u"2025-03-02,Publish"_s, u"2025-03-04,Publish"_s});
    settings.setValue(u"ANALYTICS_SUBMISSIONS_LATER/2025-03-05"_s, u"2025-03-05,Publish"_s);
    QSettings restored(folder.filePath(u"restored.conf"_s), QSettings::IniFormat);
    ANALYTICS_SUBMISSION_LOG.write(restored, {u"2025-03-01,Publish"_s, u"2025-03-02,Publish"_s});
    restored.setValue(u"ANALYTICS_SUBMISSIONS_LATER/2025-03-03"_s, u"2025-03-03,Publish"_s);
    // The second round repeats the merge with the same source and must not add anything.
    for (int times = 1; times <= 2; ++times) {
        merge_submission_log(settings, restored);
        QList<int> days;
        for (const SubmissionRecord& record : read_submissions(restored)) days.append(record.date.day());
        EXPECT_EQ(days, (QList{1, 2, 2, 3, 4, 5}));
    }
}

TEST_F(SubmissionLog, ReadsEntriesOfOlderVersions) {
    struct Case {
        QString entry;
        int count;
        bool is_edit = false;
        QTime time = QTime(14, 5, 9);
    };
    // Later fields override earlier ones: "2,yes,4" gives four edits, while EDIT followed by
    // CREATE or 0 gives one record that isn't an edit. Counts are kept between 1 and 1000, so -2
    // gives one record and 99999999999 gives 1000. A date without a time is read as midnight; an
    // entry without an action or with an impossible date gives nothing.
    const Case cases[] = {
        {u"2025-03-01T14:05:09 , Publish , 3 , create"_s, 3},
        {u"2025-03-01 14:05:09,Publish"_s, 1},
        {u"2025-03-01,Publish,1,EDIT"_s, 1, true, QTime(0, 0)},
        {u"2025-03-30T02:30:00,Publish"_s, 1, false, QTime(2, 30)},  // clocks skip this time in spring
        {u"2025-03-01T14:05:09,Publish,EDIT,CREATE"_s, 1},
        {u"2025-03-01T14:05:09,Publish,2,yes,4"_s, 4, true},
        {u"2025-03-01T14:05:09,Publish,EDIT,0"_s, 1},
        {u"2025-03-01T14:05:09,Publish,-2,EDIT"_s, 1, true},
        {u"2025-03-01T14:05:09,Publish,99999999999"_s, 1000},
        {u"2025-03-01T14:05:09"_s, 0},
        {u"yesterday,Publish"_s, 0},
        {u"2025-02-30T14:05:09,Publish"_s, 0},
    };
    for (const Case& each : cases) {
        const QList<SubmissionRecord> records = read(each.entry);
        EXPECT_EQ(records.size(), each.count) << each.entry.toStdString();
        if (records.isEmpty()) continue;
        EXPECT_EQ(records[0].is_edit, each.is_edit) << each.entry.toStdString();
        EXPECT_EQ(records[0].time, each.time) << each.entry.toStdString();
    }
}
