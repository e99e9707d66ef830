/*
 * Reads the first worksheet from XML parts, which are unpacked and scanned piece by piece. The
 * workbook part comes first, for the date system and the name of the sheet, then styles and shared
 * texts, and last the cells, which refer to both by index. Each pass runs through each_element(),
 * whose action may consume the content of the current element. Cell values pass through
 * read_value(), which chooses between shared text, boolean, date, number and plain text.
 */
#include "exchange/sheets/xlsx_reader.h"

#include "exchange/sheets/number_formats.h"
#include "exchange/sheets/sheet_builder.h"
#include "exchange/sheets/xml_scanner.h"

#include <QRegularExpression>

#include <cctype>
#include <functional>
#include <string>
#include <string_view>

using namespace Qt::StringLiterals;

namespace {

/// Decodes characters that XML doesn't allow, which workbooks write in the form _x000B_.
QString unescape(const QString& text) {
    if (!text.contains(u'_')) return text;
    static const QRegularExpression escaped(u"_x([0-9A-Fa-f]{4})_"_s);
    QString result;
    qsizetype end = 0;
    // Matches don't overlap, so an escaped underscore protects what follows: "_x005F_x000D_"
    // becomes "_x000D_" and is not decoded again.
    for (const QRegularExpressionMatch& found : escaped.globalMatch(text)) {
        result += QStringView(text).sliced(end, found.capturedStart() - end);
        result += QChar(found.capturedView(1).toUShort(nullptr, 16));
        end = found.capturedEnd();
    }
    return result.append(QStringView(text).sliced(end));
}

/// Parses the number of a row. Returns 0 if it is missing or invalid, since rows are numbered from 1.
int parse_row_number(QByteArrayView text) {
    constexpr uint MAX_ROWS = 1'048'576;  // limit of Excel
    // toUInt() returns 0 for an empty, invalid or overflowing text. The limit below also ensures
    // that the number fits into an int.
    const uint number = text.toUInt();
    if (number > MAX_ROWS) throw_too_large();
    return int(number);
}

// Zero-based position; -1 means before the first row or column, so that adding 1 leads to the
// first.
struct CellPosition {
    int row = -1;
    int column = -1;
};

/// Moves to the cell with a reference such as "AB12", or to the next column if `reference` is empty.
void move_to(CellPosition& position, QByteArrayView reference) {
    int column = 0;
    qsizetype i = 0;
    // Letters are digits in base 26 from A = 1 to Z = 26: "AB" gives 1 * 26 + 2 = 28, thus the
    // zero-based column 27. The limit stops the loop before `column` can overflow.
    for (; i < reference.size() && std::isalpha(uchar(reference[i])) && column < 1'000'000; ++i)
        column = column * 26 + (std::toupper(uchar(reference[i])) - 'A' + 1);
    // Without letters, the row stays as it is.
    if (column == 0) {
        ++position.column;
    } else {
        position.column = column - 1;
        position.row = parse_row_number(reference.sliced(i)) - 1;
    }
}

class XlsxReader {
public:
    XlsxReader(const WorkbookPackage& package, const TaskControl& control)
        : package_(package), control_(control), builder_(control) {}

    Sheet read() {
        const QString sheet = read_workbook();
        if (sheet.isEmpty()) throw TaskFailure(TaskError::Content, u"The workbook has no worksheet."_s);
        read_styles();
        each_element(package_.part_of_type(u"sharedStrings"_s), [this](XmlScanner& xml) {
            // read_text() consumes the children of "si". Every "si" adds one entry, even an empty
            // one, because cells refer to texts by position.
            if (xml.name() == "si") shared_texts_.push_back(builder_.make_text_cell(read_text(xml)));
        });
        read_cells(sheet);
        return builder_.take();
    }

private:
    /// Calls `action` at the start of each element of a part. `action` may read up to the element's end.
    void each_element(const QString& part, const std::function<void(XmlScanner&)>& action) const {
        if (part.isEmpty()) return;
        // The scanner asks for a new piece whenever it needs more data, so a long part can be
        // cancelled midway.
        XmlScanner xml([this, next = package_.pieces(part)] {
            control_.throw_if_cancelled();
            return next();
        });
        while (xml.next_element()) action(xml);
    }

