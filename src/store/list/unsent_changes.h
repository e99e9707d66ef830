#pragma once

#include <QList>
#include <QString>

class Card;

/// Differences between a listing and its design on the marketplace. Each call reads the card, which must still exist.
class UnsentChanges {
public:
    explicit UnsentChanges(const Card& card) : card_(card) {}

    /// Whether the listing can be compared with its design: a run has or may have uploaded it, and it is neither queued
    /// nor running. Otherwise, neither the listing nor its template counts as changed.
    bool can_compare() const;

    bool is_listing_changed() const;  ///< texts, template, back image or a front image that edits upload differ
    bool is_listing_changed_except(const QList<int>& languages) const;
    bool is_template_changed() const;  ///< values that edits upload have changed in the template since the last upload
    /// Whether the listing has changes that the user probably still wants to upload. If only the template's contents
    /// have changed, that counts only if the last run did not succeed: users may change a template without updating all
    /// designs that were made with it.
    bool has_unfinished_edit() const;

    /// Whether texts have changed, but the setting to skip listing texts applies to edits of this design.
    bool are_texts_skipped() const;
    /// Languages with changed texts for which the template no longer has a country.
    QList<int> languages_without_country() const;
    /// Whether the front picture online isn't the card's, and edits won't replace it. False if they replace it on all
    /// products, or on some and the card has a new path.
    bool keeps_old_front() const;
    /// Returns a text about products, countries and prints that are online although the template did not contain them
    /// at the last upload; empty if there are none, or if can_compare() is false.
    QString extra_offers_text() const;

private:
    bool has_other_front() const;
    bool must_reupload_front() const;

    const Card& card_;
};
