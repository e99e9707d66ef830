/*
 * Checks how number boxes read typed text, when they apply it and how they explain invalid input.
 * Typing alone changes no value. Enter, Tab, a click elsewhere on the page or hiding the page
 * finishes the edit, which applies a valid number or goes back to the previous one. A hint is a
 * label that the tests look up by its text. Focus decides when an edit ends, so the tests show
 * real windows and send key and mouse events.
 */
#include "widgets/number_box.h"
#include "support/control.h"
#include "support/shown.h"
#include "widgets/page.h"

#include <QDialog>
#include <QLabel>
#include <QLineEdit>
#include <QScrollArea>
#include <QScrollBar>
#include <QTabBar>
#include <QTabWidget>
#include <QVBoxLayout>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

const QString SCALE_HINT = u"Enter a whole number from 0 to 100."_s;

/// Page with a label and two number boxes: a price of 17.50, and a scale of 85% that the user may leave empty.
struct NumberBoxTest : testing::Test {
    NumberBoxTest() {
        scale->setSuffix(u"%"_s);
        // Qt shows this text instead of the number when the box is at its minimum, so an empty
        // scale is stored as 0.
        scale->setSpecialValueText(u" "_s);
        auto* const column = new QVBoxLayout(&page);
        for (QWidget* const widget : std::initializer_list<QWidget*>{price, scale, label}) column->addWidget(widget);
        price->setValue(17.5);
        scale->setValue(85);
        show_active(page);
    }

    // Selects the old text first, so the keys replace it. The edit isn't finished here; each test
    // does that in its own way.
    static void type(NumberBox& box, const QString& text) {
        box.setFocus();
        box.selectAll();
        if (text.isEmpty())
            QTest::keyClick(&box, Qt::Key_Backspace);
        else
            QTest::keyClicks(&box, text);
    }

    QWidget page;
    // Created without a parent. The constructor adds these widgets to the layout of the page,
    // which then owns them.
    PriceBox* const price = new PriceBox(9999.99, u"Price"_s);
    NumberBox* const scale = new NumberBox(0, 100, 0, u"Scale"_s);
    QLabel* const label = new QLabel(u"elsewhere"_s);
};

}  // namespace

TEST_F(NumberBoxTest, ParsesAndShowsNumbersOfLocale) {
    struct Case {
        QLocale::Language language;
        const char16_t* text;
        double price;
    };
    // A separator is judged by the digits around it, not only by the locale: in German, 24.99 has
    // decimals but 1.234 means thousands, while 0.500 can't be thousands because of its leading
    // zero. 12345 exceeds the maximum and 0 is below the minimum of 0.01, so both keep 17.5.
    // 24.9951 is rounded to 25.
    constexpr Case CASES[] = {
        {QLocale::German, u"24.99", 24.99},  {QLocale::German, u"24,9", 24.9},       {QLocale::German, u"1.234", 1234},
        {QLocale::English, u"24,99", 24.99}, {QLocale::English, u"1.234,5", 1234.5}, {QLocale::English, u"2 500", 2500},
        {QLocale::French, u"0.500", 0.5},    {QLocale::English, u"12345", 17.5},     {QLocale::German, u"0", 17.5},
        {QLocale::English, u"24.9951", 25},
    };
    for (const auto& [language, text, expected] : CASES) {
        SCOPED_TRACE(QLocale::languageToString(language).toStdString() + ": " + QString::fromUtf16(text).toStdString());
        const QLocale locale(language);
        price->setLocale(locale);
        // Starts each case from the same price, so a rejected text shows up as 17.5 and not as the
        // result of the previous case.
        price->setValue(17.5);
        type(*price, QString::fromUtf16(text));
        QTest::keyClick(price, Qt::Key_Return);
        EXPECT_DOUBLE_EQ(price->value(), expected);
        // The box always shows two decimals with the decimal separator of the locale, but no group
        // separators.
        EXPECT_EQ(price->text(), locale.toString(expected, 'f', 2).remove(locale.groupSeparator()));
    }
}

