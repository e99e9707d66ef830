#include "automation/local_driver.h"

#include <QCoreApplication>
#include <QFileInfo>

using namespace Qt::StringLiterals;

namespace local_driver {

#if defined(Q_OS_WIN)
const QString FILE_NAME = u"chromedriver.exe"_s;
const QString PLATFORM = u"win64"_s;
#else
const QString FILE_NAME = u"chromedriver"_s;
const QString PLATFORM = u"linux64"_s;
#endif

QString folder() { return QCoreApplication::applicationDirPath() + u"/drivers"_s; }

/// Whoever unpacks the maker's archive there gets a folder of its own. That one comes first, because an update that is
/// unpacked later leaves an older file beside it.
QString find(const QString& folder) {
    for (const QString& unpacked : {u"/chromedriver-"_s + PLATFORM, QString()}) {
        const QFileInfo file(folder + unpacked + u'/' + FILE_NAME);
        if (file.isFile()) return file.canonicalFilePath();
    }
    return {};
}

}  // namespace local_driver
