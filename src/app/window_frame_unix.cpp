#include "app/window_frame.h"

void enable_native_window_behavior(WId /*window*/) {}
