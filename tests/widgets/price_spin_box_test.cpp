/*
 * Types prices into a shown price box under several languages and checks the number and the text
 * that result, then checks that a double click selects the price.
 */
#include "widgets/price_spin_box.h"
#include "support/shown.h"

#include <QLineEdit>

#include <gtest/gtest.h>

TEST(PriceSpinBox, ReadsEitherDecimalSignAsThePersonMeantIt) {
    struct Case {
        QLocale::Language language;
        const char* keys;
        double price;
    };
    // A sign before three digits groups thousands, so German "1.234" is 1234, but "0.500" is 0.5
    // because no group starts with a lone zero. French "1.234" is 1234 too, although French does
    // not group with a point.
    constexpr Case CASES[] = {
        {QLocale::German, "24.99", 24.99},  {QLocale::German, "24,99", 24.99}, {QLocale::German, "24.9", 24.9},
        {QLocale::German, "24.", 24},       {QLocale::German, "1.234", 1234},  {QLocale::German, "1.234,5", 1234.5},
        {QLocale::German, "0.500", 0.5},    {QLocale::German, ".99", 0.99},    {QLocale::English, "24,99", 24.99},
        {QLocale::English, "24.99", 24.99}, {QLocale::English, "1,234", 1234}, {QLocale::English, "1,234.5", 1234.5},
        {QLocale::French, "24.99", 24.99},  {QLocale::French, "1.234", 1234},
    };
    for (const auto& [language, keys, price] : CASES) {
        SCOPED_TRACE(QLocale::languageToString(language).toStdString() + ": " + keys);
        const QLocale locale(language);
        PriceSpinBox box(9999.99);
        box.setLocale(locale);
        // Differs from each expected price, so ignored input cannot pass.
        box.setValue(17.5);
        show_active(box);
        box.selectAll();
        QTest::keyClicks(&box, QString::fromLatin1(keys));
        QTest::keyClick(&box, Qt::Key_Return);
        EXPECT_DOUBLE_EQ(box.value(), price);
        // Two decimals without grouping: German 1234.5 reads "1234,50".
        EXPECT_EQ(box.text(), locale.toString(price, 'f', 2).remove(locale.groupSeparator()));
    }
}

TEST(PriceSpinBox, ADoubleClickMarksTheWholePrice) {
    PriceSpinBox box(9999.99);
    box.setFixedWidth(85);
    box.setValue(19.99);
    show_active(box);
    auto& text = *box.findChild<QLineEdit*>();
    const QPoint point = text.rect().center();
    QTest::mouseDClick(&text, Qt::LeftButton, {}, point);
    EXPECT_EQ(text.selectedText(), text.text());
    // Typing replaces the selection, so no part of 19.99 may remain.
    QTest::keyClicks(&box, QStringLiteral("21"));
    EXPECT_EQ(box.value(), 21);
}
