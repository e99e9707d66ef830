#pragma once

#include "automation/design/card_job.h"
#include "automation/design/shown_listing.h"

#include <QString>
#include <QStringList>

#include <array>

/// Decides what a run enters into its design's page, what it keeps there and what it takes out. It touches no browser:
/// the steps tell it what the page shows, and carry out what it says. What the card and its template say is entered,
/// whatever was seen. An edit takes out no product and no country: however long one waits, a page may show some of them
/// only later.
class DesignPlan {
public:
    enum class Seen { NotKnown, Shown, Absent };
    enum class Step { Enter, Keep, TakeOut };

    explicit DesignPlan(const CardJob& job);

    // What an edit's page shows before the run changes it

    /// The product dialog's boxes. While none is ticked they tell nothing: a page that doesn't know its design's
    /// products yet looks like one of a design without any.
    void see_products(const OrderedMap<QStringList>& ticked, const OrderedMap<QStringList>& free);
    void see_form(int language, bool has_texts);  ///< where nobody knows a country of the design
    ShownListing before;                          ///< all of it, as far as somebody has looked

    Seen seen(const QString& product) const;
    Seen seen(const QString& product, const QString& market) const;
    Seen seen_language(int language) const;
    bool had(const QString& product) const;  ///< by what the page has shown, or else by what the listing has sent
    bool had(const QString& product, const QString& market) const;

    // What it shows later. Beside the template, that has come without a click of the run.
    void see_ticked(const OrderedMap<QStringList>& markets);
    void see_prices(const QString& product, const OrderedMap<QString>& prices);  ///< in its editor
    void see_saved(const ShownListing& shown);                                   ///< once all is sent
    bool came_late(const QString& product, const QString& market) const;

    // Sent by this listing, or perhaps
    bool is_own(const QString& product) const;
    bool is_own(const QString& product, const QString& market) const;

    /// Of a product that the page has, in a dialog that never shows what is ticked: a click might take the country out.
    bool may_be_ticked(const QString& product, const QString& market) const;

    // What the run does
    bool gets_exactly_this() const;  ///< what neither the template names nor the listing has sent goes
    Step product(const QString& product) const;
    Step market(const QString& product, const QString& market) const;

    // What "Skip Fields" leaves alone where it was there before
    bool skips_colors() const { return skips(job_.settings.skip_colors_on_edit); }
    bool skips_prices() const { return skips(job_.settings.skip_pricing_on_edit); }
    bool skips_texts() const { return skips(job_.settings.skip_listing_on_edit); }
    Step colors(const QString& product) const;
    Step price(const QString& product, const QString& market) const;
    Step print(const ProductSettings& product) const;  ///< on both sides, and how the artwork stands there
    Step texts(int language) const;  ///< all of them; where nobody has seen the language, its form has to tell first
    Step text(int language, Field field) const;

    /// What an edit leaves online though the template doesn't have it: "Hoodie in Germany (35.99); Tumbler with its
    /// pattern". Only what this listing has sent and its page has shown, and what has come late.
    QString also_offered() const;

private:
    /// There is nothing yet that an early draft could keep.
    bool skips(bool setting) const { return setting && !gets_exactly_this(); }
    bool stays_beside(const QString& product, const QString& market) const;
    OrderedMap<QStringList> leftover_markets() const;  ///< by product
    QStringList leftover_prints() const;

    const CardJob& job_;
    OrderedMap<QStringList> wanted_;            ///< markets by product
    OrderedMap<QString> late_;                  ///< by their boxes' keys: the price, as far as an editor has shown it
    std::array<Seen, LANGUAGE_COUNT> forms_{};  ///< with texts or without
};
