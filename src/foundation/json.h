#pragma once

#include <nlohmann/json.hpp>

#include <QByteArray>
#include <QString>

/// The program's JSON: it keeps the order of keys and keeps 2500.0 apart from 2500.
using Json = nlohmann::ordered_json;

namespace json {

QString to_text(const Json& value);       ///< the text of a JSON string; empty for any other value
Json from_text(const QString& text);      ///< a JSON string
Json parse(const QByteArray& bytes);      ///< throws Json::parse_error; strict UTF-8
QByteArray dump_file(const Json& value);  ///< indent of four, everything beyond ASCII escaped
QByteArray dump_line(const Json& value);  ///< one line, ", " and ": " as separators, ASCII only

}  // namespace json
