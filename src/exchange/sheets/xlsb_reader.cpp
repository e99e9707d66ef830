/*
 * Reads the first worksheet from binary records, each of which has a packed type, a packed length
 * and a body. each_record() splits a part into records and passes them to an action that picks the
 * types it needs. The workbook, styles and shared texts are read before the sheet, because cells
 * refer to them by index and the date system affects how numbers are converted. read_cell() keeps
 * track of the current cell, since many records don't state their row or column.
 */
#include "exchange/sheets/xlsb_reader.h"

#include "exchange/sheets/binary_record.h"
#include "exchange/sheets/number_formats.h"
#include "exchange/sheets/sheet_builder.h"

#include <functional>

using namespace Qt::StringLiterals;

namespace {

enum RecordType {
    ROW = 0,
    CELL_BLANK = 1,
    CELL_RK = 2,
    CELL_BOOL = 4,
    CELL_REAL = 5,
    CELL_TEXT = 6,
    CELL_SHARED_TEXT = 7,
    FORMULA_TEXT = 8,
    FORMULA_REAL = 9,
    FORMULA_BOOL = 10,
    SHORT_BLANK = 12,  // types 12 to 18 match 1 to 7, but have no column number: the cell follows the previous one
    SHORT_SHARED_TEXT = 18,
    SHARED_TEXT = 19,
    NUMBER_FORMAT = 44,
    STYLE = 47,
    CELL_RICH_TEXT = 62,
    WORKBOOK_SETTINGS = 153,
    SHEET = 156,
    BEGIN_CELL_STYLES = 617,
    END_CELL_STYLES = 618
};

/// Reads a number in a record header: seven bits in each byte; the eighth bit marks that another byte follows.
int read_packed(BinaryRecord& bytes, int max_bytes) {
    // The lowest seven bits come first: the bytes 0x9C 0x01 give 0x1C + (1 << 7) = 156, which is
    // SHEET. With at most four bytes, the value has 28 bits and can't become negative.
    int value = 0;
    for (int i = 0; i < max_bytes; ++i) {
        const quint8 byte = bytes.u8();
        value |= (byte & 0x7F) << (7 * i);
        if (!(byte & 0x80)) break;
    }
    return value;
}

QString read_text(BinaryRecord& record) {
    const quint32 length = record.u32();
    // The length counts characters of two bytes. The highest value marks a missing text and must
    // not be used as a length.
    return length == 0xFFFFFFFF ? QString() : record.utf16(length);
}

QString read_rich_text(BinaryRecord& record) {
    record.u8();  // skip the flags that announce formatting and pronunciation after the text
    return read_text(record);
}

class XlsbReader {
public:
    XlsbReader(const WorkbookPackage& package, const TaskControl& control) : package_(package), builder_(control) {}

    Sheet read() {
        const QString sheet = read_workbook();
        if (sheet.isEmpty()) throw TaskFailure(TaskError::Content, u"The workbook has no worksheet."_s);
        read_styles();
        each_record(package_.part_of_type(u"sharedStrings"_s), [this](int type, BinaryRecord& record) {
            if (type == SHARED_TEXT) shared_texts_.push_back(builder_.make_text_cell(read_rich_text(record)));
        });
        each_record(sheet, [this](int type, BinaryRecord& record) {
            if (type == ROW)
                begin_row(int(record.u32()));
            else if (type >= SHORT_BLANK && type <= SHORT_SHARED_TEXT)
                read_cell(type - SHORT_BLANK + CELL_BLANK, column_ + 1, record);
            else if (type > ROW && (type <= FORMULA_BOOL || type == CELL_RICH_TEXT))
                read_cell(type, int(record.u32()), record);
        });
        return builder_.take();
    }

private:
    using Action = std::function<void(int type, BinaryRecord& record)>;

    // Unpacks the whole part first, so the smaller limit of WorkbookPackage::read() applies here,
    // even to sheets. An empty part name yields no records.
    void each_record(const QString& part, const Action& action) const {
        const QByteArray bytes = package_.read(part);
        BinaryRecord rest(bytes);
        while (rest.size() > 0) {
            const int type = read_packed(rest, 2);
            const int length = read_packed(rest, 4);
            // The whole body is taken before the action runs, so an action can ignore the rest of
            // a record and the next header is still found.
            BinaryRecord record(rest.take(length));
            action(type, record);
        }
    }

    QString read_workbook() {
        QString first_sheet;
        each_record(package_.workbook(), [&](int type, BinaryRecord& record) {
            if (type == WORKBOOK_SETTINGS && record.u32() & 1) formats_.use_1904_date_system();
            if (type != SHEET || !first_sheet.isEmpty()) return;
            record.take(8);  // skip the sheet's visibility and number
            // Stays empty for a chart sheet, so the next SHEET record is tried.
            first_sheet = package_.sheet(read_text(record));
        });
        return first_sheet;
    }

    void read_styles() {
        bool in_cell_styles = false;
        each_record(package_.part_of_type(u"styles"_s), [&](int type, BinaryRecord& record) {
            // STYLE records outside this section must not be counted: cells refer to a style by
            // its position within the section.
            if (type == BEGIN_CELL_STYLES || type == END_CELL_STYLES) in_cell_styles = type == BEGIN_CELL_STYLES;
            if (type == NUMBER_FORMAT) {
                const int format = record.u16();
                formats_.define(format, read_text(record));
            } else if (type == STYLE && in_cell_styles) {
                record.u16();  // skip the parent style
                formats_.add_cell_style(record.u16());
            }
        });
    }

    void begin_row(int row) {
        row_ = row;
        // A short cell at the start of the row then gets column -1 + 1 = 0.
        column_ = -1;
    }

    void read_cell(int type, int column, BinaryRecord& record) {
        column_ = column;
        // The style index takes up the lower 24 bits; the upper eight hold something else and are
        // dropped.
        const int style = int(record.u32() & 0xFFFFFF);
        builder_.add(row_, column, read_value(type, style, record));
    }

    SheetCell read_value(int type, int style, BinaryRecord& record) {
        switch (type) {
            case CELL_RK:
                return formats_.to_cell(record.rk_number(), style);
            case CELL_REAL:
            case FORMULA_REAL:
                return formats_.to_cell(record.real(), style);
            case CELL_BOOL:
            case FORMULA_BOOL:
                return record.u8() != 0;
            case CELL_TEXT:
            case FORMULA_TEXT:
                return builder_.make_text_cell(read_text(record));
            case CELL_RICH_TEXT:
                return builder_.make_text_cell(read_rich_text(record));
            case CELL_SHARED_TEXT: {
                const quint32 index = record.u32();
                return index < shared_texts_.size() ? shared_texts_[index] : SheetCell();
            }
            // Blank cells end up here. They still matter for the position, which read_cell() has
            // already advanced for the short cells that follow.
            default:
                return {};
        }
    }

    // Kept as a reference, so the package must outlive the reader.
    const WorkbookPackage& package_;
    SheetBuilder builder_;
    NumberFormats formats_;
    std::vector<SheetCell> shared_texts_;
    int row_ = 0;
    int column_ = -1;
};

}  // namespace

Sheet read_xlsb(const WorkbookPackage& package, const TaskControl& control) {
    return XlsbReader(package, control).read();
}
