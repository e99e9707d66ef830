#pragma once

#include "foundation/background_task.h"
#include "store/sheets/sheet.h"
#include "store/sheets/workbook_package.h"

/// Reads the first worksheet of an .xlsx or .xlsm workbook.
Sheet read_xlsx(const WorkbookPackage& package, const TaskControl& control);
