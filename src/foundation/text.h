#pragma once

#include <QString>
#include <QUrl>

/// Texts are counted in characters as a person counts them (code points), never in UTF-16 units.
namespace text {

qsizetype length(QStringView value);
QString first(const QString& value, qsizetype characters);  ///< never splits a surrogate pair
QString last(const QString& value, qsizetype characters);
QString escape_markup(const QString& value);  ///< for text from outside inside a marked-up label
QString plain_tooltip(const QString& value);  ///< a tooltip that shows text from outside as it is, never as markup
QString escape_mnemonics(QString value);      ///< for a text on a button or menu that may hold "&"
QString decimal(double number);               ///< the shortest that reads back the same, never without a point: 2500.0
bool is_web_address(const QUrl& address);     ///< what a browser may open of an address from outside
QString mask_email(const QString& address);   ///< keeps enough to recognise the address, not to use it

}  // namespace text
