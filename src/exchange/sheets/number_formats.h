#pragma once

#include "exchange/sheets/sheet.h"

#include <QSet>

/// Number formats of a workbook, which are needed to recognize dates. Most workbooks store a date as a number of days
/// from 1900 or 1904, and only the cell's format distinguishes it from other numbers.
class NumberFormats {
public:
    void use_1904_date_system() { is_1904_ = true; }
    void define(int format, QStringView code);  ///< adds a format with this number and a code such as "dd/mm/yyyy"
    void add_cell_style(int format);            ///< adds a cell style with this format; styles are numbered from 0

    /// Returns the number in a cell, as a date if the cell's style has a date format and the number is a valid date.
    SheetCell to_cell(double value, int style) const;

private:
    bool is_date(int style) const;
    QDateTime date(double days) const;

    bool is_1904_ = false;
    QSet<int> date_formats_;
    QSet<int> other_formats_;
    std::vector<int> style_formats_;
};
