/*
 * Tests how the practice site behaves when a saved design is opened and changed: products that
 * load late, locked designs and prices, ignored clicks, and disabled save buttons. Each test sets
 * switches on its own site, drives the pages with a `Visitor`, and compares the page or the
 * designs that the server has recorded. Switches for pages must be set before the page is opened.
 * Delays of 1h outlast a test, so that nothing happens by itself while it runs.
 */
#include "visitor.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// The prices are strings, and tests compare them as such: "21.5" and "21.50" are different values.
PracticeProduct shirt() {
    return {.id = u"STANDARD_TSHIRT"_s,
            .markets = {u"US"_s, u"DE"_s},
            .fit_types = {u"Women"_s},
            .colors = {u"Navy"_s},
            .prices = {{u"US"_s, u"21.5"_s}, {u"DE"_s, u"19.99"_s}}};
}

PracticeDesign published_shirt() {
    return {.products = {shirt()}, .texts = {{u"en"_s, {.title = u"Cat"_s}}}, .action = u"publish"_s};
}

// `%1` is the market as designs store it. Britain is "UK" here, although its checkbox in the
// product dialog is named "GB".
const QString SHIRT_PRICE_FIELD = u"price-editor[data-market=%1] input"_s;

// Ends the wait caused by `products_delay` at once, so a test decides at which step the saved
// products appear.
void load_late_products(Visitor& visitor) {
    visitor.browser().execute_script(u"document.dispatchEvent(new Event('load-products'));"_s);
}

}  // namespace

TEST(PracticeSite, LoadsProductsLate) {
    FlawlessSite site;
    PracticeSwitches switches = switches_without_sign_in();
    switches.products_delay = 1h;
    site.set(switches);
    Visitor visitor(site);
    PracticeDesign design = published_shirt();
    design.products.append({.id = u"TOTE_BAG"_s, .markets = {u"US"_s}, .prices = {{u"US"_s, u"17.5"_s}}});
    visitor.browser().open(site.add_design(design));
    visitor.click(u"#select-marketplace-button-original"_s);
    // Waits for the dialog's content first. Otherwise, the two checks below could pass just
    // because nothing has been drawn yet.
    visitor.find(u"flowcheckbox.TOTE_BAG-US"_s);
    EXPECT_FALSE(visitor.has(u"flowcheckbox.checked"_s));
    EXPECT_FALSE(visitor.has(u".card"_s));

    // Select one product before the saved ones have loaded, and another one in a dialog that is open while they load.
    visitor.click(u"flowcheckbox.STANDARD_TSHIRT-GB"_s);
    visitor.click(u"div.modal-footer button.btn-primary"_s);
    visitor.wait_for(u"the dialog to close"_s, [&] { return !visitor.has(u".modal"_s); });
    visitor.click(u"#select-marketplace-button-original"_s);
    visitor.click(u"flowcheckbox.TUMBLER-US"_s);
    // The dialog is open with the tumbler selected but not confirmed. Loading must check the saved
    // boxes without losing that choice.
    load_late_products(visitor);
    visitor.find(u"flowcheckbox.TOTE_BAG-US.checked"_s);
    visitor.click(u"div.modal-footer button.btn-primary"_s);
    visitor.find(u"button.TUMBLER-edit-btn"_s);
    visitor.click(u"#draft-button"_s);
    // `add_design()` leaves the count of saves at 0, so 1 means that this click's save has
    // arrived.
    visitor.wait_for(u"the save"_s, [&] { return site.designs().first().saves == 1; });

    design = site.designs().first();
    // The shirt and the bag come from the saved design, and the tumbler from the second dialog.
    EXPECT_EQ(design.products.size(), 3);
    // The early choice of GB is merged with the saved US and DE into one product. The color and
    // price below show that the saved settings replace the defaults that the shirt got when it was
    // selected early.
    EXPECT_THAT(design.product(u"STANDARD_TSHIRT").markets, ElementsAre(u"US"_s, u"UK"_s, u"DE"_s));
    EXPECT_THAT(design.product(u"STANDARD_TSHIRT").colors, ElementsAre(u"Navy"_s));
    EXPECT_EQ(design.product(u"STANDARD_TSHIRT").prices.value(u"US"), u"21.5");
}

