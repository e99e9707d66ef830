#pragma once

#include "exchange/sheets/sheet.h"
#include "foundation/background_task.h"

/// Builder for a Sheet, shared by the readers of all workbook formats. Throws TooLarge if the sheet would need too much
/// memory.
class SheetBuilder {
public:
    explicit SheetBuilder(const TaskControl& control) : control_(control) {}

    /// Converts a text to a cell and adds its size to the sheet's memory use. If several cells share a text, call this
    /// only once and copy the result.
    SheetCell make_text_cell(QString value);

    void add(int row, int column, SheetCell cell);  ///< row and column start from 0; add rows in ascending order
    Sheet take() { return std::move(sheet_); }

private:
    void begin_row(int row);
    void count_memory(qsizetype bytes);  ///< throws TooLarge if the total exceeds the limit

    const TaskControl& control_;
    Sheet sheet_;
    int row_ = -1;
    int header_row_ = -1;
    bool row_has_cells_ = false;
    qsizetype bytes_ = 0;
};
