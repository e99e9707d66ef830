#include "app/main_window.h"
#include "app/pages.h"
#include "automation/run/automation_settings.h"
#include "catalog/product_data.h"
#include "foundation/app_paths.h"
#include "foundation/task_pools.h"
#include "services/stored_login.h"
#include "support/fake_user.h"
#include "support/flawless_site.h"
#include "support/shown.h"
#include "support/wait.h"
#include "templates/page_user.h"
#include "uploader/uploader_toolbar.h"

#include <gtest/gtest.h>

#include <QCheckBox>
#include <QDir>
#include <QDoubleSpinBox>
#include <QLineEdit>

using namespace Qt::StringLiterals;

namespace {

/// Simulated marketplace, which the program's browser opens instead of the real one.
class Marketplace : public FlawlessSite {
public:
    Marketplace() {
        AppPaths::init_dirs();
        qputenv("VANTRELLE_MARKETPLACE_HOST", host().toUtf8());
        qputenv("VANTRELLE_CHROME_ARGS",
                "--headless=new --no-first-run --disable-background-networking --disable-sync "
                "--disable-dev-shm-usage " +
                    chrome_argument().toUtf8());
    }
};

/// Settings shown on the card of a product.
struct ShownProduct {
    QStringList markets{};
    QStringList fit_types{};
    QStringList colors{};
    OrderedMap<double> prices{};
    QString background_color{};
};

/// Fixture with the complete program, a stored login, no templates and a simulated marketplace.
class TemplateOnline : public testing::Test {
protected:
    TemplateOnline() {
        show_active(window);
        window.show_page(TEMPLATES_PAGE);
        QSettings& settings = window.context().settings;
        StoredLogin(settings).save(PracticeSite::EMAIL, PracticeSite::PASSWORD);
        AUTOMATION_SPEED.write(settings, MAX_AUTOMATION_SPEED);
        SAFETY_SLEEP_MS.write(settings, 50);
    }
    ~TemplateOnline() override {
        wait_for(pools::all_idle);
        window.context().close_browser();
    }

    void choose_color(const QString& digits, const QString& product) {
        user.answer = [&digits](QDialog& dialog) {
            auto* const field = dialog.findChild<QLineEdit*>(u"HexInput"_s);
            field->selectAll();
            QTest::keyClicks(field, digits);
            return QDialog::Accepted;
        };
        seller.click(u"Background Color"_s, product);
        user.answer = {};
        user.dialogs.clear();
    }

    /// Returns those of the given names whose checkboxes on the product card are checked.
    QStringList checked_names(const CatalogProduct& product, const QStringList& names) const {
        QStringList chosen;
        for (const QString& name : names)
            if (seller.control(name, product.title).isChecked()) chosen.append(name);
        return chosen;
    }

    ShownProduct read_card(const CatalogProduct& product) const {
        ShownProduct shown;
        shown.fit_types = checked_names(product, product.fit_types);
        shown.colors = checked_names(product, product.colors);
        for (const QString& market : product.markets) {
            const Market& details = ProductData::ALL_MARKETS().value(market);
            if (!seller.control(details.domain, product.title).isChecked()) continue;
            shown.markets.append(market);
            shown.prices.set(market,
                             seller.control<QDoubleSpinBox>(u"Price in "_s + details.country, product.title).value());
        }
        if (!product.background_color.isEmpty())
            shown.background_color = seller.control<QLineEdit>(u"Background Color"_s, product.title).text();
        return shown;
    }

