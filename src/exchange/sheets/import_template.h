#pragma once

#include <QString>

/// Writes a workbook with three sample listings, in columns that the import reads. Throws a TaskFailure on failure;
/// its kind is Permission if the folder is read-only.
void write_import_template(const QString& path);
