#include "foundation/system_info.h"

#include <QStringList>

using namespace Qt::StringLiterals;

QString describe_windows(const std::function<QString(const QString& value)>& registry, const QString& arch_bits) {
    constexpr int FIRST_WINDOWS_11_BUILD = 22000;
    const auto read = [&](const QString& value, const QString& fallback = {}) {
        const QString text = registry(value).trimmed();
        return text.isEmpty() && !fallback.isEmpty() ? registry(fallback).trimmed() : text;
    };
    QString build = read(u"CurrentBuildNumber"_s, u"CurrentBuild"_s);
    const bool is_11 = build.toInt() >= FIRST_WINDOWS_11_BUILD;
    const QString generation = is_11 ? u"Windows 11"_s : u"Windows 10"_s;
    QString product = read(u"ProductName"_s, u"EditionID"_s);
    product.replace(is_11 ? u"Windows 10"_s : u"Windows 11"_s, generation);
    if (!product.contains(generation)) product = (generation + u' ' + product).trimmed();

    QStringList parts{product, read(u"DisplayVersion"_s, u"ReleaseId"_s)};
    if (const QString revision = read(u"UBR"_s); !build.isEmpty() && !revision.isEmpty()) build += u'.' + revision;
    if (!build.isEmpty()) parts.append(u"build "_s + build);
    parts.append(u'(' + arch_bits + u')');
    parts.removeAll({});
    return parts.join(u' ');
}

QString arch_bits() { return sizeof(void*) == 8 ? u"64bit"_s : u"32bit"_s; }
