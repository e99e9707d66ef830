#pragma once

#include "settings/settings_page.h"
#include "support/disk.h"
#include "support/fake_user.h"
#include "support/shown.h"
#include "support/wait.h"

#include <QTabBar>
#include <QTabWidget>
#include <QTemporaryDir>

#include <gtest/gtest.h>

/// Somebody before the Settings page, whose settings stand in a file of the test's own.
class SettingsPageTest : public testing::Test {
protected:
    /// The control that a screen reader calls so.
    template <typename Control>
    Control& control(const QString& name) {
        for (auto* const candidate : page.findChildren<Control*>())
            if (candidate->accessibleName() == name) return *candidate;
        throw std::runtime_error("No control is called " + name.toStdString());
    }
    void open_tab(const QString& title) {
        auto* const tabs = page.findChild<QTabWidget*>();
        for (int i = 0; i < tabs->count(); ++i)
            if (tabs->tabText(i) == title)
                QTest::mouseClick(tabs->tabBar(), Qt::LeftButton, {}, tabs->tabBar()->tabRect(i).center());
        ASSERT_EQ(tabs->tabText(tabs->currentIndex()), title);
    }
    void leave_and_come_back() {
        page.hide();
        show_active(page);
    }
    bool file_says(const char* line) const { return contents(settings.fileName()).split('\n').contains(line); }
    void put(const char* key, const QVariant& value) { settings.setValue(QLatin1StringView(key), value); }
    QVariant stored(const char* key) const { return settings.value(QLatin1StringView(key)); }

    QTemporaryDir folder;
    QSettings settings{folder.filePath(QStringLiteral("app_settings.conf")), QSettings::IniFormat};
    FakeUser user;

    bool automation_is_active = false;
    int color_refreshes = 0;
    std::function<void(std::function<void()>)> close_browser = [](const auto& closed) { closed(); };
    SettingsPage page{settings,
                      {.is_automation_active = [this] { return automation_is_active; },
                       .close_browser = [this](const auto& closed) { close_browser(closed); },
                       .refresh_thumbnail_default_color = [this] { ++color_refreshes; }}};
};
