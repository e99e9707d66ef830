#include "exchange/sheets/import_columns.h"

#include <algorithm>
#include <optional>

using namespace Qt::StringLiterals;

namespace {

const QStringList& second_file_names() {
    static const QStringList names{u"filename 2"_s,     u"filename2"_s,          u"second filename"_s,
                                   u"secondfilename"_s, u"secondary filename"_s, u"secondaryfilename"_s};
    return names;
}

/// Returns whether a column name ends with a language code, such as "Brand_en" or "Bullet1_DE". Only the program's own
/// layout has such names. "Title_en_US" doesn't count, since "US" is not a language.
bool has_language_suffix(const QString& name) {
    const qsizetype cut = name.lastIndexOf(u'_');
    return cut > 0 && language_index(name.mid(cut + 1).toLower()) >= 0;
}

/// Returns the field for a column name in the marketplace's layout, such as "title" or "bullet points 1".
std::optional<Field> marketplace_field(QString name) {
    for (const QString& plural : {u"bullet points"_s, u"bullet point"_s, u"bulletpoints"_s})
        if (name.startsWith(plural)) {
            name.replace(0, plural.size(), u"bullet"_s);
            break;
        }
    name.remove(u' ');
    const auto* const found = std::ranges::find_if(
        LISTING_FIELDS, [&](const ListingField& field) { return name == QString(field.column).toLower(); });
    return found == std::end(LISTING_FIELDS) ? std::nullopt : std::optional(found->field);
}

/// Looks up `names` in order among `normalized`, the sheet's column names. Returns the index of the first name found;
/// -1 if there is none. If several columns have this name, returns the last one.
qsizetype find_column(const QStringList& names, const QStringList& normalized) {
    for (const QString& name : names)
        if (const qsizetype column = normalized.lastIndexOf(name); column >= 0) return column;
    return -1;
}

void find_own_layout(const QStringList& names, ImportColumns& found) {
    for (qsizetype column = 0; column < names.size(); ++column)
        if (const ListingColumn* const meaning = find_listing_column(names[column]))
            found.values.append({column, meaning});
}

void find_marketplace_layout(const QStringList& normalized, ImportColumns& found) {
    for (const ListingColumn& meaning : listing_columns()) {
        // Skip columns such as "Title_DE". In the marketplace's layout, column names don't contain a language, because
        // each row is in one language.
        if (has_language_suffix(meaning.name)) continue;
        const QStringList names = QStringList{normalize_column_name(meaning.name)} + meaning.other_names;
        if (const qsizetype column = find_column(names, normalized); column >= 0)
            found.values.append({column, &meaning});
    }
    for (qsizetype column = 0; column < normalized.size(); ++column) {
        const QString& name = normalized[column];
        if (name != u"marketplace" && !second_file_names().contains(name) && !find_listing_column(name))
            found.contents.append(column);
    }
}

}  // namespace

ImportColumns ImportColumns::find(const QStringList& names) {
    QStringList normalized;
    for (const QString& name : names) normalized.append(normalize_column_name(name));

    ImportColumns found;
    found.file_name = normalized.lastIndexOf(u"filename"_s);
    found.second_file_name = find_column(second_file_names(), normalized);

    const qsizetype marketplace = normalized.lastIndexOf(u"marketplace"_s);
    QList<Text> texts;
    for (qsizetype column = 0; column < names.size(); ++column)
        if (const std::optional<Field> field = marketplace_field(normalized[column])) texts.append({column, *field});
    if (std::ranges::any_of(names, has_language_suffix) || marketplace < 0 || texts.isEmpty()) {
        find_own_layout(names, found);
    } else {
        found.marketplace = marketplace;
        found.texts = texts;
        find_marketplace_layout(normalized, found);
    }
    return found;
}

bool ImportColumns::is_any_known() const {
    return !values.isEmpty() || !texts.isEmpty() || file_name >= 0 || second_file_name >= 0;
}

bool ImportColumns::reads(qsizetype column) const {
    const auto is_column = [column](const auto& known) { return known.column == column; };
    return column == marketplace || std::ranges::any_of(values, is_column) || std::ranges::any_of(texts, is_column) ||
           (has_edit_urls() && (column == file_name || column == second_file_name));
}

bool ImportColumns::has_edit_urls() const {
    const ListingColumn* const edit_url = find_listing_column(u"Edit_Url"_s);
    return std::ranges::any_of(values, [&](const Value& value) { return value.meaning == edit_url; });
}
