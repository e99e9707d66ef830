#include "foundation/app_meta.h"

#include <QCoreApplication>

using namespace Qt::StringLiterals;

constinit const QLatin1StringView AppMeta::VERSION{VANTRELLE_VERSION};

QString AppMeta::window_title() { return NAME_BOTH + u" v"_s + VERSION; }

void AppMeta::setup_application(QCoreApplication& app) {
    app.setApplicationName(NAME_BOTH);
    app.setApplicationVersion(VERSION);
    app.setOrganizationName(ORGANIZATION);
}
