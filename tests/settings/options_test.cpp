#include "settings/login_block.h"
#include "settings/settings_tab.h"
#include "settings_page_fixture.h"
#include "widgets/number_box.h"
#include "widgets/toggle_switch.h"

#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QScrollArea>
#include <QScrollBar>
#include <QSlider>

using namespace Qt::StringLiterals;

namespace {

class OptionsTest : public SettingsPageTest {
protected:
    bool is_on(const QString& title) { return control<ToggleSwitch>(page, title).isChecked(); }
};

}  // namespace

TEST_F(OptionsTest, OpeningPageWritesNothing) {
    show_active(page);
    reopen_page();
    open_tab(u"Advanced Settings"_s);
    EXPECT_EQ(control<NumberBox>(page, u"Page Load Timeout"_s).value(), 80000);
    open_tab(u"Marketplace"_s);
    EXPECT_TRUE(page_shows(u"1.0x (Normal)"_s));
    EXPECT_TRUE(settings.allKeys().isEmpty());
}

TEST_F(OptionsTest, ReportsNoFailureIfNothingWasChanged) {
    if (!FullDisk::is_supported()) GTEST_SKIP();
    put("AUTO_SAVE_ON_EXIT", true);
    put("SUBMIT_ACTION", u"publish"_s);
    settings.sync();
    const FullDisk full;
    show_active(page);
    open_tab(u"Marketplace"_s);
    EXPECT_TRUE(is_on(u"Final Automation Action"_s));
    EXPECT_EQ(page.save(Page::CloseReason::ByUser), QStringList());
}

TEST_F(OptionsTest, ReportsUnsavedSettingsOnClose) {
    if (!FullDisk::is_supported()) GTEST_SKIP();
    put("AUTO_SAVE_ON_EXIT", true);
    {
        const FullDisk full;
        EXPECT_EQ(page.save(Page::CloseReason::ByUser),
                  QStringList{u"Your latest changes to the settings could not be saved."_s});
    }
    EXPECT_EQ(page.save(Page::CloseReason::ByUser), QStringList());
    EXPECT_TRUE(file_has_line("AUTO_SAVE_ON_EXIT=true"));
}

TEST_F(OptionsTest, StoresSwitchesImmediately) {
    const struct {
        QString tab, title;
        const char* key;
    } cases[] = {
        {u"General"_s, u"Auto-save Cards on Exit"_s, "AUTO_SAVE_ON_EXIT"},
        {u"General"_s, u"Close Browser After Queue"_s, "CLOSE_BROWSER_AFTER_QUEUE"},
        {u"Marketplace"_s, u"Use Marketplace Auto-Translation"_s, "USE_MARKETPLACE_TRANSLATION"},
        {u"Marketplace"_s, u"Auto-Trim Over-Length Text"_s, "TRUNCATE_FIELD_LIMITS"},
    };
    show_active(page);
    for (const auto& [tab, title, key] : cases) {
        open_tab(tab);
        for (const char* const value : {"=true", "=false"}) {
            click(page, title);
            EXPECT_TRUE(file_has_line((QByteArray(key) + value).constData())) << key << value;
        }
    }
    for (const QString& action : {u"publish"_s, u"draft"_s}) {
        click(page, u"Final Automation Action"_s);
        EXPECT_EQ(stored("SUBMIT_ACTION"), QVariant(action));
    }
}

TEST_F(OptionsTest, CreatesTabsOnDemandAndKeepsTheirInput) {
    show_active(page);
    EXPECT_EQ(page.findChildren<SettingsBlock*>().size(), 5);
    open_tab(u"API Settings"_s);
    type(page, u"Gemini API Key"_s, u"half a key"_s);
    open_tab(u"General"_s);
    open_tab(u"API Settings"_s);
    EXPECT_EQ(control<QLineEdit>(page, u"Gemini API Key"_s).text(), u"half a key"_s);
    EXPECT_EQ(page.findChildren<SettingsBlock*>().size(), 8);
}

