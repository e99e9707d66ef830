#include "automation/run/page_script.h"

#include <QFile>
#include <QRegularExpression>

#include <stdexcept>

using namespace Qt::StringLiterals;

QString page_script(const QString& file_name, const QString& function) {
    QFile file(u":/automation/"_s + file_name);
    if (!file.open(QIODevice::ReadOnly)) throw std::logic_error("There is no script " + file_name.toStdString());
    QString script = QString::fromUtf8(file.readAll());
    // Remove `export`, which is not allowed here: the browser runs the script as the body of a function. The files
    // contain it so that linters don't report unused functions.
    static const QRegularExpression exports(u"^export "_s, QRegularExpression::MultilineOption);
    script.remove(exports);
    return script + u"return %1(...arguments);"_s.arg(function);
}
