#pragma once

#include <QString>
#include <QVariant>

/// The one form in which edit addresses and template names are stored and compared. A null text means "none".
/// Both take any value, since spreadsheet cells can hold numbers, and never fail.
QString normalize_edit_url(const QVariant& value);
QString normalize_template_name(const QVariant& value);
