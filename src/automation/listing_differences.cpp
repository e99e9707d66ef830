#include "automation/listing_differences.h"

#include "automation/price_text.h"
#include "automation/steps/listing_fields.h"
#include "catalog/product_data.h"

#include <algorithm>

using namespace Qt::StringLiterals;
using What = ListingDifference::What;

namespace {

constexpr qsizetype MOST_NAMED = 5;

QString join(const QStringList& texts) {
    if (texts.size() < 2) return texts.value(0);
    return texts.first(texts.size() - 1).join(u", "_s) + u" and "_s + texts.last();
}

/// "the United States", "Germany"
QString country(const QString& market) {
    const QString name = ProductData::ALL_MARKETS().value(market).country;
    if (name.isEmpty()) return market;
    return name.startsWith(u"United ") ? u"the "_s + name : name;
}

QString countries(const QStringList& markets) {
    QStringList names;
    for (const QString& market : markets) names.append(country(market));
    return join(names);
}

QStringList without(QStringList texts, const QStringList& others) {
    texts.removeIf([&others](const QString& text) { return others.contains(text); });
    return texts;
}

bool is_same_color(const QString& left, const QString& right) {
    return QString(left).remove(u'#').compare(QString(right).remove(u'#'), Qt::CaseInsensitive) == 0;
}

QString shown_instead(const QString& shown, const QString& entered) {
    return shown.isEmpty() ? u"missing"_s : u"%1 instead of %2"_s.arg(shown, entered);
}

class Comparison {
public:
    Comparison(const EnteredListing& entered, const ShownListing& shown, bool edits)
        : entered_(entered), shown_(shown), is_new_(!edits) {}

    QList<ListingDifference> find();

private:
    void add(What what, const QString& text) { differences_.append({what, text}); }
    QString of_product(const QString& id) const;
    void compare_markets(const QString& id, const QStringList& entered);
    void compare_editor(const EnteredProduct& entered, const ShownEditor& shown);
    void compare_boxes(What what, const QString& name, const std::optional<QStringList>& entered,
                       const QStringList& shown);
    void compare_prices(const ProductSettings& entered, const ShownEditor& shown);
    void compare_artwork(const EnteredProduct& entered, const ShownEditor& shown);
    void compare_side(const QString& side, std::optional<bool> entered, std::optional<bool> shown);
    void compare_texts(const QString& code, const Json& entered, const Json& shown);

