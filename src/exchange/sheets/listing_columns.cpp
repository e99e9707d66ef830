/*
 * Defines once how each value of a listing maps to a workbook column, so that export, import and
 * sample workbook agree on names and order. Each column carries one function that reads its value
 * from a CardRecord and one that stores a cell's text in it. The list is built on first use and
 * never changes afterwards, which lets the lookup table for names hold pointers into it. Names are
 * looked up by a key that hides differences in case, spacing and region codes.
 */
#include "exchange/sheets/listing_columns.h"

#include "foundation/normalize.h"

#include <QHash>

using namespace Qt::StringLiterals;

namespace {

// Returns a setter for the given member, so that plain text columns need no function of their own.
auto assign_to(QString CardRecord::*value) {
    return [value](CardRecord& record, const QString& text) { record.*value = text; };
}

// Text that normalizes to an empty URL is ignored, and the record keeps the URL it had.
void read_edit_url(CardRecord& record, const QString& text) {
    if (const QString url = normalize_edit_url(text); !url.isEmpty()) record.design.edit_url = url;
}

/// Returns the column for a text in one language. Its name ends with the language code, which is in lower case for
/// English ("Title_en") and in upper case for all other languages ("Title_DE").
ListingColumn text_column(Field field, int language) {
    const QString code = language_code(language);
    // The functions capture field and language by value, because they outlive this call.
    return {
        .name = QString(details_of(field).column) + u'_' + (language == ENGLISH ? code : code.toUpper()),
        .write = [=](const CardRecord& record) { return record.texts.text(language, field).trimmed(); },
        .read = [=](CardRecord& record, const QString& text) { record.texts.set_text(language, field, text); },
    };
}

QList<ListingColumn> all_columns() {
    QList<ListingColumn> columns{
        {.name = u"filepath"_s,
         .write = &CardRecord::image_path,
         .read = assign_to(&CardRecord::image_path),
         .is_artwork = true},
        {.name = u"Secondary_Filepath"_s,
         .other_names = {u"filepath 2"_s, u"filepath2"_s, u"filepath second"_s, u"second filepath"_s,
                         u"secondfilepath"_s, u"secondaryfilepath"_s, u"secondary image"_s, u"second image"_s,
                         u"secondary image path"_s, u"second image path"_s, u"secondary file path"_s,
                         u"second file path"_s},
         .write = &CardRecord::second_image_path,
         .read = assign_to(&CardRecord::second_image_path),
         .is_artwork = true,
         .is_in_sample = false},  // left out because few listings have a second image
        {.name = u"Template"_s, .write = &CardRecord::template_name, .read = assign_to(&CardRecord::template_name)},
        {.name = u"Edit_Url"_s,
         .other_names = {u"editurl"_s},
         .write = [](const CardRecord& record) { return record.design.edit_url; },
         .read = read_edit_url},
    };
    // Keeps all texts of one language side by side in the sheet.
    for (int language = 0; language < LANGUAGE_COUNT; ++language)
        for (const ListingField& field : LISTING_FIELDS) columns.append(text_column(field.field, language));
    return columns;
}

/// Returns a key that is equal for variants of a column's name, such as "Title_en" and "title_EN_US".
QString key_of(const QString& name) {
    // "Title_en_US" splits into "title", "en" and "us"; the third part is dropped, which gives
    // "title_en". "bullet 1_DE" becomes "bullet1_de". In "Edit_Url", "url" is no language, so the
    // whole name is normalized to "edit url".
    const QStringList parts = name.toLower().split(u'_');
    if (parts.size() < 2 || language_index(parts[1]) < 0) return normalize_column_name(name);
    return QString(parts[0]).remove(u' ') + u'_' + parts[1];
}

QHash<QString, const ListingColumn*> columns_by_key() {
    QHash<QString, const ListingColumn*> result;
    for (const ListingColumn& column : listing_columns()) {
        result.insert(key_of(column.name), &column);
        // Other names are inserted as they are, so one that isn't in normalized form would never
        // be found.
        for (const QString& name : column.other_names) result.insert(name, &column);
    }
    return result;
}

}  // namespace

const QList<ListingColumn>& listing_columns() {
    // Pointers from find_listing_column() stay valid because this list lives until the program
    // ends.
    static const QList<ListingColumn> columns = all_columns();
    return columns;
}

QStringList names_of(const QList<ListingColumn>& columns) {
    QStringList names;
    for (const ListingColumn& column : columns) names.append(column.name);
    return names;
}

QStringList row_of(const QList<ListingColumn>& columns, const CardRecord& record) {
    QStringList row;
    for (const ListingColumn& column : columns) row.append(column.write(record));
    return row;
}

QString normalize_column_name(const QString& name) {
    // A single replacement only halves a run of spaces, hence the loop: four spaces become two,
    // then one.
    QString result = name.trimmed().toLower().replace(u'_', u' ');
    while (result.contains(u"  "_s)) result.replace(u"  "_s, u" "_s);
    return result;
}

const ListingColumn* find_listing_column(const QString& name) {
    static const QHash<QString, const ListingColumn*> columns = columns_by_key();
    return columns.value(key_of(name));
}
