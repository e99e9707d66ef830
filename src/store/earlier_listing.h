#pragma once

#include "store/card_record.h"

#include <QDate>
#include <QString>

#include <optional>

/// What remains of a listing that went to the marketplace: enough to know it again.
struct EarlierListing {
    QString id;
    QString look;
    QString template_id;
    QDate sent_on;           ///< invalid where nobody knows
    bool is_certain = true;  ///< else nobody saw it arrive

    static std::optional<EarlierListing> of(const QString& id, const CardRecord& record);  ///< none: it was never sent
};

/// The title and picture by which people know a listing; null when it has neither.
QString look_of(const CardRecord& record);
