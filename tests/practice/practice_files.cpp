#include "practice_files.h"
#include "foundation/files.h"

#include <QCryptographicHash>
#include <QDir>
#include <QFile>
#include <QRegularExpression>

#include <stdexcept>

using namespace Qt::StringLiterals;

QString PracticeFiles::save(const QByteArray& bytes) {
    const QString id =
        QString::fromLatin1(QCryptographicHash::hash(bytes, QCryptographicHash::Sha256).toHex().first(16));
    if (files_.contains(id)) return id;
    files_.insert(id, bytes);
    if (folder_.isEmpty() || QFile::exists(path(id))) return id;
    QString reason;
    if (!QDir().mkpath(folder_) || !files::write_atomically(path(id), bytes, &reason))
        throw std::runtime_error("Could not save the image: " + reason.toStdString());
    return id;
}

QByteArray PracticeFiles::bytes(const QString& id) {
    static const QRegularExpression valid_id(u"\\A[0-9a-f]{16}\\z"_s);
    if (!files_.contains(id) && !folder_.isEmpty() && valid_id.match(id).hasMatch()) {
        QFile file(path(id));
        if (file.open(QIODevice::ReadOnly)) files_.insert(id, file.readAll());
    }
    return files_.value(id);
}
