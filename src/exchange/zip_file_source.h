#pragma once

#include <QString>

struct zip_source;

/// A file for libzip to read, opened only while it is needed: a backup has thousands. Through Qt, because the library
/// takes only narrow names, which cannot name every file. Null when there is no memory.
zip_source* make_zip_file_source(const QString& path);

/// A new archive that replaces an older file of that name only when it is complete. When that fails, `reason` says why.
zip_source* make_zip_target(const QString& path, QString* reason);
