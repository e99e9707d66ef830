#pragma once

#include "exchange/sheets/sheet.h"
#include "foundation/background_task.h"

/// Reads the first worksheet of a workbook (.xlsx, .xlsm, .xls, .xlsb). The file's first bytes decide what it is, not
/// its name. Throws a TaskFailure that says why it cannot be read.
Sheet read_sheet(const QString& path, const TaskControl& control);