TEST(SettingsTabTest, CentersOnlyControlsOfLimitedWidth) {
    auto* const narrow = new QWidget;
    narrow->setFixedWidth(100);
    auto* const wide = new QWidget;
    SettingsTab tab([&](SettingsTab& column) {
        for (QWidget* const block : {narrow, wide}) column.add(block);
    });
    tab.resize(600, 200);
    tab.open();
    tab.show();
    EXPECT_EQ(narrow->geometry().center().x(), tab.viewport()->rect().center().x());
    EXPECT_EQ(wide->width(), tab.viewport()->width());
}

TEST_F(OptionsTest, ReloadsStoredValuesWhenPageIsOpened) {
    show_active(page);
    open_tab(u"Marketplace"_s);
    put("AUTO_SAVE_ON_EXIT", u"no"_s);
    put("CLOSE_BROWSER_AFTER_QUEUE", u"yes"_s);
    put("SUBMIT_ACTION", u"publish"_s);
    put("TRUNCATE_FIELD_LIMITS", true);
    put("SKIP_UPLOAD_PRICING", true);
    put("DEFAULT_THUMBNAIL_BG_COLOR", u" Heather Grey "_s);
    reopen_page();

    EXPECT_TRUE(is_on(u"Final Automation Action"_s));
    EXPECT_TRUE(is_on(u"Auto-Trim Over-Length Text"_s));
    EXPECT_TRUE(
        wait_for([this] { return control<ToggleSwitch>(page, u"Final Automation Action"_s).handle_position() > 20; }));
    for (const auto* const box : page.findChildren<QCheckBox*>())
        EXPECT_EQ(box->isChecked(), box->text() == "Pricing"_L1) << box->text().toStdString();
    open_tab(u"General"_s);
    EXPECT_FALSE(is_on(u"Auto-save Cards on Exit"_s));
    EXPECT_TRUE(is_on(u"Close Browser After Queue"_s));
    EXPECT_EQ(control<QComboBox>(page, u"Default Color"_s).currentText(), u"Heather Grey"_s);

    put("SUBMIT_ACTION", u"Publish"_s);  // unknown value, treated as a draft
    put("DEFAULT_THUMBNAIL_BG_COLOR", u"heather grey"_s);
    reopen_page();
    EXPECT_EQ(control<QComboBox>(page, u"Default Color"_s).currentText(), u"Match App Theme"_s);
    EXPECT_EQ(stored("DEFAULT_THUMBNAIL_BG_COLOR"), QVariant(u"heather grey"_s));
    open_tab(u"Marketplace"_s);
    EXPECT_FALSE(is_on(u"Final Automation Action"_s));
}

TEST_F(OptionsTest, StoresEachSliderStepAndWritesFileLater) {
    show_active(page);
    open_tab(u"Marketplace"_s);
    auto& slider = control<QSlider>(page, u"Automation Speed"_s);
    const struct {
        Qt::Key key;
        double speed;
        QString text;
    } steps[] = {{Qt::Key_Right, 1.1, u"1.1x (Faster)"_s},
                 {Qt::Key_End, 2.0, u"2.0x (Faster)"_s},
                 {Qt::Key_Home, 0.5, u"0.5x (Safer)"_s},
                 {Qt::Key_PageUp, 0.6, u"0.6x (Safer)"_s}};
    for (const auto& [key, speed, text] : steps) {
        QTest::keyClick(&slider, key);
        EXPECT_EQ(stored("AUTOMATION_SPEED").toDouble(), speed);
        EXPECT_TRUE(page_shows(text)) << text.toStdString();
    }
    EXPECT_TRUE(wait_for([this] { return file_has_line("AUTOMATION_SPEED=0.6"); }));
}

TEST_F(OptionsTest, ClampsDisplayedSpeedButKeepsStoredValue) {
    const struct {
        QVariant speed;
        int tenths;
        QString text;
    } cases[] = {{3.0, 20, u"2.0x (Faster)"_s}, {0.1, 5, u"0.5x (Safer)"_s}, {u"fast"_s, 10, u"1.0x (Normal)"_s}};
    show_active(page);
    open_tab(u"Marketplace"_s);
    for (const auto& [speed, tenths, text] : cases) {
        put("AUTOMATION_SPEED", speed);
        reopen_page();
        EXPECT_EQ(control<QSlider>(page, u"Automation Speed"_s).value(), tenths);
        EXPECT_TRUE(page_shows(text)) << text.toStdString();
        EXPECT_EQ(stored("AUTOMATION_SPEED"), speed);
    }
}

