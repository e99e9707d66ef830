#include "store/templates/editable_template.h"

#include "catalog/product_data.h"

#include <QRegularExpression>

#include <algorithm>

using namespace Qt::StringLiterals;

EditableTemplate::EditableTemplate(const UserPrices& catalog_prices) {
    for (const CatalogProduct& product : ProductData::PRODUCTS()) products.emplace_back(product, catalog_prices);
}

void EditableTemplate::open(const TemplateRecord& record) {
    opened_ = record;
    name = record.name();
    const QList<ProductSettings> stored = record.products();
    for (EditableProduct& product : products) {
        const auto settings = std::ranges::find(stored, product.product().id, &ProductSettings::product_id);
        product.read(settings == stored.end() ? ProductSettings() : *settings);
    }
}

TemplateRecord EditableTemplate::record() const {
    Json record = opened_.is_readable() ? opened_.json() : Json::object();
    record["name"] = json::from_text(name);
    Json& entries = record["products"];
    if (!entries.is_object()) entries = Json::object();
    for (const EditableProduct& product : products) entries[product.product().id.toStdString()] = product.json();
    return TemplateRecord(std::move(record));
}

QString EditableTemplate::label() const {
    qsizetype market_total = 0;
    QStringList fit_types;
    for (const EditableProduct& product : products) {
        market_total += product.markets.chosen().size();
        if (product.product().id == TemplateRecord::YOUTH_FITS_PRODUCT) fit_types = product.fit_types.chosen();
    }
    return TemplateRecord::label(name, market_total, fit_types);
}

void EditableTemplate::set_all_markets(bool are_chosen) {
    for (EditableProduct& product : products) product.markets.set_all(are_chosen);
}

TemplateRecord with_shown_prices(const TemplateRecord& record, const UserPrices& catalog_prices) {
    Json shown = record.json();
    for (const ProductSettings& settings : record.products()) {
        const CatalogProduct* const product = ProductData::product(settings.product_id);
        if (!product) continue;
        EditableProduct editable(*product, catalog_prices);
        editable.read(settings);
        Json& prices = shown["products"][settings.product_id.toStdString()]["prices"];
        if (!prices.is_object()) prices = Json::object();
        for (const QString& market : editable.markets.chosen()) {
            const std::optional<QString> stored = settings.prices.find(market);
            const double price = editable.prices.value(market);
            const bool was_adjusted = stored && !stored->isEmpty() && stored->toDouble() != price;
            if (!stored || was_adjusted) prices[market.toStdString()] = price;
        }
    }
    return TemplateRecord(std::move(shown));
}

QString template_names::for_new(const Templates& templates) {
    QStringList taken;
    for (const auto& [id, record] : templates) taken.append(record.name().trimmed().toLower());
    for (qsizetype number = templates.size() + 1;; ++number) {
        const QString name = u"New Template %1"_s.arg(number);
        if (!taken.contains(name.toLower())) return name;
    }
}

QString template_names::for_copy(const QString& name, const Templates& templates) {
    static const QRegularExpression suffix(uR"(\s\(Copy(\s\d+)?\)$)"_s, QRegularExpression::UseUnicodePropertiesOption);
    QStringList taken;
    for (const auto& [id, record] : templates) taken.append(record.name());
    QString base = TemplateRecord::display_name(name);
    base.remove(suffix);
    QString copy = base + u" (Copy)"_s;
    for (int number = 2; taken.contains(copy); ++number) copy = base + u" (Copy %1)"_s.arg(number);
    return copy;
}
