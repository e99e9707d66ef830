#include "worker_fixture.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr int FR = 2;

constexpr auto SHIRT_AND_HOODIE = R"({
    "STANDARD_TSHIRT": {"enabled": true, "markets": ["US", "DE"], "fit_types": ["Women"],
                        "colors": ["Black", "Navy"], "prices": {"US": 21.5, "DE": 19.99, "FR": 31.99},
                        "print_options": {"scale": 85}},
    "ZIP_HOODIE": {"enabled": true, "markets": ["US"], "colors": ["Black"], "prices": {"US": 35.99},
                   "print_options": {"print_on_back": true, "use_back_image": true}}})";
constexpr auto BAG = R"({"enabled": true, "markets": ["US"], "prices": {"US": 15.99}, "background_color": "#112233"})";
constexpr auto RAGLAN = R"({"enabled": true, "markets": ["US"], "prices": {"US": 27.5}, "colors": ["Navy White"]})";

constexpr auto SWEATSHIRT_AND_BAG = R"({
    "STANDARD_SWEATSHIRT": {"enabled": true, "markets": ["DE", "FR"], "colors": ["Navy"],
                            "prices": {"DE": 41.5, "FR": 43.5}, "print_options": {"print_on_back": true, "scale": 60}},
    "TOTE_BAG": {"enabled": true, "markets": ["US"], "prices": {"US": 17.5}, "background_color": "#445566"}})";

using Change = std::function<void(CardJob&)>;
using DesignValue = std::function<QString(const PracticeDesign&)>;  ///< reads one value of a design, such as its title

const Change NO_CHANGE = [](CardJob&) {};

/// Change to a listing that was submitted before, and the value expected on the marketplace afterwards.
struct Edit {
    const char* name;
    Change change;
    DesignValue value;
    QString expected;
};

Change set_text(int language, Field field, const QString& text) {
    return [=](CardJob& job) { job.listings_data.set_text(language, field, text); };
}

/// Returns a change to the template's products. `path` is relative to them, such as "STANDARD_TSHIRT/prices/US".
Change set_in_template(const std::string& path, const Json& value) {
    return [=](CardJob& job) {
        Json record = job.template_data->json();
        record[Json::json_pointer("/products/" + path)] = value;
        job.template_data = TemplateRecord(record);
    };
}

DesignValue text(const QString& code, QString PracticeTexts::*field) {
    return [=](const PracticeDesign& design) { return design.texts.value(code).*field; };
}

DesignValue list(const QString& product, QStringList PracticeProduct::*names) {
    return [=](const PracticeDesign& design) { return (design.product(product).*names).join(u' '); };
}

DesignValue price(const QString& product, const QString& market) {
    return [=](const PracticeDesign& design) { return design.product(product).prices.value(market); };
}

QString color_of(const std::optional<PracticeFile>& artwork) {
    return artwork ? artwork->image().pixelColor(100, 100).name() : u"none"_s;
}
PracticeFile practice_file(const QString& path) {
    QFile image(path);
    EXPECT_TRUE(image.open(QIODevice::ReadOnly));
    return {.name = QFileInfo(path).fileName(), .bytes = image.readAll()};
}
QString front_color(const PracticeDesign& design) { return color_of(design.artwork); }
QString hoodie_back_color(const PracticeDesign& design) { return color_of(design.product(u"ZIP_HOODIE").back.artwork); }
QString shirt_back_color(const PracticeDesign& design) {
    return color_of(design.product(u"STANDARD_TSHIRT").back.artwork);
}
QString shirt_scale(const PracticeDesign& design) {
    return QString::number(design.product(u"STANDARD_TSHIRT").front.scale);
}
QString bag_color(const PracticeDesign& design) { return design.product(u"TOTE_BAG").background_color; }
QString sweatshirt_back_color(const PracticeDesign& design) {
    return color_of(design.product(u"STANDARD_SWEATSHIRT").back.artwork);
}

const webdriver::Locator HOODIE_BUTTON = webdriver::Locator::css(u"button.ZIP_HOODIE-edit-btn"_s);

const DesignValue ENGLISH_TITLE = text(u"en"_s, &PracticeTexts::title);
const DesignValue ENGLISH_BULLET = text(u"en"_s, &PracticeTexts::bullet_1);
const DesignValue FRENCH_TITLE = text(u"fr"_s, &PracticeTexts::title);
const DesignValue SHIRT_COLORS = list(u"STANDARD_TSHIRT"_s, &PracticeProduct::colors);
const DesignValue SHIRT_FITS = list(u"STANDARD_TSHIRT"_s, &PracticeProduct::fit_types);
const DesignValue SHIRT_MARKETS = list(u"STANDARD_TSHIRT"_s, &PracticeProduct::markets);

}  // namespace