TEST(PracticeSite, LoadsSomeMarketsLate) {
    FlawlessSite site;
    PracticeSwitches switches = switches_without_sign_in();
    // Only this box waits for the delay. The US box isn't listed, so it is checked as soon as the
    // dialog opens.
    switches.late_boxes = {u"STANDARD_TSHIRT-DE"_s};
    switches.products_delay = 1h;
    site.set(switches);
    Visitor visitor(site);
    visitor.browser().open(site.add_design(published_shirt()));
    visitor.find(u"button.STANDARD_TSHIRT-edit-btn"_s);
    visitor.click(u"#select-marketplace-button-original"_s);
    visitor.find(u"flowcheckbox.STANDARD_TSHIRT-US.checked"_s);
    visitor.find(u"flowcheckbox.STANDARD_TSHIRT-DE:not(.checked)"_s);
    // Deselects the US market before the German one has loaded. The late loading may then add only
    // DE, not restore the whole saved selection.
    visitor.click(u"flowcheckbox.STANDARD_TSHIRT-US"_s);
    load_late_products(visitor);
    visitor.find(u"flowcheckbox.STANDARD_TSHIRT-DE.checked"_s);
    visitor.click(u"div.modal-footer button.btn-primary"_s);
    visitor.wait_for(u"the dialog to close"_s, [&] { return !visitor.has(u".modal"_s); });
    visitor.click(u"#draft-button"_s);
    visitor.wait_for(u"the save"_s, [&] { return site.designs().first().saves == 1; });

    const PracticeProduct saved = site.designs().first().product(u"STANDARD_TSHIRT");
    EXPECT_THAT(saved.markets, ElementsAre(u"DE"_s)) << "a removed market isn't added again";
    EXPECT_EQ(saved.prices.value(u"DE"), u"19.99");
}

TEST(PracticeSite, LocksDesignUnderReview) {
    FlawlessSite site;
    PracticeSwitches switches = switches_without_sign_in();
    site.set(switches);
    Visitor visitor(site);
    const QString address = site.add_design(published_shirt());
    visitor.browser().open(address);
    visitor.find(u"#draft-button"_s);
    // The page was opened before the review began, so its button is still enabled and the server
    // has to reject the save. `set()` replaces all switches, which is why the test changes its own
    // copy and passes it again.
    switches.reviews_designs = true;
    site.set(switches);
    visitor.click(u"#draft-button"_s);
    visitor.wait_for(u"the error message"_s, [&] { return visitor.has(u".message.problem"_s); });

    // Loaded during the review, the page itself is locked. It still shows the saved title and
    // price, but none of its fields can be edited.
    visitor.browser().open(address);
    visitor.find(u"#submit-button:disabled"_s);
    EXPECT_THAT(visitor.find(u"[role='status']"_s).text().toStdString(), HasSubstr("reviewing this design"));
    EXPECT_EQ(visitor.value(u"#en [formcontrolname='title']"_s), u"Cat");
    visitor.click(u"button.STANDARD_TSHIRT-edit-btn"_s);
    EXPECT_EQ(visitor.value(SHIRT_PRICE_FIELD.arg(u"US"_s)), u"21.5");
    EXPECT_FALSE(visitor.has(u"#app :is(input, textarea):enabled"_s));
    // The color checkbox is a custom element that the selector above doesn't cover, so the test
    // tries to click it.
    EXPECT_THROW(visitor.find(u"colorcheckbox"_s).click(), webdriver::WebDriverError);
    EXPECT_EQ(site.designs().first().saves, 0);

    // The review concerns published designs only, so a new draft can still be saved.
    visitor.open(u"/designs/new"_s);
    visitor.click(u"#draft-button"_s);
    visitor.wait_for_path(u"/edit"_s);
}

TEST(PracticeSite, IgnoresFirstClicks) {
    FlawlessSite site;
    PracticeSwitches switches = switches_without_sign_in();
    switches.ignores_clicks_for = 1h;
    site.set(switches);
    Visitor visitor(site);
    // Matches the German section's button only while the section is closed, so it also tells
    // whether a click had an effect.
    const QString closed_section = u"button[aria-controls='de'][aria-expanded='false']"_s;
    visitor.open(u"/designs/new"_s);
    visitor.click(closed_section);
    EXPECT_TRUE(visitor.has(closed_section));

    switches.ignores_clicks_for = 1s;
    // The open page keeps the delay of 1h that it was loaded with. Only the page opened next uses
    // 1s.
    site.set(switches);
    visitor.open(u"/designs/new"_s);
    visitor.wait_for(u"a click that has an effect"_s, [&] {
        // Clicks again until the section opens. The check follows each click directly, so an
        // opened section isn't clicked shut again.
        visitor.click(closed_section);
        return !visitor.has(closed_section);
    });
}

