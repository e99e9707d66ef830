/*
 * Runs the worker against a practice site whose page interferes with it: it forgets prices or
 * prints, adds countries, withholds fields, keeps artwork on the front or opens surveys. A test
 * fills the template, hands its switches to the site with site_.set() and calls run(); scripts
 * passed to run() add further interference. It then compares the result's error, the collected
 * warnings and the designs stored on the site. Job, switches, designs and warnings carry over from
 * one run to the next within a test, so the order of the blocks matters.
 */
#include "worker_fixture.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

/// Fixture for sites that change or reject what the run enters.
class WorkerOnInterferingSites : public WorkerTest {};

TEST_F(WorkerOnInterferingSites, CorrectsProductsThatPageResetsOrAdds) {
    job_.submit_action = u"publish"_s;
    use_template(
        R"({"STANDARD_TSHIRT": {"enabled": true, "markets": ["US", "DE", "JP"], "fit_types": ["Women", "Youth"],
                                         "colors": ["Black", "Dark Heather"],
                                         "prices": {"US": 21.5, "DE": 22.5, "JP": 2700.0}}})");
    job_.listings_data.set_text(language_index(u"ja"_s), Field::Title, u"月の猫"_s);
    switches_.redraws_boxes = true;
    switches_.redraws_products = practice::ProductRedraw::ForgetsPrices;
    switches_.added_product = u"TOTE_BAG-US"_s;
    switches_.digits_only = true;
    site_.set(switches_);
    EXPECT_EQ(run().error, QString());
    EXPECT_EQ(warnings(), QStringList());
    ASSERT_EQ(site_.designs().size(), 1);
    // The page adds a tote bag that the template lacks. A new design can't have held it before, so
    // the run has to take it out again and leave the shirt alone.
    ASSERT_EQ(site_.designs().first().products.size(), 1);
    const PracticeProduct shirt = site_.designs().first().products.first();
    EXPECT_EQ(shirt.markets, QStringList({u"US"_s, u"DE"_s, u"JP"_s}));
    EXPECT_EQ(shirt.fit_types, QStringList({u"Women"_s, u"Youth"_s}));
    EXPECT_EQ(shirt.colors, QStringList({u"Black"_s, u"Dark Heather"_s}));
    // The site holds prices as text. The template's 2700.0 has to arrive as 2700, without a
    // decimal point, while 21.5 keeps its one decimal.
    EXPECT_EQ(shirt.prices, OrderedMap<QString>({{u"US"_s, u"21.5"_s}, {u"DE"_s, u"22.5"_s}, {u"JP"_s, u"2700"_s}}));

    // The second half edits a design that already holds a tumbler, with the same switches still
    // set. The page adds its tote bag again, but now the run leaves it in place and reports it in
    // the listing.
    PracticeProduct tumbler;
    tumbler.id = u"TUMBLER"_s;
    tumbler.markets = {u"US"_s};
    PracticeDesign existing;
    existing.products = {tumbler};
    // The address that add_design() returns turns the following run() from a new listing into an
    // edit.
    job_.design.edit_url = site_.add_design(existing);
    use_template(R"({"RAGLAN": {"enabled": true, "markets": ["US"]}})");
    const Result edit = run();
    EXPECT_EQ(edit.error, QString());
    EXPECT_EQ(edit.listing.extra_offers_text, u"Tote bag in the United States"_s);
    const PracticeDesign edited = site_.designs().last();
    // The three are the tumbler from before, the raglan from the template and the tote bag from
    // the page.
    EXPECT_EQ(edited.products.size(), 3) << "the added product may have been in the design before";
    EXPECT_EQ(edited.product(u"TUMBLER").markets, QStringList{u"US"_s});
    EXPECT_EQ(edited.product(u"RAGLAN").markets, QStringList{u"US"_s});
}

