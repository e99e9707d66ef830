#include "foundation/settings_repair.h"

#include <QByteArrayView>
#include <QList>

#include <cctype>
#include <optional>

namespace {

/// Returns the character of a numeric escape such as \x40 or \100, or '?' if it isn't ASCII, and moves `next` past the
/// escape. Returns std::nullopt for other escapes.
std::optional<char> parse_numeric_escape(const QByteArray& line, qsizetype& next) {
    const int base = line[next] == 'x' ? 16 : 8;
    if (base == 16) ++next;
    const qsizetype start = next;
    quint16 number = 0;  // 16 bits, so that large numbers overflow as in QSettings
    for (; next < line.size(); ++next) {
        const qsizetype digit = QByteArrayView("0123456789abcdef").indexOf(char(std::tolower(uchar(line[next]))));
        if (digit < 0 || digit >= base) break;
        number = quint16(number * base + digit);
    }
    if (next == start) return std::nullopt;
    return number < 128 ? char(number) : '?';
}

/// Returns a line without its quotes, with numeric escapes decoded and all others removed. Returns std::nullopt if the
/// value continues on the next line.
std::optional<QByteArray> unescaped(const QByteArray& line) {
    QByteArray text;
    bool is_quoted = false;
    for (qsizetype next = 0; next < line.size();) {
        const char character = line[next++];
        if (character == '"') {
            is_quoted = !is_quoted;
        } else if (character != '\\') {
            text += character;
        } else if (next == line.size()) {
            return std::nullopt;
        } else if (const qsizetype escape = next; const auto numbered = parse_numeric_escape(line, next)) {
            text += *numbered;
        } else {
            next = escape + 1;
        }
    }
    return is_quoted ? std::nullopt : std::optional(text);
}

bool is_settings_line(const QByteArray& line) {
    QByteArray text = line.trimmed();
    if (text.startsWith("\xef\xbb\xbf")) text.remove(0, 3);  // byte order mark added by some editors
    if (text.isEmpty()) return true;
    if (text.contains('\0') || !(text.startsWith(';') || text.startsWith('[') || text.contains('='))) return false;
    const std::optional<QByteArray> content = unescaped(text);
    // Reject values with these prefixes, which QSettings reads as serialized QVariants. A QVariant can contain others:
    // reading a deeply nested one would overflow the stack.
    return content && !content->contains("@Variant(") && !content->contains("@DateTime(");
}

}  // namespace

QByteArray remove_invalid_lines(const QByteArray& text) {
    QList<QByteArray> lines = text.split('\n');
    const qsizetype removed = lines.removeIf([](const QByteArray& line) { return !is_settings_line(line); });
    return removed == 0 ? text : lines.join('\n');
}
