#include "exchange/sheets/import_review.h"

#include "store/artwork.h"
#include "store/earlier_listing.h"
#include "store/listing_numbers.h"
#include "store/text_rules.h"

#include <QDeadlineTimer>
#include <QFileInfo>
#include <QMap>

#include <algorithm>
#include <functional>

using namespace Qt::StringLiterals;

namespace {

/// Names no file, for that may be another one on each of a thousand cards.
QString complain_about_picture(const QString& path, const QDeadlineTimer& end) {
    if (path.isEmpty()) return {};
    if (end.hasExpired()) return u"Picture not looked at yet, because the folders answer slowly"_s;
    if (!QFileInfo::exists(path)) return u"Picture not found"_s;
    const artwork::Inspection inspection = artwork::inspect(path);
    if (inspection.verdict == artwork::Verdict::Good) return {};
    if (inspection.verdict == artwork::Verdict::Rejected) return QString(inspection.message).remove(u"Error: "_s);
    constexpr QSize least = artwork::RECOMMENDED_SIZE;
    return u"Picture smaller than %1x%2 px"_s.arg(least.width()).arg(least.height());
}

QStringList reasons_of(const CardRecord& record, const TemplateList& templates, const QDeadlineTimer& end) {
    QStringList reasons;
    if (record.automation_status.kind() == CardStatus::Unknown) reasons.append(record.automation_status.text());
    for (const QString& path : {record.image_path, record.second_image_path})
        reasons.append(complain_about_picture(path, end));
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
    const QDeadlineTimer end(patience_ms);
    Complaints result;
    QMap<QString, QList<int>> by_reason;
    for (const StoredCard& listing : listings) {
        const QStringList reasons = reasons_of(*listing.data, templates, end);
        if (!reasons.isEmpty()) ++result.listing_count;
        for (const QString& reason : reasons) by_reason[reason].append(listing.number);
    }
    QStringList reasons = by_reason.keys();
    std::ranges::stable_sort(reasons, std::greater(),
                             [&](const QString& reason) { return by_reason.value(reason).size(); });
    for (const QString& reason : std::as_const(reasons))
        result.lines.append(u"%1: %2"_s.arg(numbers_of(by_reason[reason]), reason));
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
