#include "settings/update_block.h"
#include "settings_fixture.h"

using namespace Qt::StringLiterals;

namespace {

class UpdatesTest : public SettingsTest {
protected:
    static bool says(const UpdateBlock& block, const QString& text) {
        return std::ranges::any_of(block.findChildren<QLabel*>(),
                                   [&](const QLabel* label) { return label->text() == text; });
    }

    QWidget page;
};

}  // namespace

TEST_F(UpdatesTest, AskNobodyWithoutAServer) {
    UpdateActions updates(settings, &page);
    UpdateBlock block(settings, updates);
    come_to(block);
    EXPECT_FALSE(control(block, u"Check for Updates"_s).isEnabled());
    click(block, u"Check for Updates"_s);
    EXPECT_TRUE(says(block, u"Not configured"_s));
}

TEST_F(UpdatesTest, CanBeAskedForAgainAfterAFailure) {
    qputenv("VANTRELLE_MAKER_URL", "http://127.0.0.1:1");
    qputenv("VANTRELLE_MAKER_KEY", "key");
    UpdateActions updates(settings, &page);
    UpdateBlock block(settings, updates);
    come_to(block);
    click(block, u"Check for Updates"_s);
    EXPECT_FALSE(control(block, u"Checking..."_s).isEnabled());
    EXPECT_TRUE(wait_for([&] { return says(block, u"Check failed"_s); }));
    EXPECT_TRUE(control(block, u"Check for Updates"_s).isEnabled());
}
