#pragma once

#include "practice_design.h"

#include <QHash>

/// The picture files that the practice marketplace was sent: in memory, and in a folder when one is given.
class PracticeFiles {
public:
    explicit PracticeFiles(const QString& folder) : folder_(folder) {}

    QString keep(const QByteArray& bytes);  ///< gives the file's id, which is made of its content
    QByteArray bytes(const QString& id);    ///< empty for an unknown one

private:
    QString path(const QString& id) const { return folder_ + u'/' + id; }

    QString folder_;
    QHash<QString, QByteArray> files_;
};
