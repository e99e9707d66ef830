#include "support/spoilt_driver.h"
#include "worker_fixture.h"

using namespace Qt::StringLiterals;

/// A driver that is asked while one page gives way to the next says so, whatever it has done.
TEST_F(Worker, GoesOnWhenPagesGiveWayUnderItsCommands) {
    const std::string left_page = "aborted by navigation: loader has changed while resolving nodes";
    const QStringList buttons_to_other_pages{u"continue"_s, u"signInSubmit"_s, u"draft-button"_s};
    int looks = 0;
    int clicks = 0;
    const SpoiltDriver driver([&](httplib::Client& real, const httplib::Request& command) {
        if (command.path.ends_with("/elements")) return ++looks % 5 == 0 ? left_page : std::string();
        if (!command.path.ends_with("/click")) return std::string();
        const std::string element = command.path.substr(0, command.path.size() - std::string("/click").size());
        const auto id = real.Get(element + "/attribute/id");
        if (!id || !buttons_to_other_pages.contains(json::to_text(Json::parse(id->body).at("value"))))
            return std::string();
        ++clicks;
        return left_page;
    });
    webdriver::Options options = headless_options();
    options.driver_path = SpoiltDriver::path();
    options.arguments.append(site_.chrome_argument());
    browser_ = std::make_shared<BrowserSession>(std::make_unique<webdriver::Session>(options));

    use_template(R"({"RAGLAN": {"enabled": true, "markets": ["US"], "prices": {"US": 25.5}}})");
    const Result result = run();
    EXPECT_EQ(result.error, QString());
    EXPECT_EQ(warnings(), QStringList());
    EXPECT_EQ(clicks, 3) << "none is made again";
    ASSERT_EQ(site_.designs().size(), 1);
    EXPECT_EQ(site_.designs().first().saves, 1);
    EXPECT_EQ(site_.designs().first().product(u"RAGLAN").prices.value(u"US"_s), u"25.5"_s);
}
