#pragma once

#include <QByteArray>
#include <QString>
#include <QStringList>

#include <functional>

QByteArray contents(const QString& path);  ///< empty when there is no such file
void put(const QString& path, const QByteArray& bytes);
QStringList kept_aside(const QString& path);  ///< the copies that were made of a damaged file

/// While it lives, no file of this process can grow beyond so many bytes: the write ends as on a full disk.
/// Does nothing on Windows; ask works() first.
class FullDisk {
public:
    explicit FullDisk(unsigned long long bytes = 10);
    ~FullDisk();
    FullDisk(const FullDisk&) = delete;
    FullDisk& operator=(const FullDisk&) = delete;

    static bool works();
    static constexpr char WHY_NOT[] = "a full disk can be imitated on Unix only";

private:
    unsigned long long old_limit_ = 0;
};

/// While it lives, nobody can write into the file, not even its owner: a backup program may see to that. Ask works()
/// first.
class WriteProtection {
public:
    explicit WriteProtection(const QString& path);
    ~WriteProtection();
    WriteProtection(const WriteProtection&) = delete;
    WriteProtection& operator=(const WriteProtection&) = delete;

    static bool works();
    static constexpr char WHY_NOT[] = "only root can do that, and not on every disk";

private:
    const QString path_;
};

/// While it lives, another program has the file open and lets nobody else near it, as spreadsheet programs and virus
/// scanners do. Only Windows grants that; ask works() first.
class HeldFile {
public:
    explicit HeldFile(const QString& path);
    ~HeldFile();
    HeldFile(const HeldFile&) = delete;
    HeldFile& operator=(const HeldFile&) = delete;

    static bool works();
    static constexpr char WHY_NOT[] = "only Windows lets a program keep all others from a file";

private:
    void* file_ = nullptr;
};

/// Does something to a file that another program lets go a moment later.
void while_held_for_a_moment(const QString& path, const std::function<void()>& action);
