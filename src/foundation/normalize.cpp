#include "foundation/normalize.h"

#include "foundation/endpoints.h"

#include <QLocale>
#include <QRegularExpression>
#include <QStringList>

#include <cmath>

using namespace Qt::StringLiterals;

namespace {

/// Returns a value as text. Whole numbers have no decimal point, and NaN becomes "nan".
QString plain_text(const QVariant& value) {
    if (value.typeId() == QMetaType::Double || value.typeId() == QMetaType::Float) {
        const double number = value.toDouble();
        if (std::isnan(number)) return u"nan"_s;
        return QString::number(number, 'f', QLocale::FloatingPointShortest);
    }
    return value.toString().trimmed();
}

bool is_blank(const QString& text) {
    const QString lower = text.toLower();
    return lower.isEmpty() || lower == u"nan" || lower == u"none";
}

bool is_edit(QStringView part) { return part.compare(u"edit", Qt::CaseInsensitive) == 0; }

QString strip_slashes(QString text) {
    while (text.startsWith(u'/')) text.remove(0, 1);
    while (text.endsWith(u'/')) text.chop(1);
    return text;
}

QString remove_query(const QString& text) {
    const qsizetype end = text.indexOf(QRegularExpression(u"[?#]"_s));
    return end < 0 ? text : text.left(end);
}

QString build_canonical(const QString& slug) {
    const QString id = strip_slashes(slug.trimmed());
    if (id.isEmpty() || id == u"." || id == u"..") return {};
    return endpoints::marketplace() + u"/designs/"_s + id + u"/edit"_s;
}

/// Normalizes an address that starts with "http". Parses it with a regular expression, because QUrl would convert the
/// host to lower case and re-encode the path.
QString normalize_full_url(const QString& text) {
    static const QRegularExpression form(u"^(?:[A-Za-z0-9+.-]+:)?(?://([^/?#]*))?([^?#]*)"_s);
    const QRegularExpressionMatch parts = form.match(text);
    QString host = parts.captured(1);
    if (host.isEmpty()) host = endpoints::base_host();
    QString path = parts.captured(2);
    const qsizetype parameters = path.indexOf(u';', path.lastIndexOf(u'/') + 1);
    if (parameters >= 0) path.truncate(parameters);

    const bool is_marketplace = host.toLower() == endpoints::base_host();
    if (is_marketplace && !path.startsWith(u"/designs/")) {
        while (path.startsWith(u'/')) path.remove(0, 1);
        path.prepend(u"/designs/"_s);
    }
    while (path.endsWith(u'/')) path.chop(1);
    if (!path.endsWith(u"/edit")) path += u"/edit"_s;

    if (is_marketplace) {
        // Reject addresses without a design ID. The code above has extended their paths: "/edit" has become
        // "/designs/edit", and "/designs" has become "/designs/designs/edit".
        const QString id = path.section(u'/', 2, -2);
        if (id.isEmpty() || id == u"designs" || id == u"." || id == u"..") return {};
    }
    return u"https://"_s + host + path;
}

}  // namespace

QString normalize_edit_url(const QVariant& value) {
    const QString text = plain_text(value);
    if (is_blank(text)) return {};
    if (text.startsWith(u"http", Qt::CaseInsensitive)) return normalize_full_url(text);

    const QString path = remove_query(text);
    if (path.startsWith(u"designs/", Qt::CaseInsensitive)) {
        QStringList parts = strip_slashes(path.mid(8).trimmed()).split(u'/');
        if (parts.size() >= 2 && is_edit(parts.last())) parts.removeLast();
        return build_canonical(parts.join(u'/'));
    }
    if (!path.contains(u'/')) return build_canonical(path);

    const QStringList parts = path.split(u'/', Qt::SkipEmptyParts);
    if (parts.isEmpty()) return {};
    const bool ends_with_edit = parts.size() >= 2 && is_edit(parts.last());
    return build_canonical(ends_with_edit ? parts[parts.size() - 2] : parts.last());
}

QString normalize_template_name(const QVariant& value) {
    QString name = plain_text(value);
    if (is_blank(name)) return {};
    static const QRegularExpression copy_counter(u"\\s*\\(\\d+\\)\\s*$"_s,
                                                 QRegularExpression::UseUnicodePropertiesOption);
    const QRegularExpressionMatch counter = copy_counter.match(name);
    if (counter.hasMatch()) name.truncate(counter.capturedStart());
    name = name.trimmed();
    return name.isEmpty() ? QString() : name;
}
