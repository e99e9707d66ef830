#include "automation/run/page_script.h"

#include <QFile>

#include <stdexcept>

using namespace Qt::StringLiterals;

QString page_script(const QString& file_name, const QString& function) {
    QFile file(u":/automation/"_s + file_name);
    if (!file.open(QIODevice::ReadOnly)) throw std::logic_error("There is no script " + file_name.toStdString());
    QString script = QString::fromUtf8(file.readAll());
    // The browser runs a script as the body of a function, which can't export anything. In the file, `export` tells
    // linters that a function is used.
    script.replace(u"\nexport "_s, u"\n"_s);
    return script + u"return %1(...arguments);"_s.arg(function);
}
