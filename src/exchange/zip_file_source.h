#pragma once

#include <QString>

struct zip_source;

/// Creates a source from which libzip reads a file. Opens the file only while reading, because a backup can contain
/// thousands of files. Uses Qt's file functions, because libzip's 8-bit file names can't represent every path. Returns
/// null if memory runs out.
zip_source* make_zip_file_source(const QString& path);

/// Creates a target to which libzip writes a new archive. Replaces an existing file only once the archive is complete.
/// Stores the reason for a failure in `reason`, which must outlive the target.
zip_source* make_zip_target(const QString& path, QString* reason);