    /// Uploads a listing with the first template and returns the submitted design.
    PracticeDesign run_card() {
        CardRecord record;
        record.image_path = QDir::homePath() + u"/design.png"_s;
        QImage image(450, 540, QImage::Format_ARGB32);
        image.fill(Qt::red);
        image.save(record.image_path);
        record.template_id = window.context().templates.templates()->keys().first();
        for (int language = 0; language < LANGUAGE_COUNT; ++language)
            for (const Field field : {Field::Brand, Field::Title}) record.texts.set_text(language, field, u"Cat"_s);
        window.show_page(UPLOADER_PAGE);
        const Card& card = *window.context().deck.add_new_cards(-1, {record}).first();
        QTest::mouseClick(window.findChild<UploaderToolbar*>()->run_btn, Qt::LeftButton);
        EXPECT_TRUE(wait_for([&] { return card.is_edit_mode() || !user.dialogs.isEmpty(); }, 280));
        for (const auto& dialog : user.dialogs) ADD_FAILURE() << (dialog.title + dialog.details).toStdString();
        return site.designs().value(0);
    }

    FakeUser user;
    const Marketplace site;
    MainWindow window;
    const PageUser seller{*window.findChild<TemplatesPage*>()};
};

}  // namespace

TEST_F(TemplateOnline, SubmitsWhatPageShows) {
    const QString shirt = u"Standard T-shirt"_s;
    const QString hoodie = u"Zip hoodie"_s;
    const QString bag = u"Tote bag"_s;
    const QString tumbler = u"Tumbler"_s;
    const QString mug = u"Ceramic mug"_s;
    const QStringList titles{shirt, hoodie, bag, tumbler, mug};
    seller.click(u"New"_s);
    seller.click(u"Deselect all products"_s);
    for (const QString& title : titles) {
        seller.open(title);
        seller.click(u".com"_s, title);
    }

    seller.click(u".co.jp"_s, shirt);
    seller.click(u"Youth"_s, shirt);
    seller.click(u"None"_s, shirt);
    seller.click(u"Navy"_s, shirt);
    seller.type(u"Price in United States"_s, u"24.99"_s, shirt);
    seller.click(u"Raise all prices"_s, shirt);
    seller.click(u"Horizontal"_s, shirt);
    seller.type(u"Scale"_s, u"85"_s, shirt);
    seller.click(u"Light"_s, hoodie);
    seller.click(u"Set Minimum"_s, hoodie);
    seller.click(u"Print on Back"_s, hoodie);
    seller.click(u"Fill"_s, bag);
    choose_color(u"1A2B3C"_s, bag);
    seller.click(u"Duplicate design on both sides"_s, tumbler);
    seller.click(u"Pattern"_s, mug);

    OrderedMap<ShownProduct> shown_products;
    for (const CatalogProduct& product : ProductData::PRODUCTS())
        if (titles.contains(product.title)) shown_products.set(product.id, read_card(product));
    EXPECT_EQ(shown_products.value(u"STANDARD_TSHIRT").prices.value(u"US"), 25.99);
    EXPECT_EQ(shown_products.value(u"TOTE_BAG").background_color, u"#1a2b3c");

    const PracticeDesign design = run_card();
    EXPECT_EQ(design.products.size(), shown_products.size());
    for (const auto& [id, shown] : shown_products) {
        SCOPED_TRACE(id.toStdString());
        const PracticeProduct product = design.product(id);
        EXPECT_EQ(product.markets, shown.markets);
        EXPECT_EQ(product.fit_types, shown.fit_types);
        EXPECT_EQ(product.colors, shown.colors);
        EXPECT_EQ(product.background_color, shown.background_color);
        for (const auto& [market, price] : shown.prices) EXPECT_EQ(product.prices.value(market).toDouble(), price);
    }
    const PracticeSide front = design.product(u"STANDARD_TSHIRT").front;
    EXPECT_TRUE(front.centered_horizontally && !front.centered_vertically && !front.filled);
    EXPECT_EQ(front.scale, 85);
    EXPECT_TRUE(design.product(u"ZIP_HOODIE").back.artwork && !design.product(u"ZIP_HOODIE").front.artwork);
    EXPECT_TRUE(design.product(u"TOTE_BAG").front.filled);
    EXPECT_EQ(design.product(u"TUMBLER").front.artwork->image().size(), QSize(3000, 1400));
    EXPECT_EQ(design.product(u"CERAMIC_MUG").front.artwork->image().size(), QSize(2700, 1050));
}