/// Fixture for editing a listing that was submitted before. Each test runs twice: once saving drafts, once publishing.
class WorkerEdits : public WorkerTest, public testing::WithParamInterface<const char*> {
protected:
    WorkerEdits() {
        job_.submit_action = QString::fromLatin1(GetParam());
        job_.secondary_image_path = draw(u"back.png"_s, Qt::green);
        job_.listings_data.set_text(EN, Field::Bullet1, u"Soft and warm"_s);
        use_template(SHIRT_AND_HOODIE);
    }

    /// Runs the job, which must succeed, and returns the notes that the card shows besides "Success".
    QStringList run_and_get_notes() {
        const qsizetype earlier_warnings = warnings().size();
        const Result result = run();
        EXPECT_EQ(result.error, QString());
        job_.design = job_.design.saved(result.listing, result.action, result.edit_url);
        QStringList notes = warnings().mid(earlier_warnings);
        if (!result.listing.extra_offers_text.isEmpty())
            notes.append(u"Also offered: "_s + result.listing.extra_offers_text);
        return notes;
    }

    /// Adds the design to the marketplace directly, as if a run had submitted it. A real run would take longer.
    void add_submitted_design() {
        const PracticeTexts english{
            .brand = u"Night Cat"_s, .title = u"Cat on the moon"_s, .bullet_1 = u"Soft and warm"_s};
        PracticeDesign design{.artwork = practice_file(job_.image_path), .texts = {{u"en"_s, english}}};
        for (const ProductSettings& product : job_.template_data->products()) {
            PracticeProduct shown{.id = product.product_id, .markets = product.markets, .prices = product.prices};
            shown.fit_types = product.fit_types.value_or(QStringList());
            shown.colors = product.colors.value_or(QStringList());
            shown.background_color = product.background_color.value_or(QString());
            if (product.print_options.print_on_back) {
                shown.back.artwork = practice_file(job_.secondary_image_path);
                job_.design.sent.add_back_print(shown.id);
            }
            job_.design.sent.add_offer(shown.id, shown.markets);
            design.products.append(shown);
        }
        job_.design.sent.set_text_fingerprint(EN, Field::Bullet1, fingerprint_of_text(english.bullet_1));
        job_.design.sent.template_id = fingerprint_of_name(job_.template_id);
        job_.design.sent.template_fingerprints = TemplateFingerprints(*job_.template_data);
        design.action = job_.submit_action;
        job_.design = job_.design.saved(job_.design.sent, job_.publishes() ? u"Publish"_s : u"Save Draft"_s,
                                        site_.add_design(design));
    }

    void skip_all_fields() {
        job_.settings.skip_colors_on_edit = true;
        job_.settings.skip_pricing_on_edit = true;
        job_.settings.skip_listing_on_edit = true;
    }

    /// Changes the template and the artwork of the listing at the same time, and checks the design's new values.
    void expect_products_of_another_template() {
        add_submitted_design();
        job_.template_id = u"other"_s;
        use_template(SWEATSHIRT_AND_BAG);
        const QString sweatshirt = u"STANDARD_SWEATSHIRT"_s;
        expect({{"new artwork", [](CardJob& job) { job.image_path = draw(u"new.png"_s, Qt::blue); },
                 sweatshirt_back_color, u"#0000ff"_s},
                {"the new language", set_text(FR, Field::Title, u"Le chat"_s), FRENCH_TITLE, u"Le chat"_s},
                {"countries", NO_CHANGE, list(sweatshirt, &PracticeProduct::markets), u"DE FR"_s},
                {"a price", NO_CHANGE, price(sweatshirt, u"DE"_s), u"41.5"_s},
                {"another price", NO_CHANGE, price(sweatshirt, u"FR"_s), u"43.5"_s},
                {"colors", NO_CHANGE, list(sweatshirt, &PracticeProduct::colors), u"Navy"_s},
                {"the other product's price", NO_CHANGE, price(u"TOTE_BAG"_s, u"US"_s), u"17.5"_s},
                {"its background color", NO_CHANGE, bag_color, u"#445566"_s},
                {"the old price", NO_CHANGE, price(u"STANDARD_TSHIRT"_s, u"US"_s), u"21.5"_s}},
               {u"Also offered: Standard T-shirt in the United States and Germany; Zip hoodie in the United States"_s});
        EXPECT_EQ(site_.designs().first().product(sweatshirt).front.deletions, 1);
        EXPECT_EQ(job_.design.sent.template_id, fingerprint_of_name(u"other"_s));
        EXPECT_EQ(job_.design.sent.template_fingerprints, TemplateFingerprints(*job_.template_data))
            << "otherwise the card would count as changed";
        EXPECT_EQ(job_.design.sent.offers.keys(),
                  QStringList({u"STANDARD_TSHIRT"_s, u"ZIP_HOODIE"_s, sweatshirt, u"TOTE_BAG"_s}));
    }

