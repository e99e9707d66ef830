#include "foundation/regexp_jit.h"

void make_thread_ends_safe() {}
