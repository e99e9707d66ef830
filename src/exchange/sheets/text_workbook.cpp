/*
 * Writes an .xlsx workbook with one sheet that contains only texts. Each row is turned into XML as
 * soon as it is added, and its new texts go to a second list, the shared strings, to which the
 * cells refer by number. A text that occurs repeatedly is therefore stored once. The constructor
 * writes the header row, add_row() appends data, and save() wraps both lists in their XML frames
 * and packs them with the constant parts into an archive. The style decides on cell formats, empty
 * cells and column widths.
 */
#include "exchange/sheets/text_workbook.h"

#include "exchange/archive_writer.h"
#include "foundation/files.h"
#include "foundation/text.h"

#include <QFileInfo>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

// The part names here and the targets in the relations below must match the paths that save()
// uses, or spreadsheet programs can't open the workbook.
constexpr auto CONTENT_TYPES = R"(<?xml version="1.0" encoding="UTF-8" standalone="yes"?>
<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types">
<Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>
<Default Extension="xml" ContentType="application/xml"/>
<Override PartName="/xl/workbook.xml"
 ContentType="application/vnd.openxmlformats-officedocument.spreadsheetml.sheet.main+xml"/>
<Override PartName="/xl/styles.xml"
 ContentType="application/vnd.openxmlformats-officedocument.spreadsheetml.styles+xml"/>
<Override PartName="/xl/sharedStrings.xml"
 ContentType="application/vnd.openxmlformats-officedocument.spreadsheetml.sharedStrings+xml"/>
<Override PartName="/xl/worksheets/sheet1.xml"
 ContentType="application/vnd.openxmlformats-officedocument.spreadsheetml.worksheet+xml"/>
</Types>)";

constexpr auto PACKAGE_RELATIONS = R"(<?xml version="1.0" encoding="UTF-8" standalone="yes"?>
<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">
<Relationship Id="rId1" Target="xl/workbook.xml"
 Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/officeDocument"/>
</Relationships>)";

constexpr auto WORKBOOK = R"(<?xml version="1.0" encoding="UTF-8" standalone="yes"?>
<workbook xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"
 xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships">
<sheets><sheet name="Sheet1" sheetId="1" r:id="rId1"/></sheets>
</workbook>)";

// The workbook's sheet refers to rId1, so this ID must stay with the worksheet.
constexpr auto WORKBOOK_RELATIONS = R"(<?xml version="1.0" encoding="UTF-8" standalone="yes"?>
<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">
<Relationship Id="rId1" Target="worksheets/sheet1.xml"
 Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/worksheet"/>
<Relationship Id="rId2" Target="styles.xml"
 Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/styles"/>
<Relationship Id="rId3" Target="sharedStrings.xml"
 Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/sharedStrings"/>
</Relationships>)";

// The order of <cellXfs> corresponds to TextWorkbook::Format. Number format 49 is text ("@").
constexpr auto STYLES = R"(<?xml version="1.0" encoding="UTF-8" standalone="yes"?>
<styleSheet xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main">
<fonts count="2"><font><sz val="11"/><name val="Calibri"/><family val="2"/></font>
<font><b/><sz val="11"/><name val="Calibri"/><family val="2"/></font></fonts>
<fills count="2"><fill><patternFill patternType="none"/></fill><fill><patternFill patternType="gray125"/></fill></fills>
<borders count="2"><border><left/><right/><top/><bottom/><diagonal/></border>
<border><left style="thin"/><right style="thin"/><top style="thin"/><bottom style="thin"/><diagonal/></border></borders>
<cellStyleXfs count="1"><xf numFmtId="0" fontId="0" fillId="0" borderId="0"/></cellStyleXfs>
<cellXfs count="3"><xf numFmtId="0" fontId="0" fillId="0" borderId="0" xfId="0"/>
<xf numFmtId="49" fontId="0" fillId="0" borderId="0" xfId="0" applyNumberFormat="1"/>
<xf numFmtId="0" fontId="1" fillId="0" borderId="1" xfId="0" applyFont="1" applyBorder="1" applyAlignment="1">
<alignment horizontal="center" vertical="top"/></xf></cellXfs>
<cellStyles count="1"><cellStyle name="Normal" xfId="0" builtinId="0"/></cellStyles>
</styleSheet>)";

// Left open on purpose: save() adds the dimension, the widths and the rows, then the closing tags.
constexpr auto SHEET_START = R"(<?xml version="1.0" encoding="UTF-8" standalone="yes"?>
<worksheet xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main">)";

