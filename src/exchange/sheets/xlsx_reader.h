#pragma once

#include "exchange/sheets/sheet.h"
#include "exchange/sheets/workbook_package.h"
#include "foundation/background_task.h"

/// Reads the first worksheet of an .xlsx or .xlsm workbook.
Sheet read_xlsx(const WorkbookPackage& package, const TaskControl& control);
