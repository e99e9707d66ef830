#include "store/templates/editable_template.h"

#include "catalog/product_data.h"

#include <QRegularExpression>

#include <algorithm>

using namespace Qt::StringLiterals;

TemplateEditing::TemplateEditing(const UserPrices& catalogue) {
    for (const CatalogProduct& product : ProductData::PRODUCTS()) products.emplace_back(product, catalogue);
}

void TemplateEditing::open(const TemplateRecord& record) {
    opened_ = record;
    name = record.name();
    const QList<ProductSettings> stored = record.products();
    for (ProductEditing& product : products) {
        const auto settings = std::ranges::find(stored, product.product().id, &ProductSettings::product_id);
        product.read(settings == stored.end() ? ProductSettings() : *settings);
    }
}

TemplateRecord TemplateEditing::record() const {
    Json record = opened_.is_readable() ? opened_.json() : Json::object();
    record["name"] = json::from_text(name);
    Json& entries = record["products"];
    if (!entries.is_object()) entries = Json::object();
    for (const ProductEditing& product : products) entries[product.product().id.toStdString()] = product.json();
    return TemplateRecord(std::move(record));
}

QString TemplateEditing::label() const {
    qsizetype market_total = 0;
    QStringList fit_types;
    for (const ProductEditing& product : products) {
        market_total += product.markets.chosen().size();
        if (product.product().id == TemplateRecord::LABELLED_PRODUCT) fit_types = product.fit_types.chosen();
    }
    return TemplateRecord::label(name, market_total, fit_types);
}

void TemplateEditing::set_all_markets(bool are_chosen) {
    for (ProductEditing& product : products) product.markets.set_all(are_chosen);
}

TemplateRecord with_shown_prices(const TemplateRecord& record, const UserPrices& catalogue) {
    Json shown = record.json();
    for (const ProductSettings& settings : record.products()) {
        const CatalogProduct* const product = ProductData::product(settings.product_id);
        if (!product) continue;
        ProductEditing editing(*product, catalogue);
        editing.read(settings);
        Json& prices = shown["products"][settings.product_id.toStdString()]["prices"];
        if (!prices.is_object()) prices = Json::object();
        for (const QString& market : editing.markets.chosen()) {
            const std::optional<QString> stored = settings.prices.find(market);
            const double price = editing.prices.value(market);
            const bool is_no_number = stored && stored->isEmpty();
            if (!is_no_number && (!stored || stored->toDouble() != price)) prices[market.toStdString()] = price;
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
