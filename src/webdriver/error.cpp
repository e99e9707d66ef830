#include "webdriver/error.h"

#include <QStringList>

using namespace Qt::StringLiterals;

namespace webdriver {

WebDriverError::WebDriverError(QString code, QString message) : code_(std::move(code)), message_(message.toUtf8()) {}

QString WebDriverError::kind() const {
    QString kind;
    for (const QString& word : code_.split(u' ')) kind += word.left(1).toUpper() + word.mid(1);
    return kind;
}

bool WebDriverError::is_session_lost() const {
    return code_ == u"no such window" || code_ == u"invalid session id" || code_ == u"connection lost";
}

WaitTimeout::WaitTimeout(const QString& message) : WebDriverError(u"wait timeout"_s, message) {}

}  // namespace webdriver
