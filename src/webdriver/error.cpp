#include "webdriver/error.h"

#include <QStringList>

using namespace Qt::StringLiterals;

namespace webdriver {

WebDriverError::WebDriverError(QString code, const QString& message)
    : code_(std::move(code)), message_(message.toUtf8()) {}

bool WebDriverError::is_session_lost() const {
    static const QStringList lost{u"no such window"_s, u"invalid session id"_s, u"connection lost"_s, u"no answer"_s};
    return lost.contains(code_);
}

WaitTimeout::WaitTimeout(const QString& message) : WebDriverError(u"wait timeout"_s, message) {}

}  // namespace webdriver
