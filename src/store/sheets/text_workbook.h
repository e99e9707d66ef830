#pragma once

#include <QStringList>
#include <QTemporaryDir>

#include <memory>

struct lxw_format;
struct lxw_workbook;
struct lxw_worksheet;

/// A new .xlsx workbook with one sheet of text cells: nothing in it is ever a formula, a number or a link.
class TextWorkbook {
public:
    /// A sample is for people to look at: bold column names in a frame, and columns as wide as their texts.
    enum class Look { Plain, Sample };

    explicit TextWorkbook(const QStringList& columns, Look look = Look::Plain);
    ~TextWorkbook();

    void add_row(const QStringList& cells);

    /// Replaces an older file only when the new one is complete. Throws a TaskFailure; its kind is "Permission" when
    /// the folder takes no files.
    void save(const QString& path);

private:
    void write_cell(int column, const QString& text, lxw_format* format);
    void set_widths();

    const QStringList columns_;
    const Look look_;
    QTemporaryDir folder_;
    lxw_workbook* workbook_ = nullptr;
    lxw_worksheet* sheet_ = nullptr;
    lxw_format* format_ = nullptr;
    QList<qsizetype> widths_;
    int row_ = 0;
};
