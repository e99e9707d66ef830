#pragma once

#include <QString>

/// What this computer calls itself. Texts encrypted for this computer depend on it: never change how it is read.
struct MachineNames {
    QString host;     ///< "PC-01"
    QString machine;  ///< "x86_64", on Windows "AMD64"
    QString system;   ///< "Linux" or "Windows"
};

MachineNames machine_names();  ///< throws std::runtime_error when the system does not tell
