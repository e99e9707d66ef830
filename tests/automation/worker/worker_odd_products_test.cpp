/*
 * Checks how the worker handles prices that follow the US price, get reset or appear late, and
 * editors or sides that don't open in time. For edits of a T-shirt, use_shirt() sets what the
 * template wants, add_shirt() stores the existing design and points the job at it, and
 * last_prices() reads what the site kept after run(). Designs, warnings and the edit address last
 * for a whole test, so a test that needs a fresh design calls add_shirt() before each run.
 */
#include "worker_fixture.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using testing::Each;
using testing::ElementsAre;

namespace {

const QString SHIRT = u"STANDARD_TSHIRT"_s;

// The US price replaces %1, while Germany always gets 19.99. France is left out on purpose of
// comparison: several designs below sell there, and its price shows what happens to markets that
// the template doesn't set.
constexpr auto SHIRT_PRICES = R"({"STANDARD_TSHIRT": {"enabled": true, "markets": ["DE", "US"], "colors": ["Black"],
                                                     "prices": {"DE": 19.99, "US": %1}}})";

}  // namespace

/// Fixture for sites that work correctly, but calculate some values of a product themselves or show them after a delay.
class WorkerOddProducts : public WorkerTest {
protected:
    // The price is inserted without quotes, so it must be written as a JSON number such as 23.5.
    // The converted text lives only until the call returns.
    void use_shirt(const char* us_price) {
        use_template(QString::fromLatin1(SHIRT_PRICES).arg(QLatin1StringView(us_price)).toUtf8().constData());
    }

    /// Makes the job edit a design with a T-shirt at these prices. They may include countries that the template lacks.
    void add_shirt(const OrderedMap<QString>& prices) {
        // The markets are taken from the keys of the prices, so the design sells exactly where it
        // has a price.
        const PracticeProduct shirt{.id = SHIRT, .markets = prices.keys(), .prices = prices};
        job_.design.edit_url = site_.add_design({.products = {shirt}});
    }

    /// Hides the button that opens the raglan's editor when the English title is typed.
    Events hide_raglan_button() {
        // The editor can still be opened before the title is typed, so the run can enter the
        // raglan's settings. It can't open the editor afterwards to see whether the page has reset
        // them.
        return script_at(u"product_details"_s, R"(
            document.querySelector('#en').addEventListener('input', () => {
                document.head.insertAdjacentHTML('beforeend', '<style>.RAGLAN-edit-btn { display: none }</style>');
            }, {once: true});
        )");
    }

    OrderedMap<QString> last_prices() const { return site_.designs().last().product(SHIRT).prices; }
};

/// On some pages, entering a US price changes the prices in all other markets. The run corrects only the prices that it
/// sets itself. The card reports all other changed prices.
TEST_F(WorkerOddProducts, SetsTemplatePricesIfOtherPricesFollowUsPrice) {
    struct Case {
        const char* name;
        std::chrono::milliseconds conversion;
        // Decides how the warnings quote a price: 24,15 with formatting, 24.15 without.
        bool formats_prices;
        const char* us_price;
        bool skips_pricing;
        OrderedMap<QString> old_prices;
        OrderedMap<QString> expected_prices;
    };
    const OrderedMap<QString> online{{u"US"_s, u"21.5"_s}, {u"DE"_s, u"19.99"_s}, {u"FR"_s, u"22.49"_s}};
    // Entering 23.5 for the US moves France from 22.49 to 24.15. Germany moves as well, but the
    // template sets it, so the run puts 19.99 back. France isn't in the template and keeps the new
    // value.
    const OrderedMap<QString> edited{{u"US"_s, u"23.5"_s}, {u"DE"_s, u"19.99"_s}, {u"FR"_s, u"24.15"_s}};
    const OrderedMap<QString> without_us{{u"DE"_s, u"18.5"_s}, {u"FR"_s, u"22.49"_s}};
    // Existing prices are to stay, but the US is new and needs its 21.5. Entering it moves Germany
    // from 18.5 to 22.03 and France from 22.49 to 22.09. The run corrects neither, not even to the
    // template's 19.99 for Germany.
    const OrderedMap<QString> with_us{{u"US"_s, u"21.5"_s}, {u"DE"_s, u"22.03"_s}, {u"FR"_s, u"22.09"_s}};
    // In the first case the US price is already 21.5. A conversion from it would give France
    // 22.09, as in the last case, so the expected 22.49 shows that nothing was converted.
    const Case cases[] = {
        {"the prices stay as they are", 1ms, true, "21.5", false, online, online},
        {"the US price is edited", 1ms, true, "23.5", false, online, edited},
        {"the other prices follow late", 1500ms, false, "23.5", false, online, edited},
        {"the US price is added to prices that are to stay", 1ms, false, "21.5", true, without_us, with_us}};
    job_.submit_action = u"publish"_s;
    for (const Case& test : cases) {
        SCOPED_TRACE(test.name);
        switches_.price_conversion_delay = test.conversion;
        switches_.formats_prices = test.formats_prices;
        site_.set(switches_);
        job_.settings.skip_pricing_on_edit = test.skips_pricing;
        add_shirt(test.old_prices);
        use_shirt(test.us_price);
        EXPECT_EQ(run().error, QString());
        for (const auto& [market, price] : test.expected_prices) EXPECT_EQ(last_prices().value(market), price);
    }
    // Four runs give three warnings, because the first one changes no price.
    EXPECT_THAT(warnings(), ElementsAre(u"Online, but the price in France is 24,15 instead of 22,49."_s,
                                        u"Online, but the price in France is 24.15 instead of 22.49."_s,
                                        u"Online, but the price in Germany is 22.03 instead of 18.5 and the price in "
                                        "France is 22.09 instead of 22.49."_s));
}