    void expect(const QList<Edit>& edits, const QStringList& notes) {
        for (const Edit& edit : edits) edit.change(job_);
        EXPECT_EQ(run_and_get_notes(), notes);
        ASSERT_EQ(site_.designs().size(), 1);
        for (const Edit& edit : edits) EXPECT_EQ(edit.value(site_.designs().first()), edit.expected) << edit.name;
    }
};

INSTANTIATE_TEST_SUITE_P(As, WorkerEdits, testing::Values("draft", "publish"),
                         [](const auto& action) { return std::string(action.param); });

TEST_P(WorkerEdits, AppliesAllChanges) {
    set_in_template("TOTE_BAG", json::parse(BAG))(job_);
    EXPECT_EQ(run_and_get_notes(), QStringList());
    expect(
        {{"a title", set_text(EN, Field::Title, u"Dog"_s), ENGLISH_TITLE, u"Dog"_s},
         {"a removed bullet", set_text(EN, Field::Bullet1, {}), ENGLISH_BULLET, QString()},
         {"a removed description", set_text(DE, Field::Description, {}), text(u"de"_s, &PracticeTexts::description),
          QString()},
         {"a price", set_in_template("STANDARD_TSHIRT/prices/US", 23.5), price(u"STANDARD_TSHIRT"_s, u"US"_s),
          u"23.5"_s},
         {"another color instead of one", set_in_template("STANDARD_TSHIRT/colors", {"Black", "Dark Heather"}),
          SHIRT_COLORS, u"Black Dark Heather"_s},
         {"an added fit type", set_in_template("STANDARD_TSHIRT/fit_types", {"Women", "Youth"}), SHIRT_FITS,
          u"Women Youth"_s},
         {"an added country", set_in_template("STANDARD_TSHIRT/markets", {"US", "DE", "FR"}), SHIRT_MARKETS,
          u"US DE FR"_s},
         {"the added country's language", set_text(FR, Field::Title, u"Le chat"_s), FRENCH_TITLE, u"Le chat"_s},
         {"the scale", set_in_template("STANDARD_TSHIRT/print_options/scale", 60), shirt_scale, u"60"_s},
         {"a background color", set_in_template("TOTE_BAG/background_color", "#445566"), bag_color, u"#445566"_s},
         {"an added product", set_in_template("RAGLAN", json::parse(RAGLAN)), price(u"RAGLAN"_s, u"US"_s), u"27.5"_s},
         {"the front artwork", [](CardJob& job) { job.image_path = draw(u"new.png"_s, Qt::blue); }, front_color,
          u"#ff0000"_s},
         {"the back artwork", [](CardJob& job) { job.secondary_image_path = draw(u"back 2.png"_s, Qt::yellow); },
          hoodie_back_color, u"#ffff00"_s}},
        {});
}

TEST_P(WorkerEdits, ReportsWhatStaysOnline) {
    add_submitted_design();
    const Json back_picture{{"print_on_back", true}, {"use_back_image", true}};
    expect({{"a removed country", set_in_template("STANDARD_TSHIRT/markets", Json::array({"US"})), SHIRT_MARKETS,
             u"US DE"_s},
            {"another fit type", set_in_template("STANDARD_TSHIRT/fit_types", Json::array({"Youth"})), SHIRT_FITS,
             u"Youth"_s},
            {"print on the back", set_in_template("STANDARD_TSHIRT/print_options", back_picture), shirt_back_color,
             u"#00ff00"_s},
            {"no print on the back any more", set_in_template("ZIP_HOODIE/print_options", Json::object()),
             hoodie_back_color, u"#00ff00"_s}},
           {u"Also offered: Standard T-shirt in Germany; Zip hoodie with a print on its back"_s});
}

