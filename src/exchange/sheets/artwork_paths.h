#pragma once

#include <QHash>
#include <QString>

/// Validator for artwork paths from an untrusted file, which must not make the program access foreign servers or
/// private files.
class ArtworkPaths {
public:
    explicit ArtworkPaths(const QString& workbook);

    /// Returns a path from the workbook as an absolute path. Relative paths are resolved against the workbook's folder,
    /// because the current folder may contain private files.
    QString absolute_path(const QString& written) const;

    /// Returns an error if the path is on a server outside the local network, to which Windows would send the user's
    /// login. Returns an empty string if the path is safe to open.
    QString rejection_reason(const QString& written);

private:
    const QString folder_;
    QHash<QString, bool> untrusted_;  ///< whether a server is untrusted, by server name; caches earlier checks
};
