#include "automation/run/submission_log.h"

#include "automation/run/automation_settings.h"
#include "foundation/clock.h"

#include <algorithm>
#include <iterator>

using namespace Qt::StringLiterals;

namespace {

/// Nobody submits one design so often: a larger number was typed into the file.
constexpr int MOST_OF_ONE = 1000;

/// What stands behind the action: how many such submissions there were, and whether they changed existing designs.
struct Notes {
    int count = 1;
    bool is_edit = false;

    void read(QStringView token) {
        const QStringView word = token.trimmed();
        const auto is_one_of = [word](std::initializer_list<QStringView> words) {
            return std::ranges::any_of(
                words, [word](QStringView each) { return word.compare(each, Qt::CaseInsensitive) == 0; });
        };
        const bool is_number =
            !word.isEmpty() && std::ranges::all_of(word, [](QChar sign) { return sign >= u'0' && sign <= u'9'; });
        if (is_number && word.count(u'0') < word.size())
            count = word.size() > 9 ? MOST_OF_ONE : std::min(word.toInt(), MOST_OF_ONE);
        else if (is_one_of({u"edit", u"edit-mode", u"editing", u"true", u"yes"}))
            is_edit = true;
        else if (is_one_of({u"create", u"new", u"0", u"false", u"no"}))
            is_edit = false;
    }
};

/// "2025-03-01T14:05:09.123456", a blank in place of the T, or the date alone.
bool read_time(QStringView text, SubmissionRecord& record) {
    const QStringView whole = text.trimmed().split(u'.').first();
    record.date = QDate::fromString(whole.left(10), Qt::ISODate);
    const QStringView time = whole.mid(11);
    record.time = time.isEmpty() ? QTime(0, 0) : QTime::fromString(time.left(8), Qt::ISODate);
    const QStringView between = whole.mid(10, 1);
    return record.date.isValid() && record.time.isValid() && (between.isEmpty() || between == u"T" || between == u" ");
}

/// Below this name stand the submissions that came while another program held the file, each under its time.
const QString LATER = u"ANALYTICS_SUBMISSIONS_LATER"_s;

QStringList entries_in(const QSettings& settings) {
    QStringList entries = ANALYTICS_SUBMISSION_LOG.read(settings);
    for (const QString& key : settings.allKeys())
        if (key.startsWith(LATER + u'/')) entries.append(settings.value(key).toString());
    return entries;
}

}  // namespace

void append_submission(QSettings& settings, const QString& action, bool is_edit_mode) {
    if (action != u"Publish" && action != u"Save Draft") return;
    const QString time = clock_time::iso_stamp(clock_time::now());
    const QString entry = QStringList{time, action, u"1"_s, is_edit_mode ? u"EDIT"_s : u"CREATE"_s}.join(u',');
    // A list that lacks what the file holds would take the place of the whole one.
    if (!write_settings(settings)) return settings.setValue(LATER + u'/' + time, entry);
    ANALYTICS_SUBMISSION_LOG.write(settings, entries_in(settings) << entry);
    settings.remove(LATER);
}

void keep_submissions(const QSettings& present, QSettings& restored) {
    QStringList ours = entries_in(present);
    if (ours.isEmpty()) return;
    QStringList theirs = entries_in(restored);
    std::ranges::sort(ours);  // each begins with its time
    std::ranges::sort(theirs);
    QStringList all;
    std::ranges::set_union(ours, theirs, std::back_inserter(all));  // one that either has twice stays twice
    ANALYTICS_SUBMISSION_LOG.write(restored, all);
    restored.remove(LATER);
}

QList<SubmissionRecord> read_submissions(const QSettings& settings) {
    QList<SubmissionRecord> records;
    for (const QString& entry : entries_in(settings)) {
        const QList<QStringView> fields = QStringView(entry).split(u',');
        SubmissionRecord record;
        if (fields.size() < 2 || !read_time(fields[0], record)) continue;
        record.action = fields[1].trimmed().toString();
        Notes notes;
        for (const QStringView token : fields.mid(2)) notes.read(token);
        record.is_edit = notes.is_edit;
        for (int i = 0; i < notes.count; ++i) records.append(record);
    }
    return records;
}
