#pragma once

#include <QByteArray>
#include <QString>
#include <QStringList>

#include <functional>
#include <memory>
#include <stop_token>

class QIODevice;
struct zip;

/// Reads a ZIP archive. What fails throws a TaskFailure, of the kind File for the disk.
class ZipArchive {
public:
    explicit ZipArchive(const QString& path);
    ~ZipArchive();

    /// Full names in the order of the archive's directory. A folder's ends in "/".
    const QStringList& names() const { return names_; }
    bool is_link(qsizetype member) const;
    qsizetype find(const QString& name) const;  ///< whatever its letter case; -1: not there

    /// Unpacks a member while it is read: each call gives the next piece, which stays until the call after it. Nothing
    /// at the end.
    std::function<QByteArrayView()> pieces(qsizetype member) const;
    void extract(qsizetype member, QIODevice& target, qint64 most, const std::stop_token& stop) const;

private:
    struct Close {
        void operator()(zip* archive) const;
    };

    std::unique_ptr<zip, Close> archive_;
    QStringList names_;
};
