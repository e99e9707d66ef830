/*
 * Creates random listings, the designs that should result from them and random edits, then
 * compares a design with its card. A listing uses one of the base templates, and its design is
 * built from the same template and picture files. An edit can move the card to a changed copy of
 * that template, whose ID is the base ID plus a suffix. The comparison looks up the card's current
 * choice in the same template set, so a design that kept the old prices or artwork settings shows
 * up as different. The set is built once and shared, and the pictures stay in the home directory.
 */
#include "night_listings.h"

#include "automation/design/product_market.h"
#include "catalog/product_data.h"
#include "store/artwork/artwork.h"
#include "store/list/unsent_changes.h"
#include "support/page_template.h"

#include <QDir>
#include <QFile>
#include <QImage>

#include <algorithm>
#include <cmath>
#include <functional>
#include <stdexcept>

using namespace Qt::StringLiterals;

namespace {

/// Templates, with the user's choices on the Templates page.
constexpr auto TEMPLATES = R"({
"shirt": {"name": "Shirt", "products": {"STANDARD_TSHIRT": {"markets": ["US", "DE"], "colors": ["Black", "Navy"],
    "prices": {"US": 21.99, "DE": 20.99}, "print_options": {"horizontal": true, "scale": 85}}}},
"hoodie": {"name": "Hoodie", "products": {"STANDARD_PULLOVER_HOODIE": {"markets": ["US", "DE"], "colors": ["Black"],
    "prices": {"US": 35.99, "DE": 34.99}, "print_options": {"print_on_back": true}}}},
"zip": {"name": "Zip hoodie", "products": {"ZIP_HOODIE": {"markets": ["US", "DE"], "colors": ["Black"],
    "prices": {"US": 37.99, "DE": 36.99}, "print_options": {"print_on_back": true, "use_back_image": true, "scale": 70}}}},
"bag": {"name": "Bag", "products": {"TOTE_BAG": {"markets": ["US"], "background_color": "#1f2a44",
    "prices": {"US": 18.99}}}}
})";

// Suffixes for the IDs of the templates' changed copies
const QString OTHER_PRICE = u" with another price"_s;
const QString OTHER_PRINT = u" with other artwork settings"_s;
const QString OTHER_SETTINGS = u" with other prices and artwork settings"_s;

// Neither this product nor the country below may appear in TEMPLATES: the comparison would then
// expect the template's prices for it, not those of add_offers().
const QString ADDED_PRODUCT = u"STANDARD_SWEATSHIRT"_s;
const QString ADDED_COUNTRY = u"FR"_s;

/// Changes a price by more than the program or a site might round it.
void change_price(Json& price) { price = std::ceil(price.get<double>()) + 2; }

// Changes one market and leaves the rest, so that a partial price update can be told from a full
// one. For the shirt, US goes from 21.99 to 24 and DE stays at 20.99. The product needs at least
// one market, which changed() checks before the call.
void change_first_price(Json& product) {
    const std::string market = product["markets"].front().get<std::string>();
    change_price(product["prices"][market]);
}

void change_prices(Json& product) {
    for (auto& [market, price] : product["prices"].items()) change_price(price);
}

// A product with a background color gets another color, and the others get another scale. The
// scale 55 differs from the 85 and 70 in TEMPLATES, and for the hoodie, which has no scale there,
// it adds one.
void change_print(Json& product) {
    if (product.contains("background_color"))
        product["background_color"] = "#aa3300";
    else
        product["print_options"]["scale"] = 55;
}

// Takes the record by value, so the base template stays as it was. Products without markets are
// skipped, since change_first_price() reads the first one.
TemplateRecord changed(Json record, const std::function<void(Json& product)>& change) {
    for (auto& [id, product] : record["products"].items())
        if (!product["markets"].empty()) change(product);
    return TemplateRecord(record);
}

Templates all_templates() {
    Templates all;
    const Json templates = json::parse(TEMPLATES);
    // Each template is stored four times, for example as "shirt" and "shirt with another price".
    // edit() forms the same IDs by appending the suffix, so both must use the same constants.
    for (const auto& [name, choices] : templates.items()) {
        const QString id = QString::fromStdString(name);
        const TemplateRecord record = template_from_choices(choices);
        all.set(id, record);
        all.set(id + OTHER_PRICE, changed(record.json(), change_first_price));
        all.set(id + OTHER_PRINT, changed(record.json(), change_print));
        all.set(id + OTHER_SETTINGS, changed(record.json(), [](Json& product) {
                    change_prices(product);
                    change_print(product);
                }));
    }
    return all;
}

/// Returns the path of a picture in one color, and creates it if necessary.
QString picture(const QString& name, QColor color) {
    const QString path = QDir::homePath() + u'/' + name;
    // A file that exists is reused whatever its color, so each name must always be used with the
    // same color.
    if (QFile::exists(path)) return path;
    QImage image(artwork::RECOMMENDED_SIZE, QImage::Format_ARGB32);
    image.fill(color);
    image.save(path);
    return path;
}

