#pragma once

#include <QByteArray>
#include <QString>

/// A short fingerprint: it shows whether something is still what it was, and can't be read back. 0: of nothing.
using Mark = quint64;

Mark mark_of(const QByteArray& content);
Mark mark_of_name(const QString& name);  ///< an id, a path
Mark mark_of_text(const QString& text);  ///< see text_rules::comparable()

/// Of a text just as it is typed. It costs next to nothing: thousands of listings are asked at once what has changed.
Mark quick_mark(const QString& text);
