#include "app/window_frame.h"

void join_desktop(WId /*window*/) {}
