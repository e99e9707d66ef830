/*
 * Runs the update check from its button with no server, an unreachable one and a local one, and
 * follows the labels and the enabled state of the button. Environment variables choose the server
 * and are set before UpdateActions is created.
 */
#include "settings/update_block.h"
#include "settings/update_notification_dialog.h"
#include "settings_fixture.h"
#include "support/local_server.h"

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
    // Nothing normally listens on this port, so the request fails without a network.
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

TEST_F(UpdatesTest, OffersSkippedVersionIfUserAsksDuringSilentCheck) {
    std::promise<void> clicked;
    LocalServer server;
    server.site.Post(".*", [&](const httplib::Request&, httplib::Response& response) {
        // Holds back the reply until the click has happened, so the click comes before the silent
        // check can finish. get_future() may be called only once per promise, so this handler can
        // answer only one request.
        clicked.get_future().wait();
        response.set_content(R"({"update_available": true, "latest_version": "9.0"})", "application/json");
    });
    server.start();
    qputenv("VANTRELLE_VENDOR_URL", server.url({}).toUtf8());
    qputenv("VANTRELLE_VENDOR_KEY", "key");
    // Marks the very version that the server offers as skipped; the click must still announce it.
    QSettings().setValue(UPDATE_SKIPPED_VERSION, u"9.0"_s);
    UpdateActions updates(settings, &page);
    UpdateBlock block(settings, updates);
    open_block(block);
    updates.check_for_updates(true);
    click(block, u"Check for Updates"_s);
    clicked.set_value();
    EXPECT_TRUE(wait_for([&] { return updates.last_check().isValid(); }));
    EXPECT_TRUE(find_control<QLabel>(block, u"Update available!"_s));
}
