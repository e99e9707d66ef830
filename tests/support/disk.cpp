#include "support/disk.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>

#include <stdexcept>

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

#ifdef Q_OS_UNIX

#include <sys/resource.h>

#include <csignal>

using namespace Qt::StringLiterals;

namespace {

unsigned long long set_limit(unsigned long long bytes) {
    rlimit limit{};
    getrlimit(RLIMIT_FSIZE, &limit);
    const unsigned long long old = limit.rlim_cur;
    limit.rlim_cur = static_cast<rlim_t>(bytes);
    setrlimit(RLIMIT_FSIZE, &limit);
    return old;
}

}  // namespace

FullDisk::FullDisk(unsigned long long bytes) {
    std::signal(SIGXFSZ, SIG_IGN);
    old_limit_ = set_limit(bytes);
}

FullDisk::~FullDisk() { set_limit(old_limit_); }

bool FullDisk::works() { return true; }

#else

FullDisk::FullDisk(unsigned long long) {}
FullDisk::~FullDisk() = default;
bool FullDisk::works() { return false; }

#endif
