#include "exchange/sheets/sheet_builder.h"

using namespace Qt::StringLiterals;

namespace {

constexpr int MAX_COLUMNS = 16'384;  // limit of Excel

// Approximate memory limit: enough for 25,000 listings with full texts in all languages.
constexpr qsizetype MAX_MEMORY = 1'000'000'000;
constexpr qsizetype TEXT_OVERHEAD = 80;   // estimated memory for each text besides its characters, in bytes
constexpr qsizetype ROW_OVERHEAD = 2000;  // estimated memory for each row and the listing created from it, in bytes

}  // namespace

void SheetBuilder::count_memory(qsizetype bytes) {
    bytes_ += bytes;
    if (bytes_ > MAX_MEMORY) throw_too_large();
}

SheetCell SheetBuilder::make_text_cell(QString value) {
    count_memory(TEXT_OVERHEAD + value.size() * qsizetype(sizeof(QChar)));
    if (value.isEmpty()) return {};
    // Release unused memory. Decoding reserves space for one character per UTF-8 byte: three times as much as Japanese
    // texts need.
    if (value.capacity() > value.size() + value.size() / 4) value.squeeze();
    return value;
}

void SheetBuilder::add(int row, int column, SheetCell cell) {
    if (row != row_) begin_row(row);
    if (column < 0 || column >= MAX_COLUMNS) throw_too_large();
    if (std::holds_alternative<std::monostate>(cell)) return;
    if (header_row_ < 0) header_row_ = row;
    if (header_row_ == row) {
        while (sheet_.columns.size() <= column) sheet_.columns.append(QString());
        sheet_.columns[column] = cell_text(cell).trimmed();
        return;
    }
    if (column >= sheet_.columns.size()) return;  // ignore cells to the right of the last column name
    if (!row_has_cells_) {
        count_memory(ROW_OVERHEAD);
        sheet_.rows.emplace_back();
        row_has_cells_ = true;
    }
    std::vector<SheetCell>& cells = sheet_.rows.back();
    if (std::size_t(column) >= cells.size()) {
        count_memory((column + 1 - qsizetype(cells.size())) * qsizetype(sizeof(SheetCell)));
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
