#pragma once

#include <QString>

namespace console {

/// Writes one whole UTF-8 line to standard output. Safe from any thread; never fails without a console.
void print(const QString& line);

}  // namespace console
