#pragma once

#include <QByteArray>
#include <QString>
#include <QStringList>

#include <functional>

QByteArray contents(const QString& path);                ///< returns an empty array if the file can't be read
void put(const QString& path, const QByteArray& bytes);  ///< writes a file; throws std::runtime_error on failure
QStringList preserved_copies(const QString& path);       ///< returns the paths of a damaged file's preserved copies

/// Simulates a full disk: while this object exists, this process can't write files larger than the given size. Has no
/// effect on Windows; check is_supported() first.
class FullDisk {
public:
    explicit FullDisk(unsigned long long bytes = 10);
    ~FullDisk();
    FullDisk(const FullDisk&) = delete;
    FullDisk& operator=(const FullDisk&) = delete;

    static bool is_supported();
    static constexpr char SKIP_REASON[] = "a full disk can be simulated only on Unix";

private:
    unsigned long long old_limit_ = 0;
};

/// Makes a file immutable while this object exists: not even its owner can write to it. Check is_supported() first.
class WriteProtection {
public:
    explicit WriteProtection(const QString& path);
    ~WriteProtection();
    WriteProtection(const WriteProtection&) = delete;
    WriteProtection& operator=(const WriteProtection&) = delete;

    static bool is_supported();
    static constexpr char SKIP_REASON[] = "making files immutable requires root and a file system that supports it";

private:
    const QString path_;
};

/// Locks a file while this object exists, as spreadsheet programs and virus scanners do: nothing else can open the
/// file. Only Windows supports this; check is_supported() first.
class LockedFile {
public:
    explicit LockedFile(const QString& path);
    ~LockedFile();
    LockedFile(const LockedFile&) = delete;
    LockedFile& operator=(const LockedFile&) = delete;

    static bool is_supported();
    static constexpr char SKIP_REASON[] = "only Windows supports opening a file exclusively";

private:
    void* file_ = nullptr;
};

/// Runs an action on a locked file, and unlocks the file after a moment, so that the action succeeds if it tries again.
void while_briefly_locked(const QString& path, const std::function<void()>& action);
