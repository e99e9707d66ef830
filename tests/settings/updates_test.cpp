#include "settings/update_block.h"
#include "settings_fixture.h"

using namespace Qt::StringLiterals;

namespace {

class UpdatesTest : public SettingsTest {
protected:
    QWidget page;
};

}  // namespace

TEST_F(UpdatesTest, DisablesCheckWithoutServer) {
    UpdateActions updates(settings, &page);
    UpdateBlock block(settings, updates);
    open_block(block);
    EXPECT_FALSE(control(block, u"Check for Updates"_s).isEnabled());
    click(block, u"Check for Updates"_s);
    EXPECT_TRUE(find_control<QLabel>(block, u"Not available in this version"_s));
}

TEST_F(UpdatesTest, CanCheckAgainAfterFailure) {
    qputenv("VANTRELLE_VENDOR_URL", "http://127.0.0.1:1");
    qputenv("VANTRELLE_VENDOR_KEY", "key");
    UpdateActions updates(settings, &page);
    UpdateBlock block(settings, updates);
    open_block(block);
    click(block, u"Check for Updates"_s);
    EXPECT_FALSE(control(block, u"Checking..."_s).isEnabled());
    EXPECT_TRUE(wait_for([&] { return find_control<QLabel>(block, u"Check failed"_s); }));
    EXPECT_TRUE(control(block, u"Check for Updates"_s).isEnabled());
}
