#include "catalog/product_data.h"
#include "worker_fixture.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

/// Background colors by product ID.
using Colors = OrderedMap<QString>;

class WorkerBackgroundColors : public WorkerTest {
protected:
    void use_colors(const Colors& colors) {
        Json products = Json::object();
        for (const auto& [id, color] : colors)
            products[id.toStdString()] = {
                {"enabled", true}, {"markets", {"US"}}, {"background_color", color.toStdString()}};
        use_template(products.dump().c_str());
    }

    /// Edits a design whose products have the colors `before`.
    Result edit(const Colors& before, const Events& events = {}) {
        PracticeDesign design;
        for (const auto& [id, color] : before)
            design.products.append({.id = id, .markets = {u"US"_s}, .background_color = color});
        job_.design.edit_url = site_.add_design(design);
        return run(events);
    }

    /// Returns the colors of the design that was saved last.
    Colors saved_colors() const {
        const PracticeDesign design = site_.designs().last();
        Colors colors;
        for (const PracticeProduct& product : design.products) colors.set(product.id, product.background_color);
        return colors;
    }
};

TEST_F(WorkerBackgroundColors, EntersColorThatPickerAlreadyShows) {
    use_colors({{u"POP_SOCKET"_s, u"#112233"_s},
                {u"PHONE_CASE_APPLE_IPHONE"_s, u"#1A2B3C"_s},
                {u"TOTE_BAG"_s, u"#000000"_s},
                {u"THROW_PILLOW"_s, u"#abcdef"_s}});
    const Colors expected{{u"POP_SOCKET"_s, u"#112233"_s},
                          {u"PHONE_CASE_APPLE_IPHONE"_s, u"#1a2b3c"_s},
                          {u"TOTE_BAG"_s, u"#000000"_s},
                          {u"THROW_PILLOW"_s, u"#abcdef"_s}};
    Colors before = expected;
    before.set(u"TOTE_BAG"_s, {});  // the picker then shows black
    // The picker shows the design's color at once, or while the run is entering the new one.
    for (const std::chrono::milliseconds time : {0ms, 900ms, 1300ms}) {
        SCOPED_TRACE(time.count());
        switches_.default_print_time = time;
        site_.set(switches_);
        EXPECT_EQ(edit(before).error, QString());
        EXPECT_EQ(saved_colors(), expected);
    }
    EXPECT_EQ(warnings(), QStringList());
}

