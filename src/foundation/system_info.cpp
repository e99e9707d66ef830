#include "foundation/system_info.h"

#include <QOperatingSystemVersion>
#include <QSettings>
#include <QSysInfo>

using namespace Qt::StringLiterals;

QString describe_windows(const std::function<QString(const QString& value)>& registry, const QString& arch_bits) {
    constexpr int FIRST_BUILD_OF_11 = 22000;
    const auto read = [&](const QString& value, const QString& or_else = {}) {
        const QString text = registry(value).trimmed();
        return text.isEmpty() && !or_else.isEmpty() ? registry(or_else).trimmed() : text;
    };
    QString build = read(u"CurrentBuildNumber"_s, u"CurrentBuild"_s);
    const bool is_11 = build.toInt() >= FIRST_BUILD_OF_11;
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

QString get_readable_system_info() {
    const QString arch_bits = sizeof(void*) == 8 ? u"64bit"_s : u"32bit"_s;
#if defined(Q_OS_WIN)
    const QSettings registry(uR"(HKEY_LOCAL_MACHINE\SOFTWARE\Microsoft\Windows NT\CurrentVersion)"_s,
                             QSettings::NativeFormat);
    if (registry.contains(u"CurrentBuild"_s))
        return describe_windows([&](const QString& value) { return registry.value(value).toString(); }, arch_bits);
    return u"Windows %1 (%2)"_s.arg(QSysInfo::productVersion(), arch_bits);
#elif defined(Q_OS_MACOS)
    const auto version = QOperatingSystemVersion::current();
    const QString machine = QSysInfo::currentCpuArchitecture();
    return u"macOS %1.%2.%3 (%4, %5)"_s.arg(version.majorVersion())
        .arg(version.minorVersion())
        .arg(version.microVersion())
        .arg(machine == u"arm64"    ? u"Apple Silicon"_s
             : machine == u"x86_64" ? u"Intel"_s
                                    : machine,
             arch_bits);
#else
    return u"%1 (%2)"_s.arg(QSysInfo::prettyProductName(), arch_bits);
#endif
}
