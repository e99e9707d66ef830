#include "app/load_program.h"

#include "exchange/restore.h"
#include "foundation/app_paths.h"
#include "foundation/debug_log.h"
#include "foundation/files.h"
#include "foundation/icon_preload.h"
#include "foundation/regexp_jit.h"
#include "foundation/settings.h"

#include <QThread>

void load_program() {
    make_thread_ends_safe();
    // Qt takes the first thread that it meets for the main one. Were that the log's writer, no event filter of the
    // application would ever be called.
    QThread::currentThread();
    debug_log::start();
    AppPaths::init_dirs();
    restore::undo_interrupted_exchange();  // or half the data would seem lost, and new work go astray
    register_preload_icons();
    files::make_private(AppPaths::APP_SETTINGS());
    rescue_settings_file(AppPaths::APP_SETTINGS());
}
