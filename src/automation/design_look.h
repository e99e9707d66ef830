#pragma once

#include "automation/listing_differences.h"

/// How a design is saved. A marketplace may show each kind in a way of its own.
struct SaveKind {
    bool edits = false;
    bool publishes = false;

    QString name() const;  ///< "new draft"
};

/// What a look at a saved design has found.
struct DesignLook {
    enum Finding {
        Broken,     ///< nobody could look: the connection, the browser or the user has ended it
        NotOpened,  ///< nobody could look, and the next design of its kind may not be opened either
        AsSent,
        Nothing,  ///< an edit's old state, or no such draft
        Otherwise
    };

    SaveKind save = {};
    Finding finding = Broken;
    QList<ListingDifference> differences = {};
    QString reason = {};      ///< why nobody could look
    bool may_be_old = false;  ///< as it was sent, but it would look so without this save, too

    bool is_grave() const;  ///< the marketplace may not have what the seller wants
    QString text() const;   ///< for people: "Online, but the price in Germany is 20.99 instead of 18.99."

    /// Two looks with the same way have found the same. None when there is nothing to tell.
    QString way() const;
};

/// Judges a page by what a run has entered, and by what an edit's page showed before.
DesignLook judge(const SaveKind& save, const EnteredListing& entered, const ShownListing& before,
                 const ShownListing& shown);