    QString read_workbook() {
        QString first_sheet;
        each_element(package_.workbook(), [&](const XmlScanner& xml) {
            if (xml.name() == "workbookPr") {
                const QByteArrayView from_1904 = xml.attribute("date1904");
                if (from_1904 == "1" || from_1904 == "true") formats_.use_1904_date_system();
            } else if (xml.name() == "sheet" && first_sheet.isEmpty()) {
                // The prefix of the relationship ID is chosen by the program that wrote the file,
                // often "r:id", so only the ending is compared. "sheetId" doesn't match, as it has
                // no colon.
                for (const XmlScanner::Attribute& attribute : xml.attributes())
                    if (attribute.name.endsWith(":id"))
                        first_sheet = package_.sheet(QString::fromUtf8(attribute.value));
            }
        });
        return first_sheet;
    }

    void read_styles() {
        bool in_cell_styles = false;
        each_element(package_.part_of_type(u"styles"_s), [&](const XmlScanner& xml) {
            if (xml.name() == "numFmt")
                formats_.define(xml.attribute("numFmtId").toInt(), xml.attribute_text("formatCode"));
            else if (xml.name() == "xf" && in_cell_styles)
                formats_.add_cell_style(xml.attribute("numFmtId").toInt());
            else if (xml.name() == "cellXfs" || xml.name() == "cellStyles")
                in_cell_styles = xml.name() == "cellXfs";
        });
    }

    /// Reads a text with all its differently formatted pieces, but without pronunciation guides.
    static QString read_text(XmlScanner& xml) {
        QString text;
        while (xml.next_child()) {
            if (xml.name() == "r")
                read_piece(xml, text);
            else if (xml.name() == "t")
                xml.append_text(text);
            else
                xml.skip();
        }
        // Decoding waits until the pieces are joined, so an escape that is split between two of
        // them is recognized too.
        return unescape(text);
    }

    static void read_piece(XmlScanner& xml, QString& text) {
        while (xml.next_child()) {
            if (xml.name() == "t")
                xml.append_text(text);
            else
                xml.skip();
        }
    }

    void read_cells(const QString& sheet) {
        CellPosition position;
        each_element(sheet, [&](XmlScanner& xml) {
            if (xml.name() == "row") {
                const int number = parse_row_number(xml.attribute("r"));
                // A row without a number follows the previous one: after r="5", which is row 4
                // here, comes row 5. The column restarts at -1 for cells without a reference.
                position = {number > 0 ? number - 1 : position.row + 1, -1};
            } else if (xml.name() == "c") {
                move_to(position, xml.attribute("r"));
                builder_.add(position.row, position.column, read_cell(xml));
            }
        });
    }

    SheetCell read_cell(XmlScanner& xml) {
        const QByteArrayView type_name = xml.attribute("t");
        const std::string type(type_name.begin(), type_name.end());  // copied, since reading on invalidates type_name
        const int style = xml.attribute("s").toInt();
        // Stays empty if the cell has neither "is" nor "v", for example if it is only formatted.
        SheetCell cell;
        while (xml.next_child()) {
            if (xml.name() == "is")
                cell = builder_.make_text_cell(read_text(xml));
            else if (xml.name() == "v")
                cell = read_value(xml.read_element_text(), type, style);
            else
                xml.skip();  // skip the formula: the element "v" contains its result
        }
        return cell;
    }

    SheetCell read_value(const QString& value, std::string_view type, int style) {
        // Error values such as #N/A are imported as empty cells.
        if (value.isEmpty() || type == "e") return {};
        if (type == "s") {
            const std::size_t index = value.toUInt();
            return index < shared_texts_.size() ? shared_texts_[index] : SheetCell();
        }
        if (type == "b") return value == u"1" || value == u"true";
        if (type == "d") {
            QDateTime time = QDateTime::fromString(value, Qt::ISODate);
            // An invalid date falls through and is kept as text, because its type rules out a
            // number below.
            if (time.isValid()) return time;
        }
        bool is_number = false;
        const double number = value.toDouble(&is_number);
        // The type decides, not the look of the value: a formula result "007" of type "str" stays
        // text and keeps its zeros.
        if (is_number && (type.empty() || type == "n")) return formats_.to_cell(number, style);
        // Shared and inline texts are decoded in read_text(); texts stored directly in "v" have to
        // be decoded here.
        return builder_.make_text_cell(unescape(value));
    }

    // The package and the task control are only referenced, so both must outlive the reader.
    const WorkbookPackage& package_;
    const TaskControl& control_;
    SheetBuilder builder_;
    NumberFormats formats_;
    std::vector<SheetCell> shared_texts_;
};

}  // namespace

Sheet read_xlsx(const WorkbookPackage& package, const TaskControl& control) {
    return XlsxReader(package, control).read();
}
