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
using Online = std::function<QString(const PracticeDesign&)>;

const Change AS_IT_IS = [](CardJob&) {};

/// What the user changes of a listing that is online, and what is to be there afterwards.
struct Correction {
    const char* name;
    Change change;
    Online online;
    QString expected;
};

Change type(int language, Field field, const QString& text) {
    return [=](CardJob& job) { job.listings_data.set_text(language, field, text); };
}

/// Sets a value of the template's products: "STANDARD_TSHIRT/prices/US".
Change choose(const std::string& place, const Json& value) {
    return [=](CardJob& job) {
        Json record = job.template_data->json();
        record[Json::json_pointer("/products/" + place)] = value;
        job.template_data = TemplateRecord(record);
    };
}

Online text(const QString& code, QString PracticeTexts::*field) {
    return [=](const PracticeDesign& design) { return design.texts.value(code).*field; };
}

Online list(const QString& product, QStringList PracticeProduct::*names) {
    return [=](const PracticeDesign& design) { return (design.product(product).*names).join(u' '); };
}

Online price(const QString& product, const QString& market) {
    return [=](const PracticeDesign& design) { return design.product(product).prices.value(market); };
}

QString color_of(const std::optional<PracticeFile>& artwork) {
    return artwork ? artwork->image().pixelColor(100, 100).name() : u"none"_s;
}
PracticeFile file(const QString& path) {
    QFile picture(path);
    EXPECT_TRUE(picture.open(QIODevice::ReadOnly));
    return {.name = QFileInfo(path).fileName(), .bytes = picture.readAll()};
}
QString front(const PracticeDesign& design) { return color_of(design.artwork); }
QString hoodie_back(const PracticeDesign& design) { return color_of(design.product(u"ZIP_HOODIE").back.artwork); }
QString shirt_back(const PracticeDesign& design) { return color_of(design.product(u"STANDARD_TSHIRT").back.artwork); }
QString shirt_scale(const PracticeDesign& design) {
    return QString::number(design.product(u"STANDARD_TSHIRT").front.scale);
}
QString bag_color(const PracticeDesign& design) { return design.product(u"TOTE_BAG").background_color; }
QString sweatshirt_back(const PracticeDesign& design) {
    return color_of(design.product(u"STANDARD_SWEATSHIRT").back.artwork);
}

const webdriver::Locator HOODIE_BUTTON = webdriver::Locator::css(u"button.ZIP_HOODIE-edit-btn"_s);

const Online ENGLISH_TITLE = text(u"en"_s, &PracticeTexts::title);
const Online ENGLISH_BULLET = text(u"en"_s, &PracticeTexts::bullet_1);
const Online FRENCH_TITLE = text(u"fr"_s, &PracticeTexts::title);
const Online SHIRT_COLORS = list(u"STANDARD_TSHIRT"_s, &PracticeProduct::colors);
const Online SHIRT_FITS = list(u"STANDARD_TSHIRT"_s, &PracticeProduct::fit_types);
const Online SHIRT_MARKETS = list(u"STANDARD_TSHIRT"_s, &PracticeProduct::markets);

}  // namespace

/// A listing that this program has sent, and then its corrections: each as a draft and as a publication.
class WorkerCorrections : public Worker, public testing::WithParamInterface<const char*> {
protected:
    WorkerCorrections() {
        job_.submit_action = QString::fromLatin1(GetParam());
        job_.secondary_image_path = draw(u"back.png"_s, Qt::green);
        job_.listings_data.set_text(EN, Field::Bullet1, u"Soft and warm"_s);
        use_template(SHIRT_AND_HOODIE);
    }

    /// Gives what the card says beside its "Success".
    QStringList send() {
        const qsizetype said = warnings().size();
        const Result result = run();
        EXPECT_EQ(result.error, QString());
        job_.design = job_.design.saved(result.sent, result.action, result.edit_url);
        QStringList notes = warnings().mid(said);
        if (!result.sent.also_offered.isEmpty()) notes.append(u"Also offered: "_s + result.sent.also_offered);
        return notes;
    }

