/*
 * Checks that read_automation_speed() yields a usable number whatever the settings hold: a missing
 * or unusable value gives 1.0, and numbers outside 0.5 to 2.0 move to the nearer limit, so 3
 * becomes 2.0.
 */
#include "automation/run/automation_settings.h"

#include <QDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(AutomationSettings, CorrectsInvalidAutomationSpeed) {
    QSettings settings(QDir::homePath() + u"/settings.conf"_s, QSettings::IniFormat);
    EXPECT_EQ(read_automation_speed(settings), 1.0);

    // QSettings reads an unquoted 1,5 in an INI file as a list of two strings. The list case
    // covers such a decimal comma, which must give 1.0.
    const QList<std::pair<QVariant, double>> cases{
        {1.5, 1.5},      {u"1.5"_s, 1.5}, {3, 2.0},         {0.2, 0.5},
        {u"nan"_s, 1.0}, {u"inf"_s, 1.0}, {u"fast"_s, 1.0}, {QStringList{u"1"_s, u"5"_s}, 1.0},
    };
    for (const auto& [stored, speed] : cases) {
        settings.setValue(QString::fromLatin1(AUTOMATION_SPEED.key), stored);
        EXPECT_EQ(read_automation_speed(settings), speed) << stored.toString().toStdString();
    }
}
