#include "support/disk.h"
#include "visitor.h"

#include <gmock/gmock.h>

#include <QTemporaryDir>

using namespace Qt::StringLiterals;
using testing::ElementsAre;

namespace {

QColor color_of(const std::optional<PracticeFile>& file) { return file ? file->image().pixelColor(1, 1) : QColor(); }

/// Replaces a price as the program does: clears the field with a script, which sends no "input" event, and types the
/// new price.
void set_price(Visitor& visitor, const QString& domain, const QString& price) {
    const auto field = visitor.find(webdriver::Locator::xpath(
        u"//price-editor[.//strong[text()='%1']]//input[@formcontrolname='amount']"_s.arg(domain)));
    visitor.browser().execute_script(u"arguments[0].value = '';"_s, {field});
    field.send_keys(price);
}

}  // namespace

TEST(PracticeSite, SignsInAfterAllPages) {
    FlawlessSite site;
    PracticeSwitches switches;
    switches.continue_shopping_page = true;
    switches.code_page = true;
    switches.remembered_email = u"old@example.com"_s;
    site.set(switches);
    Visitor visitor(site);

    visitor.open(u"/designs/new"_s);
    visitor.sign_in(u"a wrong password"_s);
    visitor.wait_for(u"the error message"_s, [&] { return visitor.find(u".problem"_s).text().contains(u"incorrect"); });
    visitor.open(u"/designs/new"_s);
    visitor.sign_in();
    EXPECT_TRUE(site.sign_ins().isEmpty());
    visitor.click(u"button[alt='Continue shopping']"_s);
    visitor.type(u"#auth-mfa-otpcode"_s, u"123456"_s + webdriver::keys::RETURN);
    visitor.find(u"a.create"_s);
    EXPECT_THAT(site.sign_ins(), ElementsAre(PracticeSite::EMAIL));

    visitor.open(u"/designs/new"_s);
    visitor.find(u"div#app input[type='file']"_s);
    site.sign_everyone_out();
    visitor.open(u"/designs/new"_s);
    visitor.find(u"#ap_email"_s);
}

