#pragma once

#include "exchange/sheets/sheet.h"
#include "foundation/background_task.h"

/// Takes the cells that a reader finds, row by row, and makes a sheet of them. It holds the rules that all workbook
/// formats share, and ends the import of a file that would fill the memory.
class SheetBuilder {
public:
    explicit SheetBuilder(const TaskControl& control) : control_(control) {}

    /// Each text that a reader makes goes through here once; a text that many cells share is then copied for free.
    SheetCell text(QString value);

    void add(int row, int column, SheetCell cell);  ///< both from 0, rows in ascending order
    Sheet take() { return std::move(sheet_); }

private:
    void begin_row(int row);
    void spend(qsizetype bytes);  ///< of memory

    const TaskControl& control_;
    Sheet sheet_;
    int row_ = -1;
    int header_row_ = -1;
    bool row_has_cells_ = false;
    qsizetype bytes_ = 0;
};
