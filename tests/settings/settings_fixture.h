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

/// Somebody before the Settings page or one of its blocks, whose settings stand in a file of the test's own.
class SettingsTest : public testing::Test {
protected:
    bool file_says(const char* line) const { return contents(settings.fileName()).split('\n').contains(line); }
    void put(const char* key, const QVariant& value) { settings.setValue(QLatin1StringView(key), value); }
    QVariant stored(const char* key) const { return settings.value(QLatin1StringView(key)); }

    QTemporaryDir folder;
    QSettings settings{folder.filePath(QStringLiteral("app_settings.conf")), QSettings::IniFormat};
    FakeUser user;
};

/// The user comes to the page on which the block stands.
inline void come_to(SettingsBlock& block) {
    block.load();
    show_active(block);
    bool loaded = false;
    QTimer::singleShot(0, [&] { loaded = true; });
    ASSERT_TRUE(wait_for([&] { return loaded; }));
}

inline void type(const QWidget& inside, const QString& field, const QString& text) {
    auto& input = control<QLineEdit>(inside, field);
    input.selectAll();
    QTest::keyClick(&input, Qt::Key_Delete);
    QTest::keyClicks(&input, text);
}

inline QString status(const QWidget& inside) { return inside.findChild<StatusLine*>()->text(); }

/// The stored values that the block shows, masked; none while it is being edited.
inline QStringList masked_values(const QWidget& inside) {
    QStringList values;
    for (const auto* const display : inside.findChildren<QLabel*>(QStringLiteral("ApiKeyDisplay")))
        if (display->isVisible()) values.append(display->text());
    return values;
}