TEST_F(OptionsTest, ChangingOneTimingStoresAll) {
    put("Advanced/page_load_timeout", 400000);  // above the maximum
    put("Advanced/price_delay", u"soon"_s);
    put("Advanced/upload_retries", 5);
    show_active(page);
    EXPECT_EQ(stored("Advanced/page_load_timeout").toInt(), 400000);

    open_tab(u"Advanced Settings"_s);
    auto& wait = control<NumberBox>(page, u"Login Wait"_s);
    wait.setFocus();
    wait.selectAll();
    QTest::keyClicks(&wait, u"1\t"_s);
    EXPECT_EQ(wait.text(), u"1"_s);  // the minimum is shown as a number, too

    const struct {
        const char* key;
        int value;
    } expected[] = {{"Advanced/safety_sleep", 500},   {"Advanced/price_delay", 300},
                    {"Advanced/default_timeout", 20}, {"Advanced/page_load_timeout", 300000},
                    {"Advanced/upload_timeout", 120}, {"Advanced/upload_retries", 5},
                    {"Advanced/login_wait", 1}};
    for (const auto& [key, value] : expected) EXPECT_EQ(stored(key), QVariant(value)) << key;
    EXPECT_TRUE(file_has_line("login_wait=1"));
}

TEST_F(OptionsTest, ChangingThumbnailColorUpdatesCards) {
    show_active(page);
    auto& combo = control<QComboBox>(page, u"Default Color"_s);
    QTest::keyClicks(&combo, u"Black"_s);
    EXPECT_EQ(stored("DEFAULT_THUMBNAIL_BG_COLOR"), QVariant(u"Black"_s));
    const int refreshes = color_refreshes;
    EXPECT_GT(refreshes, 0);

    QTest::keyClick(&combo, Qt::Key_Home);
    EXPECT_EQ(stored("DEFAULT_THUMBNAIL_BG_COLOR"), QVariant(u""_s));
    EXPECT_EQ(color_refreshes, refreshes + 1);
}

TEST_F(OptionsTest, KeepsFocusInLoginBlockAfterEditAndSave) {
    StoredLogin(settings).save(u"seller@example.com"_s, u"secret"_s);
    show_active(page);
    open_tab(u"Marketplace"_s);
    const auto& login = *page.findChild<LoginBlock*>();
    ASSERT_TRUE(wait_for([&] { return masked_values(login).size() == 2; }));
    click(login, u"Edit"_s);
    QTest::keyClicks(QApplication::focusWidget(), u"a b"_s);
    EXPECT_EQ(control<QLineEdit>(login, u"Email"_s).text(), u"a b"_s);

    type(login, u"Email"_s, u"new@example.com"_s);
    click(login, u"Save (Encrypted)"_s);
    EXPECT_TRUE(control(login, u"Edit"_s).hasFocus());  // not "Delete", which doesn't ask for confirmation
}

TEST_F(OptionsTest, ShowsBlocksCompletelyInSmallestWindow) {
    page.resize(1070, 940);
    show_active(page);
    page.resize(548, 540);  // size of the page next to the expanded sidebar in a window of 800 x 600
    auto* const tabs = page.findChild<QTabWidget*>();
    const QTabBar& bar = *tabs->tabBar();
    EXPECT_TRUE(wait_for([&] { return bar.tabRect(bar.count() - 1).right() < bar.width(); }));
    for (int i = 0; i < tabs->count(); ++i) {
        tabs->setCurrentIndex(i);
        const auto* const area = qobject_cast<QScrollArea*>(tabs->widget(i));
        EXPECT_TRUE(wait_for([&] { return area->verticalScrollBar()->maximum() > 0; }));
        EXPECT_EQ(area->horizontalScrollBar()->maximum(), 0) << tabs->tabText(i).toStdString();
    }
}
