#include "foundation/system_info.h"

#include <QOperatingSystemVersion>
#include <QSysInfo>

using namespace Qt::StringLiterals;

QString get_readable_system_info() {
#ifdef Q_OS_MACOS
    const auto version = QOperatingSystemVersion::current();
    const QString machine = QSysInfo::currentCpuArchitecture();
    return u"macOS %1.%2.%3 (%4, %5)"_s.arg(version.majorVersion())
        .arg(version.minorVersion())
        .arg(version.microVersion())
        .arg(machine == u"arm64"    ? u"Apple Silicon"_s
             : machine == u"x86_64" ? u"Intel"_s
                                    : machine,
             arch_bits());
#else
    return u"%1 (%2)"_s.arg(QSysInfo::prettyProductName(), arch_bits());
#endif
}
