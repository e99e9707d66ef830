#include "foundation/regexp_jit.h"

#include <QByteArray>

/// MinGW frees a thread's variables first and runs their destructors then. Only Qt's compiler for regular expressions
/// has such variables in our threads; without it, the expressions are interpreted.
void make_thread_ends_safe() { qputenv("QT_ENABLE_REGEXP_JIT", "0"); }
