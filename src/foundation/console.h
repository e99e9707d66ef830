#pragma once

#include <QString>

namespace console {

/// Writes one whole UTF-8 line to standard output, soon. Safe from any thread; never fails without a console and never
/// waits for one.
void print(const QString& line);

/// Gives the lines half a second to be written. false: nobody reads them, and an ordinary exit might wait for that.
bool flush();

}  // namespace console
