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

const QString DISK_FULL = u"The disk may be full."_s;
const QString FILE_IN_USE = u"Another program has the file open."_s;

// Leaked on purpose: tasks may save until the process has gone.
struct DamagedFiles {
    QMutex mutex;
    QStringList paths;
};

DamagedFiles& damaged_files() {
    static auto* const instance = new DamagedFiles;
    return *instance;
}

void remember_damaged(const QString& path) {
    DamagedFiles& damaged = damaged_files();
    const QMutexLocker lock(&damaged.mutex);
    if (!damaged.paths.contains(path)) damaged.paths.append(path);
}

bool fail(QString* reason, const QString& why) {
    if (reason) *reason = why;
    return false;
}

bool commit_once(QSaveFile& file, QString* reason) {
    if (!file.flush()) return fail(reason, DISK_FULL);
    const bool is_written = file.commit();
    disk_progress::note_write();
    return is_written || fail(reason, files::explain_refusal(file.fileName(), file.errorString()));
}

bool write_once(const QString& path, const QByteArray& bytes, QString* reason) {
    QSaveFile file(path);
    if (!file.open(QIODevice::WriteOnly)) return fail(reason, file.errorString());
    return files::write_all(file, bytes) ? commit_once(file, reason) : fail(reason, DISK_FULL);
}

}  // namespace

namespace files {

bool open_to_read(QFile& file) {
    return patiently([&file] { return file.open(QIODevice::ReadOnly) || !file.exists(); }) && file.isOpen();
}

QString explain_refusal(const QString& path, const QString& system_reason) {
    return is_held(path) ? FILE_IN_USE : system_reason;
}

bool write_atomically(const QString& path, const QByteArray& bytes, QString* reason) {
    // While another program has the file open, a complete new one would be written in vain at each attempt.
    return patiently([&] { return is_held(path) ? fail(reason, FILE_IN_USE) : write_once(path, bytes, reason); });
}

bool write_all(QFileDevice& file, const QByteArray& bytes) { return file.write(bytes) == bytes.size() && file.flush(); }

bool commit(QSaveFile& file, QString* reason) {
    patiently([&file] { return !is_held(file.fileName()); });
    return commit_once(file, reason);
}

bool refuses_new_files(const QString& folder) {
    const std::filesystem::path probe = QDir(folder).filePath(QUuid::createUuid().toString()).toStdU16String();
    std::error_code error;
    std::error_code ignored;  // somebody may be looking at the new folder already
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

void restore_folder(const QString& file_path) {
    const QString folder = QFileInfo(file_path).path();
    if (!QFileInfo::exists(folder) && QDir().mkpath(folder)) make_private(folder);
}

QString damaged_name(const QString& path) { return aside_name(path, u"damaged"_s); }

QString aside_name(const QString& path, const QString& why) {
    const QString base = path + u'.' + why + u'-' + clock_time::file_stamp(clock_time::now());
    QString name = base;
    const auto is_taken = [&name] { return QFile::exists(name) || QFile::exists(name + u".zip"_s); };  // packed since
    for (int counter = 2; is_taken(); ++counter) name = base + u'-' + QString::number(counter);
    return name;
}

QStringList found_damaged() {
    DamagedFiles& damaged = damaged_files();
    const QMutexLocker lock(&damaged.mutex);
    return damaged.paths;
}

}  // namespace files

UserFile::UserFile(QString path) : path_(std::move(path)) {}

std::optional<QByteArray> UserFile::read() {
    damaged_ = unread_ = false;
    QFile file(path_);
    if (!file.exists()) return std::nullopt;
    if (!files::open_to_read(file)) return fail_to_read(file.errorString());
    const QByteArray bytes = file.readAll();
    if (file.error() != QFileDevice::NoError) return fail_to_read(file.errorString());
    return bytes;
}

std::nullopt_t UserFile::fail_to_read(const QString& reason) {
    mark_damaged(reason);
    unread_ = true;
    return std::nullopt;
}

void UserFile::mark_damaged(const QString& reason) {
    damaged_ = true;
    remember_damaged(path_);
    log_warning(u"%1 cannot be used and will be kept aside: %2"_s.arg(path_, reason));
}

bool UserFile::write(const QByteArray& bytes, QString* reason) {
    if (damaged_ && !set_aside(reason)) return false;
    QString problem;
    if (files::write_atomically(path_, bytes, &problem)) return true;
    log_warning(u"%1 could not be saved: %2"_s.arg(path_, problem));
    if (reason) *reason = problem;
    return false;
}

bool UserFile::remove() {
    if (damaged_ && !set_aside()) return false;
    return !QFile::exists(path_) || files::patiently([this] { return QFile::remove(path_); });
}

QString UserFile::copy_aside() {
    const QString copy = files::damaged_name(path_);
    if (!QFile::copy(path_, copy)) return {};
    damaged_ = unread_ = false;
    return copy;
}

bool UserFile::set_aside(QString* reason) {
    if (QFile::exists(path_) && copy_aside().isEmpty()) {
        log_warning(u"%1 is damaged and could not be copied, so nothing is saved over it"_s.arg(path_));
        if (reason) *reason = u"the file is damaged and could not be copied, so nothing is saved over it"_s;
        return false;
    }
    damaged_ = unread_ = false;
    return true;
}
