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
        throw std::runtime_error("The test cannot write " + path.toStdString());
}

QStringList kept_aside(const QString& path) {
    QStringList copies;
    const QFileInfo file(path);
    for (const QFileInfo& copy : file.dir().entryInfoList({file.fileName() + u".damaged-*"_s}))
        copies.append(copy.filePath());
    return copies;
}

void while_held_for_a_moment(const QString& path, const std::function<void()>& action) {
    auto held = std::make_unique<HeldFile>(path);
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

unsigned long long set_limit(unsigned long long bytes) {
    rlimit limit{};
    getrlimit(RLIMIT_FSIZE, &limit);
    const unsigned long long old = limit.rlim_cur;
    limit.rlim_cur = static_cast<rlim_t>(bytes);
    setrlimit(RLIMIT_FSIZE, &limit);
    return old;
}

bool set_protected(const QString& path, bool is_protected) {
    QFile file(path);
    int flags = 0;
    if (!file.open(QIODevice::ReadOnly) || ioctl(file.handle(), FS_IOC_GETFLAGS, &flags) != 0) return false;
    flags = is_protected ? flags | FS_IMMUTABLE_FL : flags & ~FS_IMMUTABLE_FL;
    return ioctl(file.handle(), FS_IOC_SETFLAGS, &flags) == 0;
}

}  // namespace

FullDisk::FullDisk(unsigned long long bytes) {
    std::signal(SIGXFSZ, SIG_IGN);
    old_limit_ = set_limit(bytes);
}

FullDisk::~FullDisk() { set_limit(old_limit_); }

bool FullDisk::works() { return true; }

WriteProtection::WriteProtection(const QString& path) : path_(path) {
    if (!set_protected(path, true)) throw std::runtime_error("The test cannot protect " + path.toStdString());
}
WriteProtection::~WriteProtection() { set_protected(path_, false); }
bool WriteProtection::works() {
    QTemporaryFile file;
    return file.open() && set_protected(file.fileName(), true) && set_protected(file.fileName(), false);
}

HeldFile::HeldFile(const QString& /*path*/) {}
HeldFile::~HeldFile() = default;
bool HeldFile::works() { return false; }

#else

#include <windows.h>

FullDisk::FullDisk(unsigned long long /*bytes*/) {}
FullDisk::~FullDisk() = default;
bool FullDisk::works() { return false; }

WriteProtection::WriteProtection(const QString& path) : path_(path) {}
WriteProtection::~WriteProtection() = default;
bool WriteProtection::works() { return false; }

HeldFile::HeldFile(const QString& path)
    : file_(CreateFileW(QDir::toNativeSeparators(path).toStdWString().c_str(), GENERIC_READ, 0, nullptr, OPEN_EXISTING,
                        0, nullptr)) {
    if (file_ == INVALID_HANDLE_VALUE) throw std::runtime_error("The test cannot hold " + path.toStdString());
}
HeldFile::~HeldFile() { CloseHandle(file_); }
bool HeldFile::works() { return true; }

#endif
