#include "exchange/sheets/compound_file.h"

#include "exchange/sheets/binary_record.h"
#include "exchange/sheets/sheet.h"
#include "foundation/files.h"
#include "foundation/task_result.h"

#include <QFile>

using namespace Qt::StringLiterals;

namespace {

constexpr qint64 MAX_FILE_SIZE = 150'000'000;
constexpr quint32 FIRST_SPECIAL = 0xFFFFFFFA;  // sector numbers from here on are markers, such as the end of a chain
constexpr int SMALL_SECTOR_SIZE = 64;

[[noreturn]] void fail() { throw TaskFailure(TaskError::Content, u"The file is damaged or incomplete."_s); }

}  // namespace

CompoundFile::CompoundFile(const QString& path) {
    QFile file(path);
    if (!files::open_for_reading(file))
        throw TaskFailure(TaskError::File, u"The file could not be opened: "_s + file.errorString());
    if (file.size() > MAX_FILE_SIZE) throw_too_large();
    bytes_ = file.readAll();

    BinaryRecord header(bytes_);
    header.take(30);
    const int sector_bits = header.u16();
    if (sector_bits != 9 && sector_bits != 12) fail();
    sector_size_ = 1 << sector_bits;
    header.take(16);
    const quint32 directory = header.u32();
    header.take(4);
    small_stream_limit_ = header.u32();
    const quint32 small_table = header.u32();
    header.take(4);
    quint32 more_tables = header.u32();
    header.take(4);

    // The sector table is itself stored in sectors. The header lists the first 109 of them, and further sectors list
    // the others.
    std::vector<quint32> tables = read_table(header.take(4 * 109).toByteArray());
    for (std::size_t visited = 0; more_tables < FIRST_SPECIAL; ++visited) {
        if (visited > std::size_t(bytes_.size() / sector_size_)) fail();
        const std::vector<quint32> numbers = read_table(sector(more_tables).toByteArray());
        tables.insert(tables.end(), numbers.begin(), numbers.end() - 1);
        more_tables = numbers.back();
    }
    QByteArray table;
    for (const quint32 number : tables) {
        if (table.size() > bytes_.size()) fail();  // a valid sector table is never larger than the file
        if (number < FIRST_SPECIAL) table.append(sector(number));
    }
    next_sector_ = read_table(table);
    if (small_table < FIRST_SPECIAL) next_small_sector_ = read_table(read_chain(small_table));
    read_directory(directory);
}

/// Returns a sector's bytes. Only the last sector of the file may be shorter than the others.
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
    for (quint32 number = start; number < FIRST_SPECIAL; number = next_sector_[number]) {
        // If the sectors read so far are larger than the whole file, their chain must be a loop.
        if (number >= next_sector_.size() || bytes.size() > bytes_.size()) fail();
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
        const int name_length = entry.u16() / 2 - 1;  // the stored length includes the terminating null
        const quint8 kind = entry.u8();
        entry.take(49);
        const quint32 first_sector = entry.u32();
        const quint32 size = entry.u32();  // only the lower four of eight bytes: old files leave the others undefined
        if (kind == ROOT && first_sector < FIRST_SPECIAL && small_sectors_.isEmpty())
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
        for (quint32 number = stream.start; number < FIRST_SPECIAL; number = next_small_sector_[number]) {
            const QByteArray part = small_sectors_.mid(qsizetype(number) * SMALL_SECTOR_SIZE, SMALL_SECTOR_SIZE);
            // Reject empty parts, too: if a damaged file links them in a loop, `bytes` would never reach the size limit
            // that ends the loop.
            if (number >= next_small_sector_.size() || part.isEmpty() || bytes.size() > small_sectors_.size()) fail();
            bytes.append(part);
        }
    }
    if (quint64(bytes.size()) < stream.size) fail();
    bytes.truncate(qsizetype(stream.size));
    return bytes;
}
