#include "foundation/json.h"

#include "foundation/files.h"

using namespace Qt::StringLiterals;

namespace {

/// Maximum nesting depth of parsed JSON. Files and responses normally have far fewer levels. Thousands of them would
/// overflow the stack, because JSON values are copied and written recursively.
constexpr int MAX_DEPTH = 200;

class TooDeep : public Json::exception {
public:
    TooDeep() : exception(0, "it is nested too deeply") {}
};

bool is_too_deep(const QByteArray& bytes) {
    int depth = 0;
    bool is_in_text = false;
    for (qsizetype i = 0; i < bytes.size(); ++i) {
        const char character = bytes[i];
        if (character == '"')
            is_in_text = !is_in_text;
        else if (is_in_text && character == '\\')
            ++i;
        else if (is_in_text)
            continue;
        else if (character == '[' || character == '{')
            ++depth;
        else if (character == ']' || character == '}')
            --depth;
        if (depth > MAX_DEPTH) return true;
    }
    return false;
}

void append_line(const Json& value, std::string& line) {
    if (value.is_object()) {
        line += '{';
        const char* separator = "";
        for (const auto& [key, member] : value.items()) {
            line += separator;
            line += Json(key).dump(-1, ' ', true);
            line += ": ";
            append_line(member, line);
            separator = ", ";
        }
        line += '}';
    } else if (value.is_array()) {
        line += '[';
        const char* separator = "";
        for (const Json& member : value) {
            line += separator;
            append_line(member, line);
            separator = ", ";
        }
        line += ']';
    } else {
        line += value.dump(-1, ' ', true);
    }
}

}  // namespace

namespace json {

QString to_text(const Json& value) {
    return value.is_string() ? QString::fromStdString(value.get_ref<const std::string&>()) : QString();
}

Json from_text(const QString& text) { return text.toStdString(); }

Json parse(const QByteArray& bytes) {
    if (is_too_deep(bytes)) throw TooDeep();
    return Json::parse(bytes.cbegin(), bytes.cend());
}

Json try_parse(const QByteArray& bytes) {
    try {
        return parse(bytes);
    } catch (const Json::exception&) {
        return {};
    }
}

QByteArray dump_indented(const Json& value) { return QByteArray::fromStdString(value.dump(4, ' ', true)); }

QByteArray dump_line(const Json& value) {
    std::string line;
    append_line(value, line);
    return QByteArray::fromStdString(line);
}

std::optional<Json> read_object(UserFile& file) {
    const std::optional<QByteArray> bytes = file.read();
    if (!bytes) return std::nullopt;
    try {
        Json value = parse(*bytes);
        if (value.is_object()) return value;
        file.mark_damaged(u"it does not contain a JSON object"_s);
    } catch (const Json::exception& error) {
        file.mark_damaged(QString::fromUtf8(error.what()));
    }
    return std::nullopt;
}

}  // namespace json
