#include "foundation/system_info.h"

#include <QSettings>
#include <QSysInfo>

using namespace Qt::StringLiterals;

QString get_readable_system_info() {
    const QSettings registry(uR"(HKEY_LOCAL_MACHINE\SOFTWARE\Microsoft\Windows NT\CurrentVersion)"_s,
                             QSettings::NativeFormat);
    if (registry.contains(u"CurrentBuild"_s))
        return describe_windows([&](const QString& value) { return registry.value(value).toString(); }, arch_bits());
    return u"Windows %1 (%2)"_s.arg(QSysInfo::productVersion(), arch_bits());
}
