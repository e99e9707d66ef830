#include "automation/steps/product_editor.h"
#include "automation/run/run_context.h"
#include "automation/steps/background_color.h"
#include "automation/steps/shown_editor.h"
#include "catalog/product_data.h"
#include "worker_fixture.h"

using namespace Qt::StringLiterals;

class ProductEditor : public WorkerTest {
protected:
    RunControl control_;
};

TEST_F(ProductEditor, ReadsWhatEditorShows) {
    PracticeProduct shirt;
    shirt.id = u"STANDARD_TSHIRT"_s;
    shirt.markets = {u"US"_s};
    shirt.front.scale = 85;
    shirt.front.deletions = 1;
    shirt.back.artwork = PracticeFile{u"back.png"_s, "back"};
    shirt.back.scale = 40;
    PracticeProduct bag;
    bag.id = u"TOTE_BAG"_s;
    bag.markets = {u"US"_s};
    bag.background_color = u"#aB00fF"_s;
    PracticeDesign design;
    design.artwork = PracticeFile{u"front.png"_s, "front"};
    design.products = {shirt, bag};
    switches_.needs_sign_in = false;
    site_.set(switches_);
    RunContext run(job_, browser(), control_, {});
    run.browser().open(site_.add_design(design));

    steps::open_editor(run, shirt.id);
    steps::EditorContent shown = steps::read_editor(run, shirt.id);
    EXPECT_EQ(shown.has_artwork, std::nullopt) << "the only image may be a picture of the product";
    EXPECT_EQ(shown.image_count, 1);
    EXPECT_EQ(shown.scale, 85);
    EXPECT_EQ(shown.background_color, std::nullopt);
    steps::show_back(run, shirt.id);
    shown = steps::read_editor(run, shirt.id);
    EXPECT_EQ(shown.has_artwork, true);
    EXPECT_EQ(shown.image_count, 2);
    EXPECT_EQ(shown.scale, 40);

    steps::open_editor(run, bag.id);
    EnteredProduct entered;
    entered.settings.product_id = bag.id;
    entered.settings.background_color = bag.background_color;
    EXPECT_EQ(steps::wait_for_background_color(run, entered, 5), u"#ab00ff"_s);
    EXPECT_EQ(steps::read_editor(run, bag.id).has_artwork, std::nullopt)
        << "without a delete button, the page doesn't show whether there is artwork";
}

TEST_F(ProductEditor, PageIsLockedIfNoTitleOrPriceCanBeChanged) {
    switches_.needs_sign_in = false;
    site_.set(switches_);
    RunContext run(job_, browser(), control_, {});
    run.browser().open(site_.add_design({.products = {{.id = u"RAGLAN"_s, .markets = {u"US"_s}}}}));
    steps::open_editor(run, u"RAGLAN"_s);
    run.wait_present(webdriver::Locator::css(u"[formcontrolname=title]"_s), u"The title"_s);
    run.wait_present(webdriver::Locator::css(u"[formcontrolname=amount]"_s), u"The price"_s);
    const QString find_fields =
        u"const [title, price] = ['title', 'amount'].map(name => document.querySelector(`[formcontrolname=${name}]`));"_s;
    const struct {
        QString change;  ///< script that changes the page as the previous one has left it
        bool is_locked;
    } cases[] = {{{}, false},
                 {u"price.disabled = true;"_s, false},
                 {u"title.readOnly = true;"_s, true},
                 {u"title.replaceWith(title.value);"_s, true},
                 {u"price.disabled = false;"_s, false},
                 {u"price.parentElement.innerHTML = `<fieldset disabled>${price.outerHTML}</fieldset>`;"_s, true}};
    for (const auto& [change, is_locked] : cases) {
        run.browser().execute_script(find_fields + change);
        EXPECT_EQ(steps::is_locked(run), is_locked) << change.toStdString();
    }
}

/// Some pages always show a delete button or a picture of the product, and some have no delete buttons.
TEST(ShownEditor, RecognizesArtworkByButtonAndImages) {
    constexpr std::optional<bool> UNKNOWN;
    const struct {
        std::optional<bool> has_artwork;
        int image_count;
        int image_count_with_artwork;
        std::optional<bool> expected;
    } cases[] = {{true, 1, 1, true},    {false, 0, 1, false}, {UNKNOWN, 1, 1, UNKNOWN}, {UNKNOWN, 1, 2, false},
                 {true, 0, 1, UNKNOWN}, {true, 0, 0, true},   {false, 0, 0, false},     {UNKNOWN, 2, 2, UNKNOWN}};
    for (const auto& [has_artwork, image_count, image_count_with_artwork, expected] : cases) {
        steps::EditorContent content;
        content.has_artwork = has_artwork;
        content.image_count = image_count;
        EXPECT_EQ(steps::has_artwork(content, {.image_count = image_count_with_artwork}), expected)
            << image_count << " of " << image_count_with_artwork;
    }
}

TEST(ShownEditor, LacksImagesThatUploadHasAdded) {
    const struct {
        const char* name;
        int image_count;
        QString images;
        int image_count_with_artwork;
        QString images_with_artwork;
        bool expected;
    } cases[] = {{"the artwork is an image", 2, u"blank print"_s, 2, u"blank print"_s, false},
                 {"its image is missing", 1, u"blank"_s, 2, u"blank print"_s, true},
                 {"one image shows the printed product", 1, u"printed"_s, 1, u"printed"_s, false},
                 {"it shows the blank product again", 1, u"blank"_s, 1, u"printed"_s, true},
                 {"the artwork isn't an image", 1, u"blank"_s, 1, u"blank"_s, false}};
    for (const auto& [name, image_count, images, image_count_with_artwork, images_with_artwork, expected] : cases) {
        steps::EditorContent content;
        content.image_count = image_count;
        content.images = images;
        EnteredProduct entered{.image_count = image_count_with_artwork, .images = images_with_artwork};
        entered.artwork.before_upload = SideBeforeUpload{{.image_count = 1, .images = u"blank"_s}};
        EXPECT_EQ(steps::lacks_images(content, entered), expected) << name;
    }
}

TEST_F(ProductEditor, HasAllPartsForEveryProduct) {
    Json product_records = Json::object();
    PracticeDesign design;
    for (const CatalogProduct& product : ProductData::PRODUCTS()) {
        product_records[product.id.toStdString()]["markets"] = {product.markets.first().toStdString()};
        design.products.append({.id = product.id, .markets = product.markets});
    }
    const QList<ProductSettings> products = template_from_choices({{"products", product_records}}).products();
    ASSERT_EQ(products.size(), design.products.size());
    switches_.needs_sign_in = false;
    site_.set(switches_);
    RunContext run(job_, browser(), control_, {});
    run.browser().open(site_.add_design(design));
    for (const ProductSettings& settings : products) {
        const auto has_all_parts = [&] {
            return steps::has_parts_for(settings, steps::read_editor(run, settings.product_id));
        };
        steps::open_editor(run, settings.product_id);
        EXPECT_NO_THROW(run.wait_for(settings.product_id, has_all_parts, 5));
    }
}
