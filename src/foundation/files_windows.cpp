#include "foundation/files.h"

#include <QDir>
#include <QThread>

#include <windows.h>

using namespace Qt::StringLiterals;

namespace {

std::wstring native(const QString& path) { return QDir::toNativeSeparators(path).toStdWString(); }

}  // namespace

namespace files {

bool patiently(const std::function<bool()>& action) {
    constexpr int LONGEST_PAUSE_MS = 256;
    for (int pause = 4; pause <= LONGEST_PAUSE_MS; pause *= 2) {
        if (action()) return true;
        QThread::msleep(static_cast<unsigned long>(pause));
    }
    return action();
}

bool is_held(const QString& path) {
    const HANDLE file =
        CreateFileW(native(path).c_str(), DELETE, FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE, nullptr,
                    OPEN_EXISTING, 0, nullptr);
    if (file == INVALID_HANDLE_VALUE) return GetLastError() == ERROR_SHARING_VIOLATION;
    CloseHandle(file);
    return false;
}

bool is_possible_name(const QString& name) { return !name.contains(u':'); }

QLatin1StringView line_end() { return QLatin1StringView("\r\n"); }

/// Not with std::filesystem, which gives "Input/output error" as the reason for nearly everything.
bool move(const QString& from, const QString& to, QString* reason) {
    DWORD error = 0;
    const auto is_refused = [&error] { return error == ERROR_SHARING_VIOLATION || error == ERROR_ACCESS_DENIED; };
    patiently([&] {
        const bool is_moved = MoveFileExW(native(from).c_str(), native(to).c_str(), MOVEFILE_REPLACE_EXISTING) != 0;
        error = is_moved ? 0 : GetLastError();
        return !is_refused();  // what else went wrong stays so
    });
    // A folder is refused for any file that is open in it.
    if (error != 0 && reason)
        *reason = is_refused() ? u"Another program has the file open."_s : qt_error_string(static_cast<int>(error));
    return error == 0;
}

}  // namespace files