PracticeFile practice_file(const QString& path) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) throw std::runtime_error("Could not read " + path.toStdString());
    // Keeps the file name without its directory, together with the whole content.
    return {QFileInfo(path).fileName(), file.readAll()};
}

PracticeProduct practice_product(const ProductSettings& settings, const CardRecord& listing) {
    const PrintOptions& print = settings.print_options;
    PracticeProduct product{.id = settings.product_id,
                            .markets = settings.markets,
                            .fit_types = settings.fit_types.value_or(QStringList()),
                            .colors = settings.colors.value_or(QStringList()),
                            .background_color = settings.background_color.value_or(QString())};
    // Copies prices just for the offered markets, although the settings may hold others.
    for (const QString& market : settings.markets) product.prices.set(market, settings.prices.value(market));
    // The front gets the main picture first. The lines below then fill the printed side: the shirt
    // prints on the front, the zip hoodie keeps this front and gets the second picture on its
    // back, and the hoodie moves the main picture to the back.
    product.front.artwork = practice_file(listing.image_path);
    PracticeSide& printed = print.print_on_back ? product.back : product.front;
    printed.artwork = practice_file(print.use_back_image ? listing.second_image_path : listing.image_path);
    printed.centered_horizontally = print.horizontal;
    // A scale of 0 means that the template doesn't set one, so the side keeps its default.
    // find_difference() skips the same case.
    if (print.scale > 0) printed.scale = print.scale;
    // With the main picture on the back and no separate back picture, the front must end up empty,
    // and this counts as one deletion.
    if (print.print_on_back && !print.use_back_image) {
        product.front.artwork.reset();
        product.front.deletions = 1;
    }
    return product;
}

QString with_plain_quotes(QString text) { return text.replace(u'’', u'\'').replace(u'“', u'"'); }

/// Returns a product that is neither in the template, nor added on the marketplace, nor mentioned on the card.
QString find_unexpected_offer(const Card& card, const PracticeDesign& design, const QStringList& added_offers) {
    // The template's offers come from the card's current choice, so they follow an edit that
    // changed the template.
    const QStringList known = template_market_keys(night::templates().value(card.template_choice())) + added_offers;
    // An unknown offer is accepted if the card's text on extra offers contains the product's
    // title. The market isn't compared there.
    for (const QString& key : night::offers_of(design))
        if (!known.contains(key) &&
            !UnsentChanges(card).extra_offers_text().contains(ProductData::title(ProductMarket::from_key(key).product)))
            return key + u" is not mentioned on the card"_s;
    return {};
}

QString find_difference(const ProductSettings& expected, const PracticeProduct& product) {
    // Tolerates a site that rounds 21.99 to 22, but not a missed edit: change_price() raises a
    // price by at least 2, here to 24.
    constexpr double MAX_ROUNDING = 0.5;
    // Checks just that the expected markets are present. Additional ones are the task of
    // find_unexpected_offer().
    const auto is_there = [&product](const QString& market) { return product.markets.contains(market); };
    if (!std::ranges::all_of(expected.markets, is_there)) return u"lacks a market"_s;
    // Compares the lists in order, so the same colors in another order count as a difference. A
    // template without colors skips the check.
    if (expected.colors && product.colors != *expected.colors) return u"has other colors"_s;
    if (expected.background_color &&
        product.background_color.compare(*expected.background_color, Qt::CaseInsensitive) != 0)
        return u"has another background color"_s;
    if (!product.front.artwork && !product.back.artwork) return u"has no artwork"_s;
    // Looks at the side that practice_product() prints on, since the scale is set there.
    const PrintOptions& print = expected.print_options;
    if (print.scale > 0 && (print.print_on_back ? product.back : product.front).scale != print.scale)
        return u"has artwork of another size"_s;
    for (const QString& market : expected.markets)
        if (std::abs(product.prices.value(market).toDouble() - expected.prices.value(market).toDouble()) > MAX_ROUNDING)
            return u"has another price"_s;
    return {};
}

}  // namespace

