#include "foundation/app_config.h"

using namespace Qt::StringLiterals;

const QString& AppConfig::PRIMARY_FONT() {
    static const QString family = u"Segoe UI"_s;
    return family;
}