TEST_P(WorkerEdits, OnlyAddsValuesWithAllSkipFields) {
    set_in_template("TOTE_BAG", json::parse(BAG))(job_);
    add_submitted_design();
    skip_all_fields();
    expect(
        {{"a title", set_text(EN, Field::Title, u"Dog"_s), ENGLISH_TITLE, u"Cat on the moon"_s},
         {"a removed bullet", set_text(EN, Field::Bullet1, {}), ENGLISH_BULLET, u"Soft and warm"_s},
         {"a price", set_in_template("STANDARD_TSHIRT/prices/US", 23.5), price(u"STANDARD_TSHIRT"_s, u"US"_s),
          u"21.5"_s},
         {"an added color", set_in_template("STANDARD_TSHIRT/colors", {"Black", "Navy", "White"}), SHIRT_COLORS,
          u"Black Navy"_s},
         {"a background color", set_in_template("TOTE_BAG/background_color", "#445566"), bag_color, u"#445566"_s},
         {"an added country", set_in_template("STANDARD_TSHIRT/markets", {"US", "DE", "FR"}),
          price(u"STANDARD_TSHIRT"_s, u"FR"_s), u"31.99"_s},
         {"the added country's language", set_text(FR, Field::Title, u"Le chat"_s), FRENCH_TITLE, u"Le chat"_s},
         {"an added product", set_in_template("RAGLAN", json::parse(RAGLAN)), price(u"RAGLAN"_s, u"US"_s), u"27.5"_s},
         {"the added product's colors", NO_CHANGE, list(u"RAGLAN"_s, &PracticeProduct::colors), u"Navy White"_s}},
        {});
}

TEST_P(WorkerEdits, AddsProductsOfNewTemplate) { expect_products_of_another_template(); }

TEST_P(WorkerEdits, AddsProductsOfNewTemplateWithAllSkipFields) {
    skip_all_fields();
    expect_products_of_another_template();
}

TEST_P(WorkerEdits, SetsPricesOfDraftWithoutCountriesDespiteSkipFields) {
    use_template("{}");
    add_submitted_design();
    use_template(SHIRT_AND_HOODIE);
    skip_all_fields();
    expect(
        {{"a title", set_text(EN, Field::Title, u"Dog"_s), ENGLISH_TITLE, u"Cat on the moon"_s},
         {"a new language", NO_CHANGE, text(u"de"_s, &PracticeTexts::title), job_.listings_data.text(DE, Field::Title)},
         {"a price", NO_CHANGE, price(u"STANDARD_TSHIRT"_s, u"US"_s), u"21.5"_s},
         {"colors", NO_CHANGE, SHIRT_COLORS, u"Black Navy"_s}},
        {});
}

TEST_P(WorkerEdits, KeepsBackPrintIfItsArtworkIsMissing) {
    add_submitted_design();
    expect({{"the back artwork's file is missing",
             [](CardJob& job) { job.secondary_image_path = QDir::homePath() + u"/gone.png"_s; }, hoodie_back_color,
             u"#00ff00"_s},
            {"a title", set_text(EN, Field::Title, u"Dog"_s), ENGLISH_TITLE, u"Dog"_s}},
           {u"The back artwork is missing or can't be used, so the print of Zip hoodie stays as it is."_s});
}

/// A page may appear before it has loaded the design's products. An edit must keep these products.
TEST_P(WorkerEdits, KeepsProductsThatPageShowsLate) {
    for (const bool is_in_time : {true, false}) {
        SCOPED_TRACE(is_in_time);
        use_template(SHIRT_AND_HOODIE);
        add_submitted_design();
        use_template(TSHIRT);
        job_.design.sent = {};  // no upload is recorded, as if the user had added the hoodie on the marketplace
        switches_.products_delay = is_in_time ? 4s : 11s;
        site_.set(switches_);
        EXPECT_EQ(run().error, QString());
        const PracticeDesign design = site_.designs().last();
        EXPECT_EQ(design.product(u"ZIP_HOODIE"_s).markets, QStringList{u"US"_s});
        EXPECT_EQ(design.product(u"STANDARD_TSHIRT"_s).prices.value(u"DE"_s), u"19.99");
    }
}

