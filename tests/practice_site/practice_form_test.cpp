#include "catalog/product_data.h"
#include "visitor.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

const QString HEADER = u"button[aria-controls='%1']"_s;
const QString TITLE = u"#%1.collapse.show [formcontrolname='title']"_s;

}  // namespace

TEST(PracticeSite, RemovesClosedSectionsFromPage) {
    FlawlessSite site;
    site.set(switches_without_sign_in());
    Visitor visitor(site);
    visitor.open(u"/designs/new"_s);
    visitor.type(TITLE.arg(u"en"_s), u"Cat"_s);
    EXPECT_FALSE(visitor.has(u"#de"_s));

    // A single script clicks and reads, since the section may be open by the next command.
    const QString open_section = u"arguments[0].click(); return document.querySelector('#de').className;"_s;
    EXPECT_EQ(visitor.browser().execute_script(open_section, {visitor.find(HEADER.arg(u"de"_s))}), Json("collapsing"));
    visitor.type(TITLE.arg(u"de"_s), u"Katze"_s);
    visitor.click(HEADER.arg(u"en"_s));
    visitor.wait_for(u"the English section to close"_s, [&] { return !visitor.has(u"#en"_s); });
    EXPECT_EQ(visitor.value(TITLE.arg(u"de"_s)), u"Katze");

    visitor.click(u"#draft-button"_s);
    visitor.wait_for(u"the save"_s, [&] { return site.designs().size() == 1; });
    const PracticeDesign design = site.designs().first();
    EXPECT_EQ(design.texts.value(u"en"_s).title, u"Cat");
    EXPECT_EQ(design.texts.value(u"de"_s).title, u"Katze");
}

TEST(PracticeSite, OpensOneSectionAndKeepsOthers) {
    FlawlessSite site;
    PracticeSwitches switches = switches_without_sign_in();
    switches.starts_with_closed_sections = true;
    switches.opens_one_section = true;
    switches.keeps_closed_sections = true;
    site.set(switches);
    Visitor visitor(site);
    visitor.open(u"/designs/new"_s);
    for (const QString& code : {u"en"_s, u"de"_s}) {
        EXPECT_FALSE(visitor.find(u"#"_s + code).is_displayed());
        visitor.click(HEADER.arg(code));
        visitor.type(TITLE.arg(code), u"Cat"_s);
    }
    visitor.find(u"#en.collapse:not(.show)"_s);
    EXPECT_EQ(visitor.value(u"#en [formcontrolname='title']"_s), u"Cat");
}

TEST(PracticeSite, ReusesElementsForNextProductOfSameKind) {
    FlawlessSite site;
    site.set(switches_without_sign_in());
    Visitor visitor(site);
    visitor.open(u"/designs/new"_s);
    visitor.select({u"STANDARD_TSHIRT-US"_s, u"RAGLAN-US"_s});
    visitor.click(u"button.STANDARD_TSHIRT-edit-btn"_s);
    const auto price = visitor.find(u"price-editor input"_s);
    const auto color = visitor.find(u"colorcheckbox"_s);
    price.send_keys(u"1"_s);
    visitor.click(u"button.RAGLAN-edit-btn"_s);
    visitor.find(webdriver::Locator::xpath(u"//h3[.='%1']"_s.arg(ProductData::title(u"RAGLAN"))));
    price.send_keys(u"2"_s);
    color.click();
    EXPECT_EQ(price.attribute(u"value"_s), std::nullopt);

    visitor.click(u"#draft-button"_s);
    visitor.wait_for(u"the save"_s, [&] { return site.designs().size() == 1; });
    const PracticeDesign design = site.designs().first();
    EXPECT_TRUE(design.product(u"STANDARD_TSHIRT").prices.value(u"US").endsWith(u'1'));
    EXPECT_TRUE(design.product(u"RAGLAN").prices.value(u"US").endsWith(u'2'));
    EXPECT_EQ(design.product(u"STANDARD_TSHIRT").colors.size(), design.product(u"RAGLAN").colors.size() + 1);
}

TEST(PracticeSite, RendersPageAgainAfterFirstSave) {
    FlawlessSite site;
    site.set(switches_without_sign_in());
    Visitor visitor(site);
    visitor.open(u"/designs/new"_s);
    visitor.browser().execute_script(u"window.isSameDocument = true;"_s);
    const auto title = visitor.find(TITLE.arg(u"en"_s));
    title.send_keys(u"Cat"_s);
    visitor.click(u"#draft-button"_s);
    visitor.wait_for_path(u"/edit"_s);
    EXPECT_THROW(title.send_keys(u"!"_s), webdriver::WebDriverError);
    EXPECT_EQ(visitor.value(TITLE.arg(u"en"_s)), u"Cat");
    EXPECT_EQ(visitor.browser().execute_idempotent_script(u"return window.isSameDocument;"_s), Json(true));
}
