#pragma once

#include "automation/design/design_check.h"
#include "automation/run/card_worker.h"
#include "automation/submission/submission_response.h"

#include <chrono>
#include <optional>

/// State of a submission at one moment after the final click.
struct SubmissionObservation {
    /// Kind of confirmation that the page shows after a successful submission.
    enum Confirmation {
        NoConfirmation,   ///< the page shows nothing and keeps its address; only the marketplace's responses show the
                          ///< outcome
        NewAddress,       ///< the browser's address changes to that of the new design or of the site's overview
        EndOfPublishing,  ///< the page shows the button that leads to the user's designs
    };

    SaveKind save = {};
    Confirmation confirmation = NoConfirmation;
    bool was_autosaved = false;  ///< whether the design already had an edit URL before the final click

    SubmissionResponse response = {};
    /// Time since the page first showed its confirmation; nullopt if the confirmation isn't visible now.
    std::optional<std::chrono::nanoseconds> confirmation_age = {};
    SubmissionResponse response_at_confirmation = {};  ///< value of `response` when the confirmation first appeared
    bool has_left_design_page = false;  ///< whether the address has changed, but not to that of an edit page
    /// Whether the browser shows a sign-in page on another host instead of the end of publishing.
    bool is_at_foreign_sign_in = false;

    bool has_timed_out = false;      ///< whether the default timeout has passed since the final click
    bool may_lack_requests = false;  ///< whether the page may have sent requests that weren't recorded
    bool is_idle = false;            ///< whether the page hasn't sent the listing and seems to have finished
    bool has_message = false;        ///< whether the page is idle and shows a message, such as an error
};

/// Outcome of a submission, as far as it can be derived from a SubmissionObservation.
struct SubmissionVerdict {
    enum Kind {
        Open,      ///< no result yet; after the timeout, only a check of the saved design can confirm the submission
        Accepted,  ///< the marketplace seems to have accepted the design
        Ignored,   ///< the page doesn't seem to have sent the listing after the final click
        Refused,   ///< the marketplace has refused the design, or its response is unclear
        Lost       ///< the connection was lost, the server reported an error, or the sign-in has expired
    };

    Kind kind = Open;
    FailureKind failure = FailureKind::Unconfirmed;  ///< failure to report if the submission can't be confirmed
    const char* reason = "";                         ///< error message; empty unless the submission has failed

    bool relies_on_address = false;  ///< whether only the browser's address shows that the design was saved
    bool may_be_signed_out = false;  ///< whether an expired sign-in could explain this outcome
    bool needs_check = false;        ///< whether only a check can confirm the changes, and only those of a draft
    bool confirms_publication = false;
    bool refuses_listing = false;  ///< whether the marketplace clearly refused the listing each time the page sent it

    bool is_accepted() const { return kind == Accepted; }
    bool seems_refused() const { return kind == Refused || kind == Ignored; }
    bool is_failure() const { return kind > Accepted; }
};

SubmissionVerdict evaluate(const SubmissionObservation& observation);
