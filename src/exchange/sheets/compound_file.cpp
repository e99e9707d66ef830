#include "exchange/sheets/compound_file.h"

#include "exchange/sheets/binary_record.h"
#include "exchange/sheets/sheet.h"
#include "foundation/files.h"
#include "foundation/task_result.h"

#include <QFile>

using namespace Qt::StringLiterals;

namespace {

constexpr qint64 MAX_FILE_SIZE = 150'000'000;
constexpr quint32 LAST_SPECIAL = 0xFFFFFFFA;  // numbers from here on mean "no further sector" and the like
constexpr int SMALL_SECTOR_SIZE = 64;

[[noreturn]] void fail() { throw TaskFailure(TaskError::Content, u"The file is damaged or cut off."_s); }

}  // namespace

CompoundFile::CompoundFile(const QString& path) {
    QFile file(path);
    if (!files::open_to_read(file))
        throw TaskFailure(TaskError::File, u"The file could not be opened: "_s + file.errorString());
    if (file.size() > MAX_FILE_SIZE) refuse_size();
    bytes_ = file.readAll();

    BinaryRecord head(bytes_);
    head.take(30);
    const int sector_bits = head.u16();
    if (sector_bits != 9 && sector_bits != 12) fail();
    sector_size_ = 1 << sector_bits;
    head.take(16);
    const quint32 directory = head.u32();
    head.take(4);
    small_stream_limit_ = head.u32();
    const quint32 small_table = head.u32();
    head.take(4);
    quint32 more_tables = head.u32();
    head.take(4);

    // Where the parts of the sector table stand: the first ones in the head, the others in sectors of their own.
    std::vector<quint32> tables = read_table(head.take(4 * 109).toByteArray());
    for (std::size_t visited = 0; more_tables < LAST_SPECIAL; ++visited) {
        if (visited > std::size_t(bytes_.size() / sector_size_)) fail();
        const std::vector<quint32> numbers = read_table(sector(more_tables).toByteArray());
        tables.insert(tables.end(), numbers.begin(), numbers.end() - 1);
        more_tables = numbers.back();
    }
    QByteArray table;
    for (const quint32 number : tables) {
        if (table.size() > bytes_.size()) fail();  // the same sector again and again
        if (number < LAST_SPECIAL) table.append(sector(number));
    }
    next_sector_ = read_table(table);
    if (small_table < LAST_SPECIAL) next_small_sector_ = read_table(read_chain(small_table));
    read_directory(directory);
}

/// The last sector of a file may be cut short.
QByteArrayView CompoundFile::sector(quint32 number) const {
    const qint64 start = (qint64(number) + 1) * sector_size_;
    if (start >= bytes_.size()) fail();
    return QByteArrayView(bytes_).sliced(start, std::min<qint64>(sector_size_, bytes_.size() - start));
}

std::vector<quint32> CompoundFile::read_table(const QByteArray& bytes) const {
    std::vector<quint32> numbers(std::size_t(bytes.size() / 4));
    BinaryRecord rest(bytes);
    for (quint32& number : numbers) number = rest.u32();
    if (numbers.empty()) fail();
    return numbers;
}

QByteArray CompoundFile::read_chain(quint32 start) const {
    QByteArray bytes;
    for (quint32 number = start; number < LAST_SPECIAL; number = next_sector_[number]) {
        if (number >= next_sector_.size() || bytes.size() > bytes_.size()) fail();  // the second: it goes in a circle
        bytes.append(sector(number));
    }
    return bytes;
}

void CompoundFile::read_directory(quint32 start) {
    constexpr int ENTRY_SIZE = 128;
    constexpr quint8 STREAM = 2;
    constexpr quint8 ROOT = 5;
    const QByteArray directory = read_chain(start);
    for (qsizetype i = 0; i + ENTRY_SIZE <= directory.size(); i += ENTRY_SIZE) {
        BinaryRecord entry(QByteArrayView(directory).sliced(i, ENTRY_SIZE));
        const QString name = entry.utf16(32);
        const int name_length = entry.u16() / 2 - 1;  // counted with the zero at its end
        const quint8 kind = entry.u8();
        entry.take(49);
        const quint32 first_sector = entry.u32();
        const quint32 size = entry.u32();  // the upper half may hold rubbish in old files
        if (kind == ROOT && first_sector < LAST_SPECIAL && small_sectors_.isEmpty())
            small_sectors_ = read_chain(first_sector);
        if (kind == STREAM) streams_.try_emplace(name.left(name_length).toLower(), Stream{first_sector, size});
    }
}

QByteArray CompoundFile::read(const QString& name) const {
    const auto found = streams_.find(name.toLower());
    if (found == streams_.end()) fail();
    const Stream& stream = found->second;
    QByteArray bytes;
    if (stream.size >= small_stream_limit_) {
        bytes = read_chain(stream.start);
    } else {
        for (quint32 number = stream.start; number < LAST_SPECIAL; number = next_small_sector_[number]) {
            const QByteArray part = small_sectors_.mid(qsizetype(number) * SMALL_SECTOR_SIZE, SMALL_SECTOR_SIZE);
            // An empty one would add nothing, and a circle of them would never end.
            if (number >= next_small_sector_.size() || part.isEmpty() || bytes.size() > small_sectors_.size()) fail();
            bytes.append(part);
        }
    }
    if (quint64(bytes.size()) < stream.size) fail();
    bytes.truncate(qsizetype(stream.size));
    return bytes;
}
