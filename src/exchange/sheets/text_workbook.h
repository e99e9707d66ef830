#pragma once

#include <QByteArrayList>
#include <QHash>
#include <QStringList>

/// New .xlsx workbook with one sheet. Stores all cells as text: none is interpreted as a formula, number or link.
class TextWorkbook {
public:
    /// `Sample` shows the column names in bold with borders, and makes columns as wide as their texts.
    enum class Style { Plain, Sample };

    explicit TextWorkbook(const QStringList& columns, Style style = Style::Plain);

    void add_row(const QStringList& cells);

    /// Writes the workbook, which replaces an existing file only once it is complete. Throws a TaskFailure on failure;
    /// its kind is Permission if the folder is read-only.
    void save(const QString& path) const;

private:
    enum class Format { None, Text, Header };

    void write_row(const QStringList& cells, Format format);
    void write_cell(int column, const QString& text, Format format);
    int find_or_add_text(const QString& text);  ///< returns the 1-based index in the shared string table
    QByteArray columns_with_widths() const;

    const QStringList columns_;
    const Style style_;
    QByteArrayList letters_;  ///< names of the columns in cell references: "A", "B"
    QByteArray row_number_;   ///< number of the row that is being written, as text
    QList<qsizetype> widths_;
    QHash<QString, int> text_numbers_;  ///< 1-based index of each text in the shared string table

    /// XML of the sheet, with one entry for each row. A single growing array would be copied repeatedly.
    QByteArrayList rows_;
    /// XML of the shared string table, which contains each text only once. Has one entry for each row of the sheet,
    /// with the texts that appear there for the first time.
    QByteArrayList texts_;
};
