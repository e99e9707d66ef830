#pragma once

#include <nlohmann/json.hpp>

#include <QByteArray>
#include <QString>

#include <optional>

class UserFile;

/// JSON value that preserves the order of its keys and whether a number was written as 2500.0 or 2500.
using Json = nlohmann::ordered_json;

namespace json {

QString to_text(const Json& value);   ///< text of a JSON string; empty for any other value
Json from_text(const QString& text);  ///< converts the text to a JSON string without parsing it
Json parse(const QByteArray& bytes);  ///< throws Json::exception for invalid JSON, invalid UTF-8 and extreme nesting
Json try_parse(const QByteArray& bytes);      ///< like parse(), but returns JSON null instead of throwing
QByteArray dump_indented(const Json& value);  ///< indented by four spaces, with non-ASCII characters escaped
QByteArray dump_line(const Json& value);  ///< one line with ", " and ": " as separators; non-ASCII characters escaped

/// Returns the JSON object in a user's file, or std::nullopt if the file is missing or damaged. Marks the file as
/// damaged if its content is not a JSON object.
std::optional<Json> read_object(UserFile& file);

}  // namespace json
