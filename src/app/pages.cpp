#include "app/pages.h"

#include "app/main_window.h"
#include "services/deepl_usage.h"
#include "services/service_keys.h"
#include "settings/settings_page.h"
#include "uploader/uploader_page.h"

namespace {

/// What the pages share of the web services. It lives as long as the window.
struct Services : QObject {
    explicit Services(MainWindow& window) : QObject(&window), keys(window.settings()) {}

    ServiceKeys keys;
    DeepLUsage deepl_usage{keys};
};

SettingsPage* make_settings_page(MainWindow& window, Services& services, UploaderPage& uploader) {
    return new SettingsPage(
        window.settings(),
        {.keys = services.keys,
         .deepl_usage = services.deepl_usage,
         .browser = {.is_in_use = [&uploader] { return uploader.is_automation_active(); },
                     .close = [&uploader](const std::function<void()>& closed) { uploader.close_browser(closed); }},
         .refresh_thumbnail_default_color = [&uploader] { uploader.refresh_thumbnail_default_color(); }},
        &window);
}

}  // namespace

std::map<PageIndex, Page*> build_pages(MainWindow& window) {
    auto* const services = new Services(window);
    auto* const uploader = new UploaderPage(window.settings(), &window);
    return {{UPLOADER_PAGE, uploader}, {SETTINGS_PAGE, make_settings_page(window, *services, *uploader)}};
}
