#pragma once

#include <QByteArrayList>
#include <QHash>
#include <QStringList>

/// A new .xlsx workbook with one sheet of text cells: nothing in it is ever a formula, a number or a link.
class TextWorkbook {
public:
    /// A sample is for people to look at: bold column names in a frame, and columns as wide as their texts.
    enum class Look { Plain, Sample };

    explicit TextWorkbook(const QStringList& columns, Look look = Look::Plain);

    void add_row(const QStringList& cells);

    /// Replaces an older file only when the new one is complete. Throws a TaskFailure; its kind is Permission when
    /// the folder takes no files.
    void save(const QString& path) const;

private:
    enum class Format { None, Text, Header };

    void write_row(const QStringList& cells, Format format);
    void write_cell(int column, const QString& text, Format format);
    int number_of(const QString& text);  ///< in the list of all texts
    QByteArray columns_with_widths() const;

    const QStringList columns_;
    const Look look_;
    QByteArrayList letters_;  ///< the columns' names in a workbook
    QByteArray row_number_;   ///< of the last row
    QList<qsizetype> widths_;
    QHash<QString, int> numbers_;  ///< of the texts, from 1

    // Row by row, because one long piece would be copied again and again while it grows.
    QByteArrayList rows_;
    QByteArrayList texts_;  ///< those that a row is the first to have
};
