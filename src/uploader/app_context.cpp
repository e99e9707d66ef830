#include "uploader/app_context.h"

#include "foundation/app_paths.h"
#include "foundation/debug_log.h"
#include "foundation/settings_format.h"

#include <QGuiApplication>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

AppContext::AppContext(std::unique_ptr<Browser> browser_to_use)
    : settings(AppPaths::APP_SETTINGS(), settings_format()),
      settings_load_retry(settings),
      saver(AppPaths::DB_FILE(), settings),
      artworks(qGuiApp->devicePixelRatio()),
      templates(AppPaths::TEMPLATES_FILE()),
      deck(settings, saver),
      history(deck),
      browser(std::move(browser_to_use)),
      keys(settings),
      deepl_usage(keys),
      texts(settings, keys, deepl_usage, history) {
    catalog.load();
    templates.set_upload_options(catalog.prices, settings);
}

void AppContext::close_browser() {
    if (browser->is_open()) browser->close();
    if (!browser->wait_until_closed(10s)) log_warning(u"The browser is still closing."_s);
}