constexpr auto TEXTS_START = R"(<?xml version="1.0" encoding="UTF-8" standalone="yes"?>
<sst xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main">)";

/// Returns a column's name in cell references: "A" to "Z", then "AA".
QByteArray letters_of(int column) {
    // These are digits from 1 to 26 without a zero, hence the "- 1" in both places. Column 25
    // gives "Z"; column 27 starts with 28, yields "B", continues with 1 and yields "A", which
    // makes "AB".
    QByteArray letters;
    for (int rest = column + 1; rest > 0; rest = (rest - 1) / 26) letters.prepend(char('A' + (rest - 1) % 26));
    return letters;
}

// Returns whether the text starts with something that a reader would take for an escaped
// character, such as "_x000B_". Its underscore must be escaped itself, as "_x005F_x000B_", to
// survive as literal text.
bool is_escaped(QStringView text) {
    const auto is_digit = [](QChar character) {
        // isxdigit() is undefined for values outside the range of unsigned char, so characters
        // beyond ASCII are replaced by 0, which is no digit.
        return isxdigit(character.unicode() < 128 ? character.unicode() : 0) != 0;
    };
    return text.size() >= 7 && text[0] == u'_' && text[1] == u'x' && text[6] == u'_' &&
           std::ranges::all_of(text.sliced(2, 4), is_digit);
}

/// Returns the escaped form of the text's first character; empty if it needs no escaping. Characters that XML doesn't
/// allow, which occur in texts copied from a PDF, are written in the form _x000B_.
QByteArray escaped_character(QStringView text) {
    const char16_t character = text[0].unicode();
    if (character == u'&') return "&amp;";
    if (character == u'<') return "&lt;";
    if (character == u'>') return "&gt;";
    // This includes the carriage return, which XML parsers would otherwise turn into a line feed.
    const bool is_forbidden = (character < u' ' && character != u'\n' && character != u'\t') || character >= 0xFFFE;
    if (!is_forbidden && !(character == u'_' && is_escaped(text))) return {};
    return "_x" + QByteArray::number(character, 16).toUpper().rightJustified(4, '0') + '_';
}

// Copies stretches without special characters in one go. For "a<b", it appends "a" and "&lt;" at
// index 1, and the "b" after the loop. Surrogates are never special, so no stretch splits an emoji
// before its conversion to UTF-8.
void append_escaped(QByteArray& xml, QStringView text) {
    qsizetype copied = 0;
    for (qsizetype i = 0; i < text.size(); ++i) {
        const char16_t character = text[i].unicode();
        // This quick test spares most characters the function call. It must cover every character
        // that escaped_character() can escape; extra ones, such as a line feed, do no harm.
        const bool is_special = character < u' ' || character == u'&' || character == u'<' || character == u'>' ||
                                character == u'_' || character >= 0xFFFE;
        const QByteArray escaped = is_special ? escaped_character(text.sliced(i)) : QByteArray();
        if (escaped.isEmpty()) continue;
        xml += text.sliced(copied, i - copied).toUtf8() + escaped;
        copied = i + 1;
    }
    xml += text.sliced(copied).toUtf8();
}

}  // namespace

TextWorkbook::TextWorkbook(const QStringList& columns, Style style)
    : columns_(columns), style_(style), widths_(columns.size(), 0) {
    // The letters must exist before the header is written, because write_cell() uses them.
    for (int column = 0; column < columns.size(); ++column) letters_.append(letters_of(column));
    write_row(columns, style == Style::Sample ? Format::Header : Format::Text);
}

void TextWorkbook::add_row(const QStringList& cells) {
    write_row(cells, style_ == Style::Sample ? Format::None : Format::Text);
}

void TextWorkbook::write_row(const QStringList& cells, Format format) {
    // Rows count from 1, and the header is row 1, so the first listing is in row 2.
    row_number_ = QByteArray::number(rows_.size() + 1);
    rows_.append("<row r=\"" + row_number_ + "\">");
    rows_.last().reserve(cells.size() * 48);
    // Each row gets its own piece for new texts, which stays empty if all its texts occurred
    // before.
    texts_.append(QByteArray());
    // A row must not have more cells than there are columns, since letters, widths and names are
    // looked up by the cell's index.
    for (int column = 0; column < cells.size(); ++column) write_cell(column, cells[column], format);
    rows_.last() += "</row>\n";
    rows_.last().squeeze();
    texts_.last().squeeze();
}

