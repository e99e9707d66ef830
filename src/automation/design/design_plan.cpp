#include "automation/design/design_plan.h"

#include "automation/design/country_names.h"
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
        if (product.is_offered()) template_markets_.set(product.product_id, product.markets);
}

// --- What the page shows ---------------------------------------------------------------------------------------------

void DesignPlan::record_products(const OrderedMap<QStringList>& checked, const OrderedMap<QStringList>& unchecked) {
    if (!job_.is_edit_mode() || checked.empty()) return;
    before.markets = checked;
    before.unticked_markets = unchecked;
}

void DesignPlan::record_form(int language, bool has_texts) {
    forms_[language] = has_texts ? Presence::Shown : Presence::Absent;
}

DesignPlan::Presence DesignPlan::presence(const QString& product) const {
    if (before.markets.contains(product)) return Presence::Shown;
    return before.unticked_markets.contains(product) ? Presence::Absent : Presence::NotKnown;
}

DesignPlan::Presence DesignPlan::presence(const QString& product, const QString& market) const {
    if (before.markets.value(product).contains(market)) return Presence::Shown;
    return before.unticked_markets.value(product).contains(market) ? Presence::Absent : Presence::NotKnown;
}

bool DesignPlan::was_present(const QString& product) const {
    if (!job_.is_edit_mode()) return false;
    const Presence known = presence(product);
    return known == Presence::NotKnown ? was_submitted(product) : known == Presence::Shown;
}

bool DesignPlan::was_present(const QString& product, const QString& market) const {
    if (!job_.is_edit_mode()) return false;
    const Presence known = presence(product, market);
    return known == Presence::NotKnown ? was_submitted(product, market) : known == Presence::Shown;
}

bool DesignPlan::had_front_print(const QString& product) const {
    if (!job_.is_edit_mode()) return true;
    return !job_.design.is_unconfirmed() && !job_.design.sent.offers.empty() && !had_back_print(product);
}

bool DesignPlan::had_back_print(const QString& product) const {
    return job_.is_edit_mode() && !job_.design.is_unconfirmed() && job_.design.sent.back_prints.contains(product);
}

// --- What the page shows later ---------------------------------------------------------------------------------------

/// Returns whether the run keeps a market although the template lacks it and the page didn't show it as ticked before
/// the run changed the design.
bool DesignPlan::is_kept_addition(const QString& product, const QString& market) const {
    return market_action(product, market) == Action::Keep && presence(product, market) != Presence::Shown;
}

bool DesignPlan::appeared_late(const QString& product, const QString& market) const {
    return late_markets_.contains(ProductMarket::key(product, market));
}

void DesignPlan::record_ticked(const OrderedMap<QStringList>& markets) {
    for (const auto& [product, codes] : markets)
        for (const QString& market : codes)
            if (is_kept_addition(product, market) && !appeared_late(product, market))
                late_markets_.set(ProductMarket::key(product, market), {});
}

/// Records the prices of markets that have appeared on the page since the run started. A market with a price field
/// counts as new only if the product dialog showed it as unticked before the run or record_ticked() has recorded it.
void DesignPlan::record_prices(const QString& product, const OrderedMap<QString>& prices) {
    for (const auto& [market, price] : prices) {
        const bool is_new = is_kept_addition(product, market) && presence(product, market) == Presence::Absent;
        if (is_new || appeared_late(product, market)) late_markets_.set(ProductMarket::key(product, market), price);
    }
}

/// Records which markets have appeared late on the saved design's page, and their prices. Takes the markets from the
/// product dialog, because a product's editor may also show prices for unticked markets.
void DesignPlan::record_saved(const ShownListing& shown) {
    record_ticked(shown.markets);
    for (const auto& [product, editor] : shown.editors) {
        record_prices(product, editor.prices);
        for (const QString& market : editor.prices.keys())
            if (!shown.markets.value(product).contains(market))
                late_markets_.remove(ProductMarket::key(product, market));
    }
}

// --- Products and markets --------------------------------------------------------------------------------------------

/// Returns true for new designs and for drafts that the marketplace has saved by itself. They usually contain no
/// products that the user has chosen on the marketplace.
bool DesignPlan::must_match_template() const { return !job_.is_edit_mode() || job_.design.is_autosaved; }

bool DesignPlan::was_submitted(const QString& product) const {
    return job_.is_edit_mode() && job_.design.sent.offers.contains(product);
}

bool DesignPlan::was_submitted(const QString& product, const QString& market) const {
    return job_.is_edit_mode() && job_.design.sent.offered_markets(product).contains(market);
}

/// Returns true for markets that the design had before the run. If this listing has never submitted the product, the
/// user may have added it on the marketplace, in any market. In this case, also returns true for all of the template's
/// markets, which are the only ones that the run would click.
bool DesignPlan::may_be_ticked(const QString& product, const QString& market) const {
    return was_present(product, market) ||
           (!was_submitted(product) && template_markets_.value(product).contains(market));
}

DesignPlan::Action DesignPlan::product_action(const QString& product) const {
    if (template_markets_.contains(product)) return Action::Enter;
    return must_match_template() && !was_submitted(product) ? Action::Remove : Action::Keep;
}

