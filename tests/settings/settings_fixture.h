#pragma once

#include "settings/settings_block.h"
#include "support/control.h"
#include "support/disk.h"
#include "support/fake_user.h"
#include "support/shown.h"
#include "support/wait.h"
#include "widgets/status_line.h"

#include <QLineEdit>
#include <QTemporaryDir>

#include <gtest/gtest.h>

/// Fixture for the Settings page and its blocks, with a temporary settings file.
class SettingsTest : public testing::Test {
protected:
    bool file_has_line(const char* line) const { return contents(settings.fileName()).split('\n').contains(line); }
    void put(const char* key, const QVariant& value) { settings.setValue(QLatin1StringView(key), value); }
    QVariant stored(const char* key) const { return settings.value(QLatin1StringView(key)); }

    QTemporaryDir folder;
    QSettings settings{folder.filePath(QStringLiteral("app_settings.conf")), QSettings::IniFormat};
    FakeUser user;
};

/// Loads and shows the block, as when the user opens its page.
inline void open_block(SettingsBlock& block) {
    block.load();
    show_active(block);
    bool loaded = false;
    QTimer::singleShot(0, [&] { loaded = true; });
    ASSERT_TRUE(wait_for([&] { return loaded; }));
}

inline void type(const QWidget& parent, const QString& field, const QString& text) {
    auto& input = control<QLineEdit>(parent, field);
    input.selectAll();
    QTest::keyClick(&input, Qt::Key_Delete);
    QTest::keyClicks(&input, text);
}

inline QString status_text(const QWidget& parent) { return parent.findChild<StatusLine*>()->text(); }

/// Returns the masked values that the block shows; none while the block is being edited.
inline QStringList masked_values(const QWidget& parent) {
    QStringList values;
    for (const auto* const display : parent.findChildren<QLabel*>(QStringLiteral("ApiKeyDisplay")))
        if (display->isVisible()) values.append(display->text());
    return values;
}
