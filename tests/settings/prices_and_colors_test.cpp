/*
 * Operates the price and color controls of the settings page with clicks, keys and wheel turns,
 * then compares the widgets, the catalog in memory and the files on disk. A change reaches the
 * catalog at once. Colors are also written to their file at once, while prices follow after a
 * delay, so checks on the price file wait for it or force the write with a save() call.
 */
#include "catalog/product_data.h"
#include "foundation/app_paths.h"
#include "settings_page_fixture.h"
#include "support/turn_wheel.h"
#include "widgets/color_button.h"
#include "widgets/number_box.h"

#include <QScrollArea>
#include <QScrollBar>

using namespace Qt::StringLiterals;

namespace {

class PricesAndColorsTest : public SettingsPageTest {
protected:
    PricesAndColorsTest() {
        AppPaths::init_dirs();
        catalog.colors.set({{u"White"_s, u"Tan"_s}, {u"Navy"_s, u"Black"_s}});
    }
    void open() {
        show_active(page);
        open_tab(u"Customization"_s);
    }
    /// Returns the panel of a product or a color group.
    const QWidget& panel(const QString& name) const { return control<QFrame>(page, name); }

    PriceBox& price_box(const QString& name) const { return control<PriceBox>(page, name); }
    // Replaces the whole text of the box, because everything is selected before the typing starts.
    // The Tab at the end moves the focus away and so finishes the entry, as a user would.
    void type_price(const QString& box, const QString& price) const {
        price_box(box).setFocus();
        price_box(box).selectAll();
        QTest::keyClicks(&price_box(box), price + u'\t');
    }
    double price(QStringView product, QStringView market, PriceType type = PriceType::default_) const {
        return catalog.prices.prices_for(product)[type].value(market);
    }
    const QString shirt = u"Standard T-shirt, default price in United States"_s;
    const QString shirt_minimum = u"Standard T-shirt, minimum price in United States"_s;
    const QString light = u"Preferred Light Colors"_s;
    const QString dark = u"Preferred Dark Colors"_s;
};

}  // namespace

TEST_F(PricesAndColorsTest, SavesColorsImmediatelyAndKeepsTheLastOne) {
    open();
    EXPECT_FALSE(QFile::exists(AppPaths::COLORS_FILE())) << "opening the page writes nothing";
    click(panel(light), u"Black"_s);
    // Neither list is saved in the order in which it was filled: Black was clicked last but comes
    // first, and the constructor set the dark colors as Navy, Black.
    EXPECT_EQ(contents(AppPaths::COLORS_FILE()).simplified(),
              R"({ "light": [ "Black", "White", "Tan" ], "dark": [ "Black", "Navy" ] })");

    // Dark starts with Black and Navy. The first click removes Navy; the second hits Black, the
    // last color left, which must stay checked.
    click(panel(dark), u"Navy"_s);
    click(panel(dark), u"Black"_s);
    EXPECT_TRUE(control(panel(dark), u"Black"_s).isChecked());
    EXPECT_EQ(catalog.colors.lists().dark, QStringList{u"Black"_s});
}

TEST_F(PricesAndColorsTest, ArrowKeysMoveBetweenColorsAndTabLeavesThem) {
    open();
    control<ColorButton>(panel(light), u"Asphalt"_s).setFocus(Qt::TabFocusReason);
    // The focused widget is looked up again for each key, since the previous key has moved the
    // focus to another color.
    for (const Qt::Key key : {Qt::Key_Down, Qt::Key_Right, Qt::Key_Up}) QTest::keyClick(page.focusWidget(), key);
    EXPECT_EQ(page.focusWidget()->accessibleName(), u"Baby Blue");
    QTest::keyClick(page.focusWidget(), Qt::Key_Space);
    EXPECT_TRUE(catalog.colors.lists().light.contains(u"Baby Blue"_s));
    QTest::keyClick(page.focusWidget(), Qt::Key_Tab);
    EXPECT_TRUE(panel(dark).isAncestorOf(page.focusWidget()));
}

TEST_F(PricesAndColorsTest, AppliesTypedPriceAndSavesItLater) {
    open();
    type_price(shirt, u"21.5"_s);
    EXPECT_EQ(price(u"STANDARD_TSHIRT", u"US"), 21.5);
    // The typed price is already in the catalog, but the delayed save hasn't run yet.
    EXPECT_FALSE(QFile::exists(AppPaths::PRICES_FILE()));
    EXPECT_TRUE(wait_for([] { return contents(AppPaths::PRICES_FILE()).contains("\"US\": 21.5"); }));
    EXPECT_EQ(price_box(shirt).text(), u"21.50");
}

TEST_F(PricesAndColorsTest, WheelScrollsTabBeforePrices) {
    page.resize(1000, 700);
    open();
    auto& prices = *page.findChild<QScrollArea*>(u"PriceScrollArea"_s);
    auto& tab = *qobject_cast<QScrollArea*>(page.findChild<QTabWidget*>()->currentWidget());
    tab.ensureWidgetVisible(&price_box(shirt));
    // Stops at the first notch that moves the price list. The limit of 100 notches ends the loop
    // if the list never moves, and the next check then fails.
    for (int notch = 0; notch < 100 && prices.verticalScrollBar()->value() == 0; ++notch) turn_wheel(price_box(shirt));
    EXPECT_GT(prices.verticalScrollBar()->value(), 0);
    const QWidget& block = *prices.parentWidget();
    // mapTo() gives the top left corner of the block in viewport coordinates. The whole block must
    // be in view by the time its list scrolls, which shows that the tab used the wheel first.
    EXPECT_TRUE(tab.viewport()->rect().contains(QRect(block.mapTo(tab.viewport(), QPoint()), block.size())));
}

