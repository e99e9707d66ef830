#include "store/templates_file.h"

#include "foundation/debug_log.h"

#include <QFile>

using namespace Qt::StringLiterals;

TemplatesFile::TemplatesFile(const QString& path) : file_(path) {}

std::optional<Templates> TemplatesFile::read_changes() {
    const std::optional<QByteArray> bytes = QFile::exists(file_.path()) ? file_.read() : QByteArray("{}");
    if (!bytes || bytes == last_bytes_) return std::nullopt;
    last_bytes_ = bytes;
    const Json records = Json::parse(bytes->cbegin(), bytes->cend(), nullptr, false);
    if (!records.is_object()) {
        const QString reason = u"it holds no JSON object"_s;
        file_.mark_damaged(reason);
        log_error(u"Could not load "_s + file_.path(), reason);
        return std::nullopt;
    }
    Templates templates;
    for (const auto& [id, record] : records.items()) templates.set(QString::fromStdString(id), TemplateRecord(record));
    return templates;
}
