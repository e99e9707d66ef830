#pragma once

#include "automation/submission/request_watch.h"

/// A page that tries again does so within this time.
inline constexpr std::chrono::seconds TIME_TO_REPEAT{5};

/// What the marketplace has answered so far to the requests that followed the last click.
class SubmissionAnswer {
public:
    /// Of several requests the one that weighs most tells; this is the order.
    enum Kind {
        None,  ///< nothing was sent
        Accepted,
        Unclear,  ///< answered by its number, but with an error or a page for people
        Refused,
        Lost,  ///< the connection broke: it may have arrived
        ServerError,
        Awaited
    };

    SubmissionAnswer() = default;

    /// Only requests to the marketplace that change something count; where some carry the listing's title, only those.
    /// One that was refused and then accepted, when the page repeated it, was accepted. What goes where the page has
    /// sent notes `before` the last click, and never a title, is another note.
    explicit SubmissionAnswer(const QList<PageRequest>& requests, const QList<PageRequest>& before = {});

    Kind kind() const { return kind_; }
    bool is_failure() const { return kind_ > Accepted && kind_ < Awaited; }
    bool has_accepted_any() const { return has_accepted_any_; }
    bool is_to_listing() const { return is_to_listing_; }      ///< no mere note was answered: the title was seen
    bool refuses_listing() const { return refuses_listing_; }  ///< each time, and in plain words
    bool proves_save() const { return proves_save_; }          ///< what was accepted was no mere note

    /// The listing was accepted, but not what followed: that may have been its publication, by its number alone.
    bool may_be_half_done() const { return kind_ == Accepted && has_failed_later_; }

    /// Whether nothing was sent or answered for so long.
    bool is_quiet_for(std::chrono::milliseconds time) const { return latest_age_ >= time; }

private:
    Kind kind_ = None;
    bool has_accepted_any_ = false;
    bool is_to_listing_ = false;
    bool refuses_listing_ = false;
    bool proves_save_ = false;
    bool has_failed_later_ = false;
    std::chrono::milliseconds latest_age_ = std::chrono::milliseconds::max();
};
