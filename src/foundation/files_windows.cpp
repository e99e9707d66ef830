#include "foundation/files.h"

#include <QDir>
#include <QThread>

#include <windows.h>

using namespace Qt::StringLiterals;

namespace {

std::wstring native(const QString& path) { return QDir::toNativeSeparators(path).toStdWString(); }

}  // namespace

namespace files {

bool retry_while_locked(const std::function<bool()>& action) {
    constexpr int MAX_DELAY_MS = 256;
    for (int delay = 4; delay <= MAX_DELAY_MS; delay *= 2) {
        if (action()) return true;
        QThread::msleep(static_cast<unsigned long>(delay));
    }
    return action();
}

bool is_locked(const QString& path) {
    const HANDLE file =
        CreateFileW(native(path).c_str(), DELETE, FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE, nullptr,
                    OPEN_EXISTING, 0, nullptr);
    if (file == INVALID_HANDLE_VALUE) return GetLastError() == ERROR_SHARING_VIOLATION;
    CloseHandle(file);
    return false;
}

bool is_valid_name(const QString& name) { return !name.contains(u':'); }

QLatin1StringView line_ending() { return QLatin1StringView("\r\n"); }

/// Calls the Windows API directly, because std::filesystem reports nearly every failure as "Input/output error".
bool move(const QString& from, const QString& to, QString* reason) {
    DWORD error = 0;
    const auto is_refused = [&error] { return error == ERROR_SHARING_VIOLATION || error == ERROR_ACCESS_DENIED; };
    retry_while_locked([&] {
        const bool is_moved = MoveFileExW(native(from).c_str(), native(to).c_str(), MOVEFILE_REPLACE_EXISTING) != 0;
        error = is_moved ? 0 : GetLastError();
        // Return false, which triggers a retry, only if another program may have the file open.
        return !is_refused();
    });
    // The message about an open file also fits folders: Windows can't move a folder while any file in it is open.
    if (error != 0 && reason)
        *reason = is_refused() ? u"Another program has the file open."_s : qt_error_string(static_cast<int>(error));
    return error == 0;
}

}  // namespace files
