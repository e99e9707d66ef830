/*
 * Converts cell values to text, one overload for each type a cell can hold, and gives access to
 * rows of unequal length.
 */
#include "exchange/sheets/sheet.h"

#include <QLocale>

using namespace Qt::StringLiterals;

namespace {

struct TextForm {
    QString operator()(std::monostate) const { return {}; }
    QString operator()(const QString& text) const { return text; }
    // Avoids exponents and superfluous digits: 1.0 gives "1", 0.1 gives "0.1".
    QString operator()(double number) const { return QString::number(number, 'f', QLocale::FloatingPointShortest); }
    QString operator()(bool flag) const { return flag ? u"True"_s : u"False"_s; }
    QString operator()(const QDateTime& time) const { return time.toString(u"yyyy-MM-dd HH:mm:ss"_s); }
};

}  // namespace

void throw_too_large() {
    throw TooLarge(TaskError::Content, u"The sheet is too large. Please split it into several files."_s);
}

QString cell_text(const SheetCell& cell) { return std::visit(TextForm(), cell); }

// The row must exist, whereas a column beyond the row's last filled cell yields an empty cell.
const SheetCell& Sheet::cell(std::size_t row, qsizetype column) const {
    static const SheetCell EMPTY;
    const std::vector<SheetCell>& cells = rows[row];
    return column < qsizetype(cells.size()) ? cells[std::size_t(column)] : EMPTY;
}