    /// The same listing as if it had been sent, which saves a run.
    void start_as_sent() {
        const PracticeTexts english{
            .brand = u"Night Cat"_s, .title = u"Cat on the moon"_s, .bullet_1 = u"Soft and warm"_s};
        PracticeDesign design{.artwork = file(job_.image_path), .texts = {{u"en"_s, english}}};
        for (const ProductSettings& product : job_.template_data->products()) {
            PracticeProduct shown{.id = product.product_id, .markets = product.markets, .prices = product.prices};
            shown.fit_types = product.fit_types.value_or(QStringList());
            shown.colors = product.colors.value_or(QStringList());
            shown.background_color = product.background_color.value_or(QString());
            if (product.print_options.print_on_back) {
                shown.back.artwork = file(job_.secondary_image_path);
                job_.design.sent.add_back_print(shown.id);
            }
            job_.design.sent.add_offer(shown.id, shown.markets);
            design.products.append(shown);
        }
        job_.design.sent.set_text(EN, Field::Bullet1, mark_of_text(english.bullet_1));
        job_.design.sent.template_id = mark_of_name(job_.template_id);
        job_.design.sent.template_marks = TemplateMarks(*job_.template_data);
        design.action = job_.submit_action;
        job_.design = job_.design.saved(job_.design.sent, job_.publishes() ? u"Publish"_s : u"Save Draft"_s,
                                        site_.add_design(design));
    }

    void skip_all_fields() {
        job_.settings.skip_colors_on_edit = true;
        job_.settings.skip_pricing_on_edit = true;
        job_.settings.skip_listing_on_edit = true;
    }

    /// The listing gets another template and another picture at once.
    void expect_products_of_another_template() {
        start_as_sent();
        job_.template_id = u"other"_s;
        use_template(SWEATSHIRT_AND_BAG);
        const QString sweatshirt = u"STANDARD_SWEATSHIRT"_s;
        expect({{"a picture", [](CardJob& job) { job.image_path = draw(u"new.png"_s, Qt::blue); }, sweatshirt_back,
                 u"#0000ff"_s},
                {"the new language", type(FR, Field::Title, u"Le chat"_s), FRENCH_TITLE, u"Le chat"_s},
                {"countries", AS_IT_IS, list(sweatshirt, &PracticeProduct::markets), u"DE FR"_s},
                {"a price", AS_IT_IS, price(sweatshirt, u"DE"_s), u"41.5"_s},
                {"another price", AS_IT_IS, price(sweatshirt, u"FR"_s), u"43.5"_s},
                {"colors", AS_IT_IS, list(sweatshirt, &PracticeProduct::colors), u"Navy"_s},
                {"the other product's price", AS_IT_IS, price(u"TOTE_BAG"_s, u"US"_s), u"17.5"_s},
                {"its background color", AS_IT_IS, bag_color, u"#445566"_s},
                {"the old price", AS_IT_IS, price(u"STANDARD_TSHIRT"_s, u"US"_s), u"21.5"_s}},
               {u"Also offered: Standard T-shirt in the United States and Germany; Zip hoodie in the United States"_s});
        EXPECT_EQ(site_.designs().first().product(sweatshirt).front.deletions, 1);
        EXPECT_EQ(job_.design.sent.template_id, mark_of_name(u"other"_s));
        EXPECT_EQ(job_.design.sent.template_marks, TemplateMarks(*job_.template_data))
            << "the card would call it changed";
        EXPECT_EQ(job_.design.sent.offers.keys(),
                  QStringList({u"STANDARD_TSHIRT"_s, u"ZIP_HOODIE"_s, sweatshirt, u"TOTE_BAG"_s}));
    }

    void expect(const QList<Correction>& corrections, const QStringList& said) {
        for (const Correction& correction : corrections) correction.change(job_);
        EXPECT_EQ(send(), said);
        ASSERT_EQ(site_.designs().size(), 1);
        for (const Correction& correction : corrections)
            EXPECT_EQ(correction.online(site_.designs().first()), correction.expected) << correction.name;
    }
};

INSTANTIATE_TEST_SUITE_P(As, WorkerCorrections, testing::Values("draft", "publish"),
                         [](const auto& action) { return std::string(action.param); });

