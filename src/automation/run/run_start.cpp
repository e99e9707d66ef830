#include "automation/run/run_start.h"

#include "automation/run/run_context.h"
#include "foundation/console.h"
#include "foundation/text.h"

#include <QSet>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

void report_template(const RunContext& run, const TemplateRecord& record) {
    const QList<ProductSettings> products = record.products();
    QSet<QString> colors;
    for (const ProductSettings& product : products)
        for (const QString& color : product.colors.value_or(QStringList())) colors.insert(color);
    const bool has_pricing =
        std::ranges::any_of(products, [](const ProductSettings& product) { return !product.prices.empty(); });
    console::print(u"Template Data (Products/Colors/Prices):"_s);
    run.log.log(u"DEBUG"_s, u"Template data loaded"_s,
                {{"products_count", products.size()}, {"colors_count", colors.size()}, {"has_pricing", has_pricing}});
}

void report_texts(const RunContext& run) {
    const auto english = [&run](Field field) { return run.job.listings_data.text(ENGLISH, field).trimmed(); };
    const bool has_bullets = std::ranges::any_of(LISTING_FIELDS, [&](const ListingField& each) {
        return QLatin1StringView(each.name).startsWith("Bullet"_L1) && !english(each.field).isEmpty();
    });
    console::print(u"Listings Data (Brand/Title/Bullets):"_s);
    run.log.log(u"DEBUG"_s, u"Listings data loaded"_s,
                {{"has_brand", !english(Field::Brand).isEmpty()},
                 {"has_title", !english(Field::Title).isEmpty()},
                 {"has_bullets", has_bullets},
                 {"brand_length", text::length(english(Field::Brand))}});
}

void report_skips(const DesignPlan& plan) {
    QStringList skipped;
    if (plan.skips_colors()) skipped.append(u"Colors"_s);
    if (plan.skips_prices()) skipped.append(u"Pricing"_s);
    if (plan.skips_texts()) skipped.append(u"Listing"_s);
    console::print(skipped.isEmpty() ? u"[EDIT] Skip preferences inactive; all steps will run."_s
                                     : u"[EDIT] Skip preferences active: "_s + skipped.join(u", "_s));
}

}  // namespace

void report_start(const RunContext& run, const Json& image_path) {
    const CardJob& job = run.job;
    const Json products = job.template_data ? job.template_data->json().value("products", Json::object()) : Json();
    run.log.log(u"PROCESS"_s, u"Automation worker execution started"_s,
                {{"image_path", image_path},
                 {"submit_action", json::from_text(job.submit_action)},
                 {"has_template_data", job.template_data.has_value()},
                 {"has_listings_data", true},
                 {"template_products", products.size()},
                 {"is_edit_mode", job.is_edit_mode()},
                 {"edit_url", json::from_text(job.edit_url_for_log())}});
    if (job.is_edit_mode()) console::print(u"Edit URL: "_s + job.design.edit_url);
    if (job.template_data) report_template(run, *job.template_data);
    report_texts(run);
    if (job.is_edit_mode()) report_skips(run.plan);
}
