#include "exchange/sheets/import_review.h"

#include "foundation/background_task.h"
#include "store/artwork/artwork.h"
#include "store/list/listing_numbers.h"
#include "store/records/past_submission.h"
#include "store/records/text_rules.h"

#include <QDeadlineTimer>
#include <QFileInfo>
#include <QHash>
#include <QMap>
#include <QRegularExpression>
#include <QSemaphore>

#include <algorithm>
#include <memory>
#include <mutex>

using namespace Qt::StringLiterals;

namespace {

/// Returns the problem that artwork::inspect() finds in a picture; null if there is none. Leaves out the dimensions of
/// a picture that is too small, so that listings with the same problem can be grouped.
QString find_picture_problem(const QString& path) {
    if (!QFileInfo::exists(path)) return u"Image not found"_s;
    const artwork::Inspection inspection = artwork::inspect(path);
    if (inspection.verdict == artwork::Verdict::Good) return {};
    if (inspection.verdict == artwork::Verdict::Rejected) {
        static const QRegularExpression around_reason(u"^Error: |\\.$"_s);
        return QString(inspection.message).remove(around_reason);
    }
    constexpr QSize least = artwork::RECOMMENDED_SIZE;
    return u"Image smaller than %1x%2 px"_s.arg(least.width()).arg(least.height());
}

/// Returns why the record's template was not found; null if it was found or none is named.
QString find_template_problem(const CardRecord& record, const TemplateList& templates) {
    const QString& name = record.template_name;
    if (name.isEmpty() || !templates.find(record.template_id, name).isNull()) return {};
    const qsizetype count = templates.count_named(name);
    return count > 1 ? u"There are %1 templates named \"%2\". Choose one"_s.arg(count).arg(name)
                     : u"No template \"%1\""_s.arg(name);
}

/// Picture check that several tasks share. Each of them checks the pictures of one folder.
struct PictureCheck {
    std::mutex mutex;
    QHash<QString, QString> problems;  ///< problem of each checked picture, by its path; empty if the picture is valid
    QSemaphore checked_folders;

    void check(const QSet<QString>& paths, const QDeadlineTimer& deadline) {
        for (const QString& path : paths) {
            if (deadline.hasExpired()) return;
            const QString problem = find_picture_problem(path);
            const std::lock_guard lock(mutex);
            problems.insert(path, problem);
        }
    }
};

/// Checks the listings' pictures, several folders in parallel, so that an unresponsive folder hardly delays the
/// others. Returns the problem of each picture by its path; empty if the picture is valid. Pictures that could not be
/// checked within `timeout_ms` are missing from the result.
QHash<QString, QString> find_picture_problems(const QList<StoredCard>& listings, int timeout_ms) {
    QHash<QString, QSet<QString>> folders;
    for (const StoredCard& listing : listings)
        for (const QString& path : {listing.data->image_path, listing.data->second_image_path})
            if (!path.isEmpty()) folders[QFileInfo(path).path()].insert(path);
    const QDeadlineTimer deadline(timeout_ms);
    const auto check = std::make_shared<PictureCheck>();
    for (const QSet<QString>& paths : std::as_const(folders))
        pools::artwork_task_runner(*paths.begin()).start([check, paths, deadline] {
            run_and_log_exceptions([&] { check->check(paths, deadline); });
            check->checked_folders.release();
        });
    check->checked_folders.tryAcquire(static_cast<int>(folders.size()), timeout_ms);
    const std::lock_guard lock(check->mutex);
    return check->problems;
}

QStringList find_record_problems(const CardRecord& record, const TemplateList& templates,
                                 const QHash<QString, QString>& picture_problems) {
    QStringList problems;
    if (record.automation_status.kind() == CardStatus::Unknown) problems.append(record.automation_status.text());
    for (const QString& path : {record.image_path, record.second_image_path})
        if (!path.isEmpty())
            problems.append(
                picture_problems.value(path, u"Image not checked because its folder took too long to respond"_s));
    problems += text_rules::too_long_messages(record.texts) + text_rules::too_short_messages(record.texts);
    problems.append(find_template_problem(record, templates));
    problems.removeAll(QString());
    problems.removeDuplicates();
    return problems;
}

}  // namespace

import_review::ImportProblems import_review::find_problems(const QList<StoredCard>& listings,
                                                           const TemplateList& templates, int timeout_ms,
                                                           const QHash<int, QStringList>& known_problems) {
    const QHash<QString, QString> picture_problems = find_picture_problems(listings, timeout_ms);
    ImportProblems result;
    QMap<QString, QList<int>> numbers_by_problem;
    for (const StoredCard& listing : listings) {
        const QStringList problems =
            known_problems.value(listing.number) + find_record_problems(*listing.data, templates, picture_problems);
        if (!problems.isEmpty()) ++result.listing_count;
        for (const QString& problem : problems) numbers_by_problem[problem].append(listing.number);
    }
    QStringList problems = numbers_by_problem.keys();
    std::ranges::stable_sort(problems, {},
                             [&](const QString& problem) { return numbers_of(numbers_by_problem[problem]).size(); });
    for (const QString& problem : std::as_const(problems))
        result.lines.append(u"%1: %2"_s.arg(problem, numbers_of(numbers_by_problem[problem])));
    return result;
}

QList<int> import_review::find_duplicates(const QList<CardRecord>& existing, const QList<StoredCard>& imported) {
    QSet<Fingerprint> known;
    for (const CardRecord& record : existing) known.insert(content_fingerprint(record));
    known.remove(0);
    QList<int> numbers;
    for (const StoredCard& listing : imported)
        if (known.contains(content_fingerprint(*listing.data))) numbers.append(listing.number);
    return numbers;
}
