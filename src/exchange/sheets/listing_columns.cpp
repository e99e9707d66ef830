#include "exchange/sheets/listing_columns.h"

#include <algorithm>
#include <array>
#include <optional>

using namespace Qt::StringLiterals;
using namespace std::string_view_literals;

namespace {

constexpr std::array SECONDARY_FILEPATH_NAMES{
    u"filepath 2"sv,           u"filepath2"sv,         u"filepath second"sv,
    u"second filepath"sv,      u"secondfilepath"sv,    u"secondary filepath"sv,
    u"secondaryfilepath"sv,    u"secondary image"sv,   u"second image"sv,
    u"secondary image path"sv, u"second image path"sv, u"secondary file path"sv,
    u"second file path"sv,
};
constexpr std::array SECONDARY_FILENAME_NAMES{
    u"filename 2"sv,     u"filename2"sv,          u"second filename"sv,
    u"secondfilename"sv, u"secondary filename"sv, u"secondaryfilename"sv,
};

/// Letter case, underscores and doubled blanks don't matter.
QString normalize_column_name(const QString& name) {
    QString result = name.trimmed().toLower().replace(u'_', u' ');
    while (result.contains(u"  "_s)) result.replace(u"  "_s, u" "_s);
    return result;
}

bool is_edit_url(const QString& name) { return name == u"edit url" || name == u"editurl"; }

template <typename Names>
bool is_one_of(const Names& names, const QString& name) {
    return std::ranges::find(names, QStringView(name)) != names.end();
}

bool is_reserved(const QString& name) {
    return name == u"filepath" || name == u"template" || name == u"marketplace" || is_edit_url(name) ||
           is_one_of(SECONDARY_FILEPATH_NAMES, name) || is_one_of(SECONDARY_FILENAME_NAMES, name);
}

/// "Brand_en", "Bullet1_DE", but not "Title_en_US": that one holds a text, yet says nothing of the layout.
bool has_language_suffix(const QString& name) {
    const qsizetype cut = name.lastIndexOf(u'_');
    return cut > 0 && language_index(name.mid(cut + 1).toLower()) >= 0;
}

std::optional<Field> field_called(const QString& name) {
    const QString wanted = name.toLower().remove(u' ');
    const auto* const found =
        std::ranges::find_if(FIELDS, [&](Field field) { return field_name(field).toLower().remove(u' ') == wanted; });
    return found == FIELDS.end() ? std::nullopt : std::optional(*found);
}

/// "bullet points 1", "Bullet_Point_1", "Title": as the marketplace's own sheets name them.
std::optional<Field> marketplace_field(QString name) {
    for (const QStringView plural : {u"bullet points"sv, u"bullet point"sv, u"bulletpoints"sv})
        if (name.startsWith(plural)) {
            name.replace(0, plural.size(), u"bullet"_s);
            break;
        }
    return field_called(name);
}

std::optional<ImportColumns::Text> own_text(qsizetype column, const QString& name) {
    const QStringList parts = name.split(u'_');
    if (parts.size() < 2 || is_reserved(normalize_column_name(name))) return {};
    const int language = language_index(parts[1].toLower());
    const std::optional<Field> field = field_called(parts[0]);
    if (language < 0 || !field) return {};
    return ImportColumns::Text{column, *field, language};
}

}  // namespace

QString text_column(Field field, int language) {
    const QString code = language_code(language);
    return field_name(field).remove(u' ') + u'_' + (language == ENGLISH ? code : code.toUpper());
}

QStringList listing_columns() {
    QStringList columns{u"filepath"_s, u"Secondary_Filepath"_s, u"Template"_s, u"Edit_Url"_s};
    for (int language = 0; language < LANGUAGE_COUNT; ++language)
        for (const Field field : SHEET_FIELDS) columns.append(text_column(field, language));
    return columns;
}

ImportColumns ImportColumns::find(const QStringList& names) {
    QStringList normalized;
    for (const QString& name : names) normalized.append(normalize_column_name(name));
    const auto last = [&](const QString& name) { return normalized.lastIndexOf(name); };
    const auto first_of = [&](const auto& wanted) {
        for (const QStringView name : wanted)
            if (const qsizetype column = last(name.toString()); column >= 0) return column;
        return qsizetype(-1);
    };
    const auto exactly_or_alike = [&](const QString& name) {
        const qsizetype column = names.indexOf(name);
        return column >= 0 ? column : last(name.toLower());
    };

    ImportColumns found;
    found.file_name = last(u"filename"_s);
    found.second_file_name = first_of(SECONDARY_FILENAME_NAMES);

    QList<Text> marketplace_texts;
    for (qsizetype column = 0; column < names.size(); ++column)
        if (const std::optional<Field> field = marketplace_field(normalized[column]))
            marketplace_texts.append({column, *field, -1});
    const bool is_own =
        std::ranges::any_of(names, has_language_suffix) || last(u"marketplace"_s) < 0 || marketplace_texts.isEmpty();
    if (!is_own) {
        found.marketplace = last(u"marketplace"_s);
        found.image_path = last(u"filepath"_s);
        found.template_name = last(u"template"_s);
        if (const qsizetype column = first_of(SECONDARY_FILEPATH_NAMES); column >= 0)
            found.second_image_paths = {column};
        if (const qsizetype column = first_of(std::array{u"edit url"sv, u"editurl"sv}); column >= 0)
            found.edit_urls = {column};
        found.texts = marketplace_texts;
        for (qsizetype column = 0; column < names.size(); ++column)
            if (!is_reserved(normalized[column])) found.contents.append(column);
        return found;
    }

    found.image_path = exactly_or_alike(u"filepath"_s);
    found.template_name = exactly_or_alike(u"Template"_s);
    for (qsizetype column = 0; column < names.size(); ++column) {
        if (is_one_of(SECONDARY_FILEPATH_NAMES, normalized[column])) found.second_image_paths.append(column);
        if (is_edit_url(normalized[column])) found.edit_urls.append(column);
        if (const std::optional<Text> text = own_text(column, names[column])) found.texts.append(*text);
    }
    return found;
}

bool ImportColumns::is_any_known() const {
    return image_path >= 0 || template_name >= 0 || file_name >= 0 || second_file_name >= 0 ||
           !second_image_paths.isEmpty() || !edit_urls.isEmpty() || !texts.isEmpty();
}
