#pragma once

#include "foundation/task_result.h"

#include <QDateTime>
#include <QString>
#include <QStringList>

#include <variant>
#include <vector>

/// Value of a cell; std::monostate for empty cells and errors.
using SheetCell = std::variant<std::monostate, QString, double, bool, QDateTime>;

/// Returns a cell's value as text, such as "1" (not "1.0"), "True" or "2026-03-05 14:07:09"; null for an empty cell.
QString cell_text(const SheetCell& cell);

/// Error for a file that would need too much memory or time. The file itself may be valid.
class TooLarge : public TaskFailure {
public:
    using TaskFailure::TaskFailure;
};
[[noreturn]] void throw_too_large();  ///< throws TooLarge with advice for the user

/// First worksheet of a workbook. The first filled row contains the column names, the filled rows below it the data.
/// Columns are identified by their index, because names may occur twice.
struct Sheet {
    QStringList columns;
    std::vector<std::vector<SheetCell>> rows;  ///< each row ends with its last filled cell

    const SheetCell& cell(std::size_t row, qsizetype column) const;
};
