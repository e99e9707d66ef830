#include "foundation/regexp_jit.h"

#include <QByteArray>

/// MinGW frees thread-local variables before it runs their destructors, which can then crash. The JIT compiler for
/// regular expressions has such variables. Without the compiler, Qt interprets the expressions.
void disable_regexp_jit() { qputenv("QT_ENABLE_REGEXP_JIT", "0"); }
