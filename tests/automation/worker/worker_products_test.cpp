#include "worker_fixture.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::UnorderedElementsAre;

namespace {

/// Script that makes the product dialog ignore the first N clicks on checkboxes. N is the script's argument.
constexpr auto IGNORE_FIRST_CLICKS = R"(
    let left = arguments[0];
    document.addEventListener('click', event => {
        if (event.target.closest('flowcheckbox') && left-- > 0) event.stopPropagation();
    }, true);
)";

constexpr auto TWO_PRODUCTS = R"({
    "STANDARD_LONG_SLEEVE": {"enabled": true, "markets": ["US", "DE"], "colors": ["Navy"],
                             "prices": {"US": 49.99, "DE": 2500.0}},
    "STANDARD_SWEATSHIRT": {"enabled": true, "markets": ["US", "DE"], "colors": ["Black", "White"],
                            "prices": {"US": "21.50", "DE": 22.5}}})";

}  // namespace

class WorkerProducts : public WorkerTest {};

TEST_F(WorkerProducts, SelectsProductsWhateverDialogShows) {
    struct Case {
        const char* name;
        std::chrono::milliseconds dialog_time;
        practice::BoxMark mark;
        int lost_clicks;
    };
    const Case cases[] = {{"the checkboxes appear late, one by one", 3s, practice::BoxMark::Box, 0},
                          {"only an icon shows what is checked", 0s, practice::BoxMark::Icon, 1},
                          {"nothing shows what is checked", 0s, practice::BoxMark::None, 0}};
    use_template(R"({"RAGLAN": {"enabled": true, "markets": ["US", "UK"], "prices": {"US": 25.5}}})");
    for (const auto& [name, dialog_time, mark, lost_clicks] : cases) {
        SCOPED_TRACE(name);
        switches_.dialog_time = dialog_time;
        switches_.box_mark = mark;
        site_.set(switches_);
        const Result result =
            run(script_at(u"product_selection"_s, IGNORE_FIRST_CLICKS, {webdriver::Argument(Json(lost_clicks))}));
        EXPECT_EQ(result.error, QString());
        const PracticeDesign design = site_.designs().last();
        ASSERT_EQ(design.products.size(), 1);
        EXPECT_EQ(design.products.first().id, u"RAGLAN"_s);
        EXPECT_EQ(design.products.first().markets, QStringList({u"US"_s, u"UK"_s}));
        EXPECT_EQ(design.products.first().prices.value(u"US"_s), u"25.5"_s);
    }
    EXPECT_EQ(warnings(), QStringList());
}

TEST_F(WorkerProducts, HandlesDuplicateCheckboxes) {
    use_template(R"({"RAGLAN": {"enabled": true, "markets": ["US"]}})");
    const Result result = run(script_at(u"product_selection"_s, R"(
        const addTwin = box => {
            const duplicate = box.cloneNode(true);
            duplicate.setChecked = () => {};  // the page calls this function on every checkbox
            box.after(duplicate);
            duplicate.addEventListener('click', () => box.click());
            new MutationObserver(() => duplicate.setAttribute('class', box.getAttribute('class'))).observe(
                box, {attributes: true});
        };
        new MutationObserver((_, observer) => {
            const box = document.querySelector('.RAGLAN-US');
            if (box) observer.disconnect(), addTwin(box);
        }).observe(document, {childList: true, subtree: true});
    )"));
    EXPECT_EQ(result.error, QString());
    ASSERT_EQ(site_.designs().size(), 1);
    EXPECT_EQ(site_.designs().first().product(u"RAGLAN").markets, QStringList{u"US"_s});
}

TEST_F(WorkerProducts, IgnoresCheckboxesForAllCountries) {
    job_.submit_action = u"publish"_s;
    switches_.boxes_for_all_markets = true;
    site_.set(switches_);
    use_template(R"({"RAGLAN": {"enabled": true, "markets": ["US"]},
                     "TOTE_BAG": {"enabled": true, "markets": ["US"]}})");
    EXPECT_EQ(run().error, QString());
    EXPECT_EQ(warnings(), QStringList());
    ASSERT_EQ(site_.designs().size(), 1);
    EXPECT_EQ(site_.designs().first().product(u"RAGLAN").markets, QStringList{u"US"_s});
    EXPECT_EQ(site_.designs().first().product(u"TOTE_BAG").markets, QStringList{u"US"_s}) << "the only country";
}

