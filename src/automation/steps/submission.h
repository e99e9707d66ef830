#pragma once

#include "automation/submission/submission_verdict.h"

#include <QString>

#include <functional>

class RunContext;

namespace steps {

/// Result of an attempt to publish a design or save it as a draft.
struct Submission {
    /// Result of the click that submits the design. Without a click, `kind` is `Ignored`, since nothing was submitted.
    SubmissionVerdict verdict{.kind = SubmissionVerdict::Ignored};

    bool was_clicked = false;          ///< whether the button that submits the design was clicked, or may have been
    bool is_unchanged = false;         ///< whether the page has disabled its save buttons because nothing has changed
    QString problem = {};              ///< error message; a check may still find that the design was saved
    QString message = {};              ///< latest message on the page since the final click; may have disappeared
    QString action = {};               ///< "Publish" or "Save Draft"
    QString edit_url = {};             ///< edit URL of the design; null if it wasn't found
    bool may_be_draft = false;         ///< when publishing: whether the design may only have been saved
    bool is_edit_url_guessed = false;  ///< whether `edit_url` may belong to another design; usually found by title
};

/// Publishes the design or saves it as a draft, and waits for the marketplace's confirmation. Never submits twice:
/// clicks again only if the first click didn't reach the button. Calls `before_click` right before each final click; it
/// may throw to prevent the click. If the page of an edited design has disabled its save buttons, calls `has_changes`.
/// If that returns false and the buttons stay disabled, skips the click, since there is nothing to save.
Submission handle_final_submission(RunContext& run, const std::function<void()>& before_click,
                                   const std::function<bool()>& has_changes);

/// Waits until the page confirms that the design's products were created. Returns false on timeout or any other error,
/// for example if the browser was closed.
bool wait_for_end_of_publishing(RunContext& run);

/// Returns whether the run should publish the design, but the page has disabled its publish button.
bool is_publishing_closed(RunContext& run);

}  // namespace steps
