#pragma once

#include "automation/browser/browser.h"
#include "catalog/user_catalog.h"
#include "foundation/settings.h"
#include "foundation/settings_load_retry.h"
#include "services/deepl_usage.h"
#include "services/service_keys.h"
#include "services/text_services.h"
#include "store/list/artwork_cache.h"
#include "store/list/card_deck.h"
#include "store/list/card_history.h"
#include "store/list/card_saver.h"
#include "store/templates/template_store.h"

#include <memory>

/// Objects that the pages use. They must exist longer than the pages.
struct AppContext {
    explicit AppContext(std::unique_ptr<Browser> browser_to_use = std::make_unique<Browser>());

    void close_browser();  ///< closes the browser and waits up to ten seconds for it to exit

    UserSettings settings;
    SettingsLoadRetry settings_load_retry;
    CardSaver saver;
    UserCatalog catalog;
    ArtworkCache artworks;
    TemplateStore templates;
    CardDeck deck;
    CardHistory history;
    const std::unique_ptr<Browser> browser;
    ServiceKeys keys;
    DeepLUsage deepl_usage;
    TextServices texts;
};
