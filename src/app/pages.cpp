/*
 * Creates the program's pages for one window and ties them to the shared AppContext and to each
 * other through callbacks and signals. The Uploader is built before the rest, because the
 * callbacks of the Settings page refer to it. The Analytics, Settings and Uploader pages also
 * listen to settings_load_retry, so that they catch up when the settings load only after the pages
 * have been built.
 */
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

// The callbacks hold copies of `show_page`, because they can run long after build_pages has
// returned, when the caller's object may be gone.
DashboardPage* make_dashboard_page(QWidget& window, const std::function<void(PageIndex)>& show_page) {
    return new DashboardPage({.to_uploader = [show_page] { show_page(UPLOADER_PAGE); },
                              .to_templates = [show_page] { show_page(TEMPLATES_PAGE); }},
                             &window);
}

AnalyticsPage* make_analytics_page(QWidget& window, AppContext& context) {
    auto* const page = new AnalyticsPage(context.settings, &window);
    // With `page` as the receiver, Qt drops the connection when the page is destroyed.
    QObject::connect(&context.settings_load_retry, &SettingsLoadRetry::loaded, page, &AnalyticsPage::load_submissions);
    return page;
}

SettingsPage* make_settings_page(QWidget& window, AppContext& context, UploaderPage& uploader) {
    // `*context.browser` is dereferenced here, so the browser must exist before this page is
    // built, whereas `is_in_use` and `close` look up their objects only when called. The lambdas
    // keep references to `uploader` and `context`, so both must outlive every call.
    auto* const page = new SettingsPage(
        context.settings,
        {.keys = context.keys,
         .deepl_usage = context.deepl_usage,
         .browser = {.is_in_use = [&uploader] { return uploader.is_using_browser(); },
                     .close = [&context](const std::function<void()>& closed) { context.browser->close_then(closed); }},
         .shared = {.saver = context.saver,
                    .deck = context.deck,
                    .templates = context.templates,
                    .catalog = context.catalog,
                    .browser = *context.browser,
                    .is_automation_active = [&uploader] { return uploader.is_automation_active(); },
                    .load_cards = [&uploader] { uploader.load_stored_cards(); }},
         .refresh_thumbnail_default_color = [&uploader] { uploader.refresh_thumbnail_default_color(); }},
        &window);
    QObject::connect(&context.settings_load_retry, &SettingsLoadRetry::loaded, page, &SettingsPage::load_settings);
    return page;
}

}  // namespace

// The initializer list is evaluated from first to last, so the Dashboard is built right after the
// Uploader, and Settings last. The map is sorted by PageIndex, whatever the order in the list.
std::map<PageIndex, Page*> build_pages(QWidget& window, AppContext& context,
                                       const std::function<void(PageIndex)>& show_page) {
    log_debug(u"Building the Uploader page"_s);
    // Kept in a variable, since both the map and the Settings page need it.
    auto* const uploader = new UploaderPage(context, &window);
    QObject::connect(&context.settings_load_retry, &SettingsLoadRetry::loaded, uploader,
                     &UploaderPage::refresh_thumbnail_default_color);
    // A placeholder replaces any page that can't be built, except the Uploader: the program would be useless without
    // it, so its exceptions are not caught here.
    return {
        {DASHBOARD_PAGE,
         build_page_or_placeholder(u"Dashboard"_s, [&] { return make_dashboard_page(window, show_page); })},
        {UPLOADER_PAGE, uploader},
        {TEMPLATES_PAGE, build_page_or_placeholder(u"Templates"_s,
                                                   [&] {
                                                       return new TemplatesPage(context.templates, context.catalog,
                                                                                context.deck, &window);
                                                   })},
        {ANALYTICS_PAGE,
         build_page_or_placeholder(u"Analytics"_s, [&] { return make_analytics_page(window, context); })},
        {AUTOMATION_LOG_PAGE,
         build_page_or_placeholder(
             u"Automation Log"_s, [&] { return new AutomationLogPage(&window); },
             u"The Automation Log UI is disabled in this packaged build. Logging continues in 'debug_log.txt', and all "
             "automation events are still recorded."_s)},
        {SETTINGS_PAGE,
         build_page_or_placeholder(u"Settings"_s, [&] { return make_settings_page(window, context, *uploader); })}};
}
