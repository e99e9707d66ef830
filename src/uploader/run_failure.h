#pragma once

#include <QString>

/// Why a card did not get through, as the user reads it.
struct RunFailure {
    QString text;
    QString title = QStringLiteral("Automation Error");
    QString details = {};

    /// A run that ends because somebody wanted it to says so in its text.
    bool is_cancellation() const { return text.contains(QLatin1StringView("cancelled"), Qt::CaseInsensitive); }
    bool is_missing_login() const {
        return text.contains(QLatin1StringView("amazon credentials not found"), Qt::CaseInsensitive);
    }
};
