/*
 * Writes texts with libxlsxwriter to a workbook in a temporary folder, then copies the finished
 * bytes to their destination. The constructor writes the column names as the first row, and each
 * add_row() fills the next one. save() comes last and only once, because it closes the workbook
 * that the other methods write to.
 */
#include "store/sheets/text_workbook.h"

#include "foundation/files.h"
#include "foundation/task_result.h"
#include "foundation/text.h"

#include <QFile>
#include <QFileInfo>

#include <xlsxwriter.h>

#include <algorithm>
#include <utility>

using namespace Qt::StringLiterals;

namespace {

// Returns whether the text starts with an escape sequence such as _x000B_: seven characters with
// four hexadecimal digits in the middle. Other characters than ASCII are mapped to 0, since
// isxdigit() isn't defined for large values.
bool is_escaped(QStringView text) {
    const auto is_digit = [](QChar sign) { return isxdigit(sign.unicode() < 128 ? sign.unicode() : 0) != 0; };
    return text.size() >= 7 && text[0] == u'_' && text[1] == u'x' && text[6] == u'_' &&
           std::ranges::all_of(text.sliced(2, 4), is_digit);
}

/// Characters that XML cannot hold are written as _x000B_. Texts copied from a PDF have some.
QString escape(const QString& text) {
    QString result;
    qsizetype done = 0;
    for (qsizetype i = 0; i < text.size(); ++i) {
        const char16_t sign = text[i].unicode();
        // Carriage returns are included, because XML readers turn them into line feeds.
        const bool is_forbidden = (sign < u' ' && sign != u'\n' && sign != u'\t') || sign >= 0xFFFE;
        // A text that already looks like an escape sequence would be decoded when the file is
        // opened. Escaping its first underscore prevents this: "_x0041_" becomes "_x005f_x0041_".
        if (!is_forbidden && !(sign == u'_' && is_escaped(QStringView(text).sliced(i)))) continue;
        result += QStringView(text).sliced(done, i - done);
        result += u"_x%1_"_s.arg(uint(sign), 4, 16, QChar(u'0'));
        done = i + 1;
    }
    return done == 0 ? text : result.append(QStringView(text).sliced(done));
}

}  // namespace

TextWorkbook::TextWorkbook(const QStringList& columns, Look look)
    : columns_(columns), look_(look), widths_(columns.size(), 0) {
    // The library takes only narrow file names, which cannot name every folder, so it writes a temporary file.
    QByteArray folder = QFile::encodeName(folder_.path());
    lxw_workbook_options options{};
    options.tmpdir = folder.data();
    workbook_ = workbook_new_opt(QFile::encodeName(folder_.filePath(u"new.xlsx"_s)).constData(), &options);
    sheet_ = workbook_add_worksheet(workbook_, "Sheet1");

    lxw_format* header = nullptr;
    if (look == Look::Sample) {
        header = workbook_add_format(workbook_);
        format_set_bold(header);
        format_set_align(header, LXW_ALIGN_CENTER);
        format_set_align(header, LXW_ALIGN_VERTICAL_TOP);
        format_set_border(header, LXW_BORDER_THIN);
    } else {
        format_ = workbook_add_format(workbook_);
        // "@" is the text format, which keeps later entries in these cells as text. In a sample,
        // format_ stays null and only the header is formatted.
        format_set_num_format(format_, "@");
        header = format_;
    }
    for (int column = 0; column < columns.size(); ++column) write_cell(column, columns[column], header);
    ++row_;
}

TextWorkbook::~TextWorkbook() {
    // Applies only to a workbook that was never saved, since closing it also frees it.
    if (workbook_) lxw_workbook_free(workbook_);
}

// A row may have fewer cells than there are columns, but not more, because write_cell() uses the
// column as an index into widths_.
void TextWorkbook::add_row(const QStringList& cells) {
    for (int column = 0; column < cells.size(); ++column) write_cell(column, cells[column], format_);
    ++row_;
}

void TextWorkbook::write_cell(int column, const QString& text, lxw_format* format) {
    const auto row = lxw_row_t(row_);
    const auto col = lxw_col_t(column);
    if (text.isEmpty()) {
        // A blank cell is written only to carry its format. Without one, nothing needs to be
        // stored.
        if (format) worksheet_write_blank(sheet_, row, col, format);
        return;
    }
    const lxw_error error = worksheet_write_string(sheet_, row, col, escape(text).toUtf8().constData(), format);
    // The limit applies to the escaped text. The message counts rows from 1, as Excel does, and
    // names the column by its header.
    if (error == LXW_ERROR_MAX_STRING_LENGTH_EXCEEDED)
        throw TaskFailure(
            u"TooLong"_s,
            u"The text in row %1, column %2 is longer than Excel allows (32,767 characters)."_s.arg(row_ + 1).arg(
                columns_[column]));
    if (error != LXW_NO_ERROR) throw TaskFailure(u"File"_s, QString::fromUtf8(lxw_strerror(error)));
    // Measures the text as people see it, without escape sequences.
    widths_[column] = std::max(widths_[column], text::length(text));
}

void TextWorkbook::set_widths() {
    constexpr int MARGIN = 2;
    for (int column = 0; column < widths_.size(); ++column)
        worksheet_set_column(sheet_, lxw_col_t(column), lxw_col_t(column), double(widths_[column] + MARGIN), nullptr);
}

void TextWorkbook::save(const QString& path) {
    // Widths are known only after the last row, and must be set before the workbook is closed.
    if (look_ == Look::Sample) set_widths();
    // Clears the pointer first, so that the destructor doesn't free the workbook again, even if an
    // exception follows.
    const lxw_error error = workbook_close(std::exchange(workbook_, nullptr));
    if (error != LXW_NO_ERROR) throw TaskFailure(u"File"_s, QString::fromUtf8(lxw_strerror(error)));
    QFile written(folder_.filePath(u"new.xlsx"_s));
    if (!written.open(QIODevice::ReadOnly)) throw TaskFailure(u"File"_s, written.errorString());

    QString reason;
    if (files::write_atomically(path, written.readAll(), &reason)) return;
    // The folder is examined only after a failure, to choose the kind of the error.
    const bool is_refused = files::refuses_new_files(QFileInfo(path).path());
    throw TaskFailure(is_refused ? u"Permission"_s : u"File"_s, reason);
}
