#pragma once

#include <QDate>
#include <QList>
#include <QSettings>
#include <QString>
#include <QTime>

/// A design that a run has published or saved. The date and time are as the clock on the wall showed them: another time
/// zone later on changes nothing.
struct SubmissionRecord {
    QDate date;
    QTime time;
    QString action;  ///< "Publish" or "Save Draft"
    bool is_edit = false;

    bool operator==(const SubmissionRecord&) const = default;
};

/// Adds a submitted design to the list that the statistics are made of. Only "Publish" and "Save Draft" count.
void append_submission(QSettings& settings, const QString& action, bool is_edit_mode);

/// Restored settings learn what was submitted since their backup. Each submission counts once, also when the same
/// backup is restored again.
void keep_submissions(const QSettings& present, QSettings& restored);

/// All of them, the oldest first. What cannot be read is passed over.
QList<SubmissionRecord> read_submissions(const QSettings& settings);