/// A page may show some countries immediately, and the others only after the run has selected the products.
TEST_P(WorkerEdits, KeepsAndReportsCountriesThatPageShowsLate) {
    use_template(SHIRT_AND_HOODIE);
    set_in_template("STANDARD_TSHIRT/markets", {"US", "DE", "FR"})(job_);
    add_submitted_design();
    use_template(TSHIRT);
    job_.design.sent = {};  // no upload is recorded, as if the user had entered everything on the marketplace
    switches_.late_boxes = {u"STANDARD_TSHIRT-DE"_s, u"STANDARD_TSHIRT-FR"_s, u"ZIP_HOODIE-US"_s};
    switches_.products_delay = 1h;
    site_.set(switches_);
    const Result result = run(
        {{u"product_details"_s,
          [this](auto&) {
              browser()->driver().execute_script(u"document.dispatchEvent(new Event('load-products'));"_s);
              EXPECT_TRUE(wait_for([this] { return !browser()->driver().find_elements(HOODIE_BUTTON).isEmpty(); }, 30));
          }},
         {u"design_check"_s, [this](auto&) {
              switches_.products_delay = 3s;
              site_.set(switches_);
          }}});
    EXPECT_EQ(result.error, QString());
    EXPECT_EQ(warnings(), QStringList());
    EXPECT_EQ(result.check.text(), QString());
    EXPECT_EQ(result.listing.extra_offers_text,
              u"Standard T-shirt in France (31.99); Zip hoodie in the United States"_s);
    const PracticeDesign design = site_.designs().last();
    EXPECT_EQ(SHIRT_MARKETS(design), u"US DE FR");
    EXPECT_EQ(design.product(u"STANDARD_TSHIRT"_s).prices.value(u"FR"_s), u"31.99");
    EXPECT_EQ(design.product(u"ZIP_HOODIE"_s).markets, QStringList{u"US"_s});
}

/// Clicking a checkbox that doesn't show whether it is checked could remove a country.
TEST_P(WorkerEdits, KeepsCountriesIfBoxesDoNotShowTheirState) {
    switches_.box_mark = practice::BoxMark::None;
    site_.set(switches_);
    use_template(SHIRT_AND_HOODIE);
    add_submitted_design();
    expect({{"a price", set_in_template("STANDARD_TSHIRT/prices/US", 23.5), price(u"STANDARD_TSHIRT"_s, u"US"_s),
             u"23.5"_s},
            {"an added country", set_in_template("ZIP_HOODIE/markets", {"US", "DE"}),
             list(u"ZIP_HOODIE"_s, &PracticeProduct::markets), u"US DE"_s},
            {"the other countries", NO_CHANGE, SHIRT_MARKETS, u"US DE"_s}},
           {});

    job_.design.sent = {};  // no upload is recorded, as if the user had entered everything on the marketplace
    expect({{"another price", set_in_template("STANDARD_TSHIRT/prices/US", 24.5), price(u"STANDARD_TSHIRT"_s, u"US"_s),
             u"24.5"_s},
            {"its countries", NO_CHANGE, SHIRT_MARKETS, u"US DE"_s}},
           {});
    EXPECT_EQ(job_.design.sent.offers.value(u"STANDARD_TSHIRT"_s), u"US,DE")
        << "only the template's countries may count as offered";
}

TEST_P(WorkerEdits, MakesAutosavedDraftMatchTemplate) {
    add_submitted_design();
    job_.design = KnownDesign().autosaved_draft(job_.design.edit_url, job_.image_path);
    set_in_template("STANDARD_TSHIRT/markets", Json::array({"US"}))(job_);
    set_in_template("ZIP_HOODIE/enabled", false)(job_);
    expect({{"its countries", NO_CHANGE, SHIRT_MARKETS, u"US"_s},
            {"no other product", NO_CHANGE, list(u"ZIP_HOODIE"_s, &PracticeProduct::markets), QString()}},
           {});
}

TEST_P(WorkerEdits, KeepsSideAndScaleIfFrontArtworkIsMissing) {
    add_submitted_design();
    const Json moved{{"print_on_back", true}, {"scale", 40}};
    expect({{"moved to the back, at another scale", set_in_template("STANDARD_TSHIRT/print_options", moved),
             shirt_scale, QString::number(PracticeSide().scale)},
            {"the front artwork's file is missing",
             [](CardJob& job) { job.image_path = QDir::homePath() + u"/gone.png"_s; }, shirt_back_color, u"none"_s}},
           {u"The front artwork is missing or can't be used, so the print of Standard T-shirt stays as it is."_s});
}

