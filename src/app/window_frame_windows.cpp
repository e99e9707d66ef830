#include "app/window_frame.h"

#include <windows.h>

#include <commctrl.h>

namespace {

/// Limits a maximized window to the work area. Otherwise, the window would cover the taskbar and extend beyond the
/// screen.
void fit_to_work_area(HWND window, MINMAXINFO& limits) {
    MONITORINFO monitor{};
    monitor.cbSize = sizeof(monitor);
    if (!GetMonitorInfoW(MonitorFromWindow(window, MONITOR_DEFAULTTONEAREST), &monitor)) return;
    const RECT& work = monitor.rcWork;
    limits.ptMaxPosition = {work.left - monitor.rcMonitor.left, work.top - monitor.rcMonitor.top};
    limits.ptMaxSize = {work.right - work.left, work.bottom - work.top};
}

LRESULT CALLBACK handle_message(HWND window, UINT message, WPARAM word, LPARAM data, UINT_PTR /*id*/,
                                DWORD_PTR /*context*/) {
    if (message == WM_NCCALCSIZE) return 0;  // hides the system's frame by extending the content over it
    const LRESULT result = DefSubclassProc(window, message, word, data);
    if (message == WM_GETMINMAXINFO) fit_to_work_area(window, *reinterpret_cast<MINMAXINFO*>(data));
    return result;
}

}  // namespace

void enable_native_window_behavior(WId window) {
    constexpr LONG_PTR FRAME = WS_CAPTION | WS_THICKFRAME | WS_SYSMENU | WS_MINIMIZEBOX | WS_MAXIMIZEBOX;
    const HWND handle = reinterpret_cast<HWND>(window);
    SetWindowSubclass(handle, handle_message, 0, 0);
    SetWindowLongPtrW(handle, GWL_STYLE, GetWindowLongPtrW(handle, GWL_STYLE) | FRAME);
    SetWindowPos(handle, nullptr, 0, 0, 0, 0,
                 SWP_FRAMECHANGED | SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOOWNERZORDER | SWP_NOACTIVATE);
}
