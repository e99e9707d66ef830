#include "app/pages.h"

#include "dashboard/analytics_page.h"
#include "dashboard/dashboard_page.h"
#include "foundation/debug_log.h"
#include "log/automation_log_page.h"
#include "settings/settings_page.h"
#include "templates/templates_page.h"
#include "uploader/app_context.h"
#include "uploader/uploader_page.h"
#include "widgets/placeholder_page.h"

using namespace Qt::StringLiterals;

namespace {

DashboardPage* make_dashboard_page(QWidget& window, const std::function<void(PageIndex)>& show_page) {
    return new DashboardPage({.to_uploader = [show_page] { show_page(UPLOADER_PAGE); },
                              .to_templates = [show_page] { show_page(TEMPLATES_PAGE); }},
                             &window);
}

AnalyticsPage* make_analytics_page(QWidget& window, AppContext& parts) {
    auto* const page = new AnalyticsPage(parts.settings, &window);
    QObject::connect(&parts.late_settings, &SettingsLoadRetry::loaded, page, &AnalyticsPage::load_submissions);
    return page;
}

SettingsPage* make_settings_page(QWidget& window, AppContext& parts, UploaderPage& uploader) {
    auto* const page = new SettingsPage(
        parts.settings,
        {.keys = parts.keys,
         .deepl_usage = parts.deepl_usage,
         .browser = {.is_in_use = [&uploader] { return uploader.uses_browser(); },
                     .close = [&parts](const std::function<void()>& closed) { parts.browser->close_then(closed); }},
         .backup = {.saver = parts.saver,
                    .deck = parts.deck,
                    .templates = parts.templates,
                    .catalog = parts.catalog,
                    .browser = *parts.browser,
                    .is_automation_active = [&uploader] { return uploader.has_automation(); },
                    .load_cards = [&uploader] { uploader.load_stored_cards(); }},
         .refresh_thumbnail_default_color = [&uploader] { uploader.refresh_thumbnail_default_color(); }},
        &window);
    QObject::connect(&parts.late_settings, &SettingsLoadRetry::loaded, page, &SettingsPage::load_settings);
    return page;
}

}  // namespace

std::map<PageIndex, Page*> build_pages(QWidget& window, AppContext& parts,
                                       const std::function<void(PageIndex)>& show_page) {
    log_debug(u"Building the page Uploader"_s);
    auto* const uploader = new UploaderPage(parts, &window);
    QObject::connect(&parts.late_settings, &SettingsLoadRetry::loaded, uploader,
                     &UploaderPage::refresh_thumbnail_default_color);
    // A placeholder replaces any page that can't be built, except the Uploader: the program would be useless without
    // it, so its exceptions are not caught here.
    return {
        {DASHBOARD_PAGE, build_or_replace(u"Dashboard"_s, [&] { return make_dashboard_page(window, show_page); })},
        {UPLOADER_PAGE, uploader},
        {TEMPLATES_PAGE,
         build_or_replace(u"Templates"_s,
                          [&] { return new TemplatesPage(parts.templates, parts.catalog, parts.deck, &window); })},
        {ANALYTICS_PAGE, build_or_replace(u"Analytics"_s, [&] { return make_analytics_page(window, parts); })},
        {AUTOMATION_LOG_PAGE,
         build_or_replace(
             u"Automation Log"_s, [&] { return new AutomationLogPage(&window); },
             u"The Automation Log UI is disabled in this packaged build. Logging continues in 'debug_log.txt', and all "
             "automation events are still recorded."_s)},
        {SETTINGS_PAGE, build_or_replace(u"Settings"_s, [&] { return make_settings_page(window, parts, *uploader); })}};
}