TEST_P(WorkerCorrections, Arrive) {
    choose("TOTE_BAG", json::parse(BAG))(job_);
    EXPECT_EQ(send(), QStringList());
    expect({{"a title", type(EN, Field::Title, u"Dog"_s), ENGLISH_TITLE, u"Dog"_s},
            {"a bullet less", type(EN, Field::Bullet1, {}), ENGLISH_BULLET, QString()},
            {"a description less", type(DE, Field::Description, {}), text(u"de"_s, &PracticeTexts::description),
             QString()},
            {"a price", choose("STANDARD_TSHIRT/prices/US", 23.5), price(u"STANDARD_TSHIRT"_s, u"US"_s), u"23.5"_s},
            {"a color more and one less", choose("STANDARD_TSHIRT/colors", {"Black", "Dark Heather"}), SHIRT_COLORS,
             u"Black Dark Heather"_s},
            {"a fit type more", choose("STANDARD_TSHIRT/fit_types", {"Women", "Youth"}), SHIRT_FITS, u"Women Youth"_s},
            {"a country more", choose("STANDARD_TSHIRT/markets", {"US", "DE", "FR"}), SHIRT_MARKETS, u"US DE FR"_s},
            {"its language", type(FR, Field::Title, u"Le chat"_s), FRENCH_TITLE, u"Le chat"_s},
            {"the scale", choose("STANDARD_TSHIRT/print_options/scale", 60), shirt_scale, u"60"_s},
            {"a background color", choose("TOTE_BAG/background_color", "#445566"), bag_color, u"#445566"_s},
            {"a product more", choose("RAGLAN", json::parse(RAGLAN)), price(u"RAGLAN"_s, u"US"_s), u"27.5"_s},
            {"the front picture", [](CardJob& job) { job.image_path = draw(u"new.png"_s, Qt::blue); }, front,
             u"#ff0000"_s},
            {"the back picture", [](CardJob& job) { job.secondary_image_path = draw(u"back 2.png"_s, Qt::yellow); },
             hoodie_back, u"#ffff00"_s}},
           {});
}

TEST_P(WorkerCorrections, ThatTakeAwayAreSaidToStay) {
    start_as_sent();
    const Json back_picture{{"print_on_back", true}, {"use_back_image", true}};
    expect({{"a country less", choose("STANDARD_TSHIRT/markets", Json::array({"US"})), SHIRT_MARKETS, u"US DE"_s},
            {"another fit type", choose("STANDARD_TSHIRT/fit_types", Json::array({"Youth"})), SHIRT_FITS, u"Youth"_s},
            {"print on the back", choose("STANDARD_TSHIRT/print_options", back_picture), shirt_back, u"#00ff00"_s},
            {"none any more", choose("ZIP_HOODIE/print_options", Json::object()), hoodie_back, u"#00ff00"_s}},
           {u"Also offered: Standard T-shirt in Germany; Zip hoodie with a print on its back"_s});
}

TEST_P(WorkerCorrections, WithAllSkipFieldsChangeOnlyWhatTheyAdd) {
    choose("TOTE_BAG", json::parse(BAG))(job_);
    start_as_sent();
    skip_all_fields();
    expect(
        {{"a title", type(EN, Field::Title, u"Dog"_s), ENGLISH_TITLE, u"Cat on the moon"_s},
         {"a bullet less", type(EN, Field::Bullet1, {}), ENGLISH_BULLET, u"Soft and warm"_s},
         {"a price", choose("STANDARD_TSHIRT/prices/US", 23.5), price(u"STANDARD_TSHIRT"_s, u"US"_s), u"21.5"_s},
         {"a color more", choose("STANDARD_TSHIRT/colors", {"Black", "Navy", "White"}), SHIRT_COLORS, u"Black Navy"_s},
         {"a background color", choose("TOTE_BAG/background_color", "#445566"), bag_color, u"#445566"_s},
         {"a country more", choose("STANDARD_TSHIRT/markets", {"US", "DE", "FR"}), price(u"STANDARD_TSHIRT"_s, u"FR"_s),
          u"31.99"_s},
         {"its language", type(FR, Field::Title, u"Le chat"_s), FRENCH_TITLE, u"Le chat"_s},
         {"a product more", choose("RAGLAN", json::parse(RAGLAN)), price(u"RAGLAN"_s, u"US"_s), u"27.5"_s},
         {"its colors", AS_IT_IS, list(u"RAGLAN"_s, &PracticeProduct::colors), u"Navy White"_s}},
        {});
}

TEST_P(WorkerCorrections, OfTheWholeTemplateBringItsProducts) { expect_products_of_another_template(); }

TEST_P(WorkerCorrections, OfTheWholeTemplateBringItsProductsWithAllSkipFields) {
    skip_all_fields();
    expect_products_of_another_template();
}

TEST_P(WorkerCorrections, OfADraftWithoutCountriesBringPricesInSpiteOfSkipFields) {
    use_template("{}");
    start_as_sent();
    use_template(SHIRT_AND_HOODIE);
    skip_all_fields();
    expect(
        {{"a title", type(EN, Field::Title, u"Dog"_s), ENGLISH_TITLE, u"Cat on the moon"_s},
         {"a new language", AS_IT_IS, text(u"de"_s, &PracticeTexts::title), job_.listings_data.text(DE, Field::Title)},
         {"a price", AS_IT_IS, price(u"STANDARD_TSHIRT"_s, u"US"_s), u"21.5"_s},
         {"colors", AS_IT_IS, SHIRT_COLORS, u"Black Navy"_s}},
        {});
}

