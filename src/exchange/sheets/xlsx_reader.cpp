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

/// Characters that XML cannot hold stand in texts as _x000D_.
QString unescape(const QString& text) {
    if (!text.contains(u'_')) return text;
    static const QRegularExpression escaped(u"_x([0-9A-Fa-f]{4})_"_s);
    QString result;
    qsizetype end = 0;
    for (const QRegularExpressionMatch& found : escaped.globalMatch(text)) {
        result += QStringView(text).sliced(end, found.capturedStart() - end);
        result += QChar(found.capturedView(1).toUShort(nullptr, 16));
        end = found.capturedEnd();
    }
    return result.append(QStringView(text).sliced(end));
}

struct Place {
    int row = -1;
    int column = -1;
};

/// Moves to the place that "AB12" names. A cell without a name stands beside the one before it.
void move_to(Place& place, QByteArrayView name) {
    int column = 0;
    qsizetype i = 0;
    for (; i < name.size() && std::isalpha(uchar(name[i])) && column < 1'000'000; ++i)
        column = column * 26 + (std::toupper(uchar(name[i])) - 'A' + 1);
    if (column == 0) {
        ++place.column;
    } else {
        place.column = column - 1;
        place.row = name.sliced(i).toInt() - 1;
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
            if (xml.name() == "si") shared_texts_.push_back(builder_.text(read_text(xml)));
        });
        read_cells(sheet);
        return builder_.take();
    }

private:
    /// Calls the function in each element of a part. It may read on to the element's end.
    void each_element(const QString& part, const std::function<void(XmlScanner&)>& action) const {
        if (part.isEmpty()) return;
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
                if (from_1904 == "1" || from_1904 == "true") formats_.count_days_from_1904();
            } else if (xml.name() == "sheet" && first_sheet.isEmpty()) {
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

    /// All of a text's differently formatted pieces, without the notes on how to pronounce it.
    static QString read_text(XmlScanner& xml) {
        QString text;
        while (xml.next_child()) {
            if (xml.name() == "r")
                read_piece(xml, text);
            else if (xml.name() == "t")
                xml.text_onto(text);
            else
                xml.skip();
        }
        return unescape(text);
    }

    static void read_piece(XmlScanner& xml, QString& text) {
        while (xml.next_child()) {
            if (xml.name() == "t")
                xml.text_onto(text);
            else
                xml.skip();
        }
    }

    void read_cells(const QString& sheet) {
        Place place;
        each_element(sheet, [&](XmlScanner& xml) {
            if (xml.name() == "row") {
                const int number = xml.attribute("r").toInt();
                place = {number > 0 ? number - 1 : place.row + 1, -1};
            } else if (xml.name() == "c") {
                move_to(place, xml.attribute("r"));
                builder_.add(place.row, place.column, read_cell(xml));
            }
        });
    }

    SheetCell read_cell(XmlScanner& xml) {
        const QByteArrayView written = xml.attribute("t");
        const std::string type(written.begin(), written.end());  // so short that it needs no memory of its own
        const int style = xml.attribute("s").toInt();
        SheetCell cell;
        while (xml.next_child()) {
            if (xml.name() == "is")
                cell = builder_.text(read_text(xml));
            else if (xml.name() == "v")
                cell = read_value(xml.text(), type, style);
            else
                xml.skip();  // the formula; its result is stored beside it
        }
        return cell;
    }

    SheetCell read_value(const QString& value, std::string_view type, int style) {
        if (value.isEmpty() || type == "e") return {};
        if (type == "s") {
            const std::size_t index = value.toUInt();
            return index < shared_texts_.size() ? shared_texts_[index] : SheetCell();
        }
        if (type == "b") return value == u"1" || value == u"true";
        if (type == "d") {
            QDateTime time = QDateTime::fromString(value, Qt::ISODate);
            if (time.isValid()) return time;
        }
        bool is_number = false;
        const double number = value.toDouble(&is_number);
        if (is_number && (type.empty() || type == "n")) return formats_.number(number, style);
        return builder_.text(unescape(value));
    }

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
