#pragma once

#include "automation/card_job.h"
#include "automation/shown_listing.h"

#include <QString>
#include <QStringList>

/// Decides what a run enters into its design's page, what it keeps there and what it takes out. It touches no browser:
/// the steps tell it what the page shows, and carry out what it says. What the card and its template say is entered,
/// whatever was seen. Of products and countries, a design keeps all that nobody has seen absent.
class DesignPlan {
public:
    enum class Seen { NotKnown, Shown, Absent };
    enum class Step { Enter, Keep, TakeOut };

    explicit DesignPlan(const CardJob& job);

    // What an edit's page shows before the run changes it

    /// The product dialog's boxes. While none is ticked they tell nothing: a page that doesn't know its design's
    /// products yet looks like one of a design without any.
    void see_products(const OrderedMap<QStringList>& ticked, const OrderedMap<QStringList>& free);
    ShownListing before;  ///< all of it, as far as somebody has looked

    /// Some sites bring a refused entry back into the next new design: its texts, and the pictures on the backs.
    bool may_have_others_prints() const { return !job_.is_edit_mode() && had_texts; }
    bool had_texts = false;  ///< the page's form, in whatever language, before the run entered any

    Seen seen(const QString& product) const;
    Seen seen(const QString& product, const QString& market) const;
    Seen seen_language(int language) const;
    bool had(const QString& product) const;  ///< by what the page has shown, or else by what the listing has sent
    bool had(const QString& product, const QString& market) const;

    // Sent by this listing, or perhaps: it never goes by itself
    bool is_own(const QString& product) const;
    bool is_own(const QString& product, const QString& market) const;

    // What the run does
    bool gets_exactly_this() const;  ///< what neither the template names nor the listing has sent goes
    Step product(const QString& product) const;
    Step market(const QString& product, const QString& market) const;
    Step colors(const QString& product) const;
    Step price(const QString& product, const QString& market) const;
    Step print(const ProductSettings& product) const;  ///< on both sides, and how the artwork stands there
    Step text(int language, Field field) const;

    /// What stays online though the template no longer has it: "Hoodie in Germany; Tumbler with its pattern". Only what
    /// this listing has sent, and what its page has shown.
    QString still_offered() const;

private:
    OrderedMap<QStringList> leftover_markets() const;  ///< by product
    QStringList leftover_prints() const;

    const CardJob& job_;
    OrderedMap<QStringList> wanted_;  ///< markets by product
};
