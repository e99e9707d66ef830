#include "support/archive.h"

#include <zip.h>

#include <stdexcept>

void make_archive(const QString& path, const QList<std::pair<QByteArray, QByteArray>>& members) {
    zip_t* const archive = zip_open(path.toUtf8().constData(), ZIP_CREATE | ZIP_TRUNCATE, nullptr);
    if (!archive) throw std::runtime_error("Could not create " + path.toStdString());
    for (const auto& [name, bytes] : members)
        zip_file_add(archive, name.constData(),
                     zip_source_buffer(archive, bytes.constData(), zip_uint64_t(bytes.size()), 0), 0);
    if (zip_close(archive) != 0) throw std::runtime_error(zip_strerror(archive));
}
