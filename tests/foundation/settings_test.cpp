#include "foundation/settings.h"
#include "foundation/files.h"
#include "foundation/user_folders.h"
#include "support/disk.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QTemporaryDir>

#include <chrono>
#include <thread>

namespace {

class SettingsTest : public testing::Test {
protected:
    QTemporaryDir folder_{user_folders::home() + "/XXXXXX"};
    const QString path_ = folder_.filePath("app_settings.conf");
};

}  // namespace

TEST_F(SettingsTest, BooleansInEveryForm) {
    const QVariant yes[] = {true, 1, 1LL, "True", " yes ", "ON", "1"};
    const QVariant no[] = {false, 0, "False", "no", "off", " 0"};
    const QVariant unclear[] = {QVariant(), "", "maybe", "2", 2, -1, 1.0, 0.0, "1.0", QStringList({"yes", "no"})};

    QSettings settings(path_, QSettings::IniFormat);
    const auto read = [&](const QVariant& stored, bool default_value) {
        settings.setValue("KEY", stored);
        return read_bool_setting(settings, "KEY", default_value);
    };
    for (const QVariant& stored : yes) EXPECT_TRUE(read(stored, false)) << stored.toString().toStdString();
    for (const QVariant& stored : no) EXPECT_FALSE(read(stored, true)) << stored.toString().toStdString();
    for (const QVariant& stored : unclear) {
        EXPECT_TRUE(read(stored, true)) << stored.toString().toStdString();
        EXPECT_FALSE(read(stored, false)) << stored.toString().toStdString();
    }
    EXPECT_TRUE(read_bool_setting(settings, "MISSING", true));
}

TEST_F(SettingsTest, AValueOfTheWrongKindGivesTheDefault) {
    constexpr Setting<int> delay{"Advanced/delay", 30};
    put(path_, "[Advanced]\ndelay=soon\n");
    {
        QSettings settings(path_, QSettings::IniFormat);
        EXPECT_EQ(delay.read(settings), 30);
        delay.write(settings, 45);
    }
    EXPECT_EQ(delay.read(QSettings(path_, QSettings::IniFormat)), 45);
}

TEST_F(SettingsTest, ADamagedFileIsKeptAside) {
    const QByteArray damaged = "[General]\nA=1\n" + QByteArray(20, '\0') + "\n[Broken\nB=2\n";
    put(path_, damaged);
    rescue_settings_file(path_);
    ASSERT_EQ(kept_aside(path_).size(), 1);
    EXPECT_EQ(contents(kept_aside(path_).first()), damaged);
    EXPECT_TRUE(files::found_damaged().contains(path_));

    QSettings settings(path_, QSettings::IniFormat);
    EXPECT_EQ(settings.value("A"), "1");
    EXPECT_EQ(settings.value("Broken/B"), "2") << "a section's name needs no end";
}

TEST_F(SettingsTest, AnIntactFileStaysAsItIs) {
    {
        QSettings settings(path_, QSettings::IniFormat);
        settings.setValue("text", QString::fromUtf8("two\nlines = \\ \"quoted\"; 日本"));
        settings.setValue("binary", QByteArray("\0\n\xff=", 4));
        settings.setValue("Group/list", QStringList({"a, b", ""}));
    }
    // As Windows' editor saves it.
    const QByteArray before = "\xef\xbb\xbf" + contents(path_).replace("\r\n", "\n").replace("\n", "\r\n");
    ASSERT_GT(before.size(), 3);
    put(path_, before);
    rescue_settings_file(path_);
    EXPECT_EQ(contents(path_), before);
    EXPECT_TRUE(kept_aside(path_).isEmpty());
    EXPECT_EQ(QSettings(path_, QSettings::IniFormat).value("Group/list"), QStringList({"a, b", ""}));
}

TEST_F(SettingsTest, AFileThatWasDeletedMeanwhileIsWrittenWhole) {
    put(path_, "[General]\nLOGIN=secret\n[Advanced]\ndelay=30\n");
    QSettings settings(path_, QSettings::IniFormat);
    ASSERT_EQ(settings.value("LOGIN"), "secret");
    ASSERT_TRUE(QFile::remove(path_));
    settings.setValue("NEW", true);
    EXPECT_TRUE(write_settings(settings));
    EXPECT_TRUE(contents(path_).contains("LOGIN=secret"));
    EXPECT_TRUE(contents(path_).contains("delay=30"));
    EXPECT_TRUE(contents(path_).contains("NEW=true"));
}

TEST_F(SettingsTest, TheStartWaitsForAFileThatCannotBeReadYet) {
    QDir().mkdir(path_);  // which nobody can read as a file
    std::thread other_program([this] {
        std::this_thread::sleep_for(std::chrono::milliseconds(300));
        QDir().rmdir(path_);
        put(path_, "[General]\nKEY=1\n");
    });
    rescue_settings_file(path_);
    other_program.join();
    EXPECT_FALSE(files::found_damaged().contains(path_));
}

TEST_F(SettingsTest, AFileThatAnotherProgramHasOpenIsWrittenAMomentLater) {
    if (!HeldFile::works()) GTEST_SKIP() << HeldFile::WHY_NOT;
    put(path_, "[General]\r\nLOGIN=secret\r\n");
    QSettings settings(path_, QSettings::IniFormat);
    settings.setValue("NEW", true);
    while_held_for_a_moment(path_, [&] { EXPECT_TRUE(write_settings(settings)); });
    EXPECT_TRUE(contents(path_).contains("LOGIN=secret"));
    EXPECT_TRUE(contents(path_).contains("NEW=true"));
}
