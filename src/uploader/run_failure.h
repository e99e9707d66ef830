#pragma once

#include "automation/card_worker.h"

#include <QString>

/// Why a card did not get through, as the user reads it.
struct RunFailure {
    QString text;
    QString title = QStringLiteral("Automation Error");
    QString details = {};

    /// A run that ends because somebody wanted it to says so in its text.
    bool is_cancellation() const { return text.contains(QLatin1StringView("cancelled"), Qt::CaseInsensitive); }
    /// The design may be on the marketplace all the same.
    bool is_unproven() const { return text.contains(MAYBE_SUBMITTED); }
    bool is_refused_login() const { return text == LOGIN_REFUSED; }
    bool is_missing_login() const {
        return text.contains(QLatin1StringView("amazon credentials not found"), Qt::CaseInsensitive);
    }
};