TEST_F(PricesAndColorsTest, ChangesAllPricesOrThoseOfOneProduct) {
    open();
    const QWidget& raglan = panel(u"Raglan"_s);
    const double raglan_before = price(u"RAGLAN", u"US");
    control(raglan, u"Raise the prices of Raglan"_s).click();
    EXPECT_EQ(price(u"RAGLAN", u"US"), raglan_before + 1);
    EXPECT_EQ(price_box(shirt).value(), 19.99);

    // The step is 1, so Raglan returns to its starting price after +1 and -1, while the shirt goes
    // from 19.99 to 18.99.
    control(page, u"Lower all prices"_s).click();
    EXPECT_EQ(price(u"RAGLAN", u"US"), raglan_before);
    EXPECT_EQ(price_box(shirt).value(), 18.99);
    EXPECT_EQ(price_box(shirt_minimum).value(), 12.38);

    control(panel(u"Standard T-shirt"_s), u"Reset to Factory"_s).click();
    EXPECT_EQ(price_box(shirt).value(), 19.99);
    EXPECT_TRUE(wait_for([] { return QFile::exists(AppPaths::PRICES_FILE()); }));
}

TEST_F(PricesAndColorsTest, AsksBeforeResettingAllPrices) {
    open();
    type_price(shirt, u"30"_s);
    auto& step = control<NumberBox>(panel(u"Raglan"_s), u"Price step"_s);
    step.setValue(5);
    const QString reset = u"Reset All Product Prices to Factory Defaults"_s;
    user.answer = [](QDialog&) { return QDialog::Rejected; };
    control(page, reset).click();
    EXPECT_EQ(price_box(shirt).value(), 30);

    user.answer = {};
    // Puts the price file on disk. Without this, the last check could pass even if the reset
    // didn't delete the file.
    ASSERT_TRUE(catalog.prices.save());
    control(page, reset).click();
    EXPECT_EQ(user.dialogs.last().title, u"Confirm Reset All Prices");
    EXPECT_EQ(price_box(shirt).value(), 19.99);
    EXPECT_EQ(step.value(), 1);
    EXPECT_FALSE(QFile::exists(AppPaths::PRICES_FILE()));
}

TEST_F(PricesAndColorsTest, ReportsUnsavedPricesAndColors) {
    if (!FullDisk::is_supported()) GTEST_SKIP();
    open();
    EXPECT_TRUE(page.save(Page::CloseReason::ByUser).isEmpty());
    {
        const FullDisk full;
        EXPECT_TRUE(page.save(Page::CloseReason::ByUser).isEmpty()) << "nothing was changed";
        type_price(shirt, u"30"_s);
        click(panel(light), u"Black"_s);
        // The color error is there right after the click, since colors are saved at once. The
        // price error appears only when the delayed save has run, hence the waiting.
        EXPECT_TRUE(page_shows(u"✗ Your latest preferred colors could not be saved: "_s));
        EXPECT_TRUE(wait_for([this] { return page_shows(u"✗ Your latest prices could not be saved: "_s); }));
        EXPECT_EQ(page.save(Page::CloseReason::ByUser),
                  QStringList({u"Your latest default prices could not be saved."_s,
                               u"Your latest preferred colors could not be saved."_s}));
    }
    type_price(shirt, u"31"_s);
    // Saves without waiting for the delay. The empty result covers the colors as well, which
    // couldn't be saved above.
    EXPECT_TRUE(page.save(Page::CloseReason::ByUser).isEmpty());
    EXPECT_TRUE(contents(AppPaths::PRICES_FILE()).contains("\"US\": 31.0"));
    EXPECT_TRUE(wait_for([this] { return !page_shows(u"✗ Your latest prices"_s); }));
}

TEST_F(PricesAndColorsTest, ShowsRestoredValuesWithoutSavingThem) {
    open();
    // Leaves a price waiting for the delayed save when the backup arrives. That save must not
    // overwrite the restored file, which the end of the test checks.
    type_price(shirt, u"30"_s);
    const QByteArray prices = R"({"STANDARD_TSHIRT": {"minimum": {"US": 11.0}}})";
    // Covers two special cases: a list without colors, although clicking can't remove the last
    // one, and a name that no checked swatch will show.
    const QByteArray colors = R"({"light": [], "dark": ["Olive", "Unknown"]})";
    ::put(AppPaths::PRICES_FILE(), prices);
    ::put(AppPaths::COLORS_FILE(), colors);
    emit page.findChild<BackupActions*>()->imported(backup_items());

    EXPECT_EQ(color_refreshes, 1) << "the cards use the restored settings";
    EXPECT_EQ(price_box(shirt_minimum).value(), 11);
    EXPECT_EQ(price_box(shirt).value(), 19.99) << "the factory default, because the backup has no price";
    const auto chosen = [this](const QString& group) {
        QStringList names;
        for (const auto* const swatch : panel(group).findChildren<ColorButton*>())
            if (swatch->isChecked()) names.append(swatch->accessibleName());
        return names;
    };
    EXPECT_EQ(chosen(light), QStringList());
    EXPECT_EQ(chosen(dark), QStringList{u"Olive"_s});
    QTest::qWait(1200);  // longer than the delay before changes are saved
    EXPECT_EQ(contents(AppPaths::PRICES_FILE()), prices);
    EXPECT_EQ(contents(AppPaths::COLORS_FILE()), colors);
}
