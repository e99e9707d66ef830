#pragma once

#include "automation/run/card_worker.h"
#include "foundation/help_step.h"

#include <QList>
#include <QString>

/// Why a card did not get through. The queue decides by the kind; the rest is for the user.
struct RunFailure {
    QString text;
    FailureKind kind = FailureKind::Failed;
    QString title = QStringLiteral("Automation Error");
    QString details = {};
    QList<HelpStep> steps = {};  ///< what the user can do

    bool is_browser_missing() const { return kind == FailureKind::NoBrowser || kind == FailureKind::NoDriver; }

    bool is_unproven() const { return ::is_unproven(kind); }
    bool is_server_error() const { return kind == FailureKind::ServerRefusal || kind == FailureKind::ServerTrouble; }

    /// Every other listing would meet the same, and a password that is tried again and again locks the account.
    bool pauses_run() const {
        switch (kind) {
            case FailureKind::LoginRefused:
            case FailureKind::NotLetIn:
            case FailureKind::AnotherAccount:
            case FailureKind::NoInternet:
            case FailureKind::NoDriver:
            case FailureKind::LimitReached:
                return true;
            default:
                return false;
        }
    }
};
