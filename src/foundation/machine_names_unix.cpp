#include "foundation/machine_names.h"

#include <sys/utsname.h>

#include <stdexcept>

MachineNames machine_names() {
    utsname names{};
    if (uname(&names) != 0) throw std::runtime_error("The system does not tell this computer's name.");
    return {QString::fromLocal8Bit(names.nodename), QString::fromLocal8Bit(names.machine),
            QString::fromLocal8Bit(names.sysname)};
}
