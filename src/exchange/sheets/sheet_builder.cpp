#include "exchange/sheets/sheet_builder.h"

using namespace Qt::StringLiterals;

namespace {

constexpr int MOST_COLUMNS = 16'384;  // what a workbook program itself allows

// Memory, roughly counted: enough for 30,000 listings with full texts in all languages.
constexpr qsizetype MAX_MEMORY = 1'000'000'000;
constexpr qsizetype BYTES_OF_TEXT = 80;   // besides its characters
constexpr qsizetype BYTES_OF_ROW = 2000;  // with the listing that it becomes

}  // namespace

void SheetBuilder::spend(qsizetype bytes) {
    bytes_ += bytes;
    if (bytes_ > MAX_MEMORY) refuse_size();
}

SheetCell SheetBuilder::text(QString value) {
    spend(BYTES_OF_TEXT + value.size() * qsizetype(sizeof(QChar)));
    if (value.isEmpty()) return {};
    // Decoded, a text has room for as many characters as it had bytes: three times as many for Japanese.
    if (value.capacity() > value.size() + value.size() / 4) value.squeeze();
    return value;
}

void SheetBuilder::add(int row, int column, SheetCell cell) {
    if (row != row_) begin_row(row);
    if (std::holds_alternative<std::monostate>(cell)) return;
    if (column < 0 || column >= MOST_COLUMNS) refuse_size();
    if (header_row_ < 0) header_row_ = row;
    if (header_row_ == row) {
        while (sheet_.columns.size() <= column) sheet_.columns.append(QString());
        sheet_.columns[column] = cell_text(cell).trimmed();
        return;
    }
    if (column >= sheet_.columns.size()) return;  // nothing names it
    if (!row_has_cells_) {
        spend(BYTES_OF_ROW);
        sheet_.rows.emplace_back();
        row_has_cells_ = true;
    }
    std::vector<SheetCell>& cells = sheet_.rows.back();
    if (std::size_t(column) >= cells.size()) {
        spend((column + 1 - qsizetype(cells.size())) * qsizetype(sizeof(SheetCell)));
        cells.resize(std::size_t(column) + 1);
    }
    cells[std::size_t(column)] = std::move(cell);
}

void SheetBuilder::begin_row(int row) {
    control_.throw_if_cancelled();
    if (row < row_) throw TaskFailure(TaskError::Content, u"The file is damaged: its rows are out of order."_s);
    row_ = row;
    row_has_cells_ = false;
}
