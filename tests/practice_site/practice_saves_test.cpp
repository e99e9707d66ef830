#include "visitor.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(PracticeSite, ShowsSavesAfterDelay) {
    FlawlessSite site;
    PracticeSwitches switches = switches_without_sign_in();
    switches.new_design_delay = switches.edit_delay = std::chrono::hours(1);
    site.set(switches);
    Visitor visitor(site);
    const auto brand = u"div#en [formcontrolname='brandName']"_s;
    const auto reload = [&] { visitor.open(visitor.path()); };

    visitor.open(u"/designs/new"_s);
    visitor.click(u"#draft-button"_s);
    visitor.wait_for_path(u"/edit"_s);
    reload();
    visitor.find(u"main .problem"_s);
    switches.new_design_delay = std::chrono::seconds(0);
    site.set(switches);
    reload();
    visitor.type(brand, u"Night Cat"_s);
    visitor.click(u"#draft-button"_s);
    visitor.wait_for(u"the second save"_s, [&] { return site.designs().first().saves == 2; });
    reload();
    EXPECT_EQ(visitor.value(brand), QString());
    switches.edit_delay = std::chrono::seconds(0);
    site.set(switches);
    reload();
    EXPECT_EQ(visitor.value(brand), u"Night Cat");

    switches.published_without_form = true;
    site.set(switches);
    visitor.browser().open(site.add_design({.action = u"publish"_s}));
    visitor.find(u"main h1"_s);
    EXPECT_FALSE(visitor.has(u"#app"_s));
}

TEST(PracticeSite, ShowsEditUrlOfRejectedDesign) {
    FlawlessSite site;
    PracticeSwitches switches = switches_without_sign_in();
    switches.address_first = true;
    switches.refusal = R"({"error": "The title is taken."})";
    site.set(switches);
    Visitor visitor(site);
    visitor.open(u"/designs/new"_s);
    visitor.click(u"#draft-button"_s);
    visitor.wait_for(u"the error message"_s,
                     [&] { return visitor.find(u".message"_s).text() == u"The title is taken."; });
    EXPECT_TRUE(visitor.path().endsWith(u"/edit"));
    EXPECT_TRUE(site.designs().isEmpty());

    switches.refusal.clear();
    site.set(switches);
    const QString path = visitor.path();
    visitor.click(u"#draft-button"_s);
    visitor.wait_for(u"the save"_s, [&] { return site.designs().size() == 1; });
    EXPECT_EQ(path, u"/designs/%1/edit"_s.arg(site.designs().first().id));
}

TEST(PracticeSite, AutosavesDraftWithProducts) {
    FlawlessSite site;
    PracticeSwitches switches = switches_without_sign_in();
    switches.autosaves = true;
    site.set(switches);
    Visitor visitor(site);
    visitor.open(u"/designs/new"_s);
    visitor.type(u"input[type='file']"_s, picture(u"front.png"_s, Qt::red));
    visitor.select({u"TOTE_BAG-US"_s});
    visitor.find(u"button.TOTE_BAG-edit-btn"_s);  // waits, because this button moves the next one down
    visitor.type(u"#en [formcontrolname='title']"_s, u"Cat"_s);
    visitor.wait_for(u"the draft"_s, [&] {
        const QList<PracticeDesign> designs = site.designs();
        return !designs.isEmpty() && designs.first().texts.value(u"en").title == u"Cat";
    });

    visitor.open(visitor.path());
    visitor.click(u"button.TOTE_BAG-edit-btn"_s);
    visitor.find(u".print-area img.print"_s);
    EXPECT_EQ(site.designs().size(), 1);
    EXPECT_EQ(site.designs().first().products.size(), 1);
}

TEST(PracticeSite, SendsOnlyAnalyticsWhenDraftIsRejected) {
    FlawlessSite site;
    PracticeSwitches switches = switches_without_sign_in();
    switches.required_field = practice::RequiredField::LastClick;
    switches.click_report_delay = std::chrono::milliseconds(50);
    switches.reports_errors = true;
    switches.fetch_variant = practice::FetchVariant::Fetch;
    site.set(switches);
    Visitor visitor(site);
    visitor.browser().add_preload_script(
        uR"(
        const { fetch } = window;
        window.posted = [];
        if (window === top) window.fetch = (address, options) => {
            if (options?.method === 'POST') posted.push(address);
            return fetch(address, options);
        };
    )"_s);
    const auto reports =
        uR"(
        const names = performance.getEntriesByType('resource').map(entry => entry.name);
        return names.filter(name => name.startsWith('https://127.0.0.1:')).length;
    )"_s;
    for (const QString& address : {site.address(u"/designs/new"_s), site.add_design({})}) {
        SCOPED_TRACE(address.toStdString());
        visitor.browser().open(address);
        visitor.click(u"#draft-button"_s);
        visitor.click(u"#draft-button"_s);
        visitor.wait_for(u"the reports"_s,
                         [&] { return visitor.browser().execute_idempotent_script(reports) == Json(3); });
        visitor.wait_for(u"the analytics requests"_s, [&] {
            return visitor.browser().execute_idempotent_script(u"return posted;"_s) ==
                   Json({"/api/analytics/click", "/api/analytics/click"});
        });
        EXPECT_EQ(visitor.find(u".message"_s).text(), u"Choose an age group.");
    }
    EXPECT_EQ(site.designs().first().saves, 0);
}
