#include "exchange/sheets/import_review.h"

#include "store/artwork.h"
#include "store/earlier_listing.h"
#include "store/text_rules.h"

#include <QDeadlineTimer>
#include <QFileInfo>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

constexpr int PATIENCE_MS = 5000;  // with folders on a network

QString complain_about_picture(const QString& path) {
    if (path.isEmpty()) return {};
    const QString name = QFileInfo(path).fileName();
    if (!QFileInfo::exists(path)) return u"picture %1 not found"_s.arg(name);
    const artwork::Inspection inspection = artwork::inspect(path);
    if (inspection.verdict == artwork::Verdict::Good) return {};
    QString reason = inspection.message;
    if (reason.endsWith(u'.')) reason.chop(1);  // others may follow
    return u"%1: %2"_s.arg(name, reason);
}

}  // namespace

QStringList import_review::complaints(const QList<StoredCard>& listings, const TemplateList& templates) {
    QStringList lines;
    const QDeadlineTimer end(PATIENCE_MS);
    for (const StoredCard& listing : listings) {
        const CardRecord& record = *listing.data;
        QStringList reasons;
        if (record.automation_status.kind() == CardStatus::Unknown) reasons.append(record.automation_status.text());
        for (const QString& path : {record.image_path, record.second_image_path})
            if (!end.hasExpired()) reasons.append(complain_about_picture(path));
        reasons += text_rules::too_long(record.texts);
        if (!record.template_name.isEmpty() && templates.find(record.template_id, record.template_name).isNull())
            reasons.append(u"no template \"%1\""_s.arg(record.template_name));
        reasons.removeAll(QString());
        if (!reasons.isEmpty()) lines.append(u"#%1: %2"_s.arg(listing.number).arg(reasons.join(u", "_s)));
    }
    return lines;
}

qsizetype import_review::count_repeated(const QList<CardRecord>& earlier, const QList<CardRecord>& imported) {
    QSet<Mark> known;
    for (const CardRecord& record : earlier) known.insert(look_of(record));
    known.remove(0);
    return std::ranges::count_if(imported,
                                 [&known](const CardRecord& record) { return known.contains(look_of(record)); });
}
