#include "automation/design/design_plan.h"

#include "automation/design/country_names.h"
#include "automation/design/form_fields.h"
#include "automation/design/product_market.h"
#include "catalog/product_data.h"
#include "store/artwork/artwork.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

bool has_language(const OrderedMap<QStringList>& markets, int language) {
    return std::ranges::any_of(markets, [language](const auto& product) {
        return std::ranges::any_of(product.second, [language](const QString& market) {
            return ProductData::ALL_MARKETS().value(market).language == language_code(language);
        });
    });
}

}  // namespace

DesignPlan::DesignPlan(const CardJob& job) : job_(job) {
    if (!job.template_data) return;
    for (const ProductSettings& product : job.template_data->products())
        if (product.is_offered()) wanted_.set(product.product_id, product.markets);
}

// --- What the page shows ---------------------------------------------------------------------------------------------

void DesignPlan::see_products(const OrderedMap<QStringList>& ticked, const OrderedMap<QStringList>& free) {
    if (!job_.is_edit_mode() || ticked.empty()) return;
    before.markets = ticked;
    before.free_markets = free;
}

void DesignPlan::see_form(int language, bool has_texts) { forms_[language] = has_texts ? Seen::Shown : Seen::Absent; }

DesignPlan::Seen DesignPlan::seen(const QString& product) const {
    if (before.markets.contains(product)) return Seen::Shown;
    return before.free_markets.contains(product) ? Seen::Absent : Seen::NotKnown;
}

DesignPlan::Seen DesignPlan::seen(const QString& product, const QString& market) const {
    if (before.markets.value(product).contains(market)) return Seen::Shown;
    return before.free_markets.value(product).contains(market) ? Seen::Absent : Seen::NotKnown;
}

bool DesignPlan::had(const QString& product) const {
    if (!job_.is_edit_mode()) return false;
    const Seen known = seen(product);
    return known == Seen::NotKnown ? job_.design.sent.offers.contains(product) : known == Seen::Shown;
}

bool DesignPlan::had(const QString& product, const QString& market) const {
    if (!job_.is_edit_mode()) return false;
    const Seen known = seen(product, market);
    return known == Seen::NotKnown ? job_.design.sent.offered_markets(product).contains(market) : known == Seen::Shown;
}

// --- What it shows later ---------------------------------------------------------------------------------------------

/// What an edit finds beside the template, though nobody has seen it at first.
bool DesignPlan::stays_beside(const QString& product, const QString& market) const {
    return this->market(product, market) == Step::Keep && seen(product, market) != Seen::Shown;
}

bool DesignPlan::came_late(const QString& product, const QString& market) const {
    return late_.contains(ProductMarket::key(product, market));
}

void DesignPlan::see_ticked(const OrderedMap<QStringList>& markets) {
    for (const auto& [product, codes] : markets)
        for (const QString& market : codes)
            if (stays_beside(product, market) && !came_late(product, market))
                late_.set(ProductMarket::key(product, market), {});
}

/// Where a dialog has never shown a tick, a price tells nothing of the time when its country came.
void DesignPlan::see_prices(const QString& product, const OrderedMap<QString>& prices) {
    for (const auto& [market, price] : prices) {
        const bool is_new = stays_beside(product, market) && seen(product, market) == Seen::Absent;
        if (is_new || came_late(product, market)) late_.set(ProductMarket::key(product, market), price);
    }
}

/// Its dialog was read last. An editor may have a price for each country, ticked or not.
void DesignPlan::see_saved(const ShownListing& shown) {
    see_ticked(shown.markets);
    for (const auto& [product, editor] : shown.editors) {
        see_prices(product, editor.prices);
        for (const QString& market : editor.prices.keys())
            if (!shown.markets.value(product).contains(market)) late_.remove(ProductMarket::key(product, market));
    }
}

// --- Products and countries ------------------------------------------------------------------------------------------

/// A draft that the marketplace has saved by itself is not anybody's yet.
bool DesignPlan::gets_exactly_this() const { return !job_.is_edit_mode() || job_.design.is_early; }

bool DesignPlan::is_own(const QString& product) const {
    return job_.is_edit_mode() && job_.design.sent.offers.contains(product);
}

bool DesignPlan::is_own(const QString& product, const QString& market) const {
    return job_.is_edit_mode() && job_.design.sent.offered_markets(product).contains(market);
}

/// Where the listing has sent a product, it knows the countries. Others may have put theirs anywhere.
bool DesignPlan::may_be_ticked(const QString& product, const QString& market) const {
    return had(product, market) || (!is_own(product) && wanted_.value(product).contains(market));
}

DesignPlan::Step DesignPlan::product(const QString& product) const {
    if (wanted_.contains(product)) return Step::Enter;
    return gets_exactly_this() && !is_own(product) ? Step::TakeOut : Step::Keep;
}

