#include "foundation/thread_ends.h"

void make_thread_ends_safe() {}
