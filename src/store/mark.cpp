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

/// FNV-1a over the text's characters, folded to as many bits as the others have.
Mark quick_mark(const QString& text) {
    constexpr int BITS = 48;
    if (text.isEmpty()) return 0;
    Mark hash = 0xcbf29ce484222325U;
    for (const QChar character : text) hash = (hash ^ character.unicode()) * 0x100000001b3U;
    return (hash ^ hash >> BITS) & ((Mark(1) << BITS) - 1);
}