DesignPlan::Step DesignPlan::market(const QString& product, const QString& market) const {
    if (wanted_.value(product).contains(market)) return Step::Enter;
    return gets_exactly_this() && !is_own(product, market) ? Step::TakeOut : Step::Keep;
}

// --- What a product looks like, and what it costs --------------------------------------------------------------------

/// What an edit keeps of a design, if the user wants it. What it adds gets the template's values.
DesignPlan::Step DesignPlan::colors(const QString& product) const {
    return skips_colors() && had(product) ? Step::Keep : Step::Enter;
}

DesignPlan::Step DesignPlan::price(const QString& product, const QString& market) const {
    return skips_prices() && had(product, market) ? Step::Keep : Step::Enter;
}

/// Without its picture, the back would get the front's, and the front what is meant for the back.
DesignPlan::Step DesignPlan::print(const ProductSettings& product) const {
    if (!job_.is_edit_mode() || !product.print_options.print_on_back) return Step::Enter;
    const QString& picture = product.print_options.use_back_image ? job_.secondary_image_path : job_.image_path;
    return artwork::is_usable(picture) || seen(product.product_id) == Seen::Absent ? Step::Enter : Step::Keep;
}

// --- Texts -----------------------------------------------------------------------------------------------------------

/// Sites offer the texts again that were typed last, and what a new design has no text for must not go online with
/// those. An existing one keeps what others have written there.
DesignPlan::Step DesignPlan::text(int language, Field field) const {
    if (!job_.listings_data.text(language, field).trimmed().isEmpty()) return Step::Enter;
    if (field == Field::Brand || field == Field::Title) return Step::Keep;
    if (gets_exactly_this()) return Step::TakeOut;
    const Json shown = before.texts.value(language_code(language), Json::object());
    const QString text = json::to_text(shown.value(control_of(field).data(), Json("")));
    return job_.design.may_hold(language, field, mark_of_text(text)) ? Step::TakeOut : Step::Keep;
}

DesignPlan::Seen DesignPlan::seen_language(int language) const {
    if (before.markets.empty()) return job_.design.sent.has_language(language) ? Seen::Shown : forms_[language];
    return has_language(before.markets, language) ? Seen::Shown : Seen::Absent;
}

/// A language comes with the first of its countries.
DesignPlan::Step DesignPlan::texts(int language) const {
    if (!skips_texts()) return Step::Enter;
    return has_language(wanted_, language) && seen_language(language) != Seen::Shown ? Step::Enter : Step::Keep;
}

// --- What stays ------------------------------------------------------------------------------------------------------

OrderedMap<QStringList> DesignPlan::leftover_markets() const {
    OrderedMap<QStringList> leftover;
    for (const QString& id : job_.design.sent.offers.keys()) {
        QStringList markets = job_.design.sent.offered_markets(id);
        markets.removeIf(
            [&](const QString& each) { return market(id, each) != Step::Keep || seen(id, each) != Seen::Shown; });
        if (!markets.isEmpty()) leftover.set(id, markets);
    }
    return leftover;
}

/// A template without a print option leaves the product's artwork as it is.
QStringList DesignPlan::leftover_prints() const {
    QStringList prints;
    for (const ProductSettings& product : job_.template_data->products()) {
        const QString& id = product.product_id;
        if (!product.is_offered() || seen(id) != Seen::Shown) continue;
        const SentPrint sent = job_.design.sent.prints.value(id);
        const SentPrint now(product.print_options);
        const std::optional<int> shown_scale = before.editors.value(id).scale;
        if (now.artwork != SentPrint::Plain) continue;  // it is uploaded anew
        if (sent.artwork != SentPrint::Plain)
            prints.append(ProductData::title(id) +
                          (sent.artwork == SentPrint::Pattern ? u" with its pattern"_s : u" with both of its sides"_s));
        if (sent.scale > 0 && now.scale == 0 && !product.print_options.fill &&
            shown_scale.value_or(sent.scale) == sent.scale)
            prints.append(ProductData::title(id) + u" at a scale of %1%"_s.arg(sent.scale));
    }
    for (const auto& [id, editor] : before.editors)
        if (job_.design.sent.back_prints.contains(id) && editor.has_back.value_or(false))
            prints.append(ProductData::title(id) + u" with a print on its back"_s);
    return prints;
}

QString DesignPlan::also_offered() const {
    if (!job_.is_edit_mode() || !job_.template_data) return {};
    OrderedMap<QStringList> markets = leftover_markets();
    for (const auto& [product, late] : markets_by_product(late_.keys()))
        markets.set(product, markets.value(product) + late);
    QStringList parts{offer_text(markets, late_)};
    parts += leftover_prints();
    parts.removeAll(QString());
    return parts.join(u"; "_s);
}
