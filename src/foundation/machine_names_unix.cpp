#include "foundation/machine_names.h"

#include <sys/utsname.h>

#include <stdexcept>

MachineNames machine_names() {
    utsname names{};
    if (uname(&names) != 0) throw std::runtime_error("This computer's name could not be determined.");
    return {QString::fromLocal8Bit(names.nodename), QString::fromLocal8Bit(names.machine),
            QString::fromLocal8Bit(names.sysname)};
}
