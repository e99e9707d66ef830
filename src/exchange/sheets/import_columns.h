#pragma once

#include "exchange/sheets/listing_columns.h"

/// Which columns of a sheet hold what. A sheet has one of two layouts: the program's own, with a column for each text
/// in each language, or the marketplace's, with a row for each marketplace in that one's language.
struct ImportColumns {
    struct Value {
        qsizetype column;
        const ListingColumn* meaning;
    };
    struct Text {
        qsizetype column;
        Field field;
    };

    // -1 or an empty list: the sheet has none.
    QList<Value> values;       ///< where several mean the same, the last one with a usable value counts
    qsizetype file_name = -1;  ///< of an image in an archive
    qsizetype second_file_name = -1;

    // Only in the marketplace's layout
    qsizetype marketplace = -1;
    QList<Text> texts;          ///< in the language of the row's marketplace
    QList<qsizetype> contents;  ///< what makes a row worth a word when its marketplace is unknown

    static ImportColumns find(const QStringList& names);
    bool is_any_known() const;
    bool has_edit_urls() const;
    bool reads(qsizetype column) const;
};
