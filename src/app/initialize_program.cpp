#include "app/initialize_program.h"

#include "exchange/restore.h"
#include "foundation/app_paths.h"
#include "foundation/debug_log.h"
#include "foundation/files.h"
#include "foundation/icon_preload.h"
#include "foundation/regexp_jit.h"
#include "foundation/settings.h"

#include <QThread>

void initialize_program() {
    disable_regexp_jit();
    // Makes this thread Qt's main thread, which is always the first thread that uses Qt. If the debug log's thread were
    // the first, the application's event filters would never be called.
    QThread::currentThread();
    debug_log::start();
    AppPaths::init_dirs();
    // Must run before any data is loaded. Otherwise, the program would start with only half of the data after an
    // interrupted restore, and new changes could get lost.
    restore::roll_back_interrupted_restore();
    register_preload_icons();
    files::make_private(AppPaths::APP_SETTINGS());
    repair_settings_file(AppPaths::APP_SETTINGS());
}
