#include "foundation/taskbar.h"

void set_taskbar_identity() {}

void let_taskbar_minimise(WId /*window*/) {}
