#include "automation/browser/local_driver.h"

#include <QCoreApplication>
#include <QDateTime>
#include <QDir>
#include <QFileInfo>
#include <QStandardPaths>

using namespace Qt::StringLiterals;

namespace local_driver {

QString folder() { return QCoreApplication::applicationDirPath() + u"/drivers"_s; }

/// Returns the path of the newest ChromeDriver in the folder, or in the subfolders that are created when the user
/// unpacks Google's ChromeDriver archive there.
QString find(const QString& folder) {
    const QString archive = u"/chromedriver-"_s + PLATFORM;
    QFileInfo newest;
    for (const QString& unpacked : {QString(), archive, archive + archive}) {
        const QFileInfo file(folder + unpacked + u'/' + FILE_NAME);
        if (file.isFile() && (!newest.isFile() || file.lastModified() > newest.lastModified())) newest = file;
    }
    return newest.canonicalFilePath();
}

QString find_on_search_path() {
    const QDir documents(QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation));
    for (const QString& folder : qEnvironmentVariable("PATH").split(QDir::listSeparator(), Qt::SkipEmptyParts)) {
        if (QDir::isRelativePath(folder) || QDir(folder) == QDir::current() || QDir(folder) == documents) continue;
        const QFileInfo file(QDir(folder), FILE_NAME);
        if (file.isFile() && file.isExecutable()) return file.filePath();
    }
    return {};
}

}  // namespace local_driver