TEST(PracticeSite, DisablesSavingWithoutChanges) {
    FlawlessSite site;
    PracticeSwitches switches = switches_without_sign_in();
    switches.saves_only_changes = true;
    site.set(switches);
    Visitor visitor(site);
    const QString title = u"#en [formcontrolname='title']"_s;
    const QString enabled_buttons = u"#draft-button:enabled + #submit-button:enabled"_s;
    const QString disabled_buttons = u"#draft-button:disabled + #submit-button:disabled"_s;
    visitor.open(u"/designs/new"_s);
    // A new design can be saved without any input. Once it is saved, there is nothing left to
    // save, and both buttons are disabled.
    visitor.click(u"#draft-button"_s);
    visitor.find(disabled_buttons);

    visitor.browser().open(site.add_design(published_shirt()));
    visitor.find(disabled_buttons);
    // Appends to the title: "Cat" becomes "Cats", which differs from the saved text. Typing "Cat"
    // again disables the buttons, so the page compares contents and doesn't just remember that
    // something was typed.
    visitor.type(title, u"s"_s);
    visitor.find(enabled_buttons);
    visitor.find(title).clear();
    visitor.type(title, u"Cat"_s);
    visitor.find(disabled_buttons);

    visitor.click(u"button.STANDARD_TSHIRT-edit-btn"_s);
    // Turns "21.5" into "21.50". The amount is the same, but the changed text counts as a change
    // and is saved as typed.
    visitor.type(SHIRT_PRICE_FIELD.arg(u"US"_s), u"0"_s);
    visitor.find(enabled_buttons);
    visitor.click(u"#draft-button"_s);
    // `last()` is the published shirt, since the draft saved at the start of the test is older.
    visitor.wait_for(u"the new price"_s,
                     [&] { return site.designs().last().product(u"STANDARD_TSHIRT").prices.value(u"US") == u"21.50"; });
    visitor.find(disabled_buttons);
}

TEST(PracticeSite, LocksPrices) {
    FlawlessSite site;
    PracticeSwitches switches = switches_without_sign_in();
    switches.saved_price_lock = practice::PriceLock::ReadOnly;
    switches.added_price_lock = practice::PriceLock::Disabled;
    site.set(switches);
    Visitor visitor(site);
    visitor.browser().open(site.add_design(published_shirt()));
    visitor.click(u"#select-marketplace-button-original"_s);
    // Adds a market that the saved design lacks, so `added_price_lock` applies to it, while
    // `saved_price_lock` applies to US and DE.
    visitor.click(u"flowcheckbox.STANDARD_TSHIRT-GB"_s);
    visitor.click(u"div.modal-footer button.btn-primary"_s);
    visitor.wait_for(u"the dialog to close"_s, [&] { return !visitor.has(u".modal"_s); });
    visitor.click(u"button.STANDARD_TSHIRT-edit-btn"_s);
    visitor.find(SHIRT_PRICE_FIELD.arg(u"DE"_s) + u":read-only"_s);
    const auto added = visitor.find(SHIRT_PRICE_FIELD.arg(u"UK"_s) + u":disabled"_s);
    const QString default_price = visitor.value(SHIRT_PRICE_FIELD.arg(u"UK"_s));
    // Scripts can change a disabled field although users can't. The save must still contain the
    // default price, not 99.
    visitor.browser().execute_script(
        u"arguments[0].value = 99; arguments[0].dispatchEvent(new Event('input', {bubbles: true}));"_s, {added});
    visitor.click(u"#draft-button"_s);
    visitor.wait_for(u"the save"_s, [&] { return site.designs().first().saves == 1; });
    EXPECT_EQ(site.designs().first().product(u"STANDARD_TSHIRT").prices.value(u"UK"), default_price);

    // Prices of new designs are never locked.
    visitor.open(u"/designs/new"_s);
    visitor.click(u"button.STANDARD_TSHIRT-edit-btn"_s);
    // Rules out both kinds of lock: `Disabled` fails `:enabled`, and `ReadOnly` fails
    // `:read-write`.
    visitor.find(SHIRT_PRICE_FIELD.arg(u"US"_s) + u":enabled:read-write"_s);
}