TEST_P(WorkerCorrections, WithoutTheBackPictureLeaveTheBackAsItIs) {
    start_as_sent();
    expect({{"the back picture's file is gone",
             [](CardJob& job) { job.secondary_image_path = QDir::homePath() + u"/gone.png"_s; }, hoodie_back,
             u"#00ff00"_s},
            {"a title", type(EN, Field::Title, u"Dog"_s), ENGLISH_TITLE, u"Dog"_s}},
           {u"The back artwork is missing or can't be used, so the print of Zip hoodie stays as it is."_s});
}

/// A page may draw first, and ask for the design's products then.
TEST_P(WorkerCorrections, TakeOutNothingThatThePageShowsLate) {
    for (const bool is_in_time : {true, false}) {
        SCOPED_TRACE(is_in_time);
        use_template(SHIRT_AND_HOODIE);
        start_as_sent();
        use_template(TSHIRT);
        job_.design.sent = {};  // the hoodie is somebody else's
        switches_.products_delay = is_in_time ? 4s : 11s;
        site_.set(switches_);
        EXPECT_EQ(run().error, QString());
        const PracticeDesign design = site_.designs().last();
        EXPECT_EQ(design.product(u"ZIP_HOODIE"_s).markets, QStringList{u"US"_s});
        EXPECT_EQ(design.product(u"STANDARD_TSHIRT"_s).prices.value(u"DE"_s), u"19.99");
    }
}

/// A page may show some countries at once and the others when the run is long past them.
TEST_P(WorkerCorrections, LeaveWhatComesInASecondWaveAndNameIt) {
    use_template(SHIRT_AND_HOODIE);
    choose("STANDARD_TSHIRT/markets", {"US", "DE", "FR"})(job_);
    start_as_sent();
    use_template(TSHIRT);
    job_.design.sent = {};  // all of it is somebody else's
    switches_.late_boxes = {u"STANDARD_TSHIRT-DE"_s, u"STANDARD_TSHIRT-FR"_s, u"ZIP_HOODIE-US"_s};
    switches_.products_delay = 12s;
    site_.set(switches_);
    const Result result = run(
        {{u"product_details"_s,
          [this](auto&) {
              EXPECT_TRUE(wait_for([this] { return !browser()->driver().find_elements(HOODIE_BUTTON).isEmpty(); }, 30));
          }},
         {u"look"_s, [this](auto&) {
              switches_.products_delay = 3s;
              site_.set(switches_);
          }}});
    EXPECT_EQ(result.error, QString());
    EXPECT_EQ(warnings(), QStringList());
    EXPECT_EQ(result.look.text(), QString());
    EXPECT_EQ(result.sent.also_offered, u"Standard T-shirt in France (31.99); Zip hoodie in the United States"_s);
    const PracticeDesign design = site_.designs().last();
    EXPECT_EQ(SHIRT_MARKETS(design), u"US DE FR");
    EXPECT_EQ(design.product(u"STANDARD_TSHIRT"_s).prices.value(u"FR"_s), u"31.99");
    EXPECT_EQ(design.product(u"ZIP_HOODIE"_s).markets, QStringList{u"US"_s});
}

/// A click on a box that doesn't say whether it is ticked could take a country out.
TEST_P(WorkerCorrections, LeaveTheBoxesAloneThatNeverShowTheirTicks) {
    switches_.box_mark = practice::BoxMark::None;
    site_.set(switches_);
    use_template(SHIRT_AND_HOODIE);
    start_as_sent();
    expect({{"a price", choose("STANDARD_TSHIRT/prices/US", 23.5), price(u"STANDARD_TSHIRT"_s, u"US"_s), u"23.5"_s},
            {"a country more", choose("ZIP_HOODIE/markets", {"US", "DE"}),
             list(u"ZIP_HOODIE"_s, &PracticeProduct::markets), u"US DE"_s},
            {"the other countries", AS_IT_IS, SHIRT_MARKETS, u"US DE"_s}},
           {});

    job_.design.sent = {};  // somebody else's
    expect(
        {{"another price", choose("STANDARD_TSHIRT/prices/US", 24.5), price(u"STANDARD_TSHIRT"_s, u"US"_s), u"24.5"_s},
         {"its countries", AS_IT_IS, SHIRT_MARKETS, u"US DE"_s}},
        {});
    EXPECT_EQ(job_.design.sent.offers.value(u"STANDARD_TSHIRT"_s), u"US,DE") << "it counts no other boxes";
}