TEST_F(WorkerOnInterferingSites, ChecksProductsAfterConfirmationDialog) {
    job_.submit_action = u"publish"_s;
    use_template(R"({"RAGLAN": {"enabled": true, "markets": ["US"], "prices": {"US": 25.5},
                                "print_options": {"print_on_back": true}},
                     "TOTE_BAG": {"enabled": true, "markets": ["US"], "prices": {"US": 15.5}}})");
    /// Removes the products when the dialog opens, and draws them again after some time.
    const auto redraw_after = [this](std::chrono::milliseconds time) {
        // The cards vanish as soon as the submit button is clicked. The input event on the title
        // then makes the page draw them again, after the time that arrives in the script as
        // arguments[0]. Until then the run finds no product to check.
        return script_at(u"submission"_s, R"(
            const title = document.querySelector('#en [formcontrolname=title]');
            document.querySelector('#submit-button').addEventListener('click', () => {
                document.querySelector('.cards').replaceChildren();
                setTimeout(() => title.dispatchEvent(new Event('input', {bubbles: true})), arguments[0]);
            });
        )",
                         {Json(time.count())});
    };
    // This script is used again below with other redraw switches, so that the switch alone decides
    // between an error and a published design.
    const Events redraw = redraw_after(0ms);
    switches_.redraws_products = practice::ProductRedraw::ForgetsPrices;
    site_.set(switches_);
    // With 5s, the products are missing for a while after the dialog has opened. An empty page
    // must not pass for an unchanged one, so both delays have to end in the same error.
    for (const Events& forget_prices : {redraw, redraw_after(5s)})
        EXPECT_EQ(
            run(forget_prices).error,
            u"The marketplace's page changed the prices of Raglan, so the listing was not submitted. Run it again."_s);
    EXPECT_TRUE(site_.designs().isEmpty());

    // Assigning a value by script fires no input event, so this script redraws nothing itself. The
    // prices get lost when the run puts the right title back, which is why the products have to be
    // checked after the texts and not before them.
    EXPECT_EQ(run(script_at(u"submission"_s, R"(
        document.querySelector('#submit-button').addEventListener('click', () =>
            (document.querySelector('#en [formcontrolname=title]').value = 'Old title'));
    )"))
                  .error,
              u"The marketplace's page changed the prices of Raglan, so the listing was not submitted. Run it again."_s)
        << "the page redraws its products when the run restores the title";
    EXPECT_TRUE(site_.designs().isEmpty());

    // Raglan is the product with a print option, so it is the one named here. Its price survives
    // this kind of redraw, and the message must speak of the print instead.
    switches_.redraws_products = practice::ProductRedraw::ForgetsPrint;
    site_.set(switches_);
    EXPECT_EQ(run(redraw).error,
              u"The marketplace's page changed the print of Raglan, so the listing was not submitted. Run it again."_s);

    // The cards still vanish and return, but unchanged. A redraw by itself must not block the
    // submission; only lost settings may.
    switches_.redraws_products = practice::ProductRedraw::ForgetsNothing;
    site_.set(switches_);
    EXPECT_EQ(run(redraw).error, QString());
    // A single design also proves that none of the rejected runs above saved anything.
    ASSERT_EQ(site_.designs().size(), 1);
    EXPECT_EQ(site_.designs().first().product(u"TOTE_BAG").prices.value(u"US"_s), u"15.5"_s);
}

