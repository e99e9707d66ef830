#include "foundation/machine_names.h"

#include <QSysInfo>

#include <windows.h>

#include <stdexcept>

namespace {

QString machine_type() {
    SYSTEM_INFO info{};
    GetNativeSystemInfo(&info);
    switch (info.wProcessorArchitecture) {
        case PROCESSOR_ARCHITECTURE_AMD64:
            return QStringLiteral("AMD64");
        case PROCESSOR_ARCHITECTURE_ARM64:
            return QStringLiteral("ARM64");
        default:
            return QStringLiteral("x86");
    }
}

}  // namespace

MachineNames machine_names() {
    const QString host = QSysInfo::machineHostName();
    if (host.isEmpty()) throw std::runtime_error("The system does not tell this computer's name.");
    return {host, machine_type(), QStringLiteral("Windows")};
}
