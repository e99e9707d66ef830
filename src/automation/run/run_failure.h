#pragma once

#include "foundation/help_step.h"

#include <QList>
#include <QString>

/// Reason why a run did not succeed. It decides how the queue continues.
enum class FailureKind {
    Failed,             ///< a problem that isn't listed below; the queue continues with the next listing
    FailedServerError,  ///< the marketplace answered with a server error; repeated ones pause the queue
    Cancelled,          ///< the user cancelled the run, or the browser was closed
    LoginMissing,       ///< the settings contain no usable login
    BrowserNotStarted,  ///< the browser did not start; the queue tries again with the next listing

    // The next listings would probably fail, too: the queue pauses, and the card returns to the head of the queue.
    LoginRefused,
    SignInUnfinished,  ///< the user must complete the sign-in, for example by entering a code
    WrongAccount,      ///< the browser is signed in with another account
    MarketplaceUnreachable,
    OtherPageShown,  ///< the marketplace shows a page that only the user can pass, such as new terms
    NoDriver,        ///< Chrome or a suitable ChromeDriver is missing
    LimitReached,    ///< the marketplace accepts no more designs or artwork for now

    /// The page doesn't allow publishing, either because of this listing or because the marketplace's publishing limit
    /// is reached.
    PublishingClosed,

    SignedOut,               ///< the marketplace has ended the session; the run of the next listing signs in again
    Unconfirmed,             ///< it is unknown whether the design was submitted; the queue continues
    UnconfirmedServerError,  ///< like Unconfirmed, but after a server error; repeated ones pause the queue
};

/// Returns whether the kind is Unconfirmed, with or without a server error.
inline bool is_unconfirmed(FailureKind kind) {
    return kind == FailureKind::Unconfirmed || kind == FailureKind::UnconfirmedServerError;
}

/// Reason why a card's run failed, with an explanation for the user.
struct RunFailure {
    QString text = {};
    FailureKind kind = FailureKind::Failed;
    QString title = QStringLiteral("Automation Error");
    QString details = {};
    QList<HelpStep> steps = {};  ///< what the user can do about the failure

    bool is_browser_missing() const { return kind == FailureKind::BrowserNotStarted || kind == FailureKind::NoDriver; }

    bool is_unconfirmed() const { return ::is_unconfirmed(kind); }
    bool is_server_error() const {
        return kind == FailureKind::FailedServerError || kind == FailureKind::UnconfirmedServerError;
    }

    /// Returns whether a single failure of this kind pauses the queue. Without a pause, the next listings would
    /// probably fail the same way, and retrying a wrong password could even lock the account.
    bool pauses_queue() const {
        switch (kind) {
            case FailureKind::LoginRefused:
            case FailureKind::SignInUnfinished:
            case FailureKind::WrongAccount:
            case FailureKind::MarketplaceUnreachable:
            case FailureKind::OtherPageShown:
            case FailureKind::NoDriver:
            case FailureKind::LimitReached:
                return true;
            default:
                return false;
        }
    }
};
