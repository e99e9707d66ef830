#include "foundation/taskbar.h"

#include "foundation/app_meta.h"
#include "foundation/debug_log.h"

#include <windows.h>

#include <shobjidl.h>

void set_taskbar_identity() {
    const QString id = QStringLiteral("%1.%2.%3").arg(AppMeta::ORGANIZATION, AppMeta::NAME_BOTH, AppMeta::VERSION);
    SetCurrentProcessExplicitAppUserModelID(reinterpret_cast<const wchar_t*>(id.utf16()));
    log_debug(QStringLiteral("launch_main_app: Set AppUserModelID to ") + id);
}

void let_taskbar_minimise(WId window) {
    const HWND handle = reinterpret_cast<HWND>(window);
    SetWindowLongPtrW(handle, GWL_STYLE, GetWindowLongPtrW(handle, GWL_STYLE) | WS_MINIMIZEBOX);
}