TEST(PracticeSite, SavesAllSettingsOfNewDesign) {
    FlawlessSite site;
    site.set(switches_without_sign_in());
    Visitor visitor(site);
    visitor.open(u"/designs/new"_s);
    visitor.type(u"input[type='file']"_s, picture(u"front.png"_s, Qt::red));
    visitor.select({u"STANDARD_TSHIRT-GB"_s, u"STANDARD_TSHIRT-JP"_s});

    visitor.click(u"button.STANDARD_TSHIRT-edit-btn"_s);
    visitor.click(u"dimension-editor flowcheckbox.men-checkbox"_s);
    visitor.click(u"colorcheckbox.kelly_green-checkbox"_s);
    set_price(visitor, u".co.uk"_s, u"21.5"_s);
    set_price(visitor, u".co.jp"_s, u"2500.0"_s);
    visitor.click(u"button.btn-BACK"_s);
    visitor.type(u"input#STANDARD_TSHIRT-BACK-wizzy"_s, picture(u"back.png"_s, Qt::blue));
    visitor.find(u".print-area img.print"_s);
    const auto slider = visitor.find(u"mat-slider.scale-slider"_s);
    slider.click();
    slider.send_keys(webdriver::keys::HOME);
    slider.send_keys(QString(49, webdriver::keys::ARROW_RIGHT));
    visitor.click(u"button#center-horizontal-btn"_s);

    visitor.click(u"input#translation-request-no"_s);
    visitor.click(u"button[aria-controls='de'][aria-expanded='false']"_s);
    const auto title = visitor.find(u"div#de.collapse.show [formcontrolname='title']"_s);
    visitor.browser().execute_script(u"arguments[0].value = arguments[1];"_s, {title, u"Größe 🎨"_s});
    visitor.browser().execute_script(u"arguments[0].dispatchEvent(new Event('input', {bubbles: true}));"_s, {title});
    const auto brand = visitor.find(u"div#de [formcontrolname='brandName']"_s);
    visitor.browser().execute_script(u"arguments[0].value = 'without an input event';"_s, {brand});
    visitor.click(u"#draft-button"_s);
    visitor.wait_for_path(u"/edit"_s);

    ASSERT_EQ(site.designs().size(), 1);
    const PracticeDesign design = site.designs().first();
    EXPECT_EQ(visitor.path(), u"/designs/%1/edit"_s.arg(design.id));
    EXPECT_EQ(design.action, u"draft");
    EXPECT_EQ(design.artwork->name, u"front.png");
    EXPECT_EQ(design.artwork->image().size(), QSize(90, 108));
    EXPECT_EQ(design.translation, false);
    EXPECT_EQ(design.texts.keys(), QStringList{u"de"_s});
    EXPECT_EQ(design.texts.value(u"de"), PracticeTexts{.title = u"Größe 🎨"_s});

    ASSERT_EQ(design.products.size(), 1);
    const PracticeProduct shirt = design.products.first();
    EXPECT_THAT(shirt.markets, ElementsAre(u"UK"_s, u"JP"_s));
    EXPECT_THAT(shirt.fit_types, ElementsAre(u"Women"_s));
    EXPECT_THAT(shirt.colors, testing::Contains(u"Kelly Green"_s));
    EXPECT_EQ(shirt.prices, (OrderedMap<QString>{{u"UK"_s, u"21.5"_s}, {u"JP"_s, u"2500.0"_s}}));
    EXPECT_EQ(color_of(shirt.front.artwork), Qt::red);
    EXPECT_EQ(color_of(shirt.back.artwork), Qt::blue);
    EXPECT_EQ(shirt.back.scale, 50);
    EXPECT_TRUE(shirt.back.centered_horizontally);
    EXPECT_FALSE(shirt.front.centered_horizontally);

    // The edit page shows the saved design, and saving it again changes nothing.
    visitor.open(visitor.path());
    visitor.click(u"button.STANDARD_TSHIRT-edit-btn"_s);
    visitor.find(u"colorcheckbox.kelly_green-checkbox i.sci-check"_s);
    visitor.find(u"flowcheckbox.men-checkbox i.sci-check-box-outline-blank"_s);
    EXPECT_EQ(visitor.value(u"price-editor:nth-of-type(1) input"_s), u"21.5");
    visitor.click(u"button[aria-controls='de']"_s);
    EXPECT_EQ(visitor.value(u"div#de [formcontrolname='title']"_s), u"Größe 🎨");
    visitor.click(u"button.btn-BACK"_s);
    visitor.find(u".print-area img.print"_s);
    visitor.find(u"mat-slider[aria-valuenow='50']"_s);
    visitor.find(u"#center-horizontal-btn[aria-pressed='true']"_s);
    visitor.find(u"#center-vertical-btn[aria-pressed='false']"_s);
    EXPECT_FALSE(visitor.has(u".panel > label input[type='file']"_s));
    visitor.click(u"#draft-button"_s);
    visitor.wait_for(u"the second save"_s, [&] { return site.designs().first().saves == 2; });
    EXPECT_EQ(site.designs().first().products.first().prices, shirt.prices);
    EXPECT_EQ(site.designs().first().texts, design.texts);
}

