#include "exchange/sheets/xls_reader.h"

#include "exchange/sheets/binary_record.h"
#include "exchange/sheets/compound_file.h"
#include "exchange/sheets/number_formats.h"
#include "exchange/sheets/sheet_builder.h"

#include <optional>

using namespace Qt::StringLiterals;

namespace {

enum RecordType {
    FORMULA = 0x06,
    END = 0x0A,
    DATE_SYSTEM = 0x22,
    PASSWORD = 0x2F,
    CONTINUED = 0x3C,
    SHEET = 0x85,
    SHORT_REALS = 0xBD,
    RICH_TEXT = 0xD6,
    STYLE = 0xE0,
    SHARED_TEXTS = 0xFC,
    SHARED_TEXT = 0xFD,
    REAL = 0x203,
    TEXT = 0x204,
    BOOL_OR_ERROR = 0x205,
    FORMULA_TEXT = 0x207,
    SHORT_REAL = 0x27E,
    NUMBER_FORMAT = 0x41E,
    BEGIN = 0x809
};

/// A record holds 8 KB at most; what is longer goes on in the records behind it.
class LongRecord {
public:
    explicit LongRecord(QList<QByteArrayView> parts) : parts_(std::move(parts)), part_(parts_.takeFirst()) {}

    BinaryRecord& head() {
        if (part_.size() == 0) next_part();
        return part_;
    }

    /// A text whose length has been read. Each part says anew whether its characters have one byte or two.
    QString characters(qsizetype count, bool is_wide) {
        QString text;
        while (text.size() < count) {
            if (part_.size() == 0) {
                next_part();
                is_wide = part_.u8() & 1;
            }
            const qsizetype here = std::min(count - text.size(), is_wide ? part_.size() / 2 : part_.size());
            if (here == 0) part_.take(2);  // half a character: fails
            text += is_wide ? part_.utf16(here) : part_.latin(here);
        }
        return text;
    }

    QString text() {
        const int length = head().u16();
        const int flags = part_.u8();
        const qsizetype formats = flags & 8 ? 4 * qsizetype(part_.u16()) : 0;
        const qsizetype pronunciation = flags & 4 ? qsizetype(part_.u32()) : 0;
        QString text = characters(length, flags & 1);
        skip(formats + pronunciation);
        return text;
    }

private:
    void next_part() {
        if (parts_.isEmpty()) part_.take(1);  // fails
        part_ = BinaryRecord(parts_.takeFirst());
    }

    void skip(qsizetype count) {
        while (count > 0) {
            if (part_.size() == 0) next_part();
            count -= part_.take(std::min(count, part_.size())).size();
        }
    }

    QList<QByteArrayView> parts_;
    BinaryRecord part_;
};

/// The records of a stream, one after another.
class RecordStream {
public:
    explicit RecordStream(QByteArrayView bytes) : rest_(bytes) {}

    bool next() {
        if (rest_.size() < 4) return false;
        type = rest_.u16();
        body = rest_.take(rest_.u16());
        return true;
    }

    LongRecord with_continuation() {
        QList<QByteArrayView> parts{body};
        for (BinaryRecord ahead = rest_; ahead.size() >= 4 && ahead.u16() == CONTINUED; rest_ = ahead)
            parts.append(ahead.take(ahead.u16()));
        return LongRecord(std::move(parts));
    }

    int type = 0;
    QByteArrayView body;

private:
    BinaryRecord rest_;
};

class XlsReader {
public:
    XlsReader(const QByteArray& workbook, const TaskControl& control) : workbook_(workbook), builder_(control) {}

