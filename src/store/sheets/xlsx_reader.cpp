#include "store/sheets/xlsx_reader.h"

#include "store/sheets/number_formats.h"
#include "store/sheets/sheet_builder.h"

#include <QBuffer>
#include <QRegularExpression>
#include <QXmlStreamReader>

#include <functional>

using namespace Qt::StringLiterals;

namespace {

/// Characters that XML cannot hold stand in texts as _x000D_.
QString unescape(const QString& text) {
    if (!text.contains(u"_x"_s)) return text;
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
void move_to(Place& place, QStringView name) {
    int column = 0;
    qsizetype i = 0;
    for (; i < name.size() && name[i].isLetter() && column < 1'000'000; ++i)
        column = column * 26 + (name[i].toUpper().unicode() - u'A' + 1);
    if (column == 0) {
        ++place.column;
    } else {
        place.column = column - 1;
        place.row = name.sliced(i).toInt() - 1;
    }
}

class XlsxReader {
public:
    XlsxReader(const WorkbookPackage& package, const TaskControl& control) : package_(package), builder_(control) {}

    Sheet read() {
        const QString sheet = read_workbook();
        if (sheet.isEmpty()) throw TaskFailure(u"Format"_s, u"The workbook has no worksheet."_s);
        read_styles();
        each_element(package_.part_of_type(u"sharedStrings"_s), [this](QXmlStreamReader& xml) {
            if (xml.name() == u"si") shared_texts_.push_back(builder_.text(read_text(xml)));
        });
        read_cells(sheet);
        return builder_.take();
    }

private:
    /// Calls the function at each opening tag of a part. It may read on to the tag's end.
    void each_element(const QString& part, const std::function<void(QXmlStreamReader&)>& action) const {
        if (part.isEmpty()) return;
        QByteArray bytes = package_.read_xml(part);
        QBuffer buffer(&bytes);
        buffer.open(QIODevice::ReadOnly);
        QXmlStreamReader xml(&buffer);
        while (!xml.atEnd())
            if (xml.readNext() == QXmlStreamReader::StartElement) action(xml);
        if (xml.hasError()) throw TaskFailure(u"Damaged"_s, u"The file is damaged: "_s + xml.errorString());
    }

    QString read_workbook() {
        QString first_sheet;
        each_element(package_.workbook(), [&](QXmlStreamReader& xml) {
            if (xml.name() == u"workbookPr") {
                const QStringView from_1904 = xml.attributes().value(u"date1904"_s);
                if (from_1904 == u"1" || from_1904 == u"true") formats_.count_days_from_1904();
            } else if (xml.name() == u"sheet" && first_sheet.isEmpty()) {
                for (const QXmlStreamAttribute& attribute : xml.attributes())
                    if (attribute.name() == u"id" && !attribute.namespaceUri().isEmpty())
                        first_sheet = package_.sheet(attribute.value().toString());
            }
        });
        return first_sheet;
    }

    void read_styles() {
        bool in_cell_styles = false;
        each_element(package_.part_of_type(u"styles"_s), [&](QXmlStreamReader& xml) {
            const QXmlStreamAttributes attributes = xml.attributes();
            if (xml.name() == u"numFmt")
                formats_.define(attributes.value(u"numFmtId"_s).toInt(), attributes.value(u"formatCode"_s));
            else if (xml.name() == u"xf" && in_cell_styles)
                formats_.add_cell_style(attributes.value(u"numFmtId"_s).toInt());
            else if (xml.name() == u"cellXfs" || xml.name() == u"cellStyles")
                in_cell_styles = xml.name() == u"cellXfs";
        });
    }

    /// All of a text's differently formatted pieces, without the notes on how to pronounce it.
    static QString read_text(QXmlStreamReader& xml) {
        QString text;
        while (xml.readNextStartElement()) {
            if (xml.name() == u"t")
                text += xml.readElementText(QXmlStreamReader::IncludeChildElements);
            else if (xml.name() == u"r")
                text += read_pieces(xml);
            else
                xml.skipCurrentElement();
        }
        return unescape(text);
    }

    static QString read_pieces(QXmlStreamReader& xml) {
        QString text;
        while (xml.readNextStartElement()) {
            if (xml.name() == u"t")
                text += xml.readElementText(QXmlStreamReader::IncludeChildElements);
            else
                xml.skipCurrentElement();
        }
        return text;
    }

    void read_cells(const QString& sheet) {
        Place place;
        each_element(sheet, [&](QXmlStreamReader& xml) {
            if (xml.name() == u"row") {
                const int number = xml.attributes().value(u"r"_s).toInt();
                place = {number > 0 ? number - 1 : place.row + 1, -1};
            } else if (xml.name() == u"c") {
                move_to(place, xml.attributes().value(u"r"_s));
                builder_.add(place.row, place.column, read_cell(xml));
            }
        });
    }

    SheetCell read_cell(QXmlStreamReader& xml) {
        const QXmlStreamAttributes attributes = xml.attributes();
        const QString type = attributes.value(u"t"_s).toString();
        const int style = attributes.value(u"s"_s).toInt();
        SheetCell cell;
        while (xml.readNextStartElement()) {
            if (xml.name() == u"is")
                cell = builder_.text(read_text(xml));
            else if (xml.name() == u"v")
                cell = read_value(xml.readElementText(), type, style);
            else
                xml.skipCurrentElement();  // the formula; its result is stored beside it
        }
        return cell;
    }

    SheetCell read_value(const QString& value, const QString& type, int style) {
        if (value.isEmpty() || type == u"e") return {};
        if (type == u"s") {
            const std::size_t index = value.toUInt();
            return index < shared_texts_.size() ? shared_texts_[index] : SheetCell();
        }
        if (type == u"b") return value == u"1" || value == u"true";
        if (type == u"d") {
            QDateTime time = QDateTime::fromString(value, Qt::ISODate);
            if (time.isValid()) return time;
        }
        bool is_number = false;
        const double number = value.toDouble(&is_number);
        if (is_number && (type.isEmpty() || type == u"n")) return formats_.number(number, style);
        return builder_.text(unescape(value));
    }

    const WorkbookPackage& package_;
    SheetBuilder builder_;
    NumberFormats formats_;
    std::vector<SheetCell> shared_texts_;
};

}  // namespace

Sheet read_xlsx(const WorkbookPackage& package, const TaskControl& control) {
    return XlsxReader(package, control).read();
}
