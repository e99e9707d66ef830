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

    /// Why a path must not even be looked at: its server is not in the user's own network, and Windows would offer it
    /// the user's login. Empty for any other path.
    QString refusal(const QString& written);

private:
    const QString folder_;
    QHash<QString, bool> strange_;  ///< by the server's name
};
