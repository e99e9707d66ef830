#pragma once

#include "automation/design/card_job.h"
#include "automation/design/shown_listing.h"

#include <QString>
#include <QStringList>

#include <array>

/// Decisions about what a run enters, keeps and removes on the design's page. This class doesn't access the browser:
/// the functions in automation/steps record what the page shows and carry out the decisions.
///
/// Values of the card and its template are entered, except where "Skip Fields" protects those of the design or the
/// artwork for a print is missing. An edit doesn't remove products or markets that the template lacks. This also
/// applies to those that appear on the page only during the run: they may have been online all along, because some
/// pages show parts of a design after a long delay.
///
/// Drafts that the marketplace has saved by itself are an exception: they are mostly treated like new designs.
class DesignPlan {
public:
    enum class Presence { NotKnown, Shown, Absent };
    enum class Action { Enter, Keep, Remove };

    explicit DesignPlan(const CardJob& job);

    // The following members describe the design's page before the run changes it.

    /// Records the checkboxes of an edited design's product dialog. Does nothing if none is ticked, because the page
    /// may not have loaded the design's products yet.
    void record_products(const OrderedMap<QStringList>& checked, const OrderedMap<QStringList>& unchecked);
    /// Records whether the form of a language has texts. Needed only if the markets of the design are unknown: the
    /// texts then show which languages the design has.
    void record_form(int language, bool has_texts);
    ShownListing before;  ///< values that the page showed before the run changed them

    Presence presence(const QString& product) const;
    Presence presence(const QString& product, const QString& market) const;
    Presence language_presence(int language) const;
    /// Returns whether the design had the product before this run, according to the page or, if the page doesn't show
    /// that, to earlier submissions.
    bool was_present(const QString& product) const;
    bool was_present(const QString& product, const QString& market) const;

    // Return whether the product's front or back certainly has artwork before the run changes it. The marketplace
    // prints a new design's artwork on the front of each product.
    bool had_front_print(const QString& product) const;
    bool had_back_print(const QString& product) const;

    // Some markets appear on the page only after the run has started, because the marketplace has just added them or
    // the page was slow to show them. The record_ functions store such markets, so that they can be recognized.
    void record_ticked(const OrderedMap<QStringList>& markets);
    void record_prices(const QString& product, const OrderedMap<QString>& prices);  ///< keys of `prices` are markets
    void record_saved(const ShownListing& shown);
    bool appeared_late(const QString& product, const QString& market) const;

    // Return whether an earlier run has submitted the edited design with the product or the market, even if the
    // marketplace never confirmed the submission.
    bool was_submitted(const QString& product) const;
    bool was_submitted(const QString& product, const QString& market) const;

    /// Returns whether the design may already have a market although the product dialog shows it as unticked. Clicking
    /// the checkbox could then remove the market from the design.
    bool may_be_ticked(const QString& product, const QString& market) const;

    /// Returns whether the run removes products and markets that aren't in the template. Those that an earlier run of
    /// this listing has submitted are always kept.
    bool must_match_template() const;
    Action product_action(const QString& product) const;
    Action market_action(const QString& product, const QString& market) const;

    // Return whether "Skip Fields" protects the colors, prices or texts that the design already has.
    bool skips_colors() const { return skips(job_.settings.skip_colors_on_edit); }
    bool skips_prices() const { return skips(job_.settings.skip_pricing_on_edit); }
    bool skips_texts() const { return skips(job_.settings.skip_listing_on_edit); }
    Action colors_action(const QString& product) const;
    Action price_action(const QString& product, const QString& market) const;
    /// Decides whether to apply the template's print options, which place the artwork on the product's front or back.
    Action print_action(const ProductSettings& product) const;
    /// Decides whether to enter the texts of a language. The decision is preliminary while language_presence() returns
    /// NotKnown; see record_form().
    Action texts_action(int language) const;
    Action text_action(int language, Field field) const;

    /// Describes what an edit leaves online although the template doesn't have it: "Raglan in Germany (35.99); Tumbler
    /// with its pattern". Mentions markets and prints that earlier runs of this listing have submitted and that are
    /// probably still online. Also mentions markets that have appeared on the page during this run.
    QString extra_offers_text() const;

private:
    /// Returns whether a "Skip Fields" setting applies. It doesn't apply to autosaved drafts, because they contain no
    /// values worth keeping.
    bool skips(bool setting) const { return setting && !must_match_template(); }
    bool is_kept_addition(const QString& product, const QString& market) const;
    OrderedMap<QStringList> leftover_markets() const;  ///< markets that the template no longer has, by product
    QStringList leftover_prints() const;

    const CardJob& job_;
    OrderedMap<QStringList> template_markets_;  ///< the template's markets, by product ID
    /// Markets that have appeared on the page since the run started, and that it keeps although the template lacks
    /// them, by ProductMarket::key(). Each value is the market's price; empty if unknown.
    OrderedMap<QString> late_markets_;
    std::array<Presence, LANGUAGE_COUNT> forms_{};  ///< whether the form of each language had texts before the run
};
