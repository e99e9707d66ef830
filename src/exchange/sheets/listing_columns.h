#pragma once

#include "store/records/card_record.h"

#include <QStringList>

#include <functional>

/// The texts of a language in the order in which sheets have them.
inline constexpr std::array SHEET_FIELDS{Field::Brand, Field::Title, Field::Bullet1, Field::Bullet2,
                                         Field::Description};

/// One value of a listing in the workbooks that the program writes and reads back.
struct ListingColumn {
    QString name;
    QStringList other_names = {};  ///< further ones that the import takes, as normalize_column_name() gives them
    std::function<QString(const CardRecord&)> write;
    std::function<void(CardRecord&, const QString&)> read;  ///< gets no empty text
    bool is_artwork = false;                                ///< a path, which the import completes and may refuse
    bool is_in_sample = true;                               ///< the sample workbook shows it
};

/// All of them, in the order of the columns. A new value of a listing needs its line here, and nothing else to be
/// exported and imported.
const QList<ListingColumn>& listing_columns();

QStringList names_of(const QList<ListingColumn>& columns);
QStringList row_of(const QList<ListingColumn>& columns, const CardRecord& record);

/// Letter case, underscores and doubled blanks don't matter.
QString normalize_column_name(const QString& name);

/// The column that a sheet calls by this name or one like it: "edit url", "bullet 1_DE", "Title_en_US". Null: none.
const ListingColumn* find_listing_column(const QString& name);
