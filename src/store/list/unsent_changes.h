#pragma once

#include <QList>
#include <QString>

class Card;

/// Differences between a listing and its design on the marketplace. Each call reads the card, which must still exist.
class UnsentChanges {
public:
    explicit UnsentChanges(const Card& card) : card_(card) {}

    /// Whether the two can be compared: the listing has been uploaded, and is neither queued nor running. Otherwise
    /// neither the listing nor its template counts as changed.
    bool are_known() const;

    bool is_listing_changed() const;  ///< its texts, pictures or choice of template, since the last upload
    bool is_listing_changed_except(const QList<int>& languages) const;
    bool is_template_changed() const;  ///< the contents of the chosen template, since the last upload
    bool has_unfinished_edit() const;  ///< the user has changed the listing, or the last edit has not succeeded

    /// Whether edits upload none of the changed texts, due to "Skip Fields: Listing".
    bool are_texts_skipped() const;
    /// Languages with changed texts that edits can't upload, since the template no longer has a country for them.
    QList<int> languages_without_country() const;
    /// Whether the design has another front picture, which edits don't replace.
    bool keeps_old_front() const;
    /// Products and countries online that the template did not contain at the last upload.
    QString extra_products() const;

private:
    bool has_other_front() const;
    bool must_reupload_front() const;

    const Card& card_;
};