TEST_P(WorkerCorrections, OfADraftThatWasSavedUnaskedBringExactlyTheTemplate) {
    start_as_sent();
    job_.design = KnownDesign().early_draft(job_.design.edit_url, job_.image_path);
    choose("STANDARD_TSHIRT/markets", Json::array({"US"}))(job_);
    choose("ZIP_HOODIE/enabled", false)(job_);
    expect({{"its countries", AS_IT_IS, SHIRT_MARKETS, u"US"_s},
            {"no other product", AS_IT_IS, list(u"ZIP_HOODIE"_s, &PracticeProduct::markets), QString()}},
           {});
}

TEST_P(WorkerCorrections, WithoutTheFrontPictureLeaveItsSideAndScale) {
    start_as_sent();
    const Json moved{{"print_on_back", true}, {"scale", 40}};
    expect({{"moved to the back, at another scale", choose("STANDARD_TSHIRT/print_options", moved), shirt_scale,
             QString::number(PracticeSide().scale)},
            {"its file is gone", [](CardJob& job) { job.image_path = QDir::homePath() + u"/gone.png"_s; }, shirt_back,
             u"none"_s}},
           {u"The front artwork is missing or can't be used, so the print of Standard T-shirt stays as it is."_s});
}

TEST_P(WorkerCorrections, LeaveThePricesThatNobodyCanChange) {
    start_as_sent();
    switches_.saved_prices = practice::PriceLock::Disabled;
    site_.set(switches_);
    expect({{"a title", type(EN, Field::Title, u"Dog"_s), ENGLISH_TITLE, u"Dog"_s},
            {"a price", choose("STANDARD_TSHIRT/prices/US", 23.5), price(u"STANDARD_TSHIRT"_s, u"US"_s), u"21.5"_s}},
           {u"The marketplace lets nobody change the price of Standard T-shirt in the United States: it stays at 21.5 "
            "instead of 23.5."_s});
    switches_.added_prices = practice::PriceLock::ReadOnly;
    site_.set(switches_);
    choose("STANDARD_TSHIRT/markets", {"US", "DE", "FR"})(job_);
    job_.listings_data.set_text(FR, Field::Brand, u"Chat"_s);
    job_.listings_data.set_text(FR, Field::Title, u"Le chat"_s);
    EXPECT_EQ(run().error, job_.publishes() ? u"Prices could not be set on: Standard T-shirt"_s : QString());
}

TEST_P(WorkerCorrections, ThatChangeNothingHaveArrived) {
    use_template(TSHIRT);
    switches_.saves_only_changes = true;
    site_.set(switches_);
    EXPECT_EQ(send(), QStringList());
    EXPECT_EQ(send(), QStringList()) << "both of the page's buttons are off";
    const KnownDesign proven = job_.design;
    SentListing later = proven.sent;
    later.typed.keep_text(EN, Field::Title, {});
    job_.design = proven.not_shown(later, proven.sent_action, proven.edit_url);
    EXPECT_TRUE(run().error.contains(u"may still be on its way"_s)) << "the page is older than the last change";
    job_.design = proven;
    job_.submit_action = job_.publishes() ? u"draft"_s : u"publish"_s;
    const Result other = run();
    EXPECT_EQ(other.kind, FailureKind::Failed);
    EXPECT_TRUE(other.error.startsWith(u"Nothing has changed, so the marketplace does not"_s))
        << other.error.toStdString();
}

TEST_P(WorkerCorrections, OfATemplateWithoutCountriesChangeTheTexts) {
    start_as_sent();
    choose("STANDARD_TSHIRT/markets", Json::array())(job_);
    choose("ZIP_HOODIE/enabled", false)(job_);
    expect({{"a title", type(EN, Field::Title, u"Dog"_s), ENGLISH_TITLE, u"Dog"_s},
            {"a German title", type(DE, Field::Title, u"Hund"_s), text(u"de"_s, &PracticeTexts::title), u"Hund"_s}},
           {u"Also offered: Standard T-shirt in the United States and Germany; Zip hoodie in the United States"_s});

    job_.design.edit_url.clear();
    job_.listings_data.set_text(FR, Field::Title, u"Le chat"_s);
    switches_.missing = {u"#fr"_s};
    site_.set(switches_);
    if (job_.publishes()) {
        EXPECT_EQ(run().error, u"The template chooses no country."_s);
        EXPECT_EQ(site_.designs().size(), 1);
        return;
    }
    EXPECT_EQ(send(), QStringList());
    ASSERT_EQ(site_.designs().size(), 2);
    const PracticeDesign draft = site_.designs().last();
    EXPECT_EQ(draft.products.size(), 0);
    EXPECT_EQ(draft.texts.keys(), QStringList({u"en"_s, u"de"_s}));
    EXPECT_EQ(draft.texts.value(u"de"_s).title, u"Hund"_s);
}
