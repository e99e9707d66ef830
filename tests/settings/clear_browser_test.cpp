#include "automation/browser/browser_profile.h"
#include "foundation/app_paths.h"
#include "settings/clear_browser_button.h"
#include "settings_fixture.h"

#include <QDir>

#include <thread>

using namespace Qt::StringLiterals;

namespace {

class ClearBrowserTest : public testing::Test {
protected:
    ClearBrowserTest() {
        AppPaths::init_dirs();
        put(AppPaths::CHROME_PROFILE() + u"/Cookies"_s, "sign-in");
        QFile::link(u"nowhere"_s, AppPaths::CHROME_PROFILE() + u"/SingletonLock"_s);
        show_active(clear);
    }
    void click_clear() { QTest::mouseClick(&clear, Qt::LeftButton); }
    bool has_shown(const QString& title) {
        return wait_for([&] { return user.dialogs.last().title == title && clear.isEnabled(); });
    }
    static QStringList profiles() {
        return QDir(AppPaths::UPLOADER_DIR()).entryList({u"chrome_profile*"_s}, QDir::AllEntries);
    }

    FakeUser user;
    bool is_automation_active = false;
    std::function<void()> closed;
    ClearBrowserButton clear{{.is_in_use = [this] { return is_automation_active; },
                              .close = [this](const std::function<void()>& callback) { closed = callback; }}};
};

}  // namespace

TEST_F(ClearBrowserTest, RemovesProfileAfterBrowserHasClosed) {
    click_clear();
    EXPECT_EQ(user.dialogs.last().title, u"Confirm Clear Browser Data"_s);
    ASSERT_TRUE(closed);
    EXPECT_FALSE(clear.isEnabled());
    EXPECT_EQ(profiles().size(), 1);

    std::thread(closed).join();
    EXPECT_TRUE(has_shown(u"Success"_s));
    EXPECT_TRUE(profiles().isEmpty());

    click_clear();
    closed();
    EXPECT_TRUE(has_shown(u"No Data Found"_s));
}

TEST_F(ClearBrowserTest, RemovesNothingUnlessConfirmed) {
    user.answer = [](QDialog&) { return QDialog::Rejected; };
    click_clear();
    EXPECT_EQ(user.dialogs.size(), 1);
    EXPECT_FALSE(closed);
    EXPECT_EQ(profiles().size(), 1);
}

TEST_F(ClearBrowserTest, KeepsProfileWhileBrowserIsInUse) {
    is_automation_active = true;
    click_clear();
    EXPECT_TRUE(has_shown(u"Browser in Use"_s));
    EXPECT_FALSE(closed);

    is_automation_active = false;
    click_clear();
    is_automation_active = true;  // the user starts a run while the browser is closing
    closed();
    EXPECT_TRUE(has_shown(u"Browser in Use"_s));
    EXPECT_EQ(profiles().size(), 1);
}

TEST_F(ClearBrowserTest, RemovesLeftoverProfilesAtNextStart) {
    for (int i = 0; i < 2; ++i) {
        AppPaths::init_dirs();
        EXPECT_TRUE(QDir(browser_profile::move_away()).exists());
    }
    AppPaths::init_dirs();
    EXPECT_EQ(profiles().size(), 3);
    browser_profile::remove_leftovers();
    EXPECT_EQ(profiles(), QStringList{u"chrome_profile"_s});
}
