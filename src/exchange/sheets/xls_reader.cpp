#include "exchange/sheets/xls_reader.h"

#include "exchange/sheets/binary_record.h"
#include "exchange/sheets/compound_file.h"
#include "exchange/sheets/number_formats.h"
#include "exchange/sheets/sheet_builder.h"

#include <optional>

using namespace Qt::StringLiterals;

namespace {

const QString PROTECTED_FILE = u"The file is protected with a password. Remove the password, then import it again."_s;

/// Types of records, named as in Microsoft's documentation.
enum RecordType {
    FORMULA = 0x06,
    END = 0x0A,  // documented as EOF, which is a macro in C
    DATE1904 = 0x22,
    FILEPASS = 0x2F,
    CONTINUE = 0x3C,
    BOUNDSHEET = 0x85,
    MULRK = 0xBD,
    RSTRING = 0xD6,
    XF = 0xE0,
    SST = 0xFC,
    LABELSST = 0xFD,
    NUMBER = 0x203,
    LABEL = 0x204,
    BOOLERR = 0x205,
    STRING = 0x207,
    RK = 0x27E,
    FORMAT = 0x41E,
    BOF = 0x809
};

/// Record with its continuation records, since a single record contains at most 8 KB.
class LongRecord {
public:
    explicit LongRecord(QList<QByteArrayView> parts) : parts_(std::move(parts)), part_(parts_.takeFirst()) {}

    /// Returns a reader for the rest of the current record. If nothing is left of it, moves to the next record first.
    BinaryRecord& rest() {
        if (part_.size() == 0) next_part();
        return part_;
    }

    /// Reads `count` characters of one byte or, if `is_wide`, two bytes. If the text continues in the next record, the
    /// first byte of that record contains a new value for `is_wide`.
    QString characters(qsizetype count, bool is_wide) {
        QString text;
        while (text.size() < count) {
            if (part_.size() == 0) {
                next_part();
                is_wide = part_.u8() & 1;
            }
            const qsizetype here = std::min(count - text.size(), is_wide ? part_.size() / 2 : part_.size());
            // If only one byte of a two-byte character is left, take() throws the error for damaged files.
            if (here == 0) part_.take(2);
            text += is_wide ? part_.utf16(here) : part_.latin(here);
        }
        return text;
    }

    QString text() {
        const int length = rest().u16();
        const int flags = part_.u8();
        const qsizetype formats = flags & 8 ? 4 * qsizetype(part_.u16()) : 0;
        const qsizetype pronunciation = flags & 4 ? qsizetype(part_.u32()) : 0;
        QString text = characters(length, flags & 1);
        skip(formats + pronunciation);
        return text;
    }

private:
    void next_part() {
        // Data is missing, but no record is left. `part_` is used up, so take() throws the error for damaged files.
        if (parts_.isEmpty()) part_.take(1);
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
        for (BinaryRecord ahead = rest_; ahead.size() >= 4 && ahead.u16() == CONTINUE; rest_ = ahead)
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
    /// Reads the texts and formats that all sheets share. Returns the position of the first worksheet; nullopt if none.
    std::optional<quint32> read_workbook() {
        constexpr int EXCEL_97 = 0x600;
        std::optional<quint32> first_sheet;
        RecordStream records(workbook_);
        while (records.next() && records.type != END) {
            BinaryRecord record(records.body);
            switch (records.type) {
                case BOF:
                    if (record.u16() != EXCEL_97) throw_old_format();
                    break;
                case FILEPASS:
                    throw TaskFailure(TaskError::Content, PROTECTED_FILE);
                case DATE1904:
                    if (record.u16() == 1) formats_.use_1904_date_system();
                    break;
                case BOUNDSHEET: {
                    const quint32 start = record.u32();
                    record.u8();  // skip the sheet's visibility
                    const bool is_worksheet = record.u8() == 0;
                    if (is_worksheet && !first_sheet) first_sheet = start;
                    break;
                }
                case FORMAT: {
                    const int format = record.u16();
                    formats_.define(format, LongRecord({record.take(record.size())}).text());
                    break;
                }
                case XF:
                    record.u16();  // skip the font
                    formats_.add_cell_style(record.u16());
                    break;
                case SST: {
                    LongRecord texts = records.with_continuation();
                    texts.rest().u32();  // skip the number of cells that use these texts
                    const quint32 count = texts.rest().u32();
                    for (quint32 i = 0; i < count; ++i) shared_texts_.push_back(builder_.make_text_cell(texts.text()));
                    break;
                }
                default:
                    break;
            }
        }
        return first_sheet;
    }

    [[noreturn]] static void throw_old_format() {
        throw TaskFailure(TaskError::Content,
                          u"The file is in a format older than Excel 97. Please open it in your spreadsheet program "
                          "and save it as .xlsx."_s);
    }

    void read_cells(QByteArrayView sheet) {
        RecordStream records(sheet);
        while (records.next() && records.type != END) {
            switch (records.type) {
                case FORMULA:
                case MULRK:
                case RSTRING:
                case LABELSST:
                case NUMBER:
                case LABEL:
                case BOOLERR:
                case RK:
                    read_cell(records);
                    break;
                case STRING:  // text result of the preceding formula
                    builder_.add(row_, column_, builder_.make_text_cell(records.with_continuation().text()));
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
        if (records.type == MULRK) {
            for (; record.size() > 2; ++column_) {  // the last two bytes are not a cell, but a column index
                const int style = record.u16();
                builder_.add(row_, column_, formats_.to_cell(record.rk_number(), style));
            }
            return;
        }
        const int style = record.u16();
        builder_.add(row_, column_, read_value(records.type, style, record));
    }

    SheetCell read_value(int type, int style, BinaryRecord& record) {
        switch (type) {
            case NUMBER:
                return formats_.to_cell(record.real(), style);
            case RK:
                return formats_.to_cell(record.rk_number(), style);
            case FORMULA:
                return read_result(style, record);
            case LABEL:
            case RSTRING:
                return builder_.make_text_cell(LongRecord({record.take(record.size())}).text());
            case BOOLERR: {
                const bool value = record.u8() != 0;
                const bool is_error = record.u8() != 0;
                return is_error ? SheetCell() : SheetCell(value);
            }
            case LABELSST: {
                const quint32 index = record.u32();
                return index < shared_texts_.size() ? shared_texts_[index] : SheetCell();
            }
            default:
                return {};
        }
    }

    /// Reads a formula's result: a number or a boolean. Text results follow in a separate record.
    SheetCell read_result(int style, BinaryRecord& record) {
        constexpr quint16 NO_NUMBER = 0xFFFF;
        constexpr quint8 BOOL = 1;
        const QByteArrayView result = record.take(8);
        BinaryRecord fields(result);
        const quint8 kind = fields.u8();
        fields.u8();
        const bool value = fields.u8() != 0;
        fields.take(3);
        if (fields.u16() != NO_NUMBER) return formats_.to_cell(BinaryRecord(result).real(), style);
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
    if (file.has(u"EncryptedPackage"_s)) throw TaskFailure(TaskError::Content, PROTECTED_FILE);
    for (const QString& name : {u"Workbook"_s, u"Book"_s})  // "Book" is used by versions before Excel 97
        if (file.has(name)) return XlsReader(file.read(name), control).read();
    throw TaskFailure(TaskError::Content, u"The file is not an Excel workbook."_s);
}
