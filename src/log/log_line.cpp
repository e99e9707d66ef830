#include "log/log_line.h"

#include "foundation/text.h"

using namespace Qt::StringLiterals;

namespace {

QString escape(char32_t character, QChar quote) {
    switch (character) {
        case U'\\':
            return u"\\\\"_s;
        case U'\n':
            return u"\\n"_s;
        case U'\r':
            return u"\\r"_s;
        case U'\t':
            return u"\\t"_s;
        default:
            break;
    }
    if (character == quote.unicode()) return u'\\' + QString(quote);
    const bool is_separator = QChar::category(character) >= QChar::Separator_Space &&
                              QChar::category(character) <= QChar::Separator_Paragraph && character != U' ';
    if (QChar::isPrint(character) && !is_separator) return QString::fromUcs4(&character, 1);
    const auto code = uint(character);
    if (code < 0x100) return u"\\x%1"_s.arg(code, 2, 16, QLatin1Char('0'));
    if (code < 0x10000) return u"\\u%1"_s.arg(code, 4, 16, QLatin1Char('0'));
    return u"\\U%1"_s.arg(code, 8, 16, QLatin1Char('0'));
}

QString quoted(const QString& value) {
    const QChar quote = value.contains(u'\'') && !value.contains(u'"') ? u'"' : u'\'';
    QString text = quote;
    for (const uint character : value.toUcs4()) text += escape(char32_t(character), quote);
    return text + quote;
}

QString rendered(const Json& value) {
    QStringList parts;
    switch (value.type()) {
        case Json::value_t::object:
            for (const auto& [key, member] : value.items())
                parts.append(quoted(QString::fromStdString(key)) + u": "_s + rendered(member));
            return u'{' + parts.join(u", "_s) + u'}';
        case Json::value_t::array:
            for (const Json& element : value) parts.append(rendered(element));
            return u'[' + parts.join(u", "_s) + u']';
        case Json::value_t::string:
            return quoted(json::to_text(value));
        case Json::value_t::boolean:
            return value.get<bool>() ? u"True"_s : u"False"_s;
        case Json::value_t::null:
            return u"None"_s;
        case Json::value_t::number_float:
            return text::decimal(value.get<double>());
        default:
            return QString::fromStdString(value.dump());
    }
}

}  // namespace

QString details_text(const Json& details) { return details.is_string() ? json::to_text(details) : rendered(details); }

QString log_line(const LogEntry& entry) {
    constexpr qsizetype MAX_DETAILS = 100;
    QString line = u"[%1] %2 | %3 | %4"_s.arg(entry.timestamp, entry.level.leftJustified(8),
                                              entry.source.leftJustified(15), entry.message);
    if (!entry.details.empty()) line += u" | Details: "_s + text::first(details_text(entry.details), MAX_DETAILS);
    return line;
}
