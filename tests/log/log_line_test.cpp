#include "log/log_line.h"
#include "foundation/system_info.h"

#include <gtest/gtest.h>

#include <QMap>

using namespace Qt::StringLiterals;

TEST(LogLine, AlignsPartsInColumns) {
    LogEntry entry{u"2026-12-22 22:07:48.123"_s, u"INFO"_s, u"Automation"_s, u"Done."_s, {}};
    EXPECT_EQ(log_line(entry), u"[2026-12-22 22:07:48.123] INFO     | Automation      | Done."_s);
    entry.source = u"DivavAutomationWorker"_s;
    entry.message = u"100 % of %1"_s;
    entry.details = {{"card_number", 3}, {"raw_error", std::string(200, 'x')}};
    const QString line = log_line(entry);
    EXPECT_TRUE(
        line.contains(u" | DivavAutomationWorker | 100 % of %1 | Details: {'card_number': 3, 'raw_error': 'xxx"_s));
    EXPECT_EQ(line.size() - line.indexOf(u"{'card"_s), 100);
}

TEST(LogLine, ShowsDetailsOnOneLine) {
    const std::pair<const char*, QString> cases[] = {
        {R"("as it is\n")", u"as it is\n"_s},
        {R"([1, -2.0, 0.5, true, null, "a\nb\\c"])", u"[1, -2.0, 0.5, True, None, 'a\\nb\\\\c']"_s},
        {R"(["it's", "\"it's\"", "ä犬🐶"])", u"[\"it's\", '\"it\\'s\"', 'ä犬🐶']"_s},
        {R"(["\u0007\u2028\u00a0"])", u"['\\x07\\u2028\\xa0']"_s},
        {R"({"b": {"z": []}, "a": {}})", u"{'b': {'z': []}, 'a': {}}"_s},
    };
    for (const auto& [details, text] : cases)
        EXPECT_EQ(details_text(json::parse(details)).toStdString(), text.toStdString());
}

TEST(SystemInfo, DetectsWindows11ByBuildNumber) {
    using Registry = QMap<QString, QString>;
    const std::pair<Registry, QString> cases[] = {
        {{{u"ProductName"_s, u"Windows 10 Pro"_s},
          {u"DisplayVersion"_s, u"21H2"_s},
          {u"CurrentBuildNumber"_s, u"22000"_s},
          {u"UBR"_s, u"194"_s}},
         u"Windows 11 Pro 21H2 build 22000.194 (64bit)"_s},
        {{{u"ProductName"_s, u"Windows 11 Home"_s}, {u"ReleaseId"_s, u"2004"_s}, {u"CurrentBuild"_s, u"21999"_s}},
         u"Windows 10 Home 2004 build 21999 (64bit)"_s},
        {{{u"EditionID"_s, u"Core"_s}, {u"UBR"_s, u"7"_s}}, u"Windows 10 Core (64bit)"_s},
    };
    for (const auto& [registry, expected] : cases)
        EXPECT_EQ(describe_windows([&](const QString& value) { return registry.value(value); }, u"64bit"_s), expected);
}
