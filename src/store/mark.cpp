#include "store/mark.h"

#include "store/text_rules.h"

#include <QCryptographicHash>

/// 48 bits: enough for a few thousand listings, and JSON keeps such a number exactly.
Mark mark_of(const QByteArray& content) {
    constexpr qsizetype BYTES = 6;
    if (content.isEmpty()) return 0;
    Mark mark = 0;
    const QByteArray hash = QCryptographicHash::hash(content, QCryptographicHash::Sha256);
    for (const char byte : hash.first(BYTES)) mark = mark << 8 | static_cast<unsigned char>(byte);
    return mark;
}

Mark mark_of_name(const QString& name) { return mark_of(name.toUtf8()); }

Mark mark_of_text(const QString& text) { return mark_of_name(text_rules::comparable(text)); }
