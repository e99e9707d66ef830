#include "automation/local_driver.h"

#include <QCoreApplication>
#include <QDateTime>
#include <QFileInfo>

using namespace Qt::StringLiterals;

namespace local_driver {

QString folder() { return QCoreApplication::applicationDirPath() + u"/drivers"_s; }

/// Whoever unpacks the maker's archive there gets a folder of its own, and at Windows another one around it. An older
/// driver may have stayed in any of these places.
QString find(const QString& folder) {
    const QString archive = u"/chromedriver-"_s + PLATFORM;
    QFileInfo newest;
    for (const QString& unpacked : {QString(), archive, archive + archive}) {
        const QFileInfo file(folder + unpacked + u'/' + FILE_NAME);
        if (file.isFile() && (!newest.isFile() || file.lastModified() > newest.lastModified())) newest = file;
    }
    return newest.canonicalFilePath();
}

}  // namespace local_driver
