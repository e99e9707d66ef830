#include "foundation/app_meta.h"
#include "foundation/debug_log.h"
#include "foundation/taskbar.h"

#include <windows.h>

#include <shobjidl.h>

using namespace Qt::StringLiterals;

void set_taskbar_identity() {
    const QString id = u"%1.%2.%3"_s.arg(AppMeta::ORGANIZATION, AppMeta::NAME_BOTH, AppMeta::VERSION);
    SetCurrentProcessExplicitAppUserModelID(reinterpret_cast<const wchar_t*>(id.utf16()));
    log_debug(u"launch_main_app: Set AppUserModelID to "_s + id);
}