TEST_P(WorkerEdits, KeepsLockedPrices) {
    add_submitted_design();
    switches_.saved_price_lock = practice::PriceLock::Disabled;
    site_.set(switches_);
    expect({{"a title", set_text(EN, Field::Title, u"Dog"_s), ENGLISH_TITLE, u"Dog"_s},
            {"a price", set_in_template("STANDARD_TSHIRT/prices/US", 23.5), price(u"STANDARD_TSHIRT"_s, u"US"_s),
             u"21.5"_s}},
           {u"The marketplace has locked the price of Standard T-shirt in the United States. It stays at 21.5 "
            "instead of 23.5."_s});
    switches_.added_price_lock = practice::PriceLock::ReadOnly;
    site_.set(switches_);
    set_in_template("STANDARD_TSHIRT/markets", {"US", "DE", "FR"})(job_);
    job_.listings_data.set_text(FR, Field::Brand, u"Chat"_s);
    job_.listings_data.set_text(FR, Field::Title, u"Le chat"_s);
    EXPECT_EQ(run().error, job_.publishes() ? u"Prices could not be set for: Standard T-shirt"_s : QString());
}

TEST_P(WorkerEdits, SucceedsIfNothingHasChanged) {
    use_template(TSHIRT);
    switches_.saves_only_changes = true;
    site_.set(switches_);
    EXPECT_EQ(run_and_get_notes(), QStringList());
    EXPECT_EQ(run_and_get_notes(), QStringList()) << "the page has disabled both of its buttons";
    const KnownDesign confirmed = job_.design;
    SentListing pending = confirmed.sent;
    pending.card_when_sent.keep_text(EN, Field::Title, {});
    job_.design = confirmed.saved_but_not_shown(pending, confirmed.sent_action, confirmed.edit_url);
    EXPECT_TRUE(run().error.contains(u"before your last change"_s)) << "the page doesn't show the last change yet";
    job_.design = confirmed;
    job_.submit_action = job_.publishes() ? u"draft"_s : u"publish"_s;
    const Result other = run();
    EXPECT_EQ(other.kind, FailureKind::Failed);
    EXPECT_TRUE(other.error.startsWith(u"Nothing has changed, so the marketplace won't"_s))
        << other.error.toStdString();

    job_.submit_action = QString::fromLatin1(GetParam());
    job_.settings.default_timeout_sec = 10;
    job_.settings.upload_timeout_sec = 10;
    set_in_template("STANDARD_TSHIRT/print_options", {{"print_on_back", true}, {"use_back_image", true}})(job_);
    switches_.product_artwork_fault = practice::ArtworkFault::Lost;
    site_.set(switches_);
    EXPECT_EQ(run().error,
              u"The artwork of Standard T-shirt has not arrived: the marketplace's page has nothing to save. Run the "
              "listing again."_s);
}

TEST_P(WorkerEdits, UpdatesTextsIfTemplateHasNoCountries) {
    add_submitted_design();
    set_in_template("STANDARD_TSHIRT/markets", Json::array())(job_);
    set_in_template("ZIP_HOODIE/enabled", false)(job_);
    expect({{"a title", set_text(EN, Field::Title, u"Dog"_s), ENGLISH_TITLE, u"Dog"_s},
            {"a German title", set_text(DE, Field::Title, u"Hund"_s), text(u"de"_s, &PracticeTexts::title), u"Hund"_s}},
           {u"Also offered: Standard T-shirt in the United States and Germany; Zip hoodie in the United States"_s});

    job_.design.edit_url.clear();
    job_.listings_data.set_text(FR, Field::Title, u"Le chat"_s);
    switches_.missing = {u"#fr-header"_s};
    site_.set(switches_);
    if (job_.publishes()) {
        EXPECT_EQ(run().error, u"No market is selected in the template."_s);
        EXPECT_EQ(site_.designs().size(), 1);
        return;
    }
    EXPECT_EQ(run_and_get_notes(), QStringList());
    ASSERT_EQ(site_.designs().size(), 2);
    const PracticeDesign draft = site_.designs().last();
    EXPECT_EQ(draft.products.size(), 0);
    EXPECT_EQ(draft.texts.keys(), QStringList({u"en"_s, u"de"_s}));
    EXPECT_EQ(draft.texts.value(u"de"_s).title, u"Hund"_s);
}
