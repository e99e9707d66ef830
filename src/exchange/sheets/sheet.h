#pragma once

#include "foundation/task_result.h"

#include <QDateTime>
#include <QString>
#include <QStringList>

#include <variant>
#include <vector>

/// What a cell of a workbook holds. One with an error holds nothing.
using SheetCell = std::variant<std::monostate, QString, double, bool, QDateTime>;

/// The text form of a cell: 1 and not 1.0 for a whole number, "True", "2026-03-05 14:07:09". Null for an empty one.
QString cell_text(const SheetCell& cell);

/// A file that would fill the memory or take hours. It may be whole.
class TooLarge : public TaskFailure {
public:
    using TaskFailure::TaskFailure;
};
[[noreturn]] void refuse_size();  ///< tells the user what to do about it

/// The first worksheet of a workbook: the first row that holds anything names the columns, and the filled rows below
/// are the data. Columns are known by their place, since two can have the same name.
struct Sheet {
    QStringList columns;
    std::vector<std::vector<SheetCell>> rows;  ///< each ends with its last filled cell

    const SheetCell& cell(std::size_t row, qsizetype column) const;
};