    const EnteredListing& entered_;
    const ShownListing& shown_;
    const bool is_new_;
    QList<ListingDifference> differences_;
};

QList<ListingDifference> Comparison::find() {
    const QList<EnteredProduct>& products = entered_.products.products;
    QStringList ids;
    for (const EnteredProduct& product : products) {
        const QString& id = product.settings.product_id;
        ids.append(id);
        if (!shown_.markets.empty()) compare_markets(id, product.settings.markets);
        if (const auto editor = shown_.editors.find(id)) compare_editor(product, *editor);
    }
    // Without any, the products are those that the account had saved.
    if (is_new_ && !ids.isEmpty())
        for (const QString& id : without(shown_.markets.keys(), ids)) compare_markets(id, {});
    for (const auto& [code, texts] : entered_.texts) compare_texts(code, texts, shown_.texts.value(code));
    std::ranges::stable_sort(differences_, {}, &ListingDifference::what);
    return differences_;
}

/// Nothing when there is only one that could be meant.
QString Comparison::of_product(const QString& id) const {
    return entered_.products.products.size() > 1 ? u" of "_s + ProductData::title(id) : QString();
}

void Comparison::compare_markets(const QString& id, const QStringList& entered) {
    const QStringList shown = shown_.markets.value(id);
    const QString name = entered_.products.products.size() > 1 || entered.isEmpty() ? ProductData::title(id) : u"it"_s;
    if (const QStringList missing = without(entered, shown); !missing.isEmpty())
        add(What::Market, u"%1 is not offered in %2"_s.arg(name, countries(missing)));
    if (const QStringList others = without(shown, entered); is_new_ && !others.isEmpty())
        add(What::Market, u"%1 is offered in %2, too"_s.arg(name, countries(others)));
}

void Comparison::compare_editor(const EnteredProduct& entered, const ShownEditor& shown) {
    const ProductSettings& settings = entered.settings;
    const QString product = of_product(settings.product_id);
    compare_prices(settings, shown);
    compare_artwork(entered, shown);
    compare_boxes(What::Colors, u"the colors"_s + product, settings.colors, shown.colors);
    compare_boxes(What::FitTypes, u"the fit types"_s + product, settings.fit_types, shown.fit_types);
    if (const auto& color = settings.background_color;
        color && shown.background_color && !is_same_color(*color, *shown.background_color))
        add(What::BackgroundColor,
            u"the background color%1 is %2"_s.arg(product, shown_instead(*shown.background_color, *color)));
}

void Comparison::compare_boxes(What what, const QString& name, const std::optional<QStringList>& entered,
                               const QStringList& shown) {
    if (!entered || (without(*entered, shown).isEmpty() && without(shown, *entered).isEmpty())) return;
    add(what, u"%1 are %2"_s.arg(name, shown_instead(join(shown), join(*entered))));
}

/// What isn't offered has no price.
void Comparison::compare_prices(const ProductSettings& entered, const ShownEditor& shown) {
    const std::optional<QStringList> markets = shown_.markets.find(entered.product_id);
    for (const auto& [market, price] : entered.prices) {
        if (markets && !markets->contains(market)) continue;
        const QString shown_price = shown.prices.value(market);
        if (!shows_price(shown_price, price))
            add(What::Price, u"the price%1 in %2 is %3"_s.arg(of_product(entered.product_id), country(market),
                                                              shown_instead(shown_price, price)));
    }
}

void Comparison::compare_artwork(const EnteredProduct& entered, const ShownEditor& shown) {
    const EnteredArtwork& artwork = entered.artwork;
    const QString product = of_product(entered.settings.product_id);
    // The marketplace puts a new design's artwork on the front of each product.
    const std::optional<bool> front = artwork.is_on_front || !is_new_ ? artwork.is_on_front : true;
    compare_side(u"the front"_s + product, front, shown.has_front);
    compare_side(u"the back"_s + product, artwork.is_on_back, shown.has_back);
    // Filling the product changes the scale.
    const int scale = artwork.placement.fill ? 0 : artwork.placement.scale;
    if (scale > 0 && shown.scale && *shown.scale != scale)
        add(What::Scale,
            u"the scale of the artwork%1 is %2% instead of %3%"_s.arg(product).arg(*shown.scale).arg(scale));
}

void Comparison::compare_side(const QString& side, std::optional<bool> entered, std::optional<bool> shown) {
    if (!entered || !shown || *entered == *shown) return;
    add(What::Artwork, side + (*entered ? u" has no artwork"_s : u" has artwork, too"_s));
}

/// A field that the page doesn't show tells nothing.
void Comparison::compare_texts(const QString& code, const Json& entered, const Json& shown) {
    for (const steps::FormField& field : steps::FORM_FIELDS) {
        const char* const name = field.control.data();
        if (!entered.contains(name) || !shown.contains(name)) continue;
        const QString entered_text = json::to_text(entered.at(name));
        const QString shown_text = json::to_text(shown.at(name));
        if (steps::without_blanks(entered_text) == steps::without_blanks(shown_text)) continue;
        if (field.field == Field::Title)
            add(What::Title, u"the title (%1) is %2"_s.arg(code.toUpper(), shown_instead(shown_text, entered_text)));
        else
            add(What::Text, u"the %1 (%2) is another one"_s.arg(field_name(field.field).toLower(), code.toUpper()));
    }
}

}  // namespace

QList<ListingDifference> find_differences(const EnteredListing& entered, const ShownListing& shown, bool edits) {
    return Comparison(entered, shown, edits).find();
}

QString describe(const QList<ListingDifference>& differences) {
    QStringList texts;
    for (const ListingDifference& difference : differences.first(std::min(differences.size(), MOST_NAMED)))
        texts.append(difference.text);
    if (const qsizetype others = differences.size() - texts.size(); others > 0) texts.append(u"%1 more"_s.arg(others));
    return join(texts);
}