TEST_F(NumberBoxTest, AppliesNumberWhenEditIsFinished) {
    int changes = 0;
    QObject::connect(price, &PriceBox::valueChanged, &page, [&changes] { ++changes; });
    type(*price, u"2"_s);
    {
        // Takes the focus and gives it back when it is destroyed at the end of the block. The
        // typed 2 must survive this, so that the keys below complete it to 24.99.
        QDialog dialog(&page);
        show_active(dialog);
    }
    ASSERT_TRUE(wait_for([&] { return price->hasFocus(); }));
    EXPECT_EQ(price->value(), 17.5) << "a dialog doesn't finish the edit";
    QTest::keyClicks(price, u"4.99"_s);
    // valueChanged must stay silent during typing and come once when the click finishes the edit.
    EXPECT_EQ(changes, 0);
    QTest::mouseClick(label, Qt::LeftButton);
    EXPECT_EQ(price->value(), 24.99);
    EXPECT_EQ(changes, 1);

    type(*price, u"3"_s);
    QTest::keyClick(price, Qt::Key_Escape);
    EXPECT_EQ(price->text(), QLocale().toString(24.99));
    // Typed without selecting the text first, because Escape has to leave the restored price ready
    // to be replaced.
    QTest::keyClicks(price, u"7"_s);
    QTest::keyClick(price, Qt::Key_Tab);
    EXPECT_EQ(price->value(), 7) << "the new number replaces the old one";

    type(*price, u"31"_s);
    page.hide();
    EXPECT_EQ(price->value(), 31) << "hiding the page finishes the edit";
}

TEST_F(NumberBoxTest, MinimizingWindowKeepsTypedText) {
    type(*price, u"2"_s);
    page.showMinimized();
    page.showNormal();
    ASSERT_TRUE(wait_for([&] { return price->hasFocus(); }));
    // Continues the 2 typed before minimizing. Had the edit been finished or reset in between, the
    // result wouldn't be 24.99.
    QTest::keyClicks(price, u"4.99"_s);
    QTest::keyClick(price, Qt::Key_Return);
    EXPECT_EQ(price->value(), 24.99);
}

TEST(NumberBoxOnPage, ClickOnWindowFrameDoesNotFinishEdit) {
    QWidget window;
    auto* const frame = new QLabel(u"title"_s);
    auto* const page = new Page;
    auto* const text = new QLabel(u"elsewhere"_s);
    auto* const price = new PriceBox(9999.99, u"Price"_s);
    auto* const column = new QVBoxLayout(page);
    column->addWidget(price);
    column->addWidget(text);
    auto* const rows = new QVBoxLayout(&window);
    rows->addWidget(frame);
    rows->addWidget(page);
    show_active(window);
    price->setValue(17.5);
    price->setFocus();
    price->selectAll();
    QTest::keyClicks(price, u"2"_s);
    // This label lies outside the Page, the other one inside. Only the click inside may finish the
    // edit.
    QTest::mouseClick(frame, Qt::LeftButton);
    EXPECT_EQ(price->value(), 17.5);
    QTest::mouseClick(text, Qt::LeftButton);
    EXPECT_EQ(price->value(), 2);
}

TEST_F(NumberBoxTest, PageDownDoesNotChangePrice) {
    type(*price, u"24.99"_s);
    // In an ordinary spin box, this key lowers the value by ten steps.
    QTest::keyClick(price, Qt::Key_PageDown);
    QTest::keyClick(price, Qt::Key_Return);
    EXPECT_EQ(price->value(), 24.99);
}

TEST_F(NumberBoxTest, IgnoresThirdDecimalOfExistingPrice) {
    price->setValue(9.99);
    price->setFocus();
    QTest::keyClick(price, Qt::Key_End);
    // The additional digit would turn 9.99 into 9.999, which is read as 9999 when typed from
    // scratch, as shown below. It has to be ignored when it is appended to an existing price.
    QTest::keyClicks(price, u"9"_s);
    QTest::keyClick(price, Qt::Key_Return);
    EXPECT_EQ(price->value(), 9.99);
    type(*price, u"9.999"_s);
    QTest::keyClick(price, Qt::Key_Return);
    EXPECT_EQ(price->value(), 9999) << "a completely new number may have thousands";
}

TEST_F(NumberBoxTest, EmptyBoxRestoresNumberUnlessItMayBeEmpty) {
    type(*price, u""_s);
    QTest::keyClick(price, Qt::Key_Tab);
    EXPECT_EQ(price->value(), 17.5);
    EXPECT_EQ(price->text(), QLocale().toString(17.5, 'f', 2));
    type(*scale, u""_s);
    QTest::keyClick(scale, Qt::Key_Tab);
    EXPECT_EQ(scale->value(), 0);
    // Too large, so the box goes back to the previous number. That is the 0 of the emptied box by
    // now, not the initial 85.
    type(*scale, u"150"_s);
    QTest::keyClick(scale, Qt::Key_Tab);
    EXPECT_EQ(scale->value(), 0);
    type(*scale, u"40"_s);
    QTest::keyClick(scale, Qt::Key_Tab);
    EXPECT_EQ(scale->text(), u"40%");
}

