#pragma once

#include <QString>

struct zip_source;

/// Creates a source from which libzip reads a file. Opens the file only while reading, because a backup can contain
/// thousands of files. Waits briefly if another program has locked the file. Returns null if there is not enough
/// memory for the source.
zip_source* make_zip_file_source(const QString& path);

/// Creates a target to which libzip writes a new archive. Replaces an existing file only once the archive is complete.
/// If writing fails, stores the reason in `reason`, which must outlive the target.
zip_source* make_zip_target(const QString& path, QString* reason);
