#pragma once

#include "foundation/json.h"

#include <QByteArray>
#include <QString>

/// Short hash that shows whether content has changed, without storing it. 0 stands for empty or unknown content.
using Fingerprint = quint64;

Fingerprint fingerprint_of(const QByteArray& content);
Fingerprint fingerprint_of_name(const QString& name);  ///< fingerprint of an ID or a path
Fingerprint fingerprint_of_text(const QString& text);  ///< ignores white space, see text_rules::comparable()

/// Returns the fingerprint of the exact text. Much faster than the functions above: use it to check thousands of
/// listings for changes at once.
Fingerprint fast_fingerprint(const QString& text);

/// Returns the fingerprint that a JSON object contains under this key; 0 if it is missing or invalid.
Fingerprint read_fingerprint(const Json& json, const char* key);
