#pragma once

#include "exchange/sheets/sheet.h"
#include "foundation/background_task.h"

/// Reads the first worksheet of a workbook (.xlsx, .xlsm, .xls, .xlsb). Detects the format by the
/// file's content, not by its name. Throws a TaskFailure if the file can't be read.
Sheet read_sheet(const QString& path, const TaskControl& control);
