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

/// Names no file, for that may be another one on each of a thousand cards.
QString complain_about_picture(const QString& path) {
    if (!QFileInfo::exists(path)) return u"Picture not found"_s;
    const artwork::Inspection inspection = artwork::inspect(path);
    if (inspection.verdict == artwork::Verdict::Good) return {};
    if (inspection.verdict == artwork::Verdict::Rejected) {
        static const QRegularExpression around_reason(u"^Error: |\\.$"_s);
        return QString(inspection.message).remove(around_reason);
    }
    constexpr QSize least = artwork::RECOMMENDED_SIZE;
    return u"Picture smaller than %1x%2 px"_s.arg(least.width()).arg(least.height());
}

/// What is wrong with pictures, by their paths.
struct PictureLook {
    std::mutex mutex;
    QHash<QString, QString> complaints;
    QSemaphore seen_folders;

    void see(const QSet<QString>& paths, const QDeadlineTimer& end) {
        for (const QString& path : paths) {
            if (end.hasExpired()) return;
            const QString complaint = complain_about_picture(path);
            const std::lock_guard lock(mutex);
            complaints.insert(path, complaint);
        }
    }
};

/// A folder that is silent holds up neither the others nor the import: what is not known in time is left out.
QHash<QString, QString> complaints_about_pictures(const QList<StoredCard>& listings, int patience_ms) {
    QHash<QString, QSet<QString>> folders;
    for (const StoredCard& listing : listings)
        for (const QString& path : {listing.data->image_path, listing.data->second_image_path})
            if (!path.isEmpty()) folders[QFileInfo(path).path()].insert(path);
    const QDeadlineTimer end(patience_ms);
    const auto look = std::make_shared<PictureLook>();
    for (const QSet<QString>& paths : std::as_const(folders))
        pools::folder_of(*paths.begin()).start([look, paths, end] {
            log_failures([&] { look->see(paths, end); });
            look->seen_folders.release();
        });
    look->seen_folders.tryAcquire(static_cast<int>(folders.size()), patience_ms);
    const std::lock_guard lock(look->mutex);
    return look->complaints;
}

QStringList reasons_of(const CardRecord& record, const TemplateList& templates,
                       const QHash<QString, QString>& of_pictures) {
    QStringList reasons;
    if (record.automation_status.kind() == CardStatus::Unknown) reasons.append(record.automation_status.text());
    for (const QString& path : {record.image_path, record.second_image_path})
        if (!path.isEmpty())
            reasons.append(of_pictures.value(path, u"Picture not looked at yet, because the folders answer slowly"_s));
    reasons += text_rules::too_long(record.texts) + text_rules::too_short(record.texts);
    if (!record.template_name.isEmpty() && templates.find(record.template_id, record.template_name).isNull())
        reasons.append(u"No template \"%1\""_s.arg(record.template_name));
    reasons.removeAll(QString());
    reasons.removeDuplicates();
    return reasons;
}

}  // namespace

import_review::Complaints import_review::complaints(const QList<StoredCard>& listings, const TemplateList& templates,
                                                    int patience_ms) {
    const QHash<QString, QString> of_pictures = complaints_about_pictures(listings, patience_ms);
    Complaints result;
    QMap<QString, QList<int>> by_reason;
    for (const StoredCard& listing : listings) {
        const QStringList reasons = reasons_of(*listing.data, templates, of_pictures);
        if (!reasons.isEmpty()) ++result.listing_count;
        for (const QString& reason : reasons) by_reason[reason].append(listing.number);
    }
    QStringList reasons = by_reason.keys();
    std::ranges::stable_sort(reasons, {}, [&](const QString& reason) { return numbers_of(by_reason[reason]).size(); });
    for (const QString& reason : std::as_const(reasons))
        result.lines.append(u"%1: %2"_s.arg(reason, numbers_of(by_reason[reason])));
    return result;
}

QList<int> import_review::repeated(const QList<CardRecord>& earlier, const QList<StoredCard>& imported) {
    QSet<Mark> known;
    for (const CardRecord& record : earlier) known.insert(look_of(record));
    known.remove(0);
    QList<int> numbers;
    for (const StoredCard& listing : imported)
        if (known.contains(look_of(*listing.data))) numbers.append(listing.number);
    return numbers;
}
