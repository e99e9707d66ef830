#include "visitor.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(PracticeSite, AcceptsEveryKindOfPublishingRequest) {
    struct Case {
        const char* name;
        void (*set_switches)(PracticeSwitches&);
        QString url_part;  ///< text expected in the URL of one of the page's requests
    };
    const Case cases[] = {
        {"one address", [](auto& switches) { switches.uses_single_url = true; }, u"/api/all"_s},
        {"another host", [](auto& switches) { switches.other_host = true; }, u"https://api.localhost:"_s},
        {"page as response", [](auto& switches) { switches.redirects_publication = true; }, u"/designs/new"_s},
        {"validation request", [](auto& switches) { switches.validation_time = std::chrono::seconds(1); },
         u"analytics/Accepted"_s},
        {"analytics requests", [](auto& switches) { switches.analytics_interval = std::chrono::milliseconds(50); },
         u"analytics/Accepted"_s},
        {"null error", [](auto& switches) { switches.null_errors = true; }, u"/designs/new"_s},
    };
    FlawlessSite site;
    Visitor visitor(site);
    visitor.open(u"/designs/new"_s);
    visitor.sign_in();
    visitor.find(u"a.create"_s);
    for (const Case& test_case : cases) {
        SCOPED_TRACE(test_case.name);
        PracticeSwitches switches;
        switches.design_links = 1;
        test_case.set_switches(switches);
        site.set(switches);
        const qsizetype before = site.designs().size();
        visitor.open(u"/designs/new"_s);
        visitor.publish();
        visitor.find(u"button#redirect-manage"_s);
        ASSERT_EQ(site.designs().size(), before + 1);
        visitor.find(u"a[href='/designs/%1/edit']"_s.arg(site.designs().last().id));
        const Json sent = visitor.browser().execute_idempotent_script(
            u"return performance.getEntriesByType('resource').map(entry => entry.name).join(' ');"_s);
        EXPECT_TRUE(json::to_text(sent).contains(test_case.url_part)) << qPrintable(json::to_text(sent));
    }
}

TEST(PracticeSite, ChangesOrIgnoresInput) {
    FlawlessSite site;
    PracticeSwitches switches = switches_without_sign_in();
    switches.redraws_boxes = true;
    switches.redraws_products = practice::ProductRedraw::ForgetsPrices;
    switches.added_product = u"TUMBLER-US"_s;
    switches.hidden_duplicates = true;
    switches.controls_texts = true;
    switches.keeps_front_artwork = true;
    switches.digits_only = true;
    switches.first_upload = practice::UploadFault::Aborted;
    switches.rounds_prices = true;
    switches.translated_languages = {u"fr"_s};
    switches.offers_last_texts = true;
    site.set(switches);
    Visitor visitor(site);
    visitor.open(u"/designs/new"_s);
    visitor.type(u"input[type='file']"_s, picture(u"lost.png"_s, Qt::blue));
    visitor.type(u"input[type='file']"_s, picture(u"front.png"_s, Qt::red));
    visitor.find(u".artwork img"_s);

    visitor.select({u"STANDARD_TSHIRT-US"_s, u"STANDARD_TSHIRT-JP"_s});
    visitor.find(u"button.TUMBLER-edit-btn"_s);
    visitor.select({u"STANDARD_TSHIRT-US"_s, u"STANDARD_TSHIRT-JP"_s});
    visitor.wait_for(u"the tumbler to be removed"_s, [&] { return !visitor.has(u"button.TUMBLER-edit-btn"_s); });

    visitor.click(u"button.STANDARD_TSHIRT-edit-btn"_s);
    const auto box = visitor.find(u"colorcheckbox"_s);
    box.click();
    EXPECT_THROW(box.click(), webdriver::WebDriverError);
    visitor.click(u"img.delete-button"_s);
    visitor.find(u"price-editor[data-market=JP] input[hidden] + input"_s).clear();
    visitor.type(u"price-editor[data-market=JP] input[hidden] + input"_s, u"2500.0"_s);
    EXPECT_EQ(visitor.value(u"price-editor[data-market=JP] input[hidden] + input"_s), u"25000");

    visitor.type(u"#en input[hidden] + [formcontrolname='title']"_s, u"Cat"_s);
    visitor.wait_for(u"the products to be redrawn"_s, [&] { return !visitor.has(u"price-editor"_s); });
    visitor.click(u"#draft-button"_s);
    visitor.wait_for_path(u"/edit"_s);

    const PracticeDesign design = site.designs().value(0);
    const PracticeProduct shirt = design.product(u"STANDARD_TSHIRT");
    EXPECT_EQ(design.products.size(), 1);
    EXPECT_EQ(shirt.front.artwork->name, u"front.png");
    EXPECT_NE(shirt.prices.value(u"JP"), u"25000");
    EXPECT_FALSE(shirt.prices.value(u"US").contains(u'.'));
    EXPECT_EQ(design.texts.keys(), QStringList({u"en"_s, u"fr"_s}));

    visitor.open(u"/designs/new"_s);
    const QString title = u"#en input:not([hidden])[formcontrolname='title']"_s;
    EXPECT_EQ(visitor.value(title), u"Cat");
    visitor.browser().execute_script(
        uR"(
        arguments[0].value = 'Dog';
        arguments[0].dispatchEvent(new Event('input', { bubbles: true }));
    )"_s,
        {visitor.find(title)});
    visitor.wait_for(u"the form to revert the text"_s, [&] { return visitor.value(title) == u"Cat"; });
}

TEST(PracticeSite, ImitatesPhishingOutagesAndSurveys) {
    FlawlessSite site;
    PracticeSwitches switches;
    switches.foreign_sign_in = true;
    site.set(switches);
    Visitor visitor(site);
    visitor.open(u"/designs/new"_s);
    EXPECT_TRUE(visitor.browser().current_url().startsWith(u"http://127.0.0.1:"));
    visitor.type(u"#ap_email"_s, u"x"_s);
    visitor.wait_for(u"the phishing page to record the input"_s,
                     [&] { return site.phished_texts() == QStringList{u"x"_s}; });

    switches = switches_without_sign_in();
    switches.survey_target = u".submission"_s;
    switches.decoys = true;
    site.set(switches);
    site.go_offline();
    EXPECT_THROW(visitor.open(u"/designs/new"_s), webdriver::WebDriverError);
    site.go_online();
    visitor.open(u"/designs/new"_s);
    visitor.find(u"input[name='email']"_s);
    visitor.find(u".survey"_s);
    EXPECT_THROW(visitor.click(u"#draft-button"_s), webdriver::WebDriverError);
    visitor.click(u".survey [aria-label='Close']"_s);
    EXPECT_EQ(site.answered_surveys(), 0);
    visitor.click(u"#draft-button"_s);
    visitor.wait_for_path(u"/edit"_s);
}
