#include "foundation/app_meta.h"

#include "foundation/app_config.h"

#include <QCoreApplication>

#include <array>
#include <utility>

using namespace Qt::StringLiterals;

namespace {

using Page = std::pair<QLatin1StringView, QLatin1StringView>;

constexpr std::array PAGE_TITLES{
    Page{QLatin1StringView("dashboard"), QLatin1StringView("Dashboard")},
    Page{QLatin1StringView("uploader"), QLatin1StringView("Uploader")},
    Page{QLatin1StringView("templates"), QLatin1StringView("Templates")},
    Page{QLatin1StringView("analytics"), QLatin1StringView("Analytics")},
    Page{QLatin1StringView("automation_log"), QLatin1StringView("Automation Log")},
    Page{QLatin1StringView("settings"), QLatin1StringView("Settings")},
};

}  // namespace

QString AppMeta::get_name(QStringView mode) {
    if (mode == u"zelv") return NAME_ZELVOR;
    if (mode == u"divav") return NAME_DIVAV;
    return NAME_BOTH;
}

QString AppMeta::name_with_beta(QStringView mode) {
    if constexpr (!IS_BETA) return get_name(mode);
    return get_name(mode) + u" <b><span style=\"color:%1;\">Beta</span></b>"_s.arg(AppConfig::WARNING_COLOR);
}

QString AppMeta::window_title(QStringView page, QStringView mode) {
    QString title = name_with_beta(mode) + u" v"_s + VERSION;
    for (const auto& [key, page_title] : PAGE_TITLES)
        if (page == key) title += u" - "_s + page_title;
    return title;
}

QString AppMeta::welcome_message(QStringView mode) {
    return u"Welcome to "_s + name_with_beta(mode) + u" v"_s + VERSION;
}

void AppMeta::setup_application(QCoreApplication& app, QStringView mode) {
    app.setApplicationName(name_with_beta(mode));
    app.setApplicationVersion(VERSION);
    app.setOrganizationName(ORGANIZATION);
}
