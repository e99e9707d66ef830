#include "automation/still_offered.h"

#include "automation/card_job.h"
#include "automation/country_names.h"
#include "automation/shown_listing.h"
#include "catalog/product_data.h"

using namespace Qt::StringLiterals;

QString still_offered(const CardJob& job, const ShownListing& before) {
    if (!job.is_edit_mode() || !job.template_data) return {};
    OrderedMap<QStringList> wanted;
    for (const ProductSettings& product : job.template_data->products())
        if (product.enabled) wanted.set(product.product_id, product.markets);

    OrderedMap<QStringList> products;  // by their countries: one template's products often have the same
    for (const QString& id : job.design.sent.offers.keys()) {
        QStringList markets = job.design.sent.offered_markets(id);
        markets.removeIf([&](const QString& market) {
            return wanted.value(id).contains(market) || !before.markets.value(id).contains(market);
        });
        if (markets.isEmpty()) continue;
        const QString countries = country_names(markets);
        products.set(countries, products.value(countries) + QStringList{ProductData::title(id)});
    }
    QStringList offers;
    for (const auto& [countries, titles] : products) offers.append(joined(titles) + u" in "_s + countries);
    for (const auto& [id, editor] : before.editors)
        if (job.design.sent.back_prints.contains(id) && editor.has_back.value_or(false))
            offers.append(ProductData::title(id) + u" with a print on its back"_s);
    return offers.join(u"; "_s);
}
