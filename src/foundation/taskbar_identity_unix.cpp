#include "foundation/taskbar_identity.h"

void set_taskbar_identity() {}
