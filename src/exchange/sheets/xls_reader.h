#pragma once

#include "exchange/sheets/sheet.h"
#include "foundation/background_task.h"

/// Reads the first worksheet of an .xls workbook of Excel 97 to 2003: binary records in a file that is a small file
/// system of its own. An .xlsx that is protected with a password comes in such a file, too; that is then said.
Sheet read_xls(const QString& path, const TaskControl& control);
