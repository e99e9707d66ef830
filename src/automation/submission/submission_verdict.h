#pragma once

#include "automation/design/design_check.h"
#include "automation/run/card_worker.h"
#include "automation/submission/submission_response.h"

#include <chrono>
#include <optional>

/// What one look shows of a submission, some time after the last click.
struct SeenSubmission {
    /// By what the page shows that the design has arrived.
    enum Sign {
        NoSign,           ///< the design had its address before, so only the answers tell
        NewAddress,       ///< the design's own, or another page's
        EndOfPublishing,  ///< the button that leads to the seller's designs
    };

    SaveKind save = {};
    Sign sign = NoSign;
    bool had_address = false;  ///< a new design, before the last click: the site may have saved it by itself

    SubmissionAnswer answer = {};
    std::optional<std::chrono::nanoseconds> sign_age = {};  ///< since the page first showed it; none: it doesn't now
    SubmissionAnswer answer_at_sign = {};                   ///< what the page knew when it first showed it
    bool is_elsewhere = false;     ///< the browser is neither at the old address nor at a design's
    bool is_out_of_sight = false;  ///< another host asks for the login, where nobody learns what the page has sent

    bool has_had_time = false;    ///< as much as any step of a page gets
    bool has_missed_any = false;  ///< the page may have sent something that nobody saw
    bool is_idle = false;         ///< it has sent nothing, and has nothing under way that would come first
    bool has_message = false;     ///< it says something to people
};

/// What has become of a submission.
struct SubmissionVerdict {
    enum Kind {
        Open,     ///< nobody knows yet; once the time is up, nobody ever does
        Arrived,  ///< the marketplace has accepted it
        Ignored,  ///< the page has sent nothing after the last click
        Refused,  ///< the marketplace has answered that it did not take it
        Lost      ///< the connection broke, or the marketplace had trouble
    };

    Kind kind = Open;
    FailureKind failure = FailureKind::MaybeSubmitted;  ///< what it is unless it has arrived
    const char* reason = "";                            ///< of a failure

    bool rests_on_address = false;  ///< only the browser's address says that it has arrived
    bool may_be_shut_out = false;   ///< a sign-in page or a broken connection would explain it, too
    bool needs_look = false;        ///< what was accepted of an edit may have been a mere note
    bool has_ended = false;         ///< the page has shown the end of publishing
    bool refuses_listing = false;   ///< plainly, and no mere note: the title was seen

    bool has_arrived() const { return kind == Arrived; }
    bool is_failure() const { return kind > Arrived; }
};

SubmissionVerdict judge(const SeenSubmission& seen);
