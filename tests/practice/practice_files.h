#pragma once

#include "practice_design.h"

#include <QHash>

/// Images uploaded to the practice marketplace, kept in memory and also in a folder if one is given.
class PracticeFiles {
public:
    explicit PracticeFiles(const QString& folder) : folder_(folder) {}

    QString save(const QByteArray& bytes);  ///< returns the file's ID, a hash of its contents
    QByteArray bytes(const QString& id);    ///< returns an empty array if the ID is unknown

private:
    QString path(const QString& id) const { return folder_ + u'/' + id; }

    QString folder_;
    QHash<QString, QByteArray> files_;
};
