#pragma once

#include <QByteArray>
#include <QString>

/// A short fingerprint: it shows whether something is still what it was, and can't be read back. 0: of nothing.
using Mark = quint64;

Mark mark_of(const QByteArray& content);
Mark mark_of_name(const QString& name);  ///< an id, a path
Mark mark_of_text(const QString& text);  ///< see text_rules::comparable()
