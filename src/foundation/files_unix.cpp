#include "foundation/files.h"

#include <filesystem>

namespace files {

bool retry_while_locked(const std::function<bool()>& action) { return action(); }

bool is_locked(const QString& /*path*/) { return false; }

bool is_valid_name(const QString& /*name*/) { return true; }

QLatin1StringView line_ending() { return QLatin1StringView("\n"); }

bool move(const QString& from, const QString& to, QString* reason) {
    std::error_code error;
    std::filesystem::rename(from.toStdU16String(), to.toStdU16String(), error);
    if (error && reason) *reason = QString::fromLocal8Bit(error.message());
    return !error;
}

}  // namespace files
