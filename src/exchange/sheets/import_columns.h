#pragma once

#include "exchange/sheets/listing_columns.h"

/// Meaning of a sheet's columns. The program's own layout has a column for each text in each language. The
/// marketplace's layout has a row for each country's marketplace, with the texts in the language of that country.
struct ImportColumns {
    struct Value {
        qsizetype column;
        const ListingColumn* meaning;
    };
    struct Text {
        qsizetype column;
        Field field;
    };

    // Column indices; -1 or an empty list if the sheet has no such column.
    QList<Value> values;       ///< recognized columns; if several have the same meaning, the last valid value is used
    qsizetype file_name = -1;  ///< column with file names of images in ZIP archives
    qsizetype second_file_name = -1;

    // Columns of the marketplace's layout. In the program's own layout, such columns are ignored.
    qsizetype marketplace = -1;
    QList<Text> texts;  ///< columns with texts in the language of the row's marketplace
    /// Columns that show whether a row contains a listing. If all of them are empty, an unknown marketplace in the row
    /// is not an error.
    QList<qsizetype> contents;

    static ImportColumns find(const QStringList& names);
    bool is_any_known() const;
    bool has_edit_urls() const;
    bool reads(qsizetype column) const;
};
