#pragma once

#include <QHash>
#include <QString>

/// Resolver for artwork paths from an untrusted workbook or backup. Rejects paths on servers outside the local network.
class ArtworkPaths {
public:
    explicit ArtworkPaths(const QString& workbook);

    /// Converts a path from the workbook to an absolute path. Resolves relative paths against the workbook's folder. In
    /// the program's current folder, they could lead to private files that happen to have the same name.
    QString absolute_path(const QString& written) const;

    /// Returns an error if the path is on a server that may be outside the local network, since Windows would send it
    /// the user's login. Otherwise, returns an empty string.
    QString rejection_reason(const QString& written);

private:
    const QString folder_;
    QHash<QString, bool> untrusted_;  ///< whether a server is untrusted, by server name; caches earlier checks
};
