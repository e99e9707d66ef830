#pragma once

#include "automation/design/design_check.h"
#include "automation/run/card_worker.h"
#include "automation/submission/submission_response.h"

#include <QObject>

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
    bool is_idle = false;            ///< whether the page no longer reacts to the click and hasn't sent the listing
    bool has_message = false;        ///< whether the page is idle and shows a message, such as an error
    /// Whether the page shows a message that has appeared since the final click, or has shown one about a draft.
    bool has_new_message = false;
};

/// Outcome of a submission according to the marketplace's responses and the page, before the saved design is checked.
struct SubmissionVerdict {
    Q_GADGET

public:
    /// Rows of the table OUTCOMES, which decides what the run ends as; from a certain success to a certain failure.
    enum Kind {
        Confirmed,    ///< the page confirms that the design was published
        Accepted,     ///< the marketplace has accepted the listing
        NewAddress,   ///< only the browser's new address shows that a draft was saved
        Doubtful,     ///< something was accepted, perhaps only analytics or a draft, or the request wasn't recorded
        Unknown,      ///< the result is open: there is no response, or the page's confirmation never appeared
        ServerError,  ///< the server has reported an error, but may have saved the design
        Unclear,      ///< the response looks like a refusal, but the marketplace may have saved the design
        Refused,      ///< the marketplace has refused the listing
        Ignored       ///< the page doesn't seem to have sent the listing after the final click
    };
    Q_ENUM(Kind)

    Kind kind = Unknown;
    bool is_final = false;           ///< false if the run should keep waiting, because `kind` may still change
    const char* reason = "";         ///< error message; empty unless the submission has failed
    bool may_be_signed_out = false;  ///< whether an expired sign-in could explain this outcome
    bool refuses_listing = false;    ///< whether the marketplace clearly refused the listing each time the page sent it

    bool is_failure() const { return *reason != '\0'; }
    bool seems_accepted() const { return is_final && !is_failure(); }
    bool may_have_arrived() const { return kind < Refused; }
};

SubmissionVerdict evaluate(const SubmissionObservation& observation);
