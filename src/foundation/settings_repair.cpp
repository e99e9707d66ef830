#include "foundation/settings_repair.h"

#include <QByteArrayView>
#include <QList>

#include <cctype>
#include <optional>

namespace {

/// The character of an escape such as \x40 or \100, which ends before `next`; nothing for one without a number.
std::optional<char> numbered_character(const QByteArray& line, qsizetype& next) {
    const int base = line[next] == 'x' ? 16 : 8;
    if (base == 16) ++next;
    const qsizetype start = next;
    quint16 number = 0;  // QSettings cuts it in the same way
    for (; next < line.size(); ++next) {
        const qsizetype digit = QByteArrayView("0123456789abcdef").indexOf(char(std::tolower(uchar(line[next]))));
        if (digit < 0 || digit >= base) break;
        number = quint16(number * base + digit);
    }
    if (next == start) return std::nullopt;
    return number < 128 ? char(number) : '?';
}

/// A line as QSettings reads it, without quotes and escapes. Nothing when it goes on in the next line.
std::optional<QByteArray> plain(const QByteArray& line) {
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
        } else if (const qsizetype escape = next; const auto numbered = numbered_character(line, next)) {
            text += *numbered;
        } else {
            next = escape + 1;
        }
    }
    return is_quoted ? std::nullopt : std::optional(text);
}

bool is_settings_line(const QByteArray& line) {
    QByteArray text = line.trimmed();
    if (text.startsWith("\xef\xbb\xbf")) text.remove(0, 3);  // some editors begin a file with this mark
    if (text.isEmpty()) return true;
    if (text.contains('\0') || !(text.startsWith(';') || text.startsWith('[') || text.contains('='))) return false;
    const std::optional<QByteArray> read = plain(text);
    // Such a value can hold others, these too, and so on until the program that reads it has no stack left.
    return read && !read->contains("@Variant(") && !read->contains("@DateTime(");
}

}  // namespace

QByteArray settings_lines(const QByteArray& text) {
    QList<QByteArray> lines = text.split('\n');
    return lines.removeIf([](const QByteArray& line) { return !is_settings_line(line); }) == 0 ? text
                                                                                               : lines.join('\n');
}
