#pragma once

#include <QByteArray>
#include <QString>
#include <QStringList>

#include <functional>
#include <memory>
#include <stop_token>

class QIODevice;
struct zip;

/// Reader for a ZIP archive. Throws a TaskFailure of the kind File if a file can't be opened or written, and of the
/// kind Content if the archive is damaged or password-protected, or if an unpacked file would be too large.
class ZipArchive {
public:
    explicit ZipArchive(const QString& path);
    ~ZipArchive();

    /// Full names of all members, in the order of the archive's directory. Names of folders end with "/".
    const QStringList& names() const { return names_; }
    bool is_link(qsizetype member) const;
    qsizetype find(const QString& name) const;  ///< returns a member's index, or -1 if not found; ignores letter case

    /// Returns a function that unpacks a member piece by piece. Each piece is valid until the next call; the last one
    /// is empty.
    std::function<QByteArrayView()> pieces(qsizetype member) const;
    void extract(qsizetype member, QIODevice& target, qint64 max_size, const std::stop_token& stop) const;

private:
    struct Close {
        void operator()(zip* archive) const;
    };

    std::unique_ptr<zip, Close> archive_;
    QStringList names_;
};
