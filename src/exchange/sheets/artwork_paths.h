#pragma once

#include <QHash>
#include <QString>

/// The artworks' paths in a workbook. It may come from anywhere, so it can't make the program look wherever it likes.
class ArtworkPaths {
public:
    explicit ArtworkPaths(const QString& workbook);

    /// A path that begins nowhere begins beside the workbook: in the current folder, a file of that name may be
    /// private.
    QString complete(const QString& written) const;

    /// The server of a path that must not even be looked at, because it is not in the user's own network: Windows would
    /// offer it the user's login. Empty for any other path.
    QString strange_server(const QString& written);

private:
    const QString folder_;
    QHash<QString, bool> strange_;  ///< by the server's name
};
