#pragma once

#include <QDate>
#include <QList>
#include <QSettings>
#include <QString>
#include <QTime>

/// Submission of a design. Its date and time are in the time zone that the computer had at that moment.
struct SubmissionRecord {
    QDate date;
    QTime time;
    QString action;  ///< usually "Publish" or "Save Draft"
    bool is_edit = false;

    bool operator==(const SubmissionRecord&) const = default;
};

/// Adds a submission to the log from which the statistics are calculated. Ignores actions other than "Publish" and
/// "Save Draft".
void append_submission(QSettings& settings, const QString& action, bool is_edit_mode);

/// Adds the submissions in `present` to `restored`, the settings from a backup, so that those made since the backup
/// aren't lost. Each submission counts once, even if the same backup is restored again.
void merge_submission_log(const QSettings& present, QSettings& restored);

/// Returns all submissions, oldest first. Skips invalid entries.
QList<SubmissionRecord> read_submissions(const QSettings& settings);
