#include "exchange/sheets/excel_import_worker.h"

#include "catalog/languages.h"
#include "exchange/sheets/archive_images.h"
#include "exchange/sheets/artwork_paths.h"
#include "exchange/sheets/import_columns.h"
#include "exchange/sheets/sheet_reader.h"
#include "foundation/debug_log.h"

using namespace Qt::StringLiterals;

namespace {

/// Returns the cell's text without surrounding spaces; empty for "nan" and "None", which scripts write for missing
/// values. Keeps "Nan", which can be a name.
QString clean_cell_text(const SheetCell& cell) {
    QString text = cell_text(cell).trimmed();
    const bool is_none =
        text.isEmpty() || text == "nan"_L1 || text == "NaN"_L1 || text.compare("none"_L1, Qt::CaseInsensitive) == 0;
    return is_none ? QString() : text;
}

class ListingRows {
public:
    ListingRows(const Sheet& sheet, const ImportColumns& columns, ArtworkPaths& paths, ArchiveImages& images)
        : sheet_(sheet), columns_(columns), paths_(paths), images_(images) {}

    CardRecord read(std::size_t row) const {
        CardRecord record;
        for (const auto& [column, meaning] : columns_.values) {
            const QString value = meaning->is_artwork ? artwork(row, column, record) : text(row, column);
            if (!value.isNull()) meaning->read(record, value);
        }
        if (const QString path = images_.resolve(text(row, columns_.file_name)); !path.isNull())
            record.image_path = path;
        if (const QString path = images_.resolve(text(row, columns_.second_file_name)); !path.isNull())
            record.second_image_path = path;
        if (columns_.marketplace >= 0) read_texts(row, record);
        return record;
    }

private:
    QString text(std::size_t row, qsizetype column) const {
        return column < 0 ? QString() : clean_cell_text(sheet_.cell(row, column));
    }

    /// Returns the artwork's absolute path. If the path leads to an untrusted server, returns null and stores an error
    /// as the card's status.
    QString artwork(std::size_t row, qsizetype column, CardRecord& record) const {
        QString path = text(row, column);
        if (path.size() > 2 && path.startsWith(u'"') && path.endsWith(u'"'))
            path = path.sliced(1, path.size() - 2);  // "Copy as path" in Windows adds quotes
        const QString reason = paths_.rejection_reason(path);
        if (reason.isEmpty()) return paths_.absolute_path(path);
        log_error(u"ExcelImportWorker"_s, reason);
        record.automation_status = CardStatus::from_text(reason);
        return {};
    }

    void read_texts(std::size_t row, CardRecord& record) const {
        const QString marketplace = text(row, columns_.marketplace);
        const int language = language_index(languages::language_for_market(marketplace.toUpper()));
        if (language < 0) {
            report_marketplace(row, record);
            return;
        }
        for (const auto& [column, field] : columns_.texts)
            if (const QString value = text(row, column); !value.isNull()) record.texts.set_text(language, field, value);
    }

    /// Reports a missing or unsupported marketplace in the card's status. Ignores rows without a listing, in which all
    /// columns listed in ImportColumns::contents are empty.
    void report_marketplace(std::size_t row, CardRecord& record) const {
        const bool has_content = std::ranges::any_of(columns_.contents, [&](qsizetype column) {
            return !cell_text(sheet_.cell(row, column)).trimmed().isEmpty();
        });
        if (!has_content) return;
        const QString code = cell_text(sheet_.cell(row, columns_.marketplace));
        const QString reason =
            u"Unsupported marketplace '%1' at row %2"_s.arg(code.isNull() ? u"None"_s : code).arg(row + 1);
        log_error(u"ExcelImportWorker"_s, reason);
        record.automation_status = CardStatus::from_text(reason);
    }

    const Sheet& sheet_;
    const ImportColumns& columns_;
    ArtworkPaths& paths_;
    ArchiveImages& images_;
};

/// Returns the file names of the images to unpack from ZIP archives. Only sheets with a column for edit URLs refer to
/// such images: they change existing designs, whose images the marketplace exports in archives.
QStringList images_in_archives(const Sheet& sheet, const ImportColumns& columns) {
    QStringList names;
    if (!columns.has_edit_urls()) return names;
    for (const qsizetype column : {columns.file_name, columns.second_file_name})
        for (std::size_t row = 0; column >= 0 && row < sheet.rows.size(); ++row)
            names.append(clean_cell_text(sheet.cell(row, column)));
    return names;
}

QStringList left_out_columns(const Sheet& sheet, const ImportColumns& columns) {
    QStringList names;
    for (qsizetype column = 0; column < sheet.columns.size(); ++column) {
        if (sheet.columns[column].isEmpty() || columns.reads(column)) continue;
        std::size_t row = 0;
        while (row < sheet.rows.size() && clean_cell_text(sheet.cell(row, column)).isNull()) ++row;
        if (row < sheet.rows.size()) names.append(sheet.columns[column].simplified());
    }
    return names;
}

}  // namespace

ImportedSheet ExcelImportWorker::run(const TaskControl& control) const {
    const Sheet sheet = read_sheet(filepath_, control);
    const ImportColumns columns = ImportColumns::find(sheet.columns);
    if (sheet.rows.empty()) return {};
    if (!columns.is_any_known())
        throw TaskFailure(
            TaskError::Content,
            u"No known column names found. Please put the column names in the first non-empty row of the first sheet. "
            "\"Download Template\" creates a sheet with the right names."_s);
    ArchiveImages images(filepath_, images_in_archives(sheet, columns), control);

    ArtworkPaths paths(filepath_);

    const ListingRows rows(sheet, columns, paths, images);
    ImportedSheet result{.listings = {}, .left_out_columns = left_out_columns(sheet, columns)};
    result.listings.reserve(qsizetype(sheet.rows.size()));
    for (std::size_t row = 0; row < sheet.rows.size(); ++row) {
        control.throw_if_cancelled();
        result.listings.append(rows.read(row));
        control.report(int(row) + 1, int(sheet.rows.size()));
    }
    return result;
}
