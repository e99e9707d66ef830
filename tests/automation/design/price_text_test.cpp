#include "automation/design/price_text.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(PriceText, RecognizesSamePriceInEveryFormat) {
    struct Case {
        QString shown;
        QString price;
        bool same;
    };
    const Case cases[] = {
        {u"21.5"_s, u"21.5"_s, true},         {u"21,50"_s, u"21.5"_s, true},
        {u"$21.50"_s, u"21.5"_s, true},       {u"21,50\u00a0€"_s, u"21.5"_s, true},
        {u"2,500"_s, u"2500.0"_s, true},      {u"2.500"_s, u"2500.0"_s, true},
        {u"2 500"_s, u"2500.0"_s, true},      {u"2500"_s, u"2500.0"_s, true},
        {u"2,500.00"_s, u"2500.0"_s, true},   {u"2.500,00 €"_s, u"2500.0"_s, true},
        {u"1,234,567"_s, u"1234567"_s, true}, {u"0.500"_s, u"0.5"_s, true},
        {u"49.997"_s, u"49.99"_s, false},     {u"49.9"_s, u"49.99"_s, false},
        {u"20.99"_s, u"21.5"_s, false},       {u"2.5"_s, u"2500.0"_s, false},
        {u"-21.5"_s, u"21.5"_s, false},       {u""_s, u"21.5"_s, false},
        {u""_s, u""_s + u"0"_s, false},       {u"21.5"_s, u""_s, false},
        {u"21.5 + 3"_s, u"21.5"_s, false},    {u"21.50"_s, u"21,50\u00a0€"_s, true},
    };
    for (const auto& [shown, price, same] : cases)
        EXPECT_EQ(shows_price(shown, price), same) << shown.toStdString() << " for " << price.toStdString();
}
