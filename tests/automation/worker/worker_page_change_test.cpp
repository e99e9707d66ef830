#include "support/faulty_driver.h"
#include "worker_fixture.h"

using namespace Qt::StringLiterals;

/// If the page changes during a command, the driver reports an error, even if it has executed the command.
TEST_F(WorkerTest, ContinuesIfPageChangesDuringCommand) {
    const std::string navigation_error = "aborted by navigation: loader has changed while resolving nodes";
    const QStringList buttons_to_other_pages{u"continue"_s, u"signInSubmit"_s, u"draft-button"_s};
    int searches = 0;
    int clicks = 0;
    const FaultyDriver driver([&](httplib::Client& real_driver, const httplib::Request& command) {
        if (command.path.ends_with("/elements")) return ++searches % 5 == 0 ? navigation_error : std::string();
        if (!command.path.ends_with("/click")) return std::string();
        const std::string element = command.path.substr(0, command.path.size() - std::string("/click").size());
        const auto id = real_driver.Get(element + "/attribute/id");
        if (!id || !buttons_to_other_pages.contains(json::to_text(Json::parse(id->body).at("value"))))
            return std::string();
        ++clicks;
        return navigation_error;
    });
    webdriver::Options options = headless_options();
    options.driver_path = FaultyDriver::path();
    options.arguments.append(site_.chrome_argument());
    browser_ = std::make_shared<BrowserSession>(std::make_unique<webdriver::Session>(options));

    use_template(R"({"RAGLAN": {"enabled": true, "markets": ["US"], "prices": {"US": 25.5}}})");
    const Result result = run();
    EXPECT_EQ(result.error, QString());
    EXPECT_EQ(warnings(), QStringList());
    EXPECT_EQ(clicks, 3) << "no click may be repeated";
    ASSERT_EQ(site_.designs().size(), 1);
    EXPECT_EQ(site_.designs().first().saves, 1);
    EXPECT_EQ(site_.designs().first().product(u"RAGLAN").prices.value(u"US"_s), u"25.5"_s);
}
