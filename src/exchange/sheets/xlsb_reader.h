#pragma once

#include "exchange/sheets/sheet.h"
#include "exchange/sheets/workbook_package.h"
#include "foundation/background_task.h"

/// Reads the first worksheet of an .xlsb workbook: the parts of an .xlsx, each a row of binary records.
Sheet read_xlsb(const WorkbookPackage& package, const TaskControl& control);
