#include "automation/submission_log.h"

#include "automation/automation_settings.h"
#include "foundation/clock.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

/// Nobody submits one design so often: a larger number was typed into the file.
constexpr int MOST_OF_ONE = 1000;

/// What stands behind the action: how many such submissions there were, and whether they changed existing designs.
struct Notes {
    int count = 1;
    bool is_edit = false;

    void read(const QString& token) {
        const QString word = token.trimmed().toLower();
        const bool is_number =
            !word.isEmpty() && std::ranges::all_of(word, [](QChar sign) { return sign >= u'0' && sign <= u'9'; });
        if (is_number && word.count(u'0') < word.size())
            count = word.size() > 9 ? MOST_OF_ONE : std::min(word.toInt(), MOST_OF_ONE);
        else if (QStringList{u"edit"_s, u"edit-mode"_s, u"editing"_s, u"true"_s, u"yes"_s}.contains(word))
            is_edit = true;
        else if (QStringList{u"create"_s, u"new"_s, u"0"_s, u"false"_s, u"no"_s}.contains(word))
            is_edit = false;
    }
};

/// "2025-03-01T14:05:09.123456", a blank in place of the T, or the date alone.
bool read_time(const QString& text, SubmissionRecord& record) {
    const QString whole = text.trimmed().section(u'.', 0, 0);
    record.date = QDate::fromString(whole.left(10), Qt::ISODate);
    const QString time = whole.mid(11);
    record.time = time.isEmpty() ? QTime(0, 0) : QTime::fromString(time.left(8), Qt::ISODate);
    const QString between = whole.mid(10, 1);
    return record.date.isValid() && record.time.isValid() && (between.isEmpty() || between == u"T" || between == u" ");
}

}  // namespace

void append_submission(QSettings& settings, const QString& action, bool is_edit_mode) {
    if (action != u"Publish" && action != u"Save Draft") return;
    QStringList entries = ANALYTICS_SUBMISSION_LOG.read(settings);
    entries.append(
        QStringList{clock_time::iso_stamp(clock_time::now()), action, u"1"_s, is_edit_mode ? u"EDIT"_s : u"CREATE"_s}
            .join(u','));
    ANALYTICS_SUBMISSION_LOG.write(settings, entries);
}

QList<SubmissionRecord> read_submissions(const QSettings& settings) {
    QList<SubmissionRecord> records;
    for (const QString& entry : ANALYTICS_SUBMISSION_LOG.read(settings)) {
        const QStringList fields = entry.split(u',');
        SubmissionRecord record;
        if (fields.size() < 2 || !read_time(fields[0], record)) continue;
        record.action = fields[1].trimmed();
        Notes notes;
        for (const QString& token : fields.mid(2)) notes.read(token);
        record.is_edit = notes.is_edit;
        for (int i = 0; i < notes.count; ++i) records.append(record);
    }
    return records;
}
