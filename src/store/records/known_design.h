#pragma once

#include "foundation/rare.h"
#include "store/records/sent_listing.h"

#include <QString>

/// All that a listing knows of its design on the marketplace, however its last run has ended. It is copied, stored,
/// compared and taken back as a whole. A run makes a new value of the one that it began with.
struct KnownDesign {
    QString edit_url;   ///< canonical; not empty: a run corrects that design
    QString design_id;  ///< as the user has typed it

    /// A new design was or may have been submitted, and nobody knows its address: another run could create it twice.
    bool may_be_submitted = false;
    QString removed_url{};  ///< its address, which the user has removed; none: nobody ever knew one

    /// The marketplace has saved it unasked, and no save of this listing is known to have arrived: it may lack
    /// anything, and have what nobody wanted.
    bool is_early = false;

    QString sent_action{};  ///< its last save, as the marketplace's page calls it; none: it may be published
    QString sent_at{};      ///< and when this listing sent it; none: it never did
    SentListing sent{};     ///< what the marketplace has got of the listing

    /// What a later run may have made of it. Nobody saw that arrive.
    Rare<SentListing> tried{};

    /// The design that this listing has sent, where the user has named another one since. It is online all the same.
    Rare<KnownDesign> own{};

    static KnownDesign named(const QString& text);  ///< by the user; of what it holds the listing knows nothing
    void complete();                                ///< of address and Design ID, one may be missing

    /// The user names another design instead, or none. One whose address nobody knew may be just that.
    KnownDesign followed_by(const KnownDesign& named, bool may_be_found) const;
    const KnownDesign& of_listing() const { return own && !was_sent() ? *own : *this; }  ///< not what was only named

    bool is_there() const { return !edit_url.isEmpty(); }
    bool may_be_online() const { return is_there() || may_be_submitted; }
    bool was_sent() const { return may_be_submitted || !sent_at.isEmpty(); }  ///< by this listing, as far as known
    bool was_sent_after(const KnownDesign& other) const;
    bool is_unproven() const { return bool(tried); }
    bool is_draft() const;  ///< as its last save has left it
    bool may_be_published() const { return is_there() && !is_draft(); }
    bool may_be_draft() const;  ///< by now; of some nobody knows either

    /// What is or may be there by now. Whatever says something else since is still to be sent.
    const SentListing& latest() const { return tried ? *tried : sent; }
    void count_as_sent(const CardMarks& typed);                 ///< nothing of this is to be sent
    bool may_hold(int language, Field field, Mark text) const;  ///< one of this listing's own

    // What a run makes of it that takes `listing` there. An address that nobody has found is null.
    KnownDesign submitting(const SentListing& listing, bool publishes) const;  ///< its last click comes next
    /// Without an action it was just so already.
    KnownDesign saved(const SentListing& listing, const QString& action, const QString& address) const;
    KnownDesign shown_otherwise(const SentListing& listing, const QString& action, const QString& address) const;
    /// The marketplace has taken it, and still shows the design as it was.
    KnownDesign not_shown(const SentListing& listing, const QString& action, const QString& address) const;
    KnownDesign unanswered(const SentListing& listing, bool publishes, const QString& address) const;
    KnownDesign proven() const;  ///< what was tried has arrived after all
    KnownDesign early_draft(const QString& address, const QString& front_path) const;

    void write_to(Json& record) const;  ///< into a listing's record, which holds the address and the Design ID itself
    static KnownDesign from_record(const Json& record);

    bool operator==(const KnownDesign&) const = default;

private:
    KnownDesign at(const QString& address) const;
    KnownDesign without_address() const;
    KnownDesign called(const KnownDesign& named) const;
    void try_out(const SentListing& listing);
};
