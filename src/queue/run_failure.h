#pragma once

#include "automation/run/card_worker.h"
#include "foundation/help_step.h"

#include <QList>
#include <QString>

/// Reason why a card's run failed. The queue acts on the kind; everything else is for the user.
struct RunFailure {
    QString text;
    FailureKind kind = FailureKind::Failed;
    QString title = QStringLiteral("Automation Error");
    QString details = {};
    QList<HelpStep> steps = {};  ///< what the user can do about the failure

    bool is_browser_missing() const { return kind == FailureKind::NoBrowser || kind == FailureKind::NoDriver; }

    bool is_unconfirmed() const { return ::is_unconfirmed(kind); }
    bool is_server_error() const {
        return kind == FailureKind::FailedServerError || kind == FailureKind::UnconfirmedServerError;
    }

    /// Returns whether every other listing would fail, too, so that the queue must pause. Retrying a wrong password
    /// could even lock the account.
    bool pauses_queue() const {
        switch (kind) {
            case FailureKind::LoginRefused:
            case FailureKind::SignInUnfinished:
            case FailureKind::WrongAccount:
            case FailureKind::MarketplaceUnreachable:
            case FailureKind::NoDriver:
            case FailureKind::LimitReached:
                return true;
            default:
                return false;
        }
    }
};
