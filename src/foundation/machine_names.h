#pragma once

#include <QString>

/// Names that identify this computer. Never change how they are determined: the key that encrypts stored credentials is
/// derived from them.
struct MachineNames {
    QString host;     ///< such as "PC-01"
    QString machine;  ///< processor architecture, such as "x86_64" on Linux and "AMD64" on Windows
    QString system;   ///< such as "Linux" or "Windows"
};

MachineNames machine_names();  ///< throws std::runtime_error if the host name is unknown
