#include "foundation/text.h"

#include <gtest/gtest.h>

TEST(Text, CountsAndKeepsWholeCharacters) {
    const QString shirts = QString::fromUtf8("a👕b👕");
    EXPECT_EQ(text::length(shirts), 4);
    EXPECT_EQ(text::length(QString()), 0);

    const struct {
        qsizetype characters;
        const char* first;
        const char* last;
    } cases[] = {{0, "", ""}, {1, "a", "👕"}, {2, "a👕", "b👕"}, {4, "a👕b👕", "a👕b👕"}, {9, "a👕b👕", "a👕b👕"}};
    for (const auto& test : cases) {
        EXPECT_EQ(text::first(shirts, test.characters), QString::fromUtf8(test.first)) << test.characters;
        EXPECT_EQ(text::last(shirts, test.characters), QString::fromUtf8(test.last)) << test.characters;
    }
    EXPECT_EQ(text::length(shirts.left(2)), 2) << "a lone surrogate counts as a character";
}

TEST(Text, MasksEmailAddresses) {
    const struct {
        const char* address;
        const char* masked;
    } cases[] = {
        {"seller@example.com", "s••••r@ex••••.com"}, {"ab@example.co.uk", "••@ex••••.uk"},
        {"seller@localhost", "s••••r@••••••"},       {"@example.com", "••@ex••••.com"},
        {"no address", "••••••••@••••••"},           {"", "••••••••@••••••"},
    };
    for (const auto& test : cases)
        EXPECT_EQ(text::mask_email(QString::fromUtf8(test.address)), QString::fromUtf8(test.masked)) << test.address;
}

TEST(Text, EscapesMarkup) {
    EXPECT_EQ(text::escape_markup("<b>\"5\" & more</b>"), "&lt;b&gt;&quot;5&quot; &amp; more&lt;/b&gt;");
}
