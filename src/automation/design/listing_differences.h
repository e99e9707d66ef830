#pragma once

#include "automation/design/shown_listing.h"

#include <QList>
#include <QString>

/// One value of a listing, which other listings have, too.
struct ListingValue {
    QString name;     ///< "price STANDARD_TSHIRT DE"
    QString entered;  ///< "18.99"; empty: nothing, though the page may show something

    bool operator==(const ListingValue&) const = default;
};

/// One thing that a design's page shows otherwise than it was entered.
struct ListingDifference {
    enum What { Market, Price, Artwork, Title, Colors, FitTypes, BackgroundColor, Scale, Text };

    What what;
    QString text;                     ///< "the price in Germany is 20.99 instead of 18.99"
    QList<ListingValue> values = {};  ///< that it is about

    /// It costs money or buyers, so nobody may pass over it.
    bool is_grave() const { return what <= Title; }

    bool operator==(const ListingDifference&) const = default;
};

/// What a design's page says of the values that were entered. One that it doesn't show is in neither list.
struct ListingComparison {
    QList<ListingDifference> differences = {};
    QList<ListingValue> as_sent = {};
};

/// Compares only what was entered. Without an edit, the design has nothing else: there products and markets that were
/// not entered are differences, too. An edit keeps them, but for those that it was to take out.
ListingComparison compare(const EnteredListing& entered, const ShownListing& shown, bool edits);

/// "the price in Germany is 20.99 instead of 18.99 and the front has no artwork"; the grave ones come first.
QString describe(const QList<ListingDifference>& differences);
