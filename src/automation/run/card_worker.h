#pragma once

#include "automation/design/design_check.h"
#include "store/records/card_status.h"
#include "store/records/sent_listing.h"

#include <QObject>
#include <QString>

#include <memory>

/// Reason why a run did not succeed. It decides how the queue continues.
enum class FailureKind {
    Failed,             ///< a problem with this listing; the queue continues with the next one
    FailedServerError,  ///< the marketplace answered with a server error; two in a row pause the queue
    Cancelled,          ///< the user cancelled the run, or the browser was closed
    LoginMissing,       ///< the settings contain no login
    NoBrowser,          ///< the browser did not start; the queue tries again with the next listing

    // These failures affect all listings: the queue pauses, and the card returns to the head of the queue.
    LoginRefused,
    SignInUnfinished,  ///< the user must complete the sign-in, for example by entering a code
    WrongAccount,      ///< the browser is signed in with another account
    MarketplaceUnreachable,
    NoDriver,      ///< Chrome or a matching ChromeDriver is missing
    LimitReached,  ///< the marketplace accepts no more designs or artwork for now

    /// The page doesn't allow publishing. If the next listing fails the same way, the marketplace's publishing limit is
    /// reached; otherwise, only this listing is affected.
    PublishingClosed,

    SignedOut,               ///< the marketplace has ended the session; the run of the next listing signs in again
    Unconfirmed,             ///< it is unknown whether the design was submitted; the queue continues
    UnconfirmedServerError,  ///< like Unconfirmed, but after a server error; two in a row pause the queue
};

/// Returns whether the design may be on the marketplace despite the failure.
inline bool is_unconfirmed(FailureKind kind) {
    return kind == FailureKind::Unconfirmed || kind == FailureKind::UnconfirmedServerError;
}

/// Guard that makes a run wait until its submission is stored. The run passes the guard to the receivers of a signal,
/// which keep copies of it while they write to the store. The run continues when all copies are destroyed, or after a
/// timeout.
using SubmissionGuard = std::shared_ptr<const void>;

class AutomationWorkerSignals : public QObject {
    Q_OBJECT

signals:
    void progress(int percentage, const QString& message);
    void warning(const QString& text);  ///< emitted if a part of the card could not be applied; the run continues

    /// Emitted before the submission, in case the program exits before the saved design is checked, and again after
    /// that check. `listing` is the expected content of the design. `is_shown` is false while the marketplace still
    /// shows the old version.
    void expected_listing_changed(const SentListing& listing, bool is_shown);
    /// Emitted when the run has succeeded. `action` is "Publish" or "Save Draft", or null if nothing was saved because
    /// the design was already up to date. `edit_url` is null if it is unknown.
    void finished(const QString& message, const QString& action, const QString& edit_url);
    void error(FailureKind kind, const QString& message);

    /// Emitted before the click that submits the design. The run delays the click while a copy of `guard` exists,
    /// so receivers keep one until they have stored the submission.
    void about_to_submit(const SubmissionGuard& guard);

    /// Emitted when the marketplace has responded or the wait for its response has timed out, before the saved design
    /// is checked. The listing keeps `status` if the run is interrupted during that check. The run delays the check
    /// while a copy of `guard` exists, so receivers keep one until they have stored the response.
    void response_received(const CardStatus& status, const QString& action, const QString& edit_url,
                           const SubmissionGuard& guard);

    /// Emitted before `error` if the run has failed, but the marketplace has autosaved the new design as a draft.
    void autosaved_draft_found(const QString& edit_url);

    /// Emitted when the saved design has been checked, before `finished` or `error`.
    void design_checked(const DesignCheck& check);
};

/// Job that uploads the listing of one card. Create it on the GUI thread, keep it in a shared pointer, and call run()
/// once in the `automation` pool. Each run emits either `finished` or `error` exactly once.
class CardWorker {
public:
    virtual ~CardWorker() = default;

    virtual std::shared_ptr<AutomationWorkerSignals> signal_holder() const = 0;
    virtual void run() = 0;

    virtual void cancel() = 0;  ///< may be called by any thread; returns immediately
    virtual bool is_edit_mode() const = 0;
};
