#include "foundation/settings.h"
#include "foundation/files.h"
#include "foundation/settings_format.h"
#include "foundation/settings_load_retry.h"
#include "foundation/user_folders.h"
#include "support/disk.h"
#include "support/wait.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QSize>
#include <QTemporaryDir>

#include <chrono>
#include <thread>

namespace {

class SettingsTest : public testing::Test {
protected:
    QTemporaryDir folder_{user_folders::home() + "/XXXXXX"};
    const QString path_ = folder_.filePath("app_settings.conf");
};

/// Event filter that counts how often a QSettings object schedules writing its file.
class WriteRequests : public QObject {
public:
    explicit WriteRequests(QSettings& settings) { settings.installEventFilter(this); }
    int count = 0;

protected:
    bool eventFilter(QObject* /*settings*/, QEvent* event) override {
        if (event->type() == QEvent::UpdateRequest) ++count;
        return false;
    }
};

}  // namespace

TEST_F(SettingsTest, ReadsBooleansInEveryForm) {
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

TEST_F(SettingsTest, ReturnsDefaultForValueOfWrongType) {
    constexpr Setting<int> delay{"Advanced/delay", 30};
    put(path_, "[Advanced]\ndelay=soon\n");
    {
        QSettings settings(path_, QSettings::IniFormat);
        EXPECT_EQ(delay.read(settings), 30);
        delay.write(settings, 45);
    }
    EXPECT_EQ(delay.read(QSettings(path_, QSettings::IniFormat)), 45);
}

TEST_F(SettingsTest, KeepsCopyOfDamagedFile) {
    const QByteArray damaged = "[General]\nA=1\n" + QByteArray(20, '\0') + "\n[Broken\nB=2\n";
    put(path_, damaged);
    repair_settings_file(path_);
    ASSERT_EQ(preserved_copies(path_).size(), 1);
    EXPECT_EQ(contents(preserved_copies(path_).first()), damaged);
    EXPECT_TRUE(files::damaged_files().contains(path_));

    QSettings settings(path_, QSettings::IniFormat);
    EXPECT_EQ(settings.value("A"), "1");
    EXPECT_EQ(settings.value("Broken/B"), "2") << "QSettings accepts a section name without a closing bracket";
}

/// QSettings reads nested lists recursively. Lists as deep as these would overflow the stack.
TEST_F(SettingsTest, IgnoresNestedValues) {
    const QByteArray deep = QByteArray(R"(\0\0\0\t\0\0\0\x1)").repeated(200'000) + ")";
    const QByteArray deep_in_date = QByteArray(R"(\0\0\0\t\0\0\0\0\x1)").repeated(200'000) + ")";
    const QByteArray values[] = {
        "@Variant(" + deep,       "\"@Variant(" + deep + '"',       "1, @DateTime(" + deep_in_date,
        R"(\x40Variant()" + deep, R"(\x10040Variant()" + deep,      R"(\100V\141r\qiant()" + deep,
        R"(@Var"ia"nt()" + deep,  "\"@Var\\\niant(" + deep + "=\"",
    };
    for (const QByteArray& value : values) {
        const QString path = folder_.filePath(QString::number(&value - values) + ".conf");
        put(path, "[General]\nA=me@Variant.com\nDEEP=" + value + "\nB=\"@@ \\\"2\\\\\"\n");
        const QSettings settings(path, settings_format());
        EXPECT_EQ(settings.allKeys(), QStringList({"A", "B"})) << value.first(20).constData();
        EXPECT_EQ(settings.value("B"), "@ \"2\\");

        repair_settings_file(path);
        EXPECT_EQ(preserved_copies(path).size(), 1);
        EXPECT_LT(contents(path).size(), 100);
    }
}

TEST_F(SettingsTest, LeavesValidFileUnchanged) {
    {
        QSettings settings(path_, QSettings::IniFormat);
        settings.setValue("text", QString::fromUtf8("two\nlines = \\ \"quoted\"; 日本"));
        settings.setValue("binary", QByteArray("\0\n\xff=", 4));
        settings.setValue("Group/list", QStringList({"a, b", ""}));
    }
    // Notepad on Windows adds a byte order mark and writes CRLF line endings. Such a file isn't damaged.
    const QByteArray before = "\xef\xbb\xbf" + contents(path_).replace("\r\n", "\n").replace("\n", "\r\n");
    ASSERT_GT(before.size(), 3);
    put(path_, before);
    repair_settings_file(path_);
    EXPECT_EQ(contents(path_), before);
    EXPECT_TRUE(preserved_copies(path_).isEmpty());
    EXPECT_EQ(QSettings(path_, QSettings::IniFormat).value("Group/list"), QStringList({"a, b", ""}));
}

/// Qt's INI format and the program's format must write the same file and read the same values.
TEST_F(SettingsTest, FormatIsCompatibleWithQtIni) {
    const QMap<QString, QVariant> values{
        {"AMAZON_EMAIL", "v1:Zm9v+/=="},
        {"ANALYTICS_SUBMISSION_LOG", QStringList({"2025-03-01T14:05:09.123456,Publish,1,EDIT", "a; \"b\"", ""})},
        {"ANALYTICS_SUBMISSION_LOG_OF_ONE", QStringList("2025-03-01,Save Draft,1,CREATE")},
        {"AUTO_SAVE_ON_EXIT", true},
        {"Advanced/Deeper/Größe 100%", 0.25},
        {"Advanced/delay", 45},
        {"General/tab", -3},
        {"binary", QByteArray("\0\n\xff=", 4)},
        {"empty", ""},
        {"no_list", QStringList()},
        {"size", QSize(3, 4)},
        {"text", QString::fromUtf8(" @two\nlines = \\ \"quoted\"; Müller 日本 😀 %20 ")},
        {"日本 = [a;b]", "a, b"},
    };
    const QString written_by_qt = folder_.filePath("qt.conf");
    for (const auto& [path, format] :
         {std::pair(written_by_qt, QSettings::IniFormat), std::pair(path_, settings_format())}) {
        QSettings settings(path, format);
        for (const auto& [key, value] : values.asKeyValueRange()) settings.setValue(key, value);
        ASSERT_TRUE(write_settings(settings));
    }
    EXPECT_EQ(contents(path_), contents(written_by_qt));

    // Copy the files, because QSettings returns cached values for paths that it has opened before.
    const QString copy = folder_.filePath("copy.conf");
    const QString copy_for_qt = folder_.filePath("copy_for_qt.conf");
    for (const QString& name : {copy, copy_for_qt}) ASSERT_TRUE(QFile::copy(written_by_qt, name));
    const QSettings settings(copy, settings_format());
    const QSettings as_qt_reads_it(copy_for_qt, QSettings::IniFormat);
    EXPECT_EQ(settings.allKeys(), values.keys());
    for (const QString& key : values.keys())
        EXPECT_EQ(settings.value(key), as_qt_reads_it.value(key)) << key.toStdString();
    EXPECT_EQ(settings.value("text"), values["text"]);
}

/// If the login is the only setting in the file, removing the login leaves an empty file.
TEST_F(SettingsTest, RemovesOnlySetting) {
    put(path_, "[General]\nAMAZON_PASSWORD=secret\n");
    EXPECT_EQ(without_settings(contents(path_), {"AMAZON_PASSWORD"}), QByteArray());
    QSettings settings(path_, settings_format());
    settings.remove("AMAZON_PASSWORD");
    EXPECT_TRUE(write_settings(settings));
    EXPECT_EQ(contents(path_), "");
}

/// The file becomes empty when its last setting is removed, and may contain only null bytes after a power failure.
TEST_F(SettingsTest, AcceptsFilesWithoutSettings) {
    int count = 0;
    for (const QByteArray& text : {QByteArray(), QByteArray(""), QByteArray("\n"), QByteArray(20, '\0')}) {
        EXPECT_EQ(without_settings(text, {"A"}), QByteArray());
        const QString path = folder_.filePath(QString("%1.conf").arg(++count));
        put(path, text);
        QSettings settings(path, settings_format());
        settings.setValue("A", 1);
        EXPECT_TRUE(write_settings(settings));
        EXPECT_EQ(contents(path).replace("\r\n", "\n"), "[General]\nA=1\n");
    }
}

TEST_F(SettingsTest, KeepsOldFileWhenDiskIsFull) {
    if (!FullDisk::is_supported()) GTEST_SKIP() << FullDisk::SKIP_REASON;
    const QByteArray before = "[General]\nLOGIN=secret\nOLD=" + QByteArray(300, 'x') + "\n\n[Advanced]\ndelay=30\n";
    put(path_, before);
    QSettings settings(path_, settings_format());
    settings.setValue("SWITCH", true);
    const auto length = static_cast<unsigned long long>(before.size()) + 12;
    for (const unsigned long long room : {10ULL, 200ULL, length - 1, length - 4, length - 12, length - 25}) {
        const FullDisk full(room);
        EXPECT_FALSE(write_settings(settings)) << room;
        EXPECT_EQ(contents(path_), before) << room;
        const QString copy = folder_.filePath(QString("copy%1.conf").arg(room));
        ASSERT_TRUE(QFile::link(path_, copy));
        EXPECT_EQ(QSettings(copy, settings_format()).value("LOGIN"), "secret") << "reading must work on a full disk";
    }
    EXPECT_TRUE(write_settings(settings)) << "the change must not be lost";
    EXPECT_TRUE(contents(path_).contains("LOGIN=secret"));
    EXPECT_TRUE(contents(path_).contains("SWITCH=true"));
}

/// Retrying continuously would keep a processor busy until the disk has free space again.
TEST_F(SettingsTest, RetriesFailedWriteOnlyAfterNextChange) {
    if (!FullDisk::is_supported()) GTEST_SKIP() << FullDisk::SKIP_REASON;
    UserSettings settings(path_, settings_format());
    WriteRequests requests(settings);
    {
        const FullDisk full;
        settings.setValue("SWITCH", true);
        EXPECT_FALSE(write_settings(settings)) << "the Settings page writes changed switches immediately";
        settings.setValue("OTHER", true);
        for (int turn = 0; turn < 10; ++turn) QCoreApplication::processEvents();
        EXPECT_EQ(requests.count, 1);
        EXPECT_FALSE(QFile::exists(path_));
    }
    settings.setValue("NEXT", true);
    ASSERT_TRUE(wait_for([&] { return QFile::exists(path_); }));
    for (const char* const line : {"SWITCH=true", "OTHER=true", "NEXT=true"})
        EXPECT_TRUE(contents(path_).contains(line));
}

TEST_F(SettingsTest, RestoresAllSettingsOfDeletedFile) {
    put(path_, "[General]\nLOGIN=secret\n[Advanced]\ndelay=30\n");
    UserSettings settings(path_, settings_format());
    ASSERT_EQ(settings.value("LOGIN"), "secret");
    ASSERT_TRUE(QFile::remove(path_));
    settings.setValue("NEW", true);
    ASSERT_TRUE(wait_for([&] { return QFile::exists(path_); })) << "QSettings writes changes automatically";
    EXPECT_TRUE(contents(path_).contains("LOGIN=secret"));
    EXPECT_TRUE(contents(path_).contains("delay=30"));
    EXPECT_TRUE(contents(path_).contains("NEW=true"));
}

TEST_F(SettingsTest, RepairWaitsUntilFileIsReadable) {
    QDir().mkdir(path_);  // a folder at this path simulates an unreadable file
    std::thread other_program([this] {
        std::this_thread::sleep_for(std::chrono::milliseconds(300));
        QDir().rmdir(path_);
        put(path_, "[General]\nKEY=1\n");
    });
    repair_settings_file(path_);
    other_program.join();
    EXPECT_FALSE(files::damaged_files().contains(path_));
}

TEST_F(SettingsTest, LoadsFileThatWasLockedAtStartUp) {
    const QString moved_path = path_ + ".moved";
    put(moved_path, "[General]\nLOGIN=secret\nSWITCH=false\n[Advanced]\ndelay=30\n");
    QDir().mkdir(path_);  // a folder at this path simulates an unreadable file
    QSettings settings(path_, settings_format());
    SettingsLoadRetry load_retry(settings);
    int load_count = 0;
    QObject::connect(&load_retry, &SettingsLoadRetry::loaded, &load_retry, [&] { ++load_count; });
    settings.setValue("SWITCH", true);
    EXPECT_FALSE(write_settings(settings));

    QDir().rmdir(path_);
    ASSERT_TRUE(QFile::rename(moved_path, path_));
    ASSERT_TRUE(wait_for([&] { return load_count > 0; }));
    EXPECT_FALSE(load_retry.is_pending());
    EXPECT_EQ(settings.value("LOGIN"), "secret");
    const QSettings stored(path_, settings_format());
    EXPECT_EQ(stored.value("LOGIN"), "secret");
    EXPECT_EQ(stored.value("SWITCH"), "true") << "changed before the file was readable";
    EXPECT_EQ(stored.value("Advanced/delay"), "30");
}

TEST_F(SettingsTest, RetriesWritingLockedFile) {
    if (!LockedFile::is_supported()) GTEST_SKIP() << LockedFile::SKIP_REASON;
    put(path_, "[General]\r\nLOGIN=secret\r\n");
    QSettings settings(path_, QSettings::IniFormat);
    settings.setValue("NEW", true);
    while_briefly_locked(path_, [&] { EXPECT_TRUE(write_settings(settings)); });
    EXPECT_TRUE(contents(path_).contains("LOGIN=secret"));
    EXPECT_TRUE(contents(path_).contains("NEW=true"));
}
