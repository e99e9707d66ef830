#include "foundation/taskbar.h"

void set_taskbar_identity() {}
