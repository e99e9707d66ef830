#include "foundation/regexp_jit.h"

void disable_regexp_jit() {}
