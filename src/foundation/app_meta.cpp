#include "foundation/app_meta.h"

#include <QCoreApplication>

using namespace Qt::StringLiterals;

QString AppMeta::window_title() { return NAME_BOTH + u" v"_s + VERSION; }

void AppMeta::setup_application(QCoreApplication& app) {
    app.setApplicationName(NAME_BOTH);
    app.setApplicationVersion(VERSION);
    app.setOrganizationName(ORGANIZATION);
}
