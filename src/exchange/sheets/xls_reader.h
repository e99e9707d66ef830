#pragma once

#include "exchange/sheets/sheet.h"
#include "foundation/background_task.h"

/// Reads the first worksheet of an .xls workbook of Excel 97 to 2003: binary records in a compound file. Throws a
/// TaskFailure on failure. Password-protected .xlsx files are compound files, too: for these, the error mentions the
/// password.
Sheet read_xls(const QString& path, const TaskControl& control);
