#include "store/records/fingerprint.h"

#include "store/records/text_rules.h"

#include <QCryptographicHash>

#include <string_view>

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

/// Four characters at a time, on two ways at once: Run All asks for those of all listings before it answers.
Mark quick_mark(const QString& text) {
    constexpr int BITS = 48;
    if (text.isEmpty()) return 0;
    const std::u16string_view characters(QStringView(text).utf16(), static_cast<std::size_t>(text.size()));
    const auto four_at = [characters](std::size_t place) {
        return Mark(characters[place]) | Mark(characters[place + 1]) << 16 | Mark(characters[place + 2]) << 32 |
               Mark(characters[place + 3]) << 48;
    };
    const auto mix = [](Mark hash, Mark value) {
        hash = (hash ^ value) * 0x9e3779b97f4a7c15U;
        return hash ^ hash >> 32;
    };
    Mark hash = characters.size();
    Mark other = 1;
    std::size_t place = 0;
    for (; place + 8 <= characters.size(); place += 8) {
        hash = mix(hash, four_at(place));
        other = mix(other, four_at(place + 4));
    }
    for (; place < characters.size(); ++place) hash = mix(hash, characters[place]);
    hash = mix(hash, other);
    return (hash ^ hash >> BITS) & ((Mark(1) << BITS) - 1);
}
