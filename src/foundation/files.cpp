#include "foundation/files.h"

#include "foundation/clock.h"
#include "foundation/debug_log.h"
#include "foundation/disk_progress.h"

#include <QDir>
#include <QFileInfo>
#include <QMutex>
#include <QSaveFile>
#include <QUuid>

#include <filesystem>

using namespace Qt::StringLiterals;

namespace {

const QString FILE_IN_USE = u"Another program has the file open."_s;

/// List of user files that were damaged or unreadable. The list is never destroyed, because background tasks may add
/// files to it until the process exits.
struct DamagedFiles {
    QMutex mutex;
    QStringList paths;
};

DamagedFiles& damaged_file_list() {
    static auto* const instance = new DamagedFiles;
    return *instance;
}

void record_damaged_file(const QString& path) {
    DamagedFiles& damaged = damaged_file_list();
    const QMutexLocker lock(&damaged.mutex);
    if (!damaged.paths.contains(path)) damaged.paths.append(path);
}

bool fail(QString* reason, const QString& message) {
    if (reason) *reason = message;
    return false;
}

bool commit_once(QSaveFile& file, QString* reason) {
    if (!file.flush()) return fail(reason, files::DISK_FULL);
    const bool is_written = file.commit();
    disk_progress::record_write();
    if (is_written) return true;
    return fail(reason, files::describe_replace_error(file.fileName(), file.errorString()));
}

bool write_once(const QString& path, const QByteArray& bytes, QString* reason) {
    QSaveFile file(path);
    if (!file.open(QIODevice::WriteOnly)) return fail(reason, file.errorString());
    if (!files::write_all(file, bytes)) return fail(reason, files::DISK_FULL);
    return commit_once(file, reason);
}

}  // namespace

namespace files {

bool open_for_reading(QFile& file) {
    return retry_while_locked([&file] { return file.open(QIODevice::ReadOnly) || !file.exists(); }) && file.isOpen();
}

QString describe_replace_error(const QString& path, const QString& system_reason) {
    return is_locked(path) ? FILE_IN_USE : system_reason;
}

bool write_atomically(const QString& path, const QByteArray& bytes, QString* reason) {
    // Check the lock first: writing the new file is pointless while the old one can't be replaced.
    return retry_while_locked(
        [&] { return is_locked(path) ? fail(reason, FILE_IN_USE) : write_once(path, bytes, reason); });
}

bool write_all(QFileDevice& file, const QByteArray& bytes) { return file.write(bytes) == bytes.size() && file.flush(); }

bool commit(QSaveFile& file, QString* reason) {
    retry_while_locked([&file] { return !is_locked(file.fileName()); });
    return commit_once(file, reason);
}

bool is_folder_read_only(const QString& folder) {
    const std::filesystem::path probe = QDir(folder).filePath(QUuid::createUuid().toString()).toStdU16String();
    std::error_code error;
    std::error_code ignored;  // failure to remove the temporary folder doesn't affect the result
    if (std::filesystem::create_directory(probe, error)) std::filesystem::remove(probe, ignored);
    return error == std::errc::permission_denied || error == std::errc::operation_not_permitted ||
           error == std::errc::read_only_file_system;
}

void make_private(const QString& path) {
    const QFileInfo entry(path);
    if (!entry.exists()) return;
    const QFile::Permissions only_owner = QFile::ReadOwner | QFile::WriteOwner;
    QFile::setPermissions(path, entry.isDir() ? only_owner | QFile::ExeOwner : only_owner);
}

void recreate_folder(const QString& file_path) {
    const QString folder = QFileInfo(file_path).path();
    if (!QFileInfo::exists(folder) && QDir().mkpath(folder)) make_private(folder);
}

QString damaged_copy_path(const QString& path) { return preserved_copy_path(path, u"damaged"_s); }

QString preserved_copy_path(const QString& path, const QString& reason) {
    const QString base = path + u'.' + reason + u'-' + clock_time::compact_timestamp(clock_time::now());
    QString name = base;
    // A name also counts as taken if a ZIP file has it, because earlier copies may have been compressed.
    const auto is_taken = [&name] { return QFile::exists(name) || QFile::exists(name + u".zip"_s); };
    for (int counter = 2; is_taken(); ++counter) name = base + u'-' + QString::number(counter);
    return name;
}

QStringList damaged_files() {
    DamagedFiles& damaged = damaged_file_list();
    const QMutexLocker lock(&damaged.mutex);
    return damaged.paths;
}

}  // namespace files

UserFile::UserFile(QString path) : path_(std::move(path)) {}

std::optional<QByteArray> UserFile::read() {
    damaged_ = read_failed_ = false;
    QFile file(path_);
    if (!file.exists()) return std::nullopt;
    if (!files::open_for_reading(file)) return fail_to_read(file.errorString());
    const QByteArray bytes = file.readAll();
    if (file.error() != QFileDevice::NoError) return fail_to_read(file.errorString());
    return bytes;
}

std::nullopt_t UserFile::fail_to_read(const QString& reason) {
    mark_damaged(reason);
    read_failed_ = true;
    return std::nullopt;
}

void UserFile::mark_damaged(const QString& reason) {
    damaged_ = true;
    record_damaged_file(path_);
    log_warning(u"%1 cannot be used; a copy will be kept before it is overwritten: %2"_s.arg(path_, reason));
}

bool UserFile::write(const QByteArray& bytes, QString* reason) {
    if (damaged_ && !preserve_damaged(reason)) return false;
    QString problem;
    if (files::write_atomically(path_, bytes, &problem)) return true;
    log_warning(u"%1 could not be saved: %2"_s.arg(path_, problem));
    if (reason) *reason = problem;
    return false;
}

bool UserFile::remove() {
    if (damaged_ && !preserve_damaged()) return false;
    return !QFile::exists(path_) || files::retry_while_locked([this] { return QFile::remove(path_); });
}

QString UserFile::save_copy() {
    const QString copy = files::damaged_copy_path(path_);
    if (!QFile::copy(path_, copy)) return {};
    damaged_ = read_failed_ = false;
    return copy;
}

bool UserFile::preserve_damaged(QString* reason) {
    if (QFile::exists(path_) && save_copy().isEmpty()) {
        log_warning(u"%1 is damaged and could not be copied, so it was not overwritten"_s.arg(path_));
        if (reason) *reason = u"the file is damaged and could not be copied, so it was not overwritten"_s;
        return false;
    }
    damaged_ = read_failed_ = false;
    return true;
}