void TextWorkbook::write_cell(int column, const QString& text, Format format) {
    constexpr qsizetype MAX_CHARACTERS = 32'767;
    // In text format, empty cells are written nevertheless, so that what a user types there later
    // stays text.
    if (text.isEmpty() && format == Format::None) return;
    QByteArray& row = rows_.last();
    // append() avoids the temporary strings that "+" creates, which would slow down workbooks with 100,000 cells.
    row.append("<c r=\"").append(letters_.at(column)).append(row_number_).append("\" s=\"");
    // The digit is the index in <cellXfs>, so this works for up to ten formats.
    row.append(char('0' + int(format)));
    if (text.isEmpty()) {
        row += "\"/>";
        return;
    }
    if (text.size() > MAX_CHARACTERS)  // like Excel, size() counts an emoji as two characters
        throw TaskFailure(
            TaskError::Content,
            u"The text in row %1, column %2 is longer than Excel allows (32,767 characters)."_s.arg(rows_.size())
                .arg(columns_[column]));
    if (style_ == Style::Sample) widths_[column] = std::max(widths_[column], text::length(text));
    // Shared strings are numbered from 0 in the file, but from 1 in text_numbers_, where 0 means
    // new.
    row.append("\" t=\"s\"><v>").append(QByteArray::number(find_or_add_text(text) - 1)).append("</v></c>");
}

int TextWorkbook::find_or_add_text(const QString& text) {
    // Access inserts a new text with number 0, so the size below already includes it: the first
    // text gets number 1. Numbers must match the order of the <si> elements, so each new number
    // needs exactly one element.
    int& number = text_numbers_[text];
    if (number > 0) return number;
    number = int(text_numbers_.size());
    // The text can't be empty here, as write_cell() has returned before. Without the attribute,
    // spreadsheet programs may drop the outer spaces.
    const bool has_outer_space = text.front().isSpace() || text.back().isSpace();
    texts_.last() += has_outer_space ? "<si><t xml:space=\"preserve\">" : "<si><t>";
    append_escaped(texts_.last(), text);
    texts_.last() += "</t></si>\n";
    return number;
}

QByteArray TextWorkbook::columns_with_widths() const {
    constexpr int MARGIN = 2;
    QByteArray columns;
    for (int column = 0; column < widths_.size(); ++column) {
        const QByteArray number = QByteArray::number(column + 1);
        // Widths are in characters: a column whose longest text has 10 gets width 12.
        columns += "<col min=\"" + number + "\" max=\"" + number + "\" width=\"" +
                   QByteArray::number(widths_[column] + MARGIN) + "\" customWidth=\"1\"/>";
    }
    return "<cols>" + columns + "</cols>";
}

void TextWorkbook::save(const QString& path) const {
    // Needs at least one column. With 27 columns and 4 rows, the range is "A1:AA4".
    const QByteArray size = "<dimension ref=\"A1:" + letters_.last() + QByteArray::number(rows_.size()) + "\"/>";
    const QByteArray widths = style_ == Style::Sample ? columns_with_widths() : QByteArray();
    // Wraps a copy, so the workbook itself stays unchanged; the rows share their data with the
    // original.
    QByteArrayList sheet = rows_;
    // The file format prescribes this order: dimension, column widths, then the rows.
    sheet.prepend(SHEET_START + size + widths + "<sheetData>");
    sheet.append("</sheetData></worksheet>");
    QByteArrayList texts = texts_;
    texts.prepend(TEXTS_START);
    texts.append("</sst>");
    try {
        ArchiveWriter archive(path, ArchiveWriter::Packing::Fast);
        archive.add_bytes(u"[Content_Types].xml"_s, CONTENT_TYPES);
        archive.add_bytes(u"_rels/.rels"_s, PACKAGE_RELATIONS);
        archive.add_bytes(u"xl/workbook.xml"_s, WORKBOOK);
        archive.add_bytes(u"xl/_rels/workbook.xml.rels"_s, WORKBOOK_RELATIONS);
        archive.add_bytes(u"xl/styles.xml"_s, STYLES);
        archive.add_pieces(u"xl/sharedStrings.xml"_s, texts);
        archive.add_pieces(u"xl/worksheets/sheet1.xml"_s, sheet);
        archive.finish(TaskControl({}, {}));
    } catch (const TaskFailure& failure) {
        // The folder is examined only after a failure. If it is read-only, the message stays the
        // same but the kind becomes Permission, so callers can tell this case apart.
        if (files::is_folder_read_only(QFileInfo(path).path()))
            throw TaskFailure(TaskError::Permission, failure.error().message);
        // Rethrows the original exception with its kind and type intact.
        throw;
    }
}