/// Some pages reset all prices when texts are entered. The card must report this if the run doesn't set prices itself.
TEST_F(WorkerOddProducts, ReportsSkippedPricesThatPageResets) {
    switches_.redraws_products = practice::ProductRedraw::ForgetsPrices;
    site_.set(switches_);
    job_.settings.skip_pricing_on_edit = true;
    // With pricing skipped, the template's 21.5 must not be entered. The page's reset to 13.38 and
    // 13.71 therefore stays in the design, and a warning that compares it with the old prices is
    // all that tells the user.
    use_shirt("21.5");
    add_shirt({{u"US"_s, u"25.5"_s}, {u"DE"_s, u"29.99"_s}});
    EXPECT_EQ(run().error, QString());
    EXPECT_THAT(warnings(), ElementsAre(u"Saved, but the price in Germany is 13.71 instead of 29.99 and the price in "
                                        "the United States is 13.38 instead of 25.5."_s));
}

TEST_F(WorkerOddProducts, SetsPricesOfNewDesignIfOtherPricesFollowUsPrice) {
    job_.submit_action = u"publish"_s;
    use_shirt("21.5");
    // At 1500ms, the page overwrites Germany long after the US price was typed. A price for
    // Germany that was entered in the meantime is lost, so the run has to look again before it
    // publishes.
    for (const auto conversion : {1ms, 1500ms}) {
        SCOPED_TRACE(conversion.count());
        switches_.price_conversion_delay = conversion;
        site_.set(switches_);
        EXPECT_EQ(run().error, QString());
        ASSERT_FALSE(site_.designs().isEmpty());
        EXPECT_EQ(last_prices(), OrderedMap<QString>({{u"US"_s, u"21.5"_s}, {u"DE"_s, u"19.99"_s}}));
    }
    EXPECT_EQ(site_.designs().size(), 2);
}

TEST_F(WorkerOddProducts, PublishesNothingIfPriceCannotBeRestored) {
    // Simulates a page on which entering the price for the US or Germany changes the other one.
    const Events link_prices = script_at(u"product_details"_s, R"(
        document.addEventListener('input', ({target, isTrusted}) => {
            const other = {US: 'DE', DE: 'US'}[isTrusted && target.closest('[data-market]')?.dataset.market];
            const field = other && target.closest('.part').querySelector(`[data-market=${other}] input`);
            if (!field) return;
            field.value = '11.11';
            field.dispatchEvent(new Event('input'));
        });
    )");
    // Each correction spoils the other price: 23.5 for the US turns Germany into 11.11, and 19.99
    // for Germany turns the US into 11.11. The two can't both be right, so the run has to give up
    // at some point. The script's own event is not trusted and therefore doesn't set off the
    // script again.
    use_shirt("23.5");
    add_shirt({{u"US"_s, u"21.5"_s}, {u"DE"_s, u"19.99"_s}});
    job_.submit_action = u"publish"_s;
    EXPECT_EQ(run(link_prices).error, u"Prices could not be set for: Standard T-shirt"_s);
    // The error has to come before saving, so the existing design remains untouched.
    EXPECT_EQ(site_.designs().last().saves, 0);
    job_.submit_action = u"draft"_s;
    EXPECT_EQ(run(link_prices).error, QString()) << "a draft can still be edited";
    // Each() checks the text of the warnings but leaves their number open.
    EXPECT_THAT(warnings(),
                Each(u"The marketplace did not keep the price of Standard T-shirt in the United States."_s));
}

/// The page may have reset the price, and the program can't look.
TEST_F(WorkerOddProducts, PublishesNothingIfEditorOfReloadedProductDoesNotOpen) {
    job_.submit_action = u"publish"_s;
    job_.settings.default_timeout_sec = 10;
    switches_.redraws_products = practice::ProductRedraw::ForgetsPrices;
    site_.set(switches_);
    // The hoodie's editor still opens, so the error must name the raglan alone. One unverified
    // price is enough to stop the whole listing.
    use_template(R"({"RAGLAN": {"enabled": true, "markets": ["US"], "prices": {"US": 25.5}},
                     "ZIP_HOODIE": {"enabled": true, "markets": ["US"], "prices": {"US": 45.5}}})");
    EXPECT_EQ(run(hide_raglan_button()).error, u"Prices could not be set for: Raglan"_s);
    EXPECT_TRUE(site_.designs().isEmpty());
}