TEST_F(WorkerOnInterferingSites, RestoresPrintThatPageResets) {
    job_.submit_action = u"publish"_s;
    // Each product has a different print setting to lose: side and scale, a duplicated design, and
    // horizontal centering. The page resets them after they were entered, so the run has to enter
    // them again.
    use_template(R"({"ZIP_HOODIE": {"enabled": true, "markets": ["US"], "prices": {"US": 40.5},
                                    "print_options": {"print_on_back": true, "scale": 70}},
                     "TUMBLER": {"enabled": true, "markets": ["US"], "print_options": {"duplicate_design": true}},
                     "RAGLAN": {"enabled": true, "markets": ["US"], "print_options": {"horizontal": true}}})");
    switches_.redraws_products = practice::ProductRedraw::ForgetsPrint;
    site_.set(switches_);
    EXPECT_EQ(run().error, QString());
    ASSERT_EQ(site_.designs().size(), 1);
    const PracticeDesign design = site_.designs().first();
    // Printing on the back also means that the front ends up empty. A reset that brings the front
    // artwork back has to be undone on both sides.
    EXPECT_FALSE(design.product(u"ZIP_HOODIE").front.artwork);
    EXPECT_TRUE(design.product(u"ZIP_HOODIE").back.artwork);
    EXPECT_EQ(design.product(u"ZIP_HOODIE").back.scale, 70);
    // The duplicated design is recognized by the size of the uploaded image, not by a setting on
    // the site.
    EXPECT_EQ(design.product(u"TUMBLER").front.artwork->image().size(), QSize(3000, 1400));
    EXPECT_TRUE(design.product(u"RAGLAN").front.centered_horizontally);

    // The page loads the design's products again while the run uploads the back, and then shows the front.
    switches_.redraws_products = {};
    site_.set(switches_);
    // This limit also ends the wait for the upload field that the last run of this test removes,
    // and its error message quotes the 5 seconds.
    job_.settings.default_timeout_sec = 5;
    job_.design.edit_url = site_.address(u"/designs/%1/edit"_s.arg(design.id));
    // The first click on a back button sends the page an empty product list. The timeout lets the
    // click's own handlers finish first, and isFirst leaves later clicks alone, so a second
    // attempt to reach the back can succeed.
    const Result edited = run(script_at(u"product_details"_s, R"(
        let isFirst = true;
        document.addEventListener('click', (event) => {
            if (!isFirst || !event.target.closest('button.btn-BACK')) return;
            isFirst = false;
            setTimeout(() => document.dispatchEvent(new CustomEvent('products', {detail: {late: [], all: []}})));
        });
    )"));
    EXPECT_EQ(edited.error, QString());
    // The disturbed upload has to be repeated within the same edit. A count that rose by two would
    // mean that the run saved an unfinished state in between.
    EXPECT_EQ(site_.designs().first().saves, design.saves + 1);
    // Clears the edit address, so the next run creates a new listing instead of editing this
    // design.
    job_.design = {};

    switches_.redraws_products = practice::ProductRedraw::ForgetsPrint;
    site_.set(switches_);
    // The upload field is left alone until the first input in the design details. From then on,
    // the observer removes it whenever the page's elements change, so a print that is reset at
    // that point can't be uploaded to the back again.
    const Result without_upload_field = run(script_at(u"product_details"_s, R"(
        document.querySelector('.design-details').addEventListener('input', () =>
            new MutationObserver(() => document.querySelector('#ZIP_HOODIE-BACK-wizzy')?.remove())
                .observe(document, {childList: true, subtree: true}), {once: true});
    )"));
    EXPECT_EQ(without_upload_field.error,
              u"Artwork is missing on: Zip hoodie. The back side's upload field did not appear within 5 seconds."_s);
    // The one design is the one published at the start; the failed run added none.
    EXPECT_EQ(site_.designs().size(), 1);
}

/// The page moves the artwork back to the front, but shows it there only a second after the editor has opened.
TEST_F(WorkerOnInterferingSites, PrintsOnBackOnlyIfPageShowsFrontLate) {
    job_.submit_action = u"publish"_s;
    use_template(R"({"RAGLAN": {"enabled": true, "markets": ["US"], "print_options": {"print_on_back": true}}})");
    switches_.redraws_products = practice::ProductRedraw::ForgetsPrint;
    site_.set(switches_);
    // The click listener is added at the first input in the design details, so an editor opened
    // earlier looks normal. The next click on the raglan's edit button hides the print area for
    // 1000 ms, and hidePrint removes itself so that this happens once.
    const Result result = run(script_at(u"product_details"_s, R"(
        const hidePrint = ({target}) => {
            if (!target.closest('.RAGLAN-edit-btn')) return;
            document.removeEventListener('click', hidePrint);
            const style = document.head.appendChild(document.createElement('style'));
            style.textContent = '.print-area { display: none }';
            setTimeout(() => style.remove(), 1000);
        };
        document.querySelector('.design-details').addEventListener('input', () =>
            document.addEventListener('click', hidePrint), {once: true});
    )"));
    EXPECT_EQ(result.error, QString());
    ASSERT_EQ(site_.designs().size(), 1);
    // If the run took the hidden print for an empty front, it would upload the back and publish
    // artwork on both sides.
    EXPECT_FALSE(site_.designs().first().product(u"RAGLAN").front.artwork);
    EXPECT_TRUE(site_.designs().first().product(u"RAGLAN").back.artwork);
}

TEST_F(WorkerOnInterferingSites, RemovesCountriesThatDialogAdds) {
    job_.submit_action = u"publish"_s;
    use_template(R"({"RAGLAN": {"enabled": true, "markets": ["US"], "prices": {"US": 25.5}},
                     "TOTE_BAG": {"enabled": true, "markets": ["US"]}})");
    // The dialog adds a second country to a different product each time, while the template wants
    // both products in the US alone.
    for (const QString& added : {u"RAGLAN-DE"_s, u"TOTE_BAG-GB"_s}) {
        SCOPED_TRACE(added.toStdString());
        switches_.added_product = added;
        site_.set(switches_);
        EXPECT_EQ(run().error, QString());
        const PracticeDesign design = site_.designs().last();
        EXPECT_EQ(design.product(u"RAGLAN").markets, QStringList{u"US"_s});
        // Removing the added country must not cost the product the price in the country that
        // stays.
        EXPECT_EQ(design.product(u"RAGLAN").prices.value(u"US"_s), u"25.5"_s);
        EXPECT_EQ(design.product(u"TOTE_BAG").markets, QStringList{u"US"_s});
    }

    // Reuses the last design with France added, a country that the template lacks, and stores it
    // as a separate design to edit.
    PracticeDesign existing = site_.designs().last();
    existing.products.first().markets = {u"US"_s, u"FR"_s};
    job_.design.edit_url = site_.add_design(existing);
    switches_.added_product = u"RAGLAN-DE"_s;
    site_.set(switches_);
    const Result edit = run();
    EXPECT_EQ(edit.error, QString());
    const PracticeProduct raglan = site_.designs().last().products.first();
    EXPECT_EQ(raglan.markets, QStringList({u"US"_s, u"DE"_s, u"FR"_s}))
        << "an edit keeps Germany, which may have been selected before";
    // France is not listed, although the template lacks it too: the design had it before this
    // edit. The price comes from the saved design because the template sets none for Germany.
    EXPECT_EQ(edit.listing.extra_offers_text, u"Raglan in Germany (%1)"_s.arg(raglan.prices.value(u"DE"_s)));
}

/// Some pages reset all products whenever the product dialog is confirmed. The run confirms it once more after it has
/// entered their settings if it finds countries that the template lacks, even if the dialog doesn't show them as
/// ticked.
TEST_F(WorkerOnInterferingSites, RestoresSettingsAfterEachConfirmation) {
    job_.submit_action = u"publish"_s;
    switches_.resets_confirmed_products = true;
    use_template(R"({"RAGLAN": {"enabled": true, "markets": ["US"], "prices": {"US": 25.5}, "colors": ["Navy White"]},
                     "TOTE_BAG": {"enabled": true, "markets": ["US"], "background_color": "#112233"}})");
    // With true, the script does nothing and the dialog shows the added country as ticked. With
    // false, the observer unticks its box after each change of the page, so the run can't rely on
    // the boxes to notice Germany.
    for (const bool shows_added_country : {true, false}) {
        SCOPED_TRACE(shows_added_country);
        switches_.added_product = u"RAGLAN-DE"_s;
        site_.set(switches_);
        const Result result = run(script_at(u"product_details"_s, R"(
            const untick = () => document.querySelectorAll('.RAGLAN-DE.checked').forEach(box => box.setChecked(false));
            if (!arguments[0]) new MutationObserver(untick).observe(document, {childList: true, subtree: true});
        )",
                                            {webdriver::Argument(Json(shows_added_country))}));
        // Stops the test on an error, since last() would otherwise return the design of the
        // earlier pass or read from an empty list.
        ASSERT_EQ(result.error, QString());
        const PracticeDesign design = site_.designs().last();
        EXPECT_EQ(design.product(u"RAGLAN").markets, QStringList{u"US"_s});
        EXPECT_EQ(design.product(u"RAGLAN").prices.value(u"US"_s), u"25.5"_s);
        EXPECT_EQ(design.product(u"RAGLAN").colors, QStringList{u"Navy White"_s});
        EXPECT_EQ(design.product(u"TOTE_BAG").background_color, u"#112233"_s);
    }
    EXPECT_EQ(site_.designs().size(), 2);
}