DesignPlan::Action DesignPlan::market_action(const QString& product, const QString& market) const {
    if (template_markets_.value(product).contains(market)) return Action::Enter;
    return must_match_template() && !was_submitted(product, market) ? Action::Remove : Action::Keep;
}

// --- Colors, prices and prints ---------------------------------------------------------------------------------------

/// Returns Action::Keep if "Skip Fields" protects the colors and the design already had the product. New products get
/// the template's colors.
DesignPlan::Action DesignPlan::colors_action(const QString& product) const {
    return skips_colors() && was_present(product) ? Action::Keep : Action::Enter;
}

DesignPlan::Action DesignPlan::price_action(const QString& product, const QString& market) const {
    return skips_prices() && was_present(product, market) ? Action::Keep : Action::Enter;
}

/// Returns Action::Keep if the template prints on the back of a product that the design may already have, but the
/// picture for it is missing or unusable. Entering the print options anyway would put the front's picture on the back,
/// or apply the back's settings to the front.
DesignPlan::Action DesignPlan::print_action(const ProductSettings& product) const {
    if (!job_.is_edit_mode() || !product.print_options.print_on_back) return Action::Enter;
    const QString& picture = product.print_options.use_back_image ? job_.secondary_image_path : job_.image_path;
    return artwork::is_usable(picture) || presence(product.product_id) == Presence::Absent ? Action::Enter
                                                                                           : Action::Keep;
}

// --- Texts -----------------------------------------------------------------------------------------------------------

/// Returns what to do with a text field. If the card has no text for it, the field is cleared in new and autosaved
/// designs, because the page may prefill it with a text typed earlier. In others, it is cleared only if its text may
/// come from this listing, so that texts written on the marketplace stay. Brand and title are never cleared.
DesignPlan::Action DesignPlan::text_action(int language, Field field) const {
    if (!job_.listings_data.text(language, field).trimmed().isEmpty()) return Action::Enter;
    if (field == Field::Brand || field == Field::Title) return Action::Keep;
    if (must_match_template()) return Action::Remove;
    const Json shown = before.texts.value(language_code(language), Json::object());
    const QString text = json::to_text(shown.value(details_of(field).control, Json("")));
    return job_.design.may_have_sent(language, field, fingerprint_of_text(text)) ? Action::Remove : Action::Keep;
}

DesignPlan::Presence DesignPlan::language_presence(int language) const {
    if (before.markets.empty()) return job_.design.sent.has_language(language) ? Presence::Shown : forms_[language];
    return has_language(before.markets, language) ? Presence::Shown : Presence::Absent;
}

/// Returns Action::Keep if "Skip Fields" protects the texts, unless the edit adds the language to the design.
DesignPlan::Action DesignPlan::texts_action(int language) const {
    if (!skips_texts()) return Action::Enter;
    return has_language(template_markets_, language) && language_presence(language) != Presence::Shown ? Action::Enter
                                                                                                       : Action::Keep;
}

// --- What an edit leaves online --------------------------------------------------------------------------------------

OrderedMap<QStringList> DesignPlan::leftover_markets() const {
    OrderedMap<QStringList> leftover;
    for (const QString& id : job_.design.sent.offers.keys()) {
        QStringList markets = job_.design.sent.offered_markets(id);
        markets.removeIf([&](const QString& each) {
            return market_action(id, each) != Action::Keep || presence(id, each) != Presence::Shown;
        });
        if (!markets.isEmpty()) leftover.set(id, markets);
    }
    return leftover;
}

/// Returns prints that stay on the design although its template no longer has them: an edit doesn't remove them.
QStringList DesignPlan::leftover_prints() const {
    QStringList prints;
    for (const ProductSettings& product : job_.template_data->products()) {
        const QString& id = product.product_id;
        if (!product.is_offered() || presence(id) != Presence::Shown) continue;
        const SentPrint sent = job_.design.sent.prints.value(id);
        const SentPrint now(product.print_options);
        const std::optional<int> shown_scale = before.editors.value(id).scale;
        if (now.artwork != SentPrint::Plain) continue;  // the run uploads this artwork, which replaces the old print
        if (sent.artwork != SentPrint::Plain)
            prints.append(ProductData::title(id) + (sent.artwork == SentPrint::Pattern
                                                        ? u" with its pattern"_s
                                                        : u" with artwork on both sides"_s));
        if (sent.scale > 0 && now.scale == 0 && !product.print_options.fill &&
            shown_scale.value_or(sent.scale) == sent.scale)
            prints.append(ProductData::title(id) + u" at a scale of %1%"_s.arg(sent.scale));
    }
    for (const auto& [id, editor] : before.editors)
        if (job_.design.sent.back_prints.contains(id) && editor.has_back.value_or(false))
            prints.append(ProductData::title(id) + u" with a print on its back"_s);
    return prints;
}

QString DesignPlan::extra_offers_text() const {
    if (!job_.is_edit_mode() || !job_.template_data) return {};
    OrderedMap<QStringList> markets = leftover_markets();
    for (const auto& [product, late] : markets_by_product(late_markets_.keys()))
        markets.set(product, markets.value(product) + late);
    QStringList parts{offer_text(markets, late_markets_)};
    parts += leftover_prints();
    parts.removeAll(QString());
    return parts.join(u"; "_s);
}