TEST_F(NumberBoxTest, ExplainsWhichNumbersAreValid) {
    const struct {
        NumberBox* box;
        QString text;
        QString hint;
    } cases[] = {
        {scale, u"150"_s, SCALE_HINT},
        {price, u"0"_s, u"Enter a number from 0.01 to 9999.99 with up to 2 decimals."_s},
        {scale, u"0.5"_s, SCALE_HINT},
    };
    // Each text breaks another rule: 150 is above the maximum, 0 is below the smallest price, and
    // 0.5 has a decimal where none is allowed. The hint may appear only after the click has
    // finished the edit, and the value must stay the same.
    for (const auto& [box, text, hint] : cases) {
        SCOPED_TRACE(text.toStdString());
        const double before = box->value();
        type(*box, text);
        EXPECT_FALSE(find_control<QLabel>(page, hint)) << "the user is still typing";
        QTest::mouseClick(label, Qt::LeftButton);
        EXPECT_EQ(box->value(), before);
        EXPECT_TRUE(find_control<QLabel>(page, hint));
    }
}

TEST_F(NumberBoxTest, ShowsNoHintWhenAnotherProgramIsUsed) {
    type(*scale, u"150"_s);
    {
        // A second top-level window stands for the other program. Losing the focus to it must
        // neither finish the edit nor discard the invalid text.
        QWidget other_program;
        show_active(other_program);
        EXPECT_FALSE(find_control<QLabel>(page, SCALE_HINT));
    }
    show_active(page);
    EXPECT_EQ(scale->text(), u"150%") << "the user can continue typing";
    QTest::mouseClick(label, Qt::LeftButton);
    EXPECT_TRUE(find_control<QLabel>(page, SCALE_HINT));
}

TEST(NumberBoxOnPage, HintDisappearsWithPage) {
    QTabWidget pages;
    for (const QString& name : {u"First"_s, u"Second"_s}) {
        auto* const content = new QWidget;
        auto* const column = new QVBoxLayout(content);
        column->addWidget(new NumberBox(0, 100, 0, name));
        column->addWidget(new QLabel(u"elsewhere"_s));
        auto* const page = new QScrollArea;
        page->setWidget(content);
        pages.addTab(page, name);
    }
    show_active(pages);
    auto& box = control<NumberBox>(pages, u"First"_s);
    box.setFocus();
    box.selectAll();
    QTest::keyClicks(&box, u"150"_s);
    QTest::mouseClick(&control<QLabel>(pages, u"elsewhere"_s), Qt::LeftButton);
    EXPECT_TRUE(find_control<QLabel>(pages, SCALE_HINT));
    QTest::mouseClick(pages.tabBar(), Qt::LeftButton, {}, pages.tabBar()->tabRect(1).center());
    // Proves that the tab has really changed, so the missing hint below isn't just due to a click
    // that had no effect.
    EXPECT_TRUE(find_control<NumberBox>(pages, u"Second"_s));
    EXPECT_FALSE(find_control<QLabel>(pages, SCALE_HINT));
}

TEST(NumberBoxOnPage, ShowsWholeHintWhereverPageIsScrolled) {
    QScrollArea area;
    area.setWidget(new QWidget);
    area.widget()->setFixedSize(400, 400);
    auto* const box = new NumberBox(0, 100, 0, u"Scale"_s);
    box->setParent(area.widget());
    // The box covers the rows 185 to 214 of a page of 400 pixels, of which fewer than 120 are
    // visible. While the loop scrolls down, the box thus moves from below the visible part through
    // it and out at the top.
    box->setGeometry(10, 185, 80, 30);
    area.setFixedSize(420, 120);
    show_active(area);
    box->setFocus();
    for (int scrolled = 0; scrolled <= area.verticalScrollBar()->maximum(); scrolled += 10) {
        SCOPED_TRACE(scrolled);
        box->selectAll();
        QTest::keyClicks(box, u"150"_s);
        // Scrolls before Return finishes the edit, so the hint has to find its place at this
        // scroll position.
        area.verticalScrollBar()->setValue(scrolled);
        QTest::keyClick(box, Qt::Key_Return);
        const auto& hint = control<QLabel>(area, SCALE_HINT);
        // The visible region equals the whole rectangle only if no edge of the scroll area cuts
        // off the hint. The hint must not cover the box either.
        EXPECT_EQ(hint.visibleRegion(), QRegion(hint.rect()));
        EXPECT_FALSE(hint.geometry().intersects(box->geometry()));
    }
}

TEST_F(NumberBoxTest, DoubleClickSelectsWholePrice) {
    auto& text = *price->findChild<QLineEdit*>();
    // Sent to the line edit inside the box, which is the widget that receives mouse events on the
    // text. The digits typed afterwards must replace the whole price and not just a part of it.
    QTest::mouseDClick(&text, Qt::LeftButton, {}, text.rect().center());
    EXPECT_EQ(text.selectedText(), text.text());
    QTest::keyClicks(price, u"21"_s);
    QTest::keyClick(price, Qt::Key_Return);
    EXPECT_EQ(price->value(), 21);
}
