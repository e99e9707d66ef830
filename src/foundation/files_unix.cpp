#include "foundation/files.h"

#include <filesystem>

namespace files {

bool patiently(const std::function<bool()>& action) { return action(); }

bool is_held(const QString& /*path*/) { return false; }

bool is_possible_name(const QString& /*name*/) { return true; }

QLatin1StringView line_end() { return QLatin1StringView("\n"); }

bool move(const QString& from, const QString& to, QString* reason) {
    std::error_code error;
    std::filesystem::rename(from.toStdU16String(), to.toStdU16String(), error);
    if (error && reason) *reason = QString::fromLocal8Bit(error.message());
    return !error;
}

}  // namespace files
