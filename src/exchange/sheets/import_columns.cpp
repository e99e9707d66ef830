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

/// "Brand_en", "Bullet1_DE", but not "Title_en_US": that one holds a text, yet says nothing of the layout.
bool has_language_suffix(const QString& name) {
    const qsizetype cut = name.lastIndexOf(u'_');
    return cut > 0 && language_index(name.mid(cut + 1).toLower()) >= 0;
}

/// "bullet points 1", "bullet point 1", "title": as the marketplace's own sheets name them.
std::optional<Field> marketplace_field(QString name) {
    for (const QString& plural : {u"bullet points"_s, u"bullet point"_s, u"bulletpoints"_s})
        if (name.startsWith(plural)) {
            name.replace(0, plural.size(), u"bullet"_s);
            break;
        }
    name.remove(u' ');
    const auto* const found =
        std::ranges::find_if(FIELDS, [&](Field field) { return field_name(field).toLower().remove(u' ') == name; });
    return found == FIELDS.end() ? std::nullopt : std::optional(*found);
}

/// The last column with the first of the names that the sheet has.
qsizetype first_of(const QStringList& wanted, const QStringList& normalized) {
    for (const QString& name : wanted)
        if (const qsizetype column = normalized.lastIndexOf(name); column >= 0) return column;
    return -1;
}

void find_own(const QStringList& names, ImportColumns& found) {
    for (qsizetype column = 0; column < names.size(); ++column)
        if (const ListingColumn* const meaning = find_listing_column(names[column]))
            found.values.append({column, meaning});
}

void find_marketplace(const QStringList& normalized, ImportColumns& found) {
    for (const ListingColumn& meaning : listing_columns()) {
        if (has_language_suffix(meaning.name)) continue;  // a row's texts are in its marketplace's language
        const QStringList wanted = QStringList{normalize_column_name(meaning.name)} + meaning.other_names;
        if (const qsizetype column = first_of(wanted, normalized); column >= 0) found.values.append({column, &meaning});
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
    found.second_file_name = first_of(second_file_names(), normalized);

    const qsizetype marketplace = normalized.lastIndexOf(u"marketplace"_s);
    QList<Text> texts;
    for (qsizetype column = 0; column < names.size(); ++column)
        if (const std::optional<Field> field = marketplace_field(normalized[column])) texts.append({column, *field});
    if (std::ranges::any_of(names, has_language_suffix) || marketplace < 0 || texts.isEmpty()) {
        find_own(names, found);
    } else {
        found.marketplace = marketplace;
        found.texts = texts;
        find_marketplace(normalized, found);
    }
    return found;
}

bool ImportColumns::is_any_known() const {
    return !values.isEmpty() || !texts.isEmpty() || file_name >= 0 || second_file_name >= 0;
}

bool ImportColumns::reads(qsizetype column) const {
    const auto is_it = [column](const auto& known) { return known.column == column; };
    return column == marketplace || std::ranges::any_of(values, is_it) || std::ranges::any_of(texts, is_it) ||
           (has_edit_urls() && (column == file_name || column == second_file_name));
}

bool ImportColumns::has_edit_urls() const {
    const ListingColumn* const edit_url = find_listing_column(u"Edit_Url"_s);
    return std::ranges::any_of(values, [&](const Value& value) { return value.meaning == edit_url; });
}
