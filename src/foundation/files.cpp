#include "foundation/files.h"

#include "foundation/clock.h"
#include "foundation/debug_log.h"

#include <QFile>
#include <QSaveFile>

namespace files {

bool write_atomically(const QString& path, const QByteArray& bytes, QString* reason) {
    QSaveFile file(path);
    const bool written = file.open(QIODevice::WriteOnly) && file.write(bytes) == bytes.size() && file.commit();
    if (!written && reason) *reason = file.errorString();
    return written;
}

QString damaged_name(const QString& path) {
    const QString base = path + QStringLiteral(".damaged-") + clock_time::file_stamp(clock_time::now());
    QString name = base;
    for (int counter = 2; QFile::exists(name); ++counter) name = base + u'-' + QString::number(counter);
    return name;
}

}  // namespace files

UserFile::UserFile(QString path) : path_(std::move(path)) {}

std::optional<QByteArray> UserFile::read() {
    damaged_ = false;
    QFile file(path_);
    if (!file.exists()) return std::nullopt;
    if (!file.open(QIODevice::ReadOnly)) {
        mark_damaged(file.errorString());
        return std::nullopt;
    }
    const QByteArray bytes = file.readAll();
    if (file.error() != QFileDevice::NoError) {
        mark_damaged(file.errorString());
        return std::nullopt;
    }
    return bytes;
}

void UserFile::mark_damaged(const QString& reason) {
    damaged_ = true;
    log_warning(QStringLiteral("%1 cannot be used and will be kept aside: %2").arg(path_, reason));
}

bool UserFile::write(const QByteArray& bytes) {
    if (damaged_ && !set_aside()) return false;
    QString reason;
    if (files::write_atomically(path_, bytes, &reason)) return true;
    log_warning(QStringLiteral("%1 could not be saved: %2").arg(path_, reason));
    return false;
}

bool UserFile::remove() {
    if (damaged_ && !set_aside()) return false;
    return !QFile::exists(path_) || QFile::remove(path_);
}

bool UserFile::set_aside() {
    if (QFile::exists(path_) && !QFile::copy(path_, files::damaged_name(path_))) {
        log_warning(QStringLiteral("%1 is damaged and could not be copied, so nothing is saved over it").arg(path_));
        return false;
    }
    damaged_ = false;
    return true;
}