namespace night {

const Templates& templates() {
    // Built on the first call and kept until the program ends, so callers may hold the reference.
    static const Templates all = all_templates();
    return all;
}

// Number 7 gives "Night cat's 0007". The padding keeps one title from being the start of another:
// without it, listing 1 would also match the title of listing 10. This holds for numbers from 0 to
// 9999.
QString title_of(int number) { return u"Night cat's %1"_s.arg(number, 4, 10, QChar(u'0')); }

bool is_design_of(int number, const PracticeDesign& design) {
    // The site may curl the apostrophe in "cat's", which would break the comparison without plain
    // quotes.
    return with_plain_quotes(design.texts.value(u"en").title).startsWith(title_of(number));
}

CardRecord new_listing(int number, std::mt19937& random) {
    const QStringList templates{u"shirt"_s, u"hoodie"_s, u"zip"_s, u"bag"_s};
    CardRecord record;
    record.image_path = picture(u"artwork.png"_s, Qt::darkCyan);
    record.template_id = templates.at(random() % templates.size());
    // The zip template uses a back image, so design_for() needs a second picture to read.
    if (record.template_id == u"zip") record.second_image_path = picture(u"back.png"_s, Qt::darkYellow);
    for (const int language : {ENGLISH, language_index(u"de"_s)}) {
        record.texts.set_text(language, Field::Brand, u"Cat"_s);
        record.texts.set_text(language, Field::Title, title_of(number));
        // Odd numbers have no bullet point, so edits and comparisons also meet empty fields.
        if (number % 2 == 0) record.texts.set_text(language, Field::Bullet1, u"Bullet %1"_s.arg(number));
    }
    return record;
}

PracticeDesign design_for(const CardRecord& listing) {
    PracticeDesign design{
        .artwork = practice_file(listing.image_path), .translation = false, .action = u"draft"_s, .saves = 1};
    for (const ProductSettings& settings : templates().value(listing.template_id).products())
        if (settings.is_offered()) design.products.append(practice_product(settings, listing));
    for (const QString& code : {u"en"_s, u"de"_s}) {
        const auto text = [&](Field field) { return listing.texts.text(language_index(code), field); };
        design.texts.set(code,
                         {.brand = text(Field::Brand), .title = text(Field::Title), .bullet_1 = text(Field::Bullet1)});
    }
    return design;
}

QString edit(Card& card, std::mt19937& random) {
    const auto change_text = [&card](Field field) {
        // Appending keeps the start of the title, by which is_design_of() finds the design. An
        // empty bullet point becomes just "again" in quotes, since the space before it is trimmed.
        card.set_text(ENGLISH, field, (card.text(ENGLISH, field) + u" \"again\""_s).trimmed());
        return field_name(field).toLower();
    };
    const auto change_template = [&card](const QString& suffix) {
        // The card must still use a base ID such as "bag", because the copies have no copies of
        // their own.
        card.choose_template(card.template_choice() + suffix);
        return suffix.trimmed();
    };
    const unsigned choice = random() % 6;
    // A card with back artwork gets another back picture instead of the edits 0 to 2, so half of
    // its edits change the artwork. The other half still change the template.
    if (!card.artwork(ArtworkSide::Back).isNull() && choice < 3) {
        card.set_artwork(ArtworkSide::Back, picture(u"other back.png"_s, Qt::darkRed));
        return u"back artwork"_s;
    }
    switch (choice) {
        case 0:
            return change_text(Field::Title);
        case 1:
            return change_text(Field::Brand);
        case 2:
            return change_text(Field::Bullet1);
        case 3:
            return change_template(OTHER_PRICE);
        case 4:
            return change_template(OTHER_PRINT);
        default:
            return change_text(Field::Title) + u' ' + change_template(OTHER_SETTINGS);
    }
}

void add_offers(PracticeDesign& design) {
    for (PracticeProduct& product : design.products) {
        // Some products aren't sold in the added country, so they stay as they are.
        if (!ProductData::product(product.id)->markets.contains(ADDED_COUNTRY)) continue;
        product.markets.append(ADDED_COUNTRY);
        product.prices.set(ADDED_COUNTRY, u"40"_s);
    }
    // Appended after the loop, because growing the list inside it would invalidate the iteration,
    // and the new product would be offered in the added country too.
    design.products.append({.id = ADDED_PRODUCT, .markets = {u"US"_s}, .prices = {{u"US"_s, u"40"_s}}});
}

QStringList offers_of(const PracticeDesign& design) {
    QStringList keys;
    for (const PracticeProduct& product : design.products)
        for (const QString& market : product.markets) keys.append(ProductMarket::key(product.id, market));
    return keys;
}

QString find_difference(const Card& card, const PracticeDesign& design, const QStringList& added_offers) {
    const PracticeTexts texts = design.texts.value(u"en");
    // Just the design's texts are converted, since the card holds them as they were typed. The
    // first difference ends the search, so the result names one even if there are several.
    if (with_plain_quotes(texts.title) != card.text(ENGLISH, Field::Title)) return u"has another title"_s;
    if (with_plain_quotes(texts.brand) != card.text(ENGLISH, Field::Brand)) return u"has another brand"_s;
    if (with_plain_quotes(texts.bullet_1) != card.text(ENGLISH, Field::Bullet1)) return u"has another bullet point"_s;
    if (const QString offer = find_unexpected_offer(card, design, added_offers); !offer.isEmpty()) return offer;
    for (const ProductSettings& expected : night::templates().value(card.template_choice()).products()) {
        if (!expected.is_offered()) continue;
        // The leading colons are necessary: inside this namespace, the plain name would find the
        // function for cards and not the one for a single product.
        const QString difference = ::find_difference(expected, design.product(expected.product_id));
        if (!difference.isEmpty()) return difference;
    }
    return {};
}

}  // namespace night
