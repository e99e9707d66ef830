#pragma once

#include <QByteArray>
#include <QString>
#include <QStringList>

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

private:
    unsigned long long old_limit_ = 0;
};
