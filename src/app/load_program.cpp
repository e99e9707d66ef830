#include "app/load_program.h"

#include "foundation/app_paths.h"
#include "foundation/debug_log.h"
#include "foundation/icon_preload.h"
#include "foundation/settings.h"

void load_program() {
    debug_log::start();
    AppPaths::init_dirs();
    register_preload_icons();
    rescue_settings_file(AppPaths::APP_SETTINGS());
}
