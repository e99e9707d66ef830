#include "automation/design/color_text.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(ColorText, RecognizesSameColorInEveryFormat) {
    const struct {
        QString shown;
        QString color;
        bool same;
    } cases[] = {
        {u"1A2B3C"_s, u"#1a2b3c"_s, true},
        {u"FFF"_s, u"#ffffff"_s, true},
        {u"#123"_s, u"#112233"_s, true},
        {u"#1a2b3cFF"_s, u"#1a2b3c"_s, true},
        {u"#123f"_s, u"#112233"_s, true},
        {u" rgb(26, 43, 60) "_s, u"#1a2b3c"_s, true},
        {u"RGBA(26 43 60 / 1)"_s, u"#1a2b3c"_s, true},
        {u"#1b2a3c"_s, u"#1a2b3c"_s, true},  // rounded
        {u"#1c2b3c"_s, u"#1a2b3c"_s, false},
        {u"11AA22"_s, u"#1a2b3c"_s, false},
        {u"#00ffff"_s, u"#ffffff"_s, false},
        {u"#1a2b3c80"_s, u"#1a2b3c"_s, false},
        {u"rgba(26, 43, 60, 0.5)"_s, u"#1a2b3c"_s, false},
        {u""_s, u""_s, false},
        {u"#"_s, u"#000000"_s, false},
        {u"1A2B3"_s, u"#1a2b3c"_s, false},
        {u"transparent"_s, u"#000000"_s, false},
    };
    for (const auto& [shown, color, same] : cases) {
        EXPECT_EQ(is_same_color(shown, color), same) << shown.toStdString() << " for " << color.toStdString();
        EXPECT_EQ(is_same_color(color, shown), same) << color.toStdString() << " for " << shown.toStdString();
    }
}

TEST(ColorText, ConvertsColorsToHexCodes) {
    EXPECT_EQ(hex_color(u"1A2B3C"_s), u"#1a2b3c"_s);
    EXPECT_EQ(hex_color(u"rgba(26, 43, 60, 0.5)"_s), u"#1a2b3c80"_s);
    EXPECT_EQ(hex_color(u"navy"_s), QString());
}
