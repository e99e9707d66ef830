#pragma once

#include "store/listing_texts.h"

#include <QStringList>

/// The texts of a language in the order in which sheets have them.
inline constexpr std::array SHEET_FIELDS{Field::Brand, Field::Title, Field::Bullet1, Field::Bullet2,
                                         Field::Description};

/// The columns of the sheets that the program writes, and which it reads back.
QStringList listing_columns();
QString text_column(Field field, int language);  ///< "Bullet1_en", "Title_DE"

/// Which columns of a sheet hold what. A sheet has one of two layouts: the program's own, with a column for each text
/// in each language, or the marketplace's, with a row for each marketplace in that one's language.
struct ImportColumns {
    struct Text {
        qsizetype column;
        Field field;
        int language;  ///< -1: that of the row's marketplace
    };

    // -1 or an empty list: the sheet has none. Where there are several, the last one with a usable value counts.
    qsizetype marketplace = -1;  ///< set only for the marketplace's layout
    qsizetype image_path = -1;
    qsizetype template_name = -1;
    qsizetype file_name = -1;  ///< of an image in an archive
    qsizetype second_file_name = -1;
    QList<qsizetype> second_image_paths;
    QList<qsizetype> edit_urls;
    QList<Text> texts;
    QList<qsizetype> contents;  ///< what makes a row worth a word when its marketplace is unknown

    static ImportColumns find(const QStringList& names);
    bool is_any_known() const;
};