TEST(PracticeSite, SavesReplacedArtworkAndBackgroundColor) {
    FlawlessSite site;
    site.set(switches_without_sign_in());
    Visitor visitor(site);
    visitor.open(u"/designs/new"_s);
    visitor.type(u"input[type='file']"_s, picture(u"front.png"_s, Qt::red));
    visitor.select({u"TUMBLER-US"_s, u"THROW_PILLOW-US"_s});

    visitor.click(u"button.TUMBLER-edit-btn"_s);
    visitor.click(u"dimension-editor img.delete-button"_s);
    visitor.wait_for(u"the deletion"_s, [&] { return !visitor.has(u"img.delete-button"_s); });
    visitor.type(u"input#TUMBLER-DESIGN-wizzy"_s, picture(u"wrap.png"_s, Qt::green));
    visitor.find(u"img.delete-button"_s);

    visitor.click(u"button.THROW_PILLOW-edit-btn"_s);
    visitor.find(u"price-editor"_s);
    visitor.click(u"button#color-btn[popoverclass='color-picker-popover'] img"_s);
    const auto input = visitor.find(u"color-editable-input input[spellcheck='false']"_s);
    input.clear();
    input.send_keys(u"1F2a44"_s);
    input.send_keys(webdriver::keys::RETURN);
    input.send_keys(webdriver::keys::ESCAPE);
    EXPECT_FALSE(visitor.has(u"color-editable-input"_s));

    visitor.click(u"#submit-button"_s);
    visitor.click(u"div.modal-footer button.btn-primary.btn-submit"_s);
    visitor.find(u"button#redirect-manage"_s);
    const PracticeDesign design = site.designs().value(0);
    EXPECT_EQ(design.action, u"publish");
    EXPECT_EQ(color_of(design.product(u"TUMBLER").front.artwork), Qt::green);
    EXPECT_EQ(design.product(u"TUMBLER").front.deletions, 1);
    EXPECT_EQ(color_of(design.product(u"THROW_PILLOW").front.artwork), Qt::red);
    EXPECT_EQ(design.product(u"THROW_PILLOW").background_color, u"#1f2a44");
}

TEST(PracticeSite, ImitatesMissingElementsAndFailedSaves) {
    FlawlessSite site;
    PracticeSwitches switches = switches_without_sign_in();
    switches.missing = {u"#draft-button"_s, u"flowcheckbox.TUMBLER-US"_s};
    switches.save_status = 500;
    switches.keeps_address = true;
    switches.design_links = 2;
    site.set(switches);
    Visitor visitor(site);

    visitor.open(u"/designs/new"_s);
    visitor.click(u"#select-marketplace-button-original"_s);
    visitor.find(u"flowcheckbox.TUMBLER-GB"_s);
    EXPECT_FALSE(visitor.has(u"flowcheckbox.TUMBLER-US"_s));
    EXPECT_FALSE(visitor.has(u"#draft-button"_s));
    visitor.click(u"div.modal-footer button.btn-primary"_s);

    visitor.publish();
    visitor.find(u".message.problem"_s);
    EXPECT_TRUE(site.designs().isEmpty());

    switches.save_status = 200;
    switches.alert = u"Hello"_s;
    site.set(switches);
    visitor.publish();
    visitor.find(u"button#redirect-manage"_s);
    EXPECT_EQ(visitor.path(), u"/designs/new");
    EXPECT_EQ(visitor.browser().find_elements(webdriver::Locator::css(u"a[href*='/designs/'][href*='/edit']"_s)).size(),
              2);

    visitor.open(u"/designs/new"_s);
    visitor.find(u"body[data-alerts='1']"_s);
}

TEST(PracticeSite, RestoresDesignsFromFolder) {
    const QTemporaryDir folder;
    PracticeDesign design;
    design.artwork = PracticeFile{u"art.png"_s, "not an image"};
    design.translation = true;
    design.texts.set(u"ja"_s, {.title = u"朝"_s});
    const QString address = PracticeSite(0, folder.path()).add_design(design);
    const QString file = folder.filePath(u"designs.json"_s);
    put(file, contents(file).replace(R"("featureBullet2": "",)", ""));  // as if saved before the form had this field

    const FlawlessSite site(0, folder.path());
    ASSERT_EQ(site.designs().size(), 1);
    const PracticeDesign kept = site.designs().first();
    EXPECT_TRUE(address.endsWith(u"/designs/%1/edit"_s.arg(kept.id)));
    EXPECT_EQ(kept.artwork->bytes, design.artwork->bytes);
    EXPECT_EQ(kept.texts, design.texts);
    EXPECT_EQ(kept.translation, true);
}

TEST(PracticeSite, RejectsPortInUse) {
    const FlawlessSite site;
    const int port = site.host().section(u':', 1).toInt();
    EXPECT_THROW(PracticeSite{port}, std::runtime_error);
}
