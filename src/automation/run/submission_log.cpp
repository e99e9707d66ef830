#include "automation/run/submission_log.h"

#include "automation/run/automation_settings.h"
#include "foundation/clock.h"

#include <algorithm>
#include <iterator>

using namespace Qt::StringLiterals;

namespace {

/// Maximum number of submissions in one entry, in case the settings file was damaged or edited by hand.
constexpr int MAX_COUNT = 1000;

/// Optional fields at the end of an entry: the number of submissions and whether they edited existing designs.
struct EntryDetails {
    int count = 1;
    bool is_edit = false;

    void read(QStringView token) {
        const QStringView word = token.trimmed();
        const auto is_one_of = [word](std::initializer_list<QStringView> words) {
            return std::ranges::any_of(
                words, [word](QStringView each) { return word.compare(each, Qt::CaseInsensitive) == 0; });
        };
        const bool is_number =
            !word.isEmpty() && std::ranges::all_of(word, [](QChar digit) { return digit >= u'0' && digit <= u'9'; });
        if (is_number && word.count(u'0') < word.size())
            count = word.size() > 9 ? MAX_COUNT : std::min(word.toInt(), MAX_COUNT);
        else if (is_one_of({u"edit", u"edit-mode", u"editing", u"true", u"yes"}))
            is_edit = true;
        else if (is_one_of({u"create", u"new", u"0", u"false", u"no"}))
            is_edit = false;
    }
};

/// Parses "2025-03-01T14:05:09.123456". A space may replace the T, and the time may be missing.
bool read_time(QStringView text, SubmissionRecord& record) {
    const QStringView whole = text.trimmed().split(u'.').first();
    record.date = QDate::fromString(whole.left(10), Qt::ISODate);
    const QStringView time = whole.mid(11);
    record.time = time.isEmpty() ? QTime(0, 0) : QTime::fromString(time.left(8), Qt::ISODate);
    const QStringView between = whole.mid(10, 1);
    return record.date.isValid() && record.time.isValid() && (between.isEmpty() || between == u"T" || between == u" ");
}

/// Settings group for submissions that were added while the settings file couldn't be written. They have keys of
/// their own, the times of the submissions, because the list of earlier submissions may be incomplete at that moment.
/// QSettings keeps them in memory until it can write the file.
const QString PENDING_GROUP = u"ANALYTICS_SUBMISSIONS_LATER"_s;

QStringList entries_in(const QSettings& settings) {
    QStringList entries = ANALYTICS_SUBMISSION_LOG.read(settings);
    for (const QString& key : settings.allKeys())
        if (key.startsWith(PENDING_GROUP + u'/')) entries.append(settings.value(key).toString());
    return entries;
}

}  // namespace

void append_submission(QSettings& settings, const QString& action, bool is_edit_mode) {
    if (action != u"Publish" && action != u"Save Draft") return;
    const QString time = clock_time::iso_timestamp(clock_time::now());
    const QString entry = QStringList{time, action, u"1"_s, is_edit_mode ? u"EDIT"_s : u"CREATE"_s}.join(u',');
    // If another program has locked the settings file, `settings` may contain only part of the log. Saving that part
    // later would overwrite the complete log, so store the new entry under a key of its own.
    if (!write_settings(settings)) {
        settings.setValue(PENDING_GROUP + u'/' + time, entry);
        return;
    }
    ANALYTICS_SUBMISSION_LOG.write(settings, entries_in(settings) << entry);
    settings.remove(PENDING_GROUP);
}

void merge_submission_log(const QSettings& present, QSettings& restored) {
    QStringList ours = entries_in(present);
    if (ours.isEmpty()) return;
    QStringList theirs = entries_in(restored);
    std::ranges::sort(ours);  // sorts by time, because each entry begins with it
    std::ranges::sort(theirs);
    QStringList all;
    // Identical entries within one list are separate submissions, and set_union() keeps them.
    std::ranges::set_union(ours, theirs, std::back_inserter(all));
    ANALYTICS_SUBMISSION_LOG.write(restored, all);
    restored.remove(PENDING_GROUP);
}

QList<SubmissionRecord> read_submissions(const QSettings& settings) {
    QList<SubmissionRecord> records;
    for (const QString& entry : entries_in(settings)) {
        const QList<QStringView> fields = QStringView(entry).split(u',');
        SubmissionRecord record;
        if (fields.size() < 2 || !read_time(fields[0], record)) continue;
        record.action = fields[1].trimmed().toString();
        EntryDetails details;
        for (const QStringView token : fields.mid(2)) details.read(token);
        record.is_edit = details.is_edit;
        for (int i = 0; i < details.count; ++i) records.append(record);
    }
    return records;
}
