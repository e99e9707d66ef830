#pragma once

#include <QString>
#include <QUrl>

/// Text functions. They count characters (code points), not UTF-16 units.
namespace text {

qsizetype length(QStringView value);
QString first(const QString& value, qsizetype characters);  ///< start of the text; never splits a surrogate pair
QString last(const QString& value, qsizetype characters);
QString escape_markup(const QString& value);  ///< makes untrusted text safe for rich text
QString plain_tooltip(const QString& value);  ///< tooltip that shows untrusted text literally, never as markup
QString escape_mnemonics(QString value);      ///< doubles "&", which marks a shortcut on buttons and in menus
QString decimal(double number);               ///< shortest exact text, always with a decimal point, such as "2500.0"
bool is_web_address(const QUrl& address);     ///< true for HTTP and HTTPS URLs, which are safe to open in a browser
QString mask_email(const QString& address);   ///< hides part of the address, but usually leaves it recognizable

}  // namespace text
