#pragma once

#include "foundation/background_task.h"
#include "store/sheets/sheet.h"
#include "store/sheets/workbook_package.h"

/// Reads the first worksheet of an .xlsb workbook: the parts of an .xlsx, each a row of binary records.
Sheet read_xlsb(const WorkbookPackage& package, const TaskControl& control);
