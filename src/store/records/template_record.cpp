/*
 * Reads templates from their JSON and leaves it untouched. products() parses the record anew at
 * each call, and enabled_markets() and label() build on its result. Missing keys and lists of the
 * wrong type count as absent or empty, so that one bad entry doesn't make the rest of a template
 * unusable.
 */
#include "store/records/template_record.h"

#include "foundation/normalize.h"
#include "foundation/text.h"

#include <cmath>

using namespace Qt::StringLiterals;

namespace {

// Returns a reference into `object`, which must therefore outlive the result, or to a static null
// value if the key is missing or `object` is no JSON object. Callers need no checks of their own.
const Json& member(const Json& object, const char* key) {
    static const Json nothing;
    if (!object.is_object()) return nothing;
    const auto found = object.find(key);
    return found == object.end() ? nothing : *found;
}

// Skips entries that are not strings: ["US", 5, "DE"] gives US and DE. Anything but an array gives
// an empty list.
QStringList to_texts(const Json& list) {
    QStringList texts;
    if (list.is_array())
        for (const Json& entry : list)
            if (entry.is_string()) texts.append(json::to_text(entry));
    return texts;
}

/// Returns the price as it is entered on the marketplace, never with a comma: "2500.0" for 2500.0, "2500" for 2500.
/// Accepts prices that are stored as strings. Returns an empty string for anything else.
QString price_text(const Json& price) {
    if (price.is_number_integer()) return QString::number(price.get<qint64>());
    bool is_number = price.is_number();
    const double number = is_number ? price.get<double>() : json::to_text(price).trimmed().toDouble(&is_number);
    if (!is_number || !std::isfinite(number)) return {};
    return text::decimal(number);
}

ProductSettings parse_product(const QString& product_id, const Json& entry) {
    ProductSettings settings;
    settings.product_id = product_id;
    // Only a literal true enables a product, not 1 or "true".
    settings.enabled = member(entry, "enabled") == Json(true);
    settings.markets = to_texts(member(entry, "markets"));
    // The check keeps a missing key apart from an empty list. It is also required because [] on a
    // constant JSON object must not be used with a missing key.
    if (entry.contains("fit_types")) settings.fit_types = to_texts(entry["fit_types"]);
    if (entry.contains("colors")) settings.colors = to_texts(entry["colors"]);
    if (entry.contains("background_color")) settings.background_color = json::to_text(entry["background_color"]);
    if (const Json& prices = member(entry, "prices"); prices.is_object())
        for (const auto& [market, price] : prices.items())
            settings.prices.set(QString::fromStdString(market), price_text(price));
    settings.print_options = PrintOptions::from_json(member(entry, "print_options"));
    return settings;
}

}  // namespace

bool ProductSettings::reuploads_front() const {
    const PrintOptions& print = print_options;
    const bool moves_to_back = print.print_on_back && !print.use_back_image;
    return moves_to_back || print.duplicate_design || print.dual_design || print.pattern_enabled;
}

QString TemplateRecord::name() const { return json::to_text(member(*record_, "name")); }

TemplateRecord TemplateRecord::renamed(const QString& name) const {
    // Works on a copy, since other records may share this JSON. The record must be an object, see
    // is_readable().
    Json record = *record_;
    record["name"] = json::from_text(name);
    return TemplateRecord(std::move(record));
}

QList<ProductSettings> TemplateRecord::products() const {
    QList<ProductSettings> products;
    if (const Json& entries = member(*record_, "products"); entries.is_object())
        for (const auto& [product_id, entry] : entries.items())
            if (entry.is_object()) products.append(parse_product(QString::fromStdString(product_id), entry));
    return products;
}

QStringList TemplateRecord::enabled_markets() const {
    QStringList markets;
    for (const ProductSettings& product : products())
        if (product.enabled) markets += product.markets;
    // Keeps the first occurrence of each market: US, DE and DE, UK become US, DE, UK.
    markets.removeDuplicates();
    return markets;
}

QString TemplateRecord::display_name(const QString& name) {
    return name.trimmed().isEmpty() ? u"Unnamed Template"_s : name;
}

QString TemplateRecord::label() const {
    qsizetype market_total = 0;
    QStringList fit_types;
    for (const ProductSettings& product : products()) {
        market_total += product.markets.size();
        if (product.product_id == YOUTH_FITS_PRODUCT) fit_types = product.fit_types.value_or(QStringList());
    }
    return label(name(), market_total, fit_types);
}

QString TemplateRecord::label(const QString& name, qsizetype market_total, const QStringList& fit_types) {
    QStringList youth_fits;
    // The order is fixed, whatever the order in the record: Girls, Youth gives "[Youth/Girls]".
    for (const QString& fit : {u"Youth"_s, u"Girls"_s})
        if (fit_types.contains(fit)) youth_fits.append(fit);
    // arg() applies to the suffix alone, so a "%1" in the template's name stays as it is.
    const QString label = display_name(name) + u" (%1)"_s.arg(market_total);
    return youth_fits.isEmpty() ? label : label + u" [%1]"_s.arg(youth_fits.join(u'/'));
}
