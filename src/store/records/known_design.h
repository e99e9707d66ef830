#pragma once

#include "foundation/rare.h"
#include "store/records/sent_listing.h"

#include <QString>

/// State of a listing's design on the marketplace, as far as the program knows it. It is copied, stored, compared and
/// reverted as a whole. A run derives a new state from the one at its start.
struct KnownDesign {
    QString edit_url;   ///< normalized URL; if not empty, a run edits this design instead of creating a new one
    QString design_id;  ///< text of the Design ID field: as the user entered it, or the ID from the edit URL

    /// A design may be online whose edit URL is unknown or was cleared by the user. Another run could duplicate it.
    bool may_be_online_without_url = false;
    QString removed_url{};  ///< edit URL that the design had until the user cleared the Design ID; otherwise null

    /// The marketplace automatically saved the design as a draft, which may be incomplete or contain unwanted settings.
    /// Reset when the marketplace has accepted a submission.
    bool is_autosaved = false;

    QString sent_action{};  ///< how the design was last saved: "Publish" or "Save Draft"; null if unknown
    QString sent_at{};      ///< time of the last submission; may be null or "unknown" even if there was one
    SentListing sent{};     ///< content that the marketplace has received; also offers and back prints that it may have

    /// Content of the latest submission if it may not be online as submitted; otherwise empty.
    Rare<SentListing> unconfirmed{};

    /// Design that was submitted for this listing before the user entered another Design ID. It may still be online.
    Rare<KnownDesign> previous_design{};

    /// Returns a design of which only `text` is known: the Design ID or edit URL that the user entered.
    static KnownDesign entered_by_user(const QString& text);
    void fill_in_missing();  ///< derives a missing edit URL from the Design ID, or a missing ID from the URL

    /// Returns the design's state after the user enters another Design ID or clears it. `may_be_found` matters only if
    /// the edit URL of the submitted design was never known: if true, the user is assumed to have found that design on
    /// the marketplace and entered its ID.
    KnownDesign with_entered_id(const KnownDesign& entered, bool may_be_found) const;
    /// Returns `previous_design` if that is the one last submitted for this listing; otherwise this design.
    const KnownDesign& submitted_design() const {
        return previous_design && !was_submitted() ? *previous_design : *this;
    }

    bool has_edit_url() const { return !edit_url.isEmpty(); }
    /// Returns whether a run has or may have submitted this design. False if the user has only entered its ID.
    bool was_submitted() const { return may_be_online_without_url || !sent_at.isEmpty(); }
    bool was_submitted_after(const KnownDesign& other) const;
    /// Returns whether the marketplace has or may have this design: a run has submitted it, or the user has entered its
    /// ID.
    bool may_be_online() const { return has_edit_url() || was_submitted(); }
    bool is_unconfirmed() const { return bool(unconfirmed); }  ///< whether it may not be online as last submitted
    bool is_draft() const;                                     ///< whether the last save left the design as a draft
    bool may_be_published() const { return has_edit_url() && !is_draft(); }
    bool may_be_draft() const;  ///< whether the edit URL belongs to a draft, or to a design in an unknown state

    /// Returns the content that is or may be online. A card that differs from it has unsent changes.
    const SentListing& latest() const { return unconfirmed ? *unconfirmed : sent; }
    /// Treats the card's current content as submitted, so that the card has no unsent changes.
    void mark_as_sent(const CardFingerprints& card);
    /// Returns whether the text with this fingerprint is or may be online. Always false for an empty text.
    bool may_have_sent(int language, Field field, Fingerprint text) const;

    // The following functions return the design's state at a certain stage of a run that submits `listing`. `publishes`
    // is false if the run saves a draft. `address` is the design's edit URL, or null if it wasn't found.

    /// Returns the state to store just before the click that submits the design.
    KnownDesign submitting(const SentListing& listing, bool publishes) const;
    /// Returns the design's state after a successful run. `action` is the button that saved the design, or null if the
    /// design was already up to date.
    KnownDesign saved(const SentListing& listing, const QString& action, const QString& address) const;
    /// Returns the design's state after a run without failure, although the marketplace doesn't show the design as
    /// submitted.
    KnownDesign saved_with_differences(const SentListing& listing, const QString& action, const QString& address) const;
    /// Returns the state after an accepted edit that its page doesn't prove: the old version may still be online.
    KnownDesign saved_but_not_shown(const SentListing& listing, const QString& action, const QString& address) const;
    /// Returns the design's state after a submission that the marketplace hasn't confirmed.
    KnownDesign unconfirmed_save(const SentListing& listing, bool publishes, const QString& address) const;
    /// Returns the design's state after its unconfirmed submission has turned out to be online.
    KnownDesign confirmed() const;
    /// Returns the state of a new design that the marketplace has saved as a draft by itself during a failed run.
    /// `address` is the draft's edit URL, and `front_path` the path of its front picture.
    KnownDesign autosaved_draft(const QString& address, const QString& front_path) const;

    void write_to(Json& record) const;  ///< leaves out the edit URL and the Design ID, which CardRecord writes
    static KnownDesign from_record(const Json& record);

    bool operator==(const KnownDesign&) const = default;

private:
    KnownDesign with_edit_url(const QString& address) const;
    KnownDesign without_edit_url() const;
    KnownDesign with_id_of(const KnownDesign& entered) const;
    void set_unconfirmed(const SentListing& listing);
};
