/*
 * Builds a settings page whose callbacks a test can steer through the fields of the fixture. The
 * lambdas given to the page read these fields on each call, so a test can change them after the
 * page exists. The page is given objects declared above it and therefore comes last: members are
 * created from top to bottom and destroyed in reverse.
 */
#pragma once

#include "settings/settings_page.h"
#include "settings_fixture.h"

#include <QTabBar>
#include <QTabWidget>

class SettingsPageTest : public SettingsTest {
protected:
    void open_tab(const QString& title) {
        auto* const tabs = page.findChild<QTabWidget*>();
        for (int i = 0; i < tabs->count(); ++i)
            if (tabs->tabText(i) == title)
                QTest::mouseClick(tabs->tabBar(), Qt::LeftButton, {}, tabs->tabBar()->tabRect(i).center());
        /* A failed ASSERT leaves only this function, so the calling test goes on even if no tab
           has the title. */
        ASSERT_EQ(tabs->tabText(tabs->currentIndex()), title);
    }
    /* Text on a tab that isn't open doesn't count, because isVisible() is false there. */
    bool page_shows(const QString& start) const {
        for (const auto* const label : page.findChildren<QLabel*>())
            if (label->isVisible() && label->text().startsWith(start)) return true;
        return false;
    }
    void reopen_page() {
        page.hide();
        show_active(page);
    }

    bool is_automation_active = false;
    int color_refreshes = 0;
    std::function<void(std::function<void()>)> close_browser = [](const auto& closed) { closed(); };
    ServiceKeys keys{settings};
    DeepLUsage deepl_usage{keys};
    CardSaver saver{folder.filePath(QStringLiteral("data.db")), settings};
    CardDeck deck{settings, saver};
    UserCatalog catalog;
    TemplateStore templates{folder.filePath(QStringLiteral("templates.json"))};
    Browser browser;
    SettingsPage page{settings,
                      {.keys = keys,
                       .deepl_usage = deepl_usage,
                       .browser = {.is_in_use = [this] { return is_automation_active; },
                                   .close = [this](const auto& closed) { close_browser(closed); }},
                       .shared = {.saver = saver,
                                  .deck = deck,
                                  .templates = templates,
                                  .catalog = catalog,
                                  .browser = browser,
                                  .is_automation_active = [this] { return is_automation_active; },
                                  .load_cards = [] {}},
                       .refresh_thumbnail_default_color = [this] { ++color_refreshes; }}};
};
