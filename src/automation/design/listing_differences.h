#pragma once

#include "automation/design/shown_listing.h"

#include <QList>
#include <QString>

/// Named value of a listing, such as the price of one product in one country. Corresponding values have the same name
/// in all listings, so that they can be compared.
struct ListingValue {
    QString name;     ///< such as "price STANDARD_TSHIRT DE"
    QString entered;  ///< such as "18.99"; empty if nothing was entered

    bool operator==(const ListingValue&) const = default;
};

/// Difference between an entered value and what the design's page shows.
struct ListingDifference {
    /// `DoublePrint` means that artwork was moved to the back, but the front may have it, too. `BlankPrint` means that
    /// neither the run nor the saved design has shown the uploaded artwork. `LostPrint` means that the run has shown
    /// it, but the saved design looks as before the upload, or shows less.
    enum Kind {
        Market,
        Price,
        Artwork,
        DoublePrint,
        BlankPrint,
        LostPrint,
        Title,
        Colors,
        FitTypes,
        BackgroundColor,
        Scale,
        Text
    };

    Kind kind;
    QString text;  ///< such as "the price in Germany is 20.99 instead of 18.99"
    QList<ListingValue> values = {};
    QString shown = {};  ///< value on the page, without spaces if it is a text; may be empty

    /// Returns whether the difference can cost money or sales.
    bool is_critical() const { return kind <= Title; }
    bool is_text() const { return kind == Title || kind == Text; }

    bool operator==(const ListingDifference&) const = default;
};

/// Result of comparing a design's page with the entered values. Values that can't be compared are in neither list.
struct ListingComparison {
    QList<ListingDifference> differences = {};
    QList<ListingValue> as_sent = {};
};

/// Compares a design's page with the entered values. If the run has entered products, additional products and markets
/// count as differences, but in an edit only those that the run should have removed.
ListingComparison compare(const EnteredListing& entered, const ShownListing& shown, bool edits);

/// Returns a difference for each product whose print neither the run nor the design's page has shown: its artwork may
/// be missing, or be on both sides by mistake.
QList<ListingDifference> unproven_prints(const EnteredListing& entered, const ShownListing& shown);

/// Returns a text such as "the price in Germany is 20.99 instead of 18.99 and the front has no artwork". Describes only
/// the first few differences and counts the others.
QString describe(const QList<ListingDifference>& differences);
