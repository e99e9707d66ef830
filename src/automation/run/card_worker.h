#pragma once

#include "automation/design/design_check.h"
#include "store/records/card_status.h"
#include "store/records/sent_listing.h"

#include <QObject>
#include <QString>

#include <memory>

/// How a run ended that did not prove its success, and what the queue does then. The program decides by it; messages
/// are for people.
enum class FailureKind {
    Failed,         ///< this listing's own trouble: the next one follows
    ServerRefusal,  ///< the same after a server error: a second one in a row pauses the run
    Cancelled,      ///< somebody wanted it so
    LoginMissing,   ///< there is none in the settings
    NoBrowser,      ///< it did not start: the next listing tries again

    // Every other listing would meet these, too: the run pauses, and the card goes back to the head of the queue.
    LoginRefused,    ///< the marketplace does not accept the login
    NotLetIn,        ///< the sign-in did not end: it waits for a code that nobody typed, or for something else
    AnotherAccount,  ///< the browser is signed in, but not with the run's login
    NoInternet,
    NoDriver,      ///< Chrome is missing, or the driver that fits it
    LimitReached,  ///< the marketplace takes no more for now

    PublishingClosed,  ///< the page says why: it is a limit when the next listing meets the same, else its own fault

    SignedOut,       ///< by the marketplace, in the middle of the run: the next listing signs in again
    MaybeSubmitted,  ///< no proof of what the last click did: the card says so, the next one follows
    ServerTrouble,   ///< the same after a server error: a second one in a row pauses the run
};

/// The design may be on the marketplace all the same.
inline bool is_unproven(FailureKind kind) {
    return kind == FailureKind::MaybeSubmitted || kind == FailureKind::ServerTrouble;
}

/// Keeps a run from going on as long as anybody holds a copy, for some seconds at most.
using SubmissionHold = std::shared_ptr<const void>;

class AutomationWorkerSignals : public QObject {
    Q_OBJECT

signals:
    void progress(int percentage, const QString& message);
    void warning(const QString& text);  ///< something could not be done as the card says; the run goes on

    /// What the design gets by this run: told before its submission, for who ends the program meanwhile, and again once
    /// somebody has looked. The marketplace may still show it as it was before.
    void sent(const SentListing& listing, bool is_shown);
    /// A null action: the design was just so already, and nothing was saved. A null address: none was found.
    void finished(const QString& message, const QString& action, const QString& edit_url);
    void error(FailureKind kind, const QString& message);

    /// The last click comes next. Whoever wants to note that first keeps the hold until it is done.
    void about_to_submit(const SubmissionHold& hold);

    /// The marketplace has answered, and a look at the saved design comes next. Should the run end in it, this has
    /// become of the listing. Whoever wants to note that keeps the hold until it is done.
    void saved(const CardStatus& status, const QString& action, const QString& edit_url, const SubmissionHold& hold);

    /// The run has failed, but the marketplace has saved its new design as a draft, unasked. The run's report follows.
    void found_early_draft(const QString& edit_url);

    /// What the look has found; the run's report follows.
    void looked(const DesignLook& look);
};

/// A job that takes one card through the marketplace. Make it on the GUI thread, hold it in a shared pointer, and let
/// the `automation` pool call run() once. Every started run ends with exactly one `finished` or `error`.
class CardWorker {
public:
    virtual ~CardWorker() = default;

    virtual std::shared_ptr<AutomationWorkerSignals> signal_holder() const = 0;
    virtual void run() = 0;

    virtual void cancel() = 0;  ///< from any thread; returns at once
    virtual bool is_edit_mode() const = 0;
};
