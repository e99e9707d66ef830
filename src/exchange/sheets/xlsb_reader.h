#pragma once

#include "exchange/sheets/sheet.h"
#include "exchange/sheets/workbook_package.h"
#include "foundation/background_task.h"

/// Reads the first worksheet of an .xlsb workbook. It is structured like an .xlsx, but its sheets, texts and styles are
/// binary records instead of XML.
Sheet read_xlsb(const WorkbookPackage& package, const TaskControl& control);
