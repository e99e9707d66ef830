#include "store/records/fingerprint.h"

#include "store/records/text_rules.h"

#include <QCryptographicHash>

#include <string_view>

/// Returns a hash of 48 bits, which suffice for a few thousand listings and can be stored exactly as a JSON number.
Fingerprint fingerprint_of(const QByteArray& content) {
    constexpr qsizetype BYTES = 6;
    if (content.isEmpty()) return 0;
    Fingerprint fingerprint = 0;
    const QByteArray hash = QCryptographicHash::hash(content, QCryptographicHash::Sha256);
    for (const char byte : hash.first(BYTES)) fingerprint = fingerprint << 8 | static_cast<unsigned char>(byte);
    return fingerprint;
}

Fingerprint fingerprint_of_name(const QString& name) { return fingerprint_of(name.toUtf8()); }

Fingerprint fingerprint_of_text(const QString& text) { return fingerprint_of_name(text_rules::comparable(text)); }

/// Hashes four characters at a time in two independent sequences, which a processor computes in parallel. The speed
/// matters when thousands of listings are compared at once.
Fingerprint fast_fingerprint(const QString& text) {
    constexpr int BITS = 48;
    if (text.isEmpty()) return 0;
    const std::u16string_view characters(QStringView(text).utf16(), static_cast<std::size_t>(text.size()));
    const auto four_characters_at = [characters](std::size_t index) {
        return Fingerprint(characters[index]) | Fingerprint(characters[index + 1]) << 16 |
               Fingerprint(characters[index + 2]) << 32 | Fingerprint(characters[index + 3]) << 48;
    };
    const auto mix = [](Fingerprint hash, Fingerprint value) {
        hash = (hash ^ value) * 0x9e3779b97f4a7c15U;
        return hash ^ hash >> 32;
    };
    Fingerprint hash = characters.size();
    Fingerprint second_hash = 1;
    std::size_t index = 0;
    for (; index + 8 <= characters.size(); index += 8) {
        hash = mix(hash, four_characters_at(index));
        second_hash = mix(second_hash, four_characters_at(index + 4));
    }
    for (; index < characters.size(); ++index) hash = mix(hash, characters[index]);
    hash = mix(hash, second_hash);
    return (hash ^ hash >> BITS) & ((Fingerprint(1) << BITS) - 1);
}

Fingerprint read_fingerprint(const Json& json, const char* key) {
    const Json fingerprint = json.is_object() ? json.value(key, Json()) : Json();
    return fingerprint.is_number_unsigned() ? fingerprint.get<Fingerprint>() : 0;
}
