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

/// What more than one page uses. Made once, before the pages, which use it to their end.
struct ProgramParts {
    explicit ProgramParts(std::unique_ptr<Browser> own_browser = std::make_unique<Browser>());

    void close_browser();  ///< and waits for it, some seconds at most

    UserSettings settings;
    LateSettings late_settings;
    CardSaver saver;
    UserCatalog catalog;
    ArtworkShelf artworks;
    TemplateStore templates;
    CardDeck deck;
    CardHistory history;
    const std::unique_ptr<Browser> browser;
    ServiceKeys keys;
    DeepLUsage deepl_usage;
    TextServices texts;
};
