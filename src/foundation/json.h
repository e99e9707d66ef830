#pragma once

#include <nlohmann/json.hpp>

#include <QByteArray>
#include <QString>

#include <optional>

class UserFile;

/// The program's JSON: it keeps the order of keys and keeps 2500.0 apart from 2500.
using Json = nlohmann::ordered_json;

namespace json {

QString to_text(const Json& value);       ///< the text of a JSON string; empty for any other value
Json from_text(const QString& text);      ///< a JSON string
Json parse(const QByteArray& bytes);      ///< throws Json::exception; strict UTF-8, and no deeper than any real file
Json try_parse(const QByteArray& bytes);  ///< null for what parse() refuses
QByteArray dump_file(const Json& value);  ///< indent of four, everything beyond ASCII escaped
QByteArray dump_line(const Json& value);  ///< one line, ", " and ": " as separators, ASCII only

/// The JSON object of a user's file; nothing when there is no file. One that holds anything else counts as damaged.
std::optional<Json> read_object(UserFile& file);

}  // namespace json
