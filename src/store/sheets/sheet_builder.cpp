/*
 * Collects the cells of a sheet into column names and rows. add() takes the first row with a
 * filled cell as the header and later ones as data, and it needs the rows in ascending order.
 * Blank cells are skipped, and a row is stored only once it has a filled cell within the header's
 * columns.
 */
#include "store/sheets/sheet_builder.h"

using namespace Qt::StringLiterals;

namespace {

// What a workbook program itself allows in a sheet, and more listings than anybody has, in about 300 MB.
constexpr int MOST_COLUMNS = 16'384;
constexpr qsizetype MOST_CELLS = 4'000'000;
constexpr qsizetype MOST_CHARACTERS = 80'000'000;

[[noreturn]] void refuse_size() {
    throw TaskFailure(u"TooLarge"_s, u"The sheet is too large. Please divide it into several files."_s);
}

}  // namespace

SheetCell SheetBuilder::text(QString value) {
    characters_ += value.size();
    if (characters_ > MOST_CHARACTERS) refuse_size();
    if (value.isEmpty()) return {};
    return value;
}

void SheetBuilder::add(int row, int column, SheetCell cell) {
    // Comes before the check for blank cells, so that these rows, too, are checked for order and
    // cancellation.
    if (row != row_) begin_row(row);
    if (std::holds_alternative<std::monostate>(cell)) return;
    if (column < 0 || column >= MOST_COLUMNS) refuse_size();
    if (header_row_ < 0) header_row_ = row;
    if (header_row_ == row) {
        while (sheet_.columns.size() <= column) sheet_.columns.append(QString());
        sheet_.columns[column] = cell_text(cell);
        return;
    }
    if (column >= sheet_.columns.size()) return;  // nothing names it
    if (!row_has_cells_) {
        sheet_.rows.emplace_back();
        row_has_cells_ = true;
    }
    std::vector<SheetCell>& cells = sheet_.rows.back();
    if (std::size_t(column) >= cells.size()) {
        // Gaps count as well: a row of 3 cells that gets one in column 9 grows by 7. The check
        // precedes the allocation.
        cells_ += column + 1 - qsizetype(cells.size());
        if (cells_ > MOST_CELLS) refuse_size();
        cells.resize(std::size_t(column) + 1);
    }
    cells[std::size_t(column)] = std::move(cell);
}

void SheetBuilder::begin_row(int row) {
    control_.throw_if_cancelled();
    if (row < row_) throw TaskFailure(u"Damaged"_s, u"The file is damaged: its rows are out of order."_s);
    row_ = row;
    row_has_cells_ = false;
}
