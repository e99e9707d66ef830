#pragma once

#include "exchange/sheets/sheet.h"

#include <QSet>

/// How a workbook shows its numbers. Dates are stored as numbers, too: only the format of its cell says that one is a
/// date, and only the workbook says from which year its days count.
class NumberFormats {
public:
    void count_days_from_1904() { is_1904_ = true; }
    void define(int format, QStringView code);  ///< a format of the workbook's own
    void add_cell_style(int format);            ///< styles come in their order

    /// A date where the style shows one, else the number.
    SheetCell number(double value, int style) const;

private:
    bool is_date(int style) const;
    QDateTime date(double days) const;

    bool is_1904_ = false;
    QSet<int> date_formats_;
    QSet<int> other_formats_;
    std::vector<int> style_formats_;
};