/// The picker's field can ignore keys while it shows the color to enter. Here, the picker can't be opened a second
/// time, so the run can't correct a wrong color.
TEST_F(WorkerBackgroundColors, EntersShownColorCorrectlyAtFirstAttempt) {
    const Colors colors{{u"TOTE_BAG"_s, u"#112233"_s}};
    use_colors(colors);
    const Result result = edit(colors, script_at(u"product_details"_s, R"(
        document.addEventListener('keydown', ({key}) => {
            if (key === 'Escape') document.querySelector('#color-btn').remove();
        });
    )"));
    EXPECT_EQ(result.error, QString());
    EXPECT_EQ(saved_colors(), colors);
}

TEST_F(WorkerBackgroundColors, EntersColorIfEnterKeyClosesPicker) {
    const Events close_picker = script_at(u"product_details"_s, R"(
        document.addEventListener('keydown', ({key}) => key === 'Enter' && document.body.click());
    )");
    const Colors colors{{u"TOTE_BAG"_s, u"#112233"_s}};
    use_colors(colors);
    for (const QString& action : {u"draft"_s, u"publish"_s}) {
        SCOPED_TRACE(action.toStdString());
        job_.submit_action = action;
        job_.design = {};
        EXPECT_EQ(run(close_picker).error, QString());
        EXPECT_EQ(saved_colors(), colors);
        EXPECT_EQ(edit(colors, close_picker).error, QString());
        EXPECT_EQ(saved_colors(), colors);
    }
    EXPECT_EQ(warnings(), QStringList());
}

/// Entering a color takes more than a second, and most accessories are black or white.
TEST_F(WorkerBackgroundColors, EntersColorOfSingleDigitOnce) {
    const Colors colors{{u"TOTE_BAG"_s, u"#000000"_s}};
    use_colors(colors);
    Events events = script_at(u"product_details"_s, R"(
        window.entries = 0;
        document.addEventListener('keydown', ({key, target}) =>
            window.entries += key === 'Enter' && Boolean(target.closest('color-editable-input')), true);
    )");
    Json entries;
    events[u"submission"_s] = [&](auto&) { entries = browser()->driver().execute_script(u"return window.entries;"_s); };
    EXPECT_EQ(edit(colors, events).error, QString());
    EXPECT_EQ(saved_colors(), colors);
    EXPECT_EQ(entries, 1);
}

/// The picker shows the design's color late, so the run has to enter the color again. Such an unchanged color doesn't
/// indicate that the marketplace has saved the edit.
TEST_F(WorkerBackgroundColors, DoNotHideLostEdit) {
    const Colors colors{{u"TOTE_BAG"_s, u"#112233"_s}};
    use_colors(colors);
    PracticeDesign design{.products = {{.id = u"TOTE_BAG"_s, .markets = {u"US"_s}, .background_color = u"#112233"_s}}};
    design.texts.set(u"en"_s, {.title = u"Old title"_s});
    job_.design.edit_url = site_.add_design(design);
    switches_.edit_delay = 1h;
    site_.set(switches_);
    const Result edited = run(script_at(u"product_details"_s, R"(
        let openings = 0;
        document.addEventListener('keyup', event => openings < 3 && event.stopPropagation(), true);
        new MutationObserver(changes => {
            const picker = changes.flatMap(({addedNodes}) => [...addedNodes]).find(
                node => node.matches?.('.color-picker-popover'));
            if (picker && ++openings < 3) picker.querySelector('input').value = 'ABCDEF';
        }).observe(document, {childList: true, subtree: true});
    )"));
    EXPECT_EQ(edited.check.finding, DesignCheck::Unchanged) << edited.check.text().toStdString();
    EXPECT_EQ(saved_colors(), colors);
}

/// Some pickers always open with the same color, so that only their buttons show the design's.
TEST_F(WorkerBackgroundColors, PublishesColorThatOnlyButtonShows) {
    job_.submit_action = u"publish"_s;
    const Colors colors{{u"TOTE_BAG"_s, u"#112233"_s}, {u"THROW_PILLOW"_s, u"#445566"_s}};
    use_colors(colors);
    switches_.resets_color_picker = true;
    switches_.redraws_products = practice::ProductRedraw::ForgetsPrint;
    site_.set(switches_);
    EXPECT_EQ(run().error, QString());
    EXPECT_EQ(saved_colors(), colors);
    EXPECT_EQ(edit(colors).error, QString()) << "the button shows the color already";
    EXPECT_EQ(saved_colors(), colors);
    EXPECT_EQ(warnings(), QStringList());
}

TEST_F(WorkerBackgroundColors, RestoresColorThatPickerAlwaysShows) {
    job_.submit_action = u"publish"_s;
    const Colors colors{{u"TOTE_BAG"_s, u"#112233"_s}};
    use_colors(colors);
    switches_.redraws_products = practice::ProductRedraw::ForgetsPrint;
    site_.set(switches_);
    const Result result = run(script_at(u"product_details"_s, R"(
        new MutationObserver(changes => {
            const picker = changes.flatMap(({addedNodes}) => [...addedNodes]).find(
                node => node.matches?.('.color-picker-popover'));
            if (picker) picker.querySelector('input').value = '112233';
        }).observe(document, {childList: true, subtree: true});
    )"));
    EXPECT_EQ(result.error, QString());
    EXPECT_EQ(saved_colors(), colors);
}

TEST_F(WorkerBackgroundColors, PublishesNothingIfOnlyUnrelatedPartsShowColor) {
    job_.submit_action = u"publish"_s;
    use_colors({{u"TOTE_BAG"_s, u"#000000"_s}});
    const Result result = run(script_at(u"product_details"_s, R"(
        document.head.insertAdjacentHTML('beforeend', '<style>#color-btn { background: black !important; }</style>');
        document.addEventListener('keyup', event => event.stopPropagation(), true);
    )"));
    EXPECT_EQ(result.error, u"The background color could not be set for: Tote bag"_s);
    EXPECT_TRUE(site_.designs().isEmpty());
}

TEST_F(WorkerBackgroundColors, PublishesNothingInOtherColor) {
    use_colors({{u"TOTE_BAG"_s, u"#112233"_s}});
    const Events ignore_keys = script_at(u"product_details"_s, R"(
        document.addEventListener('keyup', event => event.stopPropagation(), true);
    )");
    EXPECT_EQ(run(ignore_keys).error, QString()) << "a draft can still be corrected";
    EXPECT_EQ(warnings(), QStringList{u"The marketplace did not keep the background color of Tote bag."_s});
    job_.submit_action = u"publish"_s;
    EXPECT_EQ(run(ignore_keys).error, u"The background color could not be set for: Tote bag"_s);
    EXPECT_EQ(site_.designs().size(), 1);
}

TEST_F(WorkerBackgroundColors, RestoresColorsThatPageResets) {
    job_.submit_action = u"publish"_s;
    const Colors colors{{u"TOTE_BAG"_s, u"#000000"_s}, {u"THROW_PILLOW"_s, u"#112233"_s}};
    use_colors(colors);
    switches_.redraws_products = practice::ProductRedraw::ForgetsPrint;
    site_.set(switches_);
    EXPECT_EQ(run().error, QString());
    EXPECT_EQ(saved_colors(), colors);
}

/// The page can no longer be corrected while the confirmation dialog is open.
TEST_F(WorkerBackgroundColors, PublishesOnlyColorsThatPageKeepsBehindDialog) {
    job_.submit_action = u"publish"_s;
    const Events redraw_behind_dialog = script_at(u"submission"_s, R"(
        document.querySelector('#submit-button').addEventListener('click', () =>
            document.querySelector('#en [formcontrolname=title]').dispatchEvent(new Event('input', {bubbles: true})));
    )");
    const struct {
        QString product;
        QString color;
        bool shows_only_button;
    } cases[] = {{u"TOTE_BAG"_s, u"#000000"_s, false},  // without a color, the picker shows black, too
                 {u"THROW_PILLOW"_s, u"#112233"_s, false},
                 {u"THROW_PILLOW"_s, u"#112233"_s, true}};
    for (const auto& [product, color, shows_only_button] : cases) {
        SCOPED_TRACE(product.toStdString() + (shows_only_button ? ", button" : ", picker"));
        use_colors({{product, color}});
        switches_.resets_color_picker = shows_only_button;
        switches_.redraws_products = practice::ProductRedraw::ForgetsPrint;
        site_.set(switches_);
        EXPECT_EQ(run(redraw_behind_dialog).error,
                  u"The marketplace's page changed the background color of %1, so the listing was not submitted. Run "
                  "it again."_s.arg(ProductData::title(product)));
    }
    EXPECT_TRUE(site_.designs().isEmpty());
    const Colors colors{{u"TOTE_BAG"_s, u"#000000"_s}, {u"THROW_PILLOW"_s, u"#112233"_s}};
    use_colors(colors);
    switches_.redraws_products = practice::ProductRedraw::ForgetsNothing;
    site_.set(switches_);
    EXPECT_EQ(run(redraw_behind_dialog).error, QString());
    EXPECT_EQ(saved_colors(), colors);
}