TEST_F(WorkerOddProducts, ChecksPrintInSavedDesignIfEditorOfReloadedProductDoesNotOpen) {
    job_.submit_action = u"publish"_s;
    job_.settings.default_timeout_sec = 10;
    use_template(R"({"RAGLAN": {"enabled": true, "markets": ["US"], "print_options": {"print_on_back": true}},
                     "ZIP_HOODIE": {"enabled": true, "markets": ["US"]}})");
    // Unlike an unverified price, an unverified print doesn't stop the submission, because the
    // saved design shows afterwards whether it is right.
    for (const auto redraw : {practice::ProductRedraw::ForgetsNothing, practice::ProductRedraw::ForgetsPrint}) {
        switches_.redraws_products = redraw;
        site_.set(switches_);
        EXPECT_EQ(run(hide_raglan_button()).error, QString());
    }
    EXPECT_EQ(site_.designs().size(), 2);
    const QString unset = u"Not all settings of a product could be entered"_s;
    // The first run gives just the general warning, since its print survived. The second gives it
    // again, followed by what the check found in the published design.
    EXPECT_THAT(warnings(),
                ElementsAre(unset, unset,
                            u"Online, but the front of Raglan also has artwork and Raglan may lack its artwork."_s));
}

/// Some pages show the marketplace's default prices first, and then those of the design.
TEST_F(WorkerOddProducts, KeepsPricesThatPageShowsLate) {
    struct Case {
        const char* name;
        bool skips_pricing;
        const char* prices;
        OrderedMap<QString> expected_prices;
    };
    const OrderedMap<QString> online{{u"US"_s, u"21.5"_s}, {u"DE"_s, u"19.99"_s}, {u"FR"_s, u"22.49"_s}};
    // When pricing is skipped, the US keeps 21.5, but the new market UK still gets its 18.5. In
    // the last case the template equals the defaults that the page shows first: a run that looked
    // too early would take 13.38 for already set, and the design's 21.5 would then come back.
    const Case cases[] = {
        {"edited", false, R"({"US": 23.5, "UK": 18.5})", {{u"US"_s, u"23.5"_s}, {u"UK"_s, u"18.5"_s}}},
        {"skipped", true, R"({"US": 23.5, "UK": 18.5})", {{u"US"_s, u"21.5"_s}, {u"UK"_s, u"18.5"_s}}},
        {"set to the defaults",
         false,
         R"({"US": 13.38, "UK": 12.07})",
         {{u"US"_s, u"13.38"_s}, {u"UK"_s, u"12.07"_s}}}};
    job_.submit_action = u"publish"_s;
    switches_.default_prices_time = 200ms;
    site_.set(switches_);
    for (const Case& test : cases) {
        SCOPED_TRACE(test.name);
        job_.settings.skip_pricing_on_edit = test.skips_pricing;
        add_shirt(online);
        use_template(QByteArray(R"({"STANDARD_TSHIRT": {"enabled": true, "markets": ["US", "UK"], "fit_types": [],
                                                        "prices": %1},
                                    "RAGLAN": {"enabled": true, "markets": ["US"]}})")
                         .replace("%1", test.prices)
                         .constData());
        EXPECT_EQ(run().error, QString());
        for (const auto& [market, price] : test.expected_prices) EXPECT_EQ(last_prices().value(market), price);
        // Germany and France are not in the template. Their old prices have to survive in all
        // three cases, so the defaults shown at first must not be saved for them.
        EXPECT_EQ(last_prices().value(u"DE"_s), u"19.99"_s);
        EXPECT_EQ(last_prices().value(u"FR"_s), u"22.49"_s);
    }
    EXPECT_EQ(warnings(), QStringList());
}

/// Some pages show the back of a product only a moment after its button was clicked.
TEST_F(WorkerOddProducts, KeepsArtworkIfPageShowsBackLate) {
    switches_.suggests_title = true;
    site_.set(switches_);
    use_template(R"({"RAGLAN": {"enabled": true, "markets": ["US"], "prices": {"US": 25.5}}})");
    // The listener catches the real click before the page does and adds the back's upload field at
    // once, while the front is still shown. After 300 ms it clicks the button by script; that
    // click is not trusted and gets through. The upload field alone is thus no proof that the back
    // is open.
    const Result result = run(script_at(u"product_details"_s, R"(
        document.addEventListener('click', event => {
            const button = event.target.closest('.btn-BACK');
            if (!button || !event.isTrusted) return;
            event.stopPropagation();
            button.insertAdjacentHTML('afterend', '<input id="RAGLAN-BACK-wizzy" type="file" hidden>');
            setTimeout(() => button.click(), 300);
        }, true);
    )"));
    EXPECT_EQ(result.error, QString());
    EXPECT_EQ(warnings(), QStringList());
    ASSERT_EQ(site_.designs().size(), 1);
    // A run that believed it was on the back would delete the artwork of the front here. The
    // template asks for no print on the back, so the front must not be touched.
    EXPECT_EQ(site_.designs().first().product(u"RAGLAN").front.deletions, 0);
    EXPECT_EQ(site_.designs().first().texts.value(u"en"_s).title, u"Cat on the moon"_s);
}
