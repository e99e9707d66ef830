#include "app/load_program.h"

#include "foundation/app_paths.h"
#include "foundation/debug_log.h"

void load_program() {
    debug_log::start();
    AppPaths::init_dirs();
}
