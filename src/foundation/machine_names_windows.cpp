#include "foundation/machine_names.h"

#include <QSysInfo>

#include <windows.h>

#include <stdexcept>

using namespace Qt::StringLiterals;

namespace {

QString machine_type() {
    SYSTEM_INFO info{};
    GetNativeSystemInfo(&info);
    switch (info.wProcessorArchitecture) {
        case PROCESSOR_ARCHITECTURE_AMD64:
            return u"AMD64"_s;
        case PROCESSOR_ARCHITECTURE_ARM64:
            return u"ARM64"_s;
        default:
            return u"x86"_s;
    }
}

}  // namespace

MachineNames machine_names() {
    const QString host = QSysInfo::machineHostName();
    if (host.isEmpty()) throw std::runtime_error("This computer's name could not be determined.");
    return {host, machine_type(), u"Windows"_s};
}
