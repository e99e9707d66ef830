#include "foundation/number_text.h"

#include <gtest/gtest.h>

using namespace number_text;

TEST(NumberText, ParsesNumbersAsUsersMeanThem) {
    struct Case {
        const char16_t* text;
        std::optional<double> price;
        std::optional<double> number;
    };
    const Case cases[] = {
        {u"24.99", 24.99, 24.99},
        {u"24,99", 24.99, 24.99},
        {u"24.", 24, 24},
        {u".99", 0.99, 0.99},
        {u"2 500", 2500, 2500},
        {u"2\u202f500,5", 2500.5, 2500.5},
        {u"1.234", 1234, 1.234},
        {u"1,234", 1234, 1.234},
        {u"0.500", 0.5, 0.5},
        {u"1234.500", 1234.5, 1234.5},
        {u"1.234,50", 1234.5, 1234.5},
        {u"1,234.50", 1234.5, 1234.5},
        {u"1.234.567", 1234567, 1234567},
        {u"\u0662\u0664,\u0665", 24.5, 24.5},
        {u"", {}, {}},
        {u",", {}, {}},
        {u"1.2.3", {}, {}},
        {u"12,34.5", {}, {}},
        {u"1e3", {}, {}},
        {u"-5", {}, {}},
        {u"24 $", {}, {}},
    };
    for (const auto& [text, price, number] : cases) {
        SCOPED_TRACE(QString::fromUtf16(text).toStdString());
        EXPECT_EQ(parse(QString::fromUtf16(text), SingleSeparator::Thousands), price);
        EXPECT_EQ(parse(QString::fromUtf16(text), SingleSeparator::Decimal), number);
    }
}