    Sheet read() {
        const std::optional<quint32> sheet = read_workbook();
        if (!sheet || *sheet >= quint64(workbook_.size()))
            throw TaskFailure(TaskError::Content, u"The workbook has no worksheet."_s);
        read_cells(QByteArrayView(workbook_).sliced(*sheet));
        return builder_.take();
    }

private:
    /// Gives where the first worksheet begins.
    std::optional<quint32> read_workbook() {
        constexpr int EXCEL_97 = 0x600;
        std::optional<quint32> first_sheet;
        RecordStream records(workbook_);
        while (records.next() && records.type != END) {
            BinaryRecord record(records.body);
            switch (records.type) {
                case BEGIN:
                    if (record.u16() != EXCEL_97) refuse_old_format();
                    break;
                case PASSWORD:
                    throw TaskFailure(TaskError::Content, u"The file is protected with a password."_s);
                case DATE_SYSTEM:
                    if (record.u16() == 1) formats_.count_days_from_1904();
                    break;
                case SHEET: {
                    const quint32 start = record.u32();
                    record.u8();  // whether it is hidden
                    const bool is_worksheet = record.u8() == 0;
                    if (is_worksheet && !first_sheet) first_sheet = start;
                    break;
                }
                case NUMBER_FORMAT: {
                    const int format = record.u16();
                    formats_.define(format, LongRecord({record.take(record.size())}).text());
                    break;
                }
                case STYLE:
                    record.u16();  // the font
                    formats_.add_cell_style(record.u16());
                    break;
                case SHARED_TEXTS: {
                    LongRecord texts = records.with_continuation();
                    texts.head().u32();  // how often they are used
                    const quint32 count = texts.head().u32();
                    for (quint32 i = 0; i < count; ++i) shared_texts_.push_back(builder_.text(texts.text()));
                    break;
                }
                default:
                    break;
            }
        }
        return first_sheet;
    }

    [[noreturn]] static void refuse_old_format() {
        throw TaskFailure(TaskError::Content,
                          u"The file comes from an Excel older than 97. Please open it in your spreadsheet program and "
                          "save it as .xlsx."_s);
    }

    void read_cells(QByteArrayView sheet) {
        RecordStream records(sheet);
        while (records.next() && records.type != END) {
            switch (records.type) {
                case FORMULA:
                case SHORT_REALS:
                case RICH_TEXT:
                case SHARED_TEXT:
                case REAL:
                case TEXT:
                case BOOL_OR_ERROR:
                case SHORT_REAL:
                    read_cell(records);
                    break;
                case FORMULA_TEXT:  // the result of the formula before it
                    builder_.add(row_, column_, builder_.text(records.with_continuation().text()));
                    break;
                default:
                    break;
            }
        }
    }

    void read_cell(RecordStream& records) {
        BinaryRecord record(records.body);
        row_ = record.u16();
        column_ = record.u16();
        if (records.type == SHORT_REALS) {
            for (; record.size() > 2; ++column_) {  // the last two bytes repeat the last column
                const int style = record.u16();
                builder_.add(row_, column_, formats_.number(record.short_real(), style));
            }
            return;
        }
        const int style = record.u16();
        builder_.add(row_, column_, read_value(records.type, style, record));
    }

    SheetCell read_value(int type, int style, BinaryRecord& record) {
        switch (type) {
            case REAL:
                return formats_.number(record.real(), style);
            case SHORT_REAL:
                return formats_.number(record.short_real(), style);
            case FORMULA:
                return read_result(style, record);
            case TEXT:
            case RICH_TEXT:
                return builder_.text(LongRecord({record.take(record.size())}).text());
            case BOOL_OR_ERROR: {
                const bool value = record.u8() != 0;
                const bool is_error = record.u8() != 0;
                return is_error ? SheetCell() : SheetCell(value);
            }
            case SHARED_TEXT: {
                const quint32 index = record.u32();
                return index < shared_texts_.size() ? shared_texts_[index] : SheetCell();
            }
            default:
                return {};
        }
    }

    /// A number, or a mark that it is something else. A text then comes in a record of its own.
    SheetCell read_result(int style, BinaryRecord& record) {
        constexpr quint16 NO_NUMBER = 0xFFFF;
        constexpr quint8 BOOL = 1;
        const QByteArrayView result = record.take(8);
        BinaryRecord mark(result);
        const quint8 kind = mark.u8();
        mark.u8();
        const bool value = mark.u8() != 0;
        mark.take(3);
        if (mark.u16() != NO_NUMBER) return formats_.number(BinaryRecord(result).real(), style);
        return kind == BOOL ? SheetCell(value) : SheetCell();
    }

    const QByteArray& workbook_;
    SheetBuilder builder_;
    NumberFormats formats_;
    std::vector<SheetCell> shared_texts_;
    int row_ = 0;
    int column_ = 0;
};

}  // namespace

Sheet read_xls(const QString& path, const TaskControl& control) {
    const CompoundFile file(path);
    if (file.has(u"EncryptedPackage"_s))
        throw TaskFailure(TaskError::Content, u"The file is protected with a password."_s);
    for (const QString& name : {u"Workbook"_s, u"Book"_s})  // the second: from before Excel 97
        if (file.has(name)) return XlsReader(file.read(name), control).read();
    throw TaskFailure(TaskError::Content, u"The file is not an Excel workbook."_s);
}
