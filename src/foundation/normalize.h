#pragma once

#include <QString>
#include <QVariant>

// These functions normalize edit URLs and template names, so that they can be stored and compared. They accept any
// value, because spreadsheet cells can hold numbers. If a value contains no usable URL or name, they return a null
// string.

QString normalize_edit_url(const QVariant& value);
QString normalize_template_name(const QVariant& value);
