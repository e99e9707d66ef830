#pragma once

#include <QString>

/// Writes a workbook with three sample listings, which shows the columns that the import reads. Throws a TaskFailure;
/// its kind is Permission when the folder takes no files.
void write_import_template(const QString& path);