/// Some pages have disabled inputs that only draw a checkbox, and buttons whose class names resemble edit buttons.
TEST_F(WorkerProducts, IgnoresDecorationOfCheckboxesAndOtherButtons) {
    use_template(R"({"RAGLAN": {"enabled": true, "markets": ["US"]}})");
    const Result result = run(script_at(u"product_selection"_s, R"(
        document.body.insertAdjacentHTML('beforeend', '<button class="profile-edit-btn-small">Profile</button>');
        new MutationObserver(() => document.querySelectorAll('flowcheckbox:not(:has(input))').forEach(
            box => box.insertAdjacentHTML('beforeend', '<input type="checkbox" disabled style="pointer-events: none">'))
        ).observe(document, {childList: true, subtree: true});
    )"));
    EXPECT_EQ(result.error, QString());
    ASSERT_EQ(site_.designs().size(), 1);
    EXPECT_EQ(site_.designs().first().product(u"RAGLAN").markets, QStringList{u"US"_s});
}

/// The page has a price field for Japan although the product isn't sold there. Confirming the product dialog again
/// could reset the settings of all products.
TEST_F(WorkerProducts, OpensProductDialogOnceDespitePriceFieldOfOtherCountry) {
    use_template(R"({"POP_SOCKET": {"enabled": true, "markets": ["US"], "prices": {"US": 15.5}}})");
    Events events = script_at(u"product_details"_s, R"(
        window.openings = 0;
        document.querySelector('#select-marketplace-button-original').addEventListener('click', () => ++window.openings);
        new MutationObserver(() => {
            const us = document.querySelector('price-editor');
            if (!us || document.querySelector('.japan')) return;
            us.insertAdjacentHTML('afterend', `<price-editor class="japan"><strong>.co.jp</strong>
                <input formcontrolname="amount" value="1800"></price-editor>`);
        }).observe(document, {childList: true, subtree: true});
    )");
    Json openings;
    events[u"submission"_s] = [&](auto&) {
        openings = browser()->driver().execute_script(u"return window.openings;"_s);
    };
    EXPECT_EQ(run(events).error, QString());
    EXPECT_EQ(openings, 0);
}

TEST_F(WorkerProducts, FailsIfNoProductCanBeSelected) {
    use_template(R"({"RAGLAN": {"enabled": true, "markets": ["US"]}})");
    const QString error = u"None of the template's products could be selected."_s;
    EXPECT_EQ(run(script_at(u"product_selection"_s, IGNORE_FIRST_CLICKS, {webdriver::Argument(Json(9))})).error, error);

    PracticeProduct tumbler;
    tumbler.id = u"TUMBLER"_s;
    tumbler.markets = {u"US"_s};
    PracticeDesign existing;
    existing.products = {tumbler};
    job_.design.edit_url = site_.add_design(existing);
    switches_.missing = {u"flowcheckbox.RAGLAN-US"_s};
    site_.set(switches_);
    EXPECT_EQ(run().error, error);
    EXPECT_EQ(site_.designs().size(), 1);
    EXPECT_EQ(site_.designs().first().saves, 0);
}

TEST_F(WorkerProducts, SetsPricesOnSlowPage) {
    use_template(TWO_PRODUCTS);
    job_.submit_action = u"publish"_s;
    switches_.editor_close_delay = 1500ms;
    switches_.price_delay = 1500ms;
    switches_.formats_prices = true;
    site_.set(switches_);
    // Changes the first price right after the run has entered it, and toggles a color.
    const Result result = run(script_at(u"product_details"_s, R"(
        const change = ({target}) => {
            if (!target.closest?.('price-editor')) return;
            document.removeEventListener('blur', change, true);
            setTimeout(() => {
                target.value = '49.997';
                target.dispatchEvent(new Event('input'));
                document.querySelector('.navy-checkbox')?.click();  // a busy page may have closed the editor
            }, 20);
        };
        document.addEventListener('blur', change, true);
    )"));
    EXPECT_EQ(result.error, QString());
    EXPECT_EQ(warnings(), QStringList());
    ASSERT_EQ(site_.designs().size(), 1);
    const PracticeProduct long_sleeve = site_.designs().first().product(u"STANDARD_LONG_SLEEVE");
    const PracticeProduct sweatshirt = site_.designs().first().product(u"STANDARD_SWEATSHIRT");
    EXPECT_EQ(long_sleeve.prices, OrderedMap<QString>({{u"US"_s, u"49.99"_s}, {u"DE"_s, u"2500.0"_s}}));
    EXPECT_EQ(long_sleeve.colors, QStringList{u"Navy"_s});
    EXPECT_EQ(sweatshirt.prices, OrderedMap<QString>({{u"US"_s, u"21.5"_s}, {u"DE"_s, u"22.5"_s}}));
    EXPECT_EQ(sweatshirt.colors, QStringList({u"Black"_s, u"White"_s}));
}

TEST_F(WorkerProducts, DistinguishesProductsWithSimilarEditors) {
    PracticeDesign existing;
    for (const QString& id : {u"STANDARD_LONG_SLEEVE"_s, u"STANDARD_SWEATSHIRT"_s}) {
        PracticeProduct product;
        product.id = id;
        product.markets = {u"US"_s, u"DE"_s};
        product.prices = {{u"US"_s, u"49.99"_s}, {u"DE"_s, u"2500.0"_s}};
        existing.products.append(product);
    }
    job_.design.edit_url = site_.add_design(existing);
    use_template(TWO_PRODUCTS);
    switches_.missing = {u".editor h3"_s};
    switches_.editor_close_delay = 500ms;
    site_.set(switches_);
    EXPECT_EQ(run().error, QString());
    const PracticeDesign design = site_.designs().first();
    EXPECT_EQ(design.product(u"STANDARD_LONG_SLEEVE").prices.value(u"US"_s), u"49.99"_s);
    EXPECT_EQ(design.product(u"STANDARD_SWEATSHIRT").prices.value(u"US"_s), u"21.5"_s);
}

TEST_F(WorkerProducts, SetsPricesIfPreviousEditorStaysVisible) {
    use_template(TWO_PRODUCTS);
    switches_.editor_close_delay = 6s;  // longer than the run waits for the next product's editor
    site_.set(switches_);
    EXPECT_EQ(run().error, QString());
    ASSERT_EQ(site_.designs().size(), 1);
    const PracticeDesign design = site_.designs().first();
    EXPECT_EQ(design.product(u"STANDARD_LONG_SLEEVE").prices.value(u"US"_s), u"49.99"_s);
    EXPECT_EQ(design.product(u"STANDARD_LONG_SLEEVE").colors, QStringList{u"Navy"_s});
    EXPECT_EQ(design.product(u"STANDARD_SWEATSHIRT").prices.value(u"US"_s), u"21.5"_s);
}

TEST_F(WorkerProducts, SetsBackgroundColorsIfPreviousEditorStaysVisible) {
    PracticeDesign existing;
    for (const QString& id : {u"STANDARD_TSHIRT"_s, u"TOTE_BAG"_s, u"THROW_PILLOW"_s})
        existing.products.append(
            {.id = id, .markets = {u"US"_s}, .prices = {{u"US"_s, u"15.99"_s}}, .background_color = u"#112233"_s});
    job_.design.edit_url = site_.add_design(existing);
    use_template(R"({
        "STANDARD_TSHIRT": {"enabled": true, "markets": ["US"], "prices": {"US": 15.99}},
        "TOTE_BAG": {"enabled": true, "markets": ["US"], "prices": {"US": 15.99}, "background_color": "#445566"},
        "THROW_PILLOW": {"enabled": true, "markets": ["US"], "prices": {"US": 15.99}, "background_color": "#112233"}})");
    switches_.editor_close_delay = 8s;
    site_.set(switches_);
    EXPECT_EQ(run().error, QString());
    EXPECT_EQ(warnings(), QStringList());
    EXPECT_EQ(site_.designs().first().product(u"TOTE_BAG").background_color, u"#445566");
    EXPECT_EQ(site_.designs().first().product(u"THROW_PILLOW").background_color, u"#112233");
}

TEST_F(WorkerProducts, SetsColorsIfOnlyHeadingChangesAtOnce) {
    use_template(TWO_PRODUCTS);
    job_.settings.default_timeout_sec = 10;
    switches_.editor_close_delay = 1500ms;
    site_.set(switches_);
    const Result result = run(script_at(u"product_details"_s, R"(
        document.addEventListener('click', ({target}) => {
            const heading = document.querySelector('.editor h3');
            if (heading && /-edit-btn/.test(target.className))
                heading.textContent = target.closest('.card').querySelector('strong').textContent;
        }, true);
    )"));
    EXPECT_EQ(result.error, QString());
    ASSERT_EQ(site_.designs().size(), 1);
    const PracticeDesign design = site_.designs().first();
    EXPECT_EQ(design.product(u"STANDARD_LONG_SLEEVE").colors, QStringList{u"Navy"_s});
    EXPECT_EQ(design.product(u"STANDARD_LONG_SLEEVE").prices.value(u"US"_s), u"49.99"_s);
    EXPECT_THAT(design.product(u"STANDARD_SWEATSHIRT").colors, UnorderedElementsAre(u"Black"_s, u"White"_s));
}

TEST_F(WorkerProducts, PublishesNothingIfPageChangesPriceLater) {
    job_.submit_action = u"publish"_s;
    switches_.needs_sign_in = false;
    site_.set(switches_);
    // Simulates a page that lowers prices above 40. At first, it waits until another editor is opened or the listing is
    // submitted. After that, it lowers each price shortly after it was entered.
    const Events limit_prices = script_at(u"product_details"_s, R"(
        const typed = new Set();
        let isFirst = true;
        const correct = input => {
            input.value = '40';
            input.dispatchEvent(new Event('input'));
        };
        document.addEventListener('input', ({target}) => {
            if (!target.closest('price-editor') || Number(target.value) <= 40) return;
            isFirst ? typed.add(target) : setTimeout(correct, 100, target);
        }, true);
        document.addEventListener('click', ({target}) => {
            if (!typed.size || !target.closest('[class*=edit-btn], #submit-button')) return;
            isFirst = false;
            typed.forEach(correct);
            typed.clear();
        }, true);
    )");
    use_template(TWO_PRODUCTS);
    EXPECT_EQ(run(limit_prices).error, u"Prices could not be set for: Long sleeve t-shirt"_s);
    use_template(R"({"RAGLAN": {"enabled": true, "markets": ["US"], "prices": {"US": 49.99}}})");
    EXPECT_EQ(
        run(limit_prices).error,
        u"The marketplace's page changed the price of Raglan in the United States, so the listing was not submitted. "
        "Run it again."_s);
    EXPECT_TRUE(site_.designs().isEmpty());
}

TEST_F(WorkerProducts, PublishesNothingAtPriceThatIsNotInTemplate) {
    job_.submit_action = u"publish"_s;
    use_template(R"({"RAGLAN": {"enabled": true, "markets": ["US"], "prices": {"US": "21,50 or so"}}})");
    EXPECT_EQ(run().error, u"Prices could not be set for: Raglan"_s);

    use_template(R"({"RAGLAN": {"enabled": true, "markets": ["US"], "prices": {"US": 25.5}}})");
    // The script simulates a page that replaces every entered price with 20.99.
    const Result result = run(script_at(u"product_details"_s, R"(
        document.addEventListener('blur', ({target}) => (target.value = '20.99'), true);
    )"));
    EXPECT_EQ(result.error, u"Prices could not be set for: Raglan"_s);
    EXPECT_TRUE(site_.designs().isEmpty());
}

TEST_F(WorkerProducts, PublishesNothingInColorsThatAreNotInTemplate) {
    job_.submit_action = u"publish"_s;
    use_template(R"({"RAGLAN": {"enabled": true, "markets": ["US"], "colors": ["Not Offered Any More"]}})");
    EXPECT_EQ(run().error, u"None of the template's colors could be selected for: Raglan"_s);
    EXPECT_TRUE(site_.designs().isEmpty());

    job_.submit_action = u"draft"_s;
    EXPECT_EQ(run().error, QString()) << "a draft can still be corrected";
    ASSERT_EQ(site_.designs().size(), 1);
    EXPECT_FALSE(site_.designs().first().product(u"RAGLAN").colors.isEmpty())
        << "the draft keeps the marketplace's default colors";

    job_.submit_action = u"publish"_s;
    use_template(R"({"RAGLAN": {"enabled": true, "markets": ["US"], "colors": ["Navy White"]}})");
    const Result result = run(script_at(u"product_details"_s, R"(
        document.addEventListener('click', (event) => {
            if (event.target.closest('colorcheckbox')?.querySelector('.sci-check')) event.stopPropagation();
        }, true);
    )"));
    EXPECT_EQ(result.error, u"The marketplace kept colors that the template doesn't have: Raglan"_s)
        << "the page ignores clicks on selected colors";
    EXPECT_EQ(site_.designs().size(), 1);
}

/// Script that clears a product's colors when the confirmation dialog opens. The argument is whether to redraw all
/// products as well.
constexpr auto RESET_COLORS = R"(
    const [redraws] = arguments;
    document.querySelector('#submit-button').addEventListener('click', () => {
        document.querySelector('colorcheckbox:has(.sci-check)').click();
        if (redraws) document.querySelector('#en input').dispatchEvent(new Event('input', {bubbles: true}));
    });
)";

TEST_F(WorkerProducts, PublishesNothingIfPageResetsColorsBehindDialog) {
    job_.submit_action = u"publish"_s;
    use_template(R"({"RAGLAN": {"enabled": true, "markets": ["US"], "colors": ["Black White"]}})");
    switches_.redraws_products = practice::ProductRedraw::ForgetsNothing;
    site_.set(switches_);
    for (const bool redraws : {false, true}) {
        SCOPED_TRACE(redraws);
        EXPECT_EQ(
            run(script_at(u"submission"_s, RESET_COLORS, {webdriver::Argument(Json(redraws))})).error,
            u"The marketplace's page changed the colors of Raglan, so the listing was not submitted. Run it again."_s);
    }
    EXPECT_TRUE(site_.designs().isEmpty());
}

TEST_F(WorkerProducts, ArePublishedIfPageHidesThemBehindDialog) {
    job_.submit_action = u"publish"_s;
    use_template(
        R"({"RAGLAN": {"enabled": true, "markets": ["US"], "colors": ["Navy White"], "prices": {"US": 25.5}}})");
    const Result result = run(script_at(u"submission"_s, R"(
        document.querySelector('#submit-button').addEventListener('click', () => {
            document.querySelectorAll('[class*=-edit-btn], dimension-editor').forEach(part => part.remove());
        });
    )"));
    EXPECT_EQ(result.error, QString());
    EXPECT_EQ(result.check.finding, DesignCheck::AsSent) << result.check.text().toStdString();
}

/// Script that makes a checkbox ignore clicks. The arguments are the checkbox's CSS selector, and whether to disable
/// the checkbox as well.
constexpr auto BREAK_CHECKBOX = R"(
    const [name, isOff] = arguments;
    document.addEventListener('click', event => event.target.closest(name) && event.stopPropagation(), true);
    if (isOff) new MutationObserver(() => document.querySelector(name)?.setAttribute('aria-disabled', 'true'))
        .observe(document, {childList: true, subtree: true});
)";

TEST_F(WorkerProducts, PublishesNothingIfOfferedMarketCannotBeSelected) {
    job_.submit_action = u"publish"_s;
    use_template(R"({"RAGLAN": {"enabled": true, "markets": ["US", "DE"]}})");
    const auto break_checkbox = [this](bool is_off) {
        return script_at(u"product_selection"_s, BREAK_CHECKBOX, {u".RAGLAN-DE"_s, webdriver::Argument(Json(is_off))});
    };
    EXPECT_EQ(run(break_checkbox(false)).error, u"These products could not be selected: Raglan: DE"_s);
    EXPECT_TRUE(site_.designs().isEmpty());
    EXPECT_EQ(run(break_checkbox(true)).error, QString())
        << "a market that the marketplace doesn't offer is not an error";
    ASSERT_EQ(site_.designs().size(), 1);
    EXPECT_EQ(site_.designs().first().product(u"RAGLAN").markets, QStringList{u"US"_s});
}
