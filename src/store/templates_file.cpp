#include "store/templates_file.h"

#include <QFile>

using namespace Qt::StringLiterals;

TemplatesFile::TemplatesFile(const QString& path) : file_(path) {}

std::optional<Templates> TemplatesFile::read_changes() {
    const bool is_there = QFile::exists(file_.path());
    const QByteArray bytes = is_there ? file_.read().value_or(QByteArray()) : QByteArray("{}");
    if (bytes == last_bytes_) return std::nullopt;
    last_bytes_ = bytes;
    const Json records = Json::parse(bytes.cbegin(), bytes.cend(), nullptr, false);
    if (!records.is_object()) {
        file_.mark_damaged(u"it holds no JSON object"_s);
        return std::nullopt;
    }
    Templates templates;
    for (const auto& [id, record] : records.items()) templates.set(QString::fromStdString(id), TemplateRecord(record));
    return templates;
}
