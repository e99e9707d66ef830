#include "support/disk.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QTemporaryFile>

#include <chrono>
#include <memory>
#include <stdexcept>
#include <thread>

using namespace Qt::StringLiterals;

QByteArray contents(const QString& path) {
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

void put(const QString& path, const QByteArray& bytes) {
    QFile file(path);
    if (!file.open(QIODevice::WriteOnly) || file.write(bytes) != bytes.size())
        throw std::runtime_error("The test can't write " + path.toStdString());
}

QStringList preserved_copies(const QString& path) {
    QStringList copies;
    const QFileInfo file(path);
    for (const QFileInfo& copy : file.dir().entryInfoList({file.fileName() + u".damaged-*"_s}))
        copies.append(copy.filePath());
    return copies;
}

void while_briefly_locked(const QString& path, const std::function<void()>& action) {
    auto held = std::make_unique<LockedFile>(path);
    std::thread other_program([&held] {
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        held.reset();
    });
    action();
    other_program.join();
}

#ifdef Q_OS_UNIX

#include <linux/fs.h>
#include <sys/ioctl.h>
#include <sys/resource.h>

#include <csignal>

namespace {

/// Limits the size of files that this process can write. Returns the previous limit.
unsigned long long set_file_size_limit(unsigned long long bytes) {
    rlimit limit{};
    getrlimit(RLIMIT_FSIZE, &limit);
    const unsigned long long old = limit.rlim_cur;
    limit.rlim_cur = static_cast<rlim_t>(bytes);
    setrlimit(RLIMIT_FSIZE, &limit);
    return old;
}

/// Sets or clears a file's immutable flag. Returns whether that succeeded.
bool set_immutable(const QString& path, bool is_immutable) {
    QFile file(path);
    int flags = 0;
    if (!file.open(QIODevice::ReadOnly) || ioctl(file.handle(), FS_IOC_GETFLAGS, &flags) != 0) return false;
    flags = is_immutable ? flags | FS_IMMUTABLE_FL : flags & ~FS_IMMUTABLE_FL;
    return ioctl(file.handle(), FS_IOC_SETFLAGS, &flags) == 0;
}

}  // namespace

FullDisk::FullDisk(unsigned long long bytes) {
    std::signal(SIGXFSZ, SIG_IGN);
    old_limit_ = set_file_size_limit(bytes);
}

FullDisk::~FullDisk() { set_file_size_limit(old_limit_); }

bool FullDisk::is_supported() { return true; }

WriteProtection::WriteProtection(const QString& path) : path_(path) {
    if (!set_immutable(path, true))
        throw std::runtime_error("The test can't make this file immutable: " + path.toStdString());
}
WriteProtection::~WriteProtection() { set_immutable(path_, false); }
bool WriteProtection::is_supported() {
    QTemporaryFile file;
    return file.open() && set_immutable(file.fileName(), true) && set_immutable(file.fileName(), false);
}

LockedFile::LockedFile(const QString& /*path*/) {}
LockedFile::~LockedFile() = default;
bool LockedFile::is_supported() { return false; }

#else

#include <windows.h>

FullDisk::FullDisk(unsigned long long /*bytes*/) {}
FullDisk::~FullDisk() = default;
bool FullDisk::is_supported() { return false; }

WriteProtection::WriteProtection(const QString& path) : path_(path) {}
WriteProtection::~WriteProtection() = default;
bool WriteProtection::is_supported() { return false; }

LockedFile::LockedFile(const QString& path)
    : file_(CreateFileW(QDir::toNativeSeparators(path).toStdWString().c_str(), GENERIC_READ, 0, nullptr, OPEN_EXISTING,
                        0, nullptr)) {
    if (file_ == INVALID_HANDLE_VALUE)
        throw std::runtime_error("The test can't open this file exclusively: " + path.toStdString());
}
LockedFile::~LockedFile() { CloseHandle(file_); }
bool LockedFile::is_supported() { return true; }

#endif
