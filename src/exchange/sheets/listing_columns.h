#pragma once

#include "store/records/card_record.h"

#include <QStringList>

#include <functional>

/// Column for one value of a listing in the workbooks that the program exports and imports.
struct ListingColumn {
    QString name;
    QStringList other_names = {};  ///< further names that the import accepts, as normalize_column_name() returns them
    std::function<QString(const CardRecord&)> write;
    std::function<void(CardRecord&, const QString&)> read;  ///< stores a cell's nonempty text in the record
    bool is_artwork = false;   ///< whether the cells contain picture paths, which the import resolves and may reject
    bool is_in_sample = true;  ///< whether the sample workbook contains this column
};

/// Returns all columns in the order of the sheet. To export and import another value, add a column to this list.
const QList<ListingColumn>& listing_columns();

QStringList names_of(const QList<ListingColumn>& columns);
QStringList row_of(const QList<ListingColumn>& columns, const CardRecord& record);

/// Converts a column name to lower case with single spaces instead of underscores and repeated spaces.
QString normalize_column_name(const QString& name);

/// Returns the column with this name or a variant of it, such as "edit url", "bullet 1_DE" or "Title_en_US"; null if
/// there is none.
const ListingColumn* find_listing_column(const QString& name);