TEST_F(WorkerOnInterferingSites, PublishesNothingWithoutPriceField) {
    job_.submit_action = u"publish"_s;
    job_.settings.default_timeout_sec = 10;
    // Two of the three price fields are missing, but the expected error names Germany alone. The
    // raglan can't be published with just its US price.
    switches_.missing = {u"price-editor[data-market=DE]"_s, u"price-editor[data-market=FR]"_s};
    site_.set(switches_);
    use_template(R"({"RAGLAN": {"enabled": true, "markets": ["US", "DE", "FR"],
                                "prices": {"US": 25.5, "DE": 26.5, "FR": 27.5}}})");
    EXPECT_EQ(run().error, u"The price field for Raglan in Germany did not appear within 10 seconds."_s);
    EXPECT_TRUE(site_.designs().isEmpty());
}

TEST_F(WorkerOnInterferingSites, PrintsOnOneSideOnly) {
    use_template(R"({"RAGLAN": {"enabled": true, "markets": ["US"], "print_options": {"print_on_back": true}}})");
    switches_.keeps_front_artwork = true;
    site_.set(switches_);
    // The first pass keeps the submit action that the fixture set and expects "Saved". The
    // assignment at the end of the loop makes the second pass publish, which expects "Online". In
    // both, the design is stored and the problem shows up in the check, not as an error.
    const QStringList problems{u"Saved, but the front also has artwork."_s,
                               u"Online, but the front also has artwork."_s};
    for (const QString& problem : problems) {
        const Result result = run();
        EXPECT_EQ(result.error, QString());
        EXPECT_EQ(result.check.text(), problem);
        EXPECT_TRUE(result.check.is_critical());
        EXPECT_FALSE(result.check.may_be_quirk());
        job_.submit_action = u"publish"_s;
    }
    EXPECT_EQ(warnings(), problems);

    // Blocks two ways of deleting the artwork: pointer-events keeps real clicks off the delete
    // button, and the replaced click() throws when a script clicks an image. The run then has to
    // stop before it saves, so the number of designs stays at two.
    const Result without_click = run(script_at(u"product_details"_s, R"(
        document.head.insertAdjacentHTML('beforeend', '<style>.delete-button { pointer-events: none }</style>');
        HTMLImageElement.prototype.click = () => { throw new Error('locked'); };
    )"));
    EXPECT_EQ(without_click.error, u"The artwork on the front of Raglan could not be removed."_s);
    EXPECT_EQ(site_.designs().size(), problems.size());

    switches_.keeps_front_artwork = false;
    site_.set(switches_);
    job_.design.edit_url = site_.address(u"/designs/%1/edit"_s.arg(site_.designs().first().id));
    // The site kept the front artwork of this design in the loop above. The first edit removes it,
    // so the second one starts with an empty front and has to cope with having nothing to remove.
    for (const char* const edit : {"with artwork on the front", "with an empty front"}) {
        SCOPED_TRACE(edit);
        EXPECT_EQ(run().error, QString());
        const PracticeProduct raglan = site_.designs().first().product(u"RAGLAN");
        EXPECT_FALSE(raglan.front.artwork);
        EXPECT_TRUE(raglan.back.artwork);
        EXPECT_EQ(raglan.front.deletions, 1);
    }
    EXPECT_EQ(warnings(), problems) << "the edits cause no warnings";
}

TEST_F(WorkerOnInterferingSites, EntersBackgroundColorInNoOtherField) {
    // The extra field sits in the page's header, outside the products. It must still be empty
    // after each run.
    const auto add_search_field = script_at(u"product_details"_s, R"(
        document.querySelector('header').insertAdjacentHTML('beforeend', '<input id="search" spellcheck="false">');
    )");
    struct Case {
        const char* color;
        QStringList missing;
        QStringList warnings;
    };
    // A color fails for one of three reasons here: its input is missing, the button is missing, or
    // the template's value is no color. Each has its own warning, and none of them stops the run.
    const Case cases[] = {
        {"#aB00fF", {}, {}},
        {"#aB00fF", {u"color-editable-input"_s}, {u"The page has no field for the background color of Tote bag."_s}},
        {"#aB00fF", {u"#color-btn"_s}, {u"The page has no button for the background color of Tote bag."_s}},
        {"red", {}, {u"The template's background color for Tote bag is not a valid color."_s}}};
    for (const auto& [color, missing, expected] : cases) {
        SCOPED_TRACE(color);
        // Warnings pile up over the cases. Remembering their number lets mid() pick out those of
        // the current run.
        const qsizetype earlier_warnings = warnings().size();
        switches_.missing = missing;
        site_.set(switches_);
        Json products;
        products["TOTE_BAG"] = {{"enabled", true}, {"markets", {"US"}}, {"background_color", color}};
        use_template(products.dump().c_str());
        EXPECT_EQ(run(add_search_field).error, QString());
        EXPECT_EQ(warnings().mid(earlier_warnings), expected);
        EXPECT_EQ(browser()->driver().execute_script(u"return document.querySelector('#search').value"_s), Json(""));
        const QString shown = site_.designs().last().product(u"TOTE_BAG").background_color;
        // This works in both directions: without a warning the color must be stored, and with one
        // it must not be. Case is ignored, so #ab00ff counts as #aB00fF.
        EXPECT_EQ(shown.compare(QString::fromLatin1(color), Qt::CaseInsensitive) == 0, expected.isEmpty());
    }
}

TEST_F(WorkerOnInterferingSites, ClosesSurveysWithoutAnsweringThem) {
    use_template(R"({"RAGLAN": {"enabled": true, "markets": ["US"], "colors": ["Navy White"]}})");
    for (const QString& part : {u".offer"_s, u".submission"_s}) {
        SCOPED_TRACE(part.toStdString());
        switches_.survey_target = part;
        // The survey at the offer is the polite one, the survey at the submission is not. Both
        // runs must still save their design.
        switches_.polite_survey = part == u".offer";
        site_.set(switches_);
        EXPECT_EQ(run().error, QString());
    }
    EXPECT_EQ(site_.designs().size(), 2);
    EXPECT_EQ(site_.answered_surveys(), 0);
}
