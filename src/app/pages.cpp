#include "app/pages.h"

#include "app/main_window.h"
#include "settings/settings_page.h"
#include "uploader/uploader_page.h"

namespace {

SettingsPage* make_settings_page(MainWindow& window, UploaderPage& uploader) {
    return new SettingsPage(
        window.settings(),
        {.browser = {.is_in_use = [&uploader] { return uploader.is_automation_active(); },
                     .close = [&uploader](const std::function<void()>& closed) { uploader.close_browser(closed); }},
         .refresh_thumbnail_default_color = [&uploader] { uploader.refresh_thumbnail_default_color(); }},
        &window);
}

}  // namespace

std::map<PageIndex, Page*> build_pages(MainWindow& window) {
    auto* const uploader = new UploaderPage(window.settings(), &window);
    return {{UPLOADER_PAGE, uploader}, {SETTINGS_PAGE, make_settings_page(window, *uploader)}};
}
