#pragma once

#include "automation/design/listing_differences.h"

#include <QStringList>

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
        OldState,  ///< an edit's page is as it was before
        NoDesign,  ///< the marketplace knows none at this address
        Otherwise
    };

    SaveKind save = {};
    Finding finding = Broken;
    QList<ListingDifference> differences = {};
    QList<ListingDifference> stray_prices = {};  ///< that the run has left alone; they are no fault of the save
    QList<ListingValue> as_sent = {};
    EnteredTexts old_texts = {};  ///< that an edit has changed in vain
    QString reason = {};          ///< why nobody could look
    bool shows_save = false;      ///< it would not look so without this save
    bool is_accepted = true;      ///< the marketplace has said that it took the design
    bool has_ended = true;        ///< of a publication: the page that has sent it has shown its end

    bool shows_nothing() const { return finding == OldState || finding == NoDesign; }
    bool shows_title() const;                                                   ///< one that was sent
    bool shows_any_save() const { return shows_save || finding == Otherwise; }  ///< this one, in whatever way
    bool is_grave() const;  ///< the marketplace may not have what the seller wants
    QString text() const;   ///< for people: "Online, but the price in Germany is 20.99 instead of 18.99."

    /// Whether the marketplace may just show it so: some show what was published only hours later. What was refused
    /// looks the same, in whatever words that was, but its page never shows the end of publishing.
    bool may_be_way() const { return !shows_nothing() || (save.publishes && has_ended); }

    /// In what the marketplace shows the design otherwise, by names that other designs have, too; only the grave ones
    /// when there are some.
    QList<ListingValue> ways() const;
    /// Those that it has not: the same values were shown as they were sent.
    QList<ListingValue> refuted_ways() const;
    bool is_explained_by(const QStringList& known_ways) const;

    /// Whether a new way may be learned from it. A page that shows nothing as it was sent may be that of another
    /// design.
    bool can_teach() const;
};

/// What a run has changed in a design: all that its page showed otherwise before.
QList<ListingDifference> changes(const EnteredListing& entered, ShownListing before);

/// Prices that an edit has left alone, and that are others than before: a page may work them out by those that are
/// typed, or forget them.
QList<ListingDifference> stray_prices(const EnteredListing& entered, const ShownListing& before,
                                      const ShownListing& shown);

/// Judges a page by what a run has entered, and by what an edit's page showed before.
DesignLook judge(const SaveKind& save, const EnteredListing& entered, const ShownListing& before,
                 const ShownListing& shown);
