/*
 * Opens a ZIP archive through libzip and unpacks its members as a stream of pieces. The
 * constructor records all names in directory order, so a position in names_ is also libzip's
 * index, which find() returns and the other methods expect. Each unpacking creates a Member, which
 * holds libzip's handle and a buffer that is overwritten by each call of next(). libzip's errors
 * pass through fail(), which turns them into a TaskFailure.
 */
#include "exchange/zip_archive.h"

#include "exchange/zip_file_source.h"
#include "foundation/files.h"
#include "foundation/task_result.h"

#include <QFile>
#include <QFileInfo>

#include <zip.h>

#include <algorithm>
#include <climits>

using namespace Qt::StringLiterals;

namespace {

[[noreturn]] void throw_member_too_large() { throw TaskFailure(TaskError::Content, u"The file is too large."_s); }

[[noreturn]] void fail(const zip_error_t* error) {
    const int code = zip_error_code_zip(error);
    if (code == ZIP_ER_NOPASSWD || code == ZIP_ER_WRONGPASSWD)
        throw TaskFailure(TaskError::Content, u"The file is protected with a password."_s);
    throw TaskFailure(TaskError::Content, u"The file is damaged or incomplete."_s);
}

/// Reader for one member of an archive.
class Member {
public:
    // The members must stay declared in this order, because opening the file uses archive_ and
    // index_. If that fails, the constructor throws and the destructor doesn't run, so
    // zip_fclose() gets no null handle.
    Member(zip* archive, qsizetype index)
        : archive_(archive), index_(zip_uint64_t(index)), file_(zip_fopen_index(archive, index_, 0)) {
        if (!file_) fail(zip_get_error(archive_));
    }
    ~Member() { zip_fclose(file_); }
    Q_DISABLE_COPY_MOVE(Member)

    /// Returns the file's unpacked size according to the archive, which may be wrong; at most INT_MAX, 0 if unknown.
    qsizetype stated_size() const {
        zip_stat_t stat;
        const bool is_known = zip_stat_index(archive_, index_, 0, &stat) == 0 && (stat.valid & ZIP_STAT_SIZE);
        // An unknown size becomes 0 and passes the first check in extract(), which then relies on
        // counting the unpacked bytes.
        return is_known ? qsizetype(std::min<zip_uint64_t>(stat.size, INT_MAX)) : 0;
    }

    /// Returns the next piece of the file's unpacked content; empty at the end. Always read until then, because
    /// libzip verifies the file's checksum only at the end.
    QByteArrayView next() {
        const zip_int64_t count = zip_fread(file_, buffer_.data(), zip_uint64_t(buffer_.size()));
        if (count < 0) fail(zip_file_get_error(file_));
        return QByteArrayView(buffer_).first(count);
    }

private:
    zip* const archive_;
    const zip_uint64_t index_;
    zip_file_t* const file_;
    QByteArray buffer_ = QByteArray(256 * 1024, Qt::Uninitialized);
};

}  // namespace

// Closes the archive without writing anything, and releases its source too.
void ZipArchive::Close::operator()(zip* archive) const { zip_discard(archive); }

ZipArchive::ZipArchive(const QString& path) {
    QFile file(path);
    // This handle only checks that the file can be opened and provides the system's reason if not;
    // libzip reads through its own source.
    if (!QFileInfo(path).isFile() || !files::open_for_reading(file))
        throw TaskFailure(TaskError::File, u"The file could not be opened: "_s + file.errorString());
    zip_error_t error;
    zip_error_init(&error);
    zip_source_t* const source = make_zip_file_source(path);
    if (source) archive_.reset(zip_open_from_source(source, ZIP_RDONLY, &error));
    if (!archive_) {
        // libzip takes over the source only if opening succeeds. After a failure it still belongs
        // to this code and must be freed here.
        if (source) zip_source_free(source);
        fail(&error);
    }
    const zip_int64_t count = zip_get_num_entries(archive_.get(), 0);
    for (zip_int64_t i = 0; i < count; ++i)
        names_.append(QString::fromUtf8(zip_get_name(archive_.get(), zip_uint64_t(i), 0)));
}

ZipArchive::~ZipArchive() = default;

qsizetype ZipArchive::find(const QString& name) const {
    const auto found = std::ranges::find_if(
        names_, [&](const QString& other) { return other.compare(name, Qt::CaseInsensitive) == 0; });
    return found == names_.end() ? -1 : found - names_.begin();
}

bool ZipArchive::is_link(qsizetype member) const {
    constexpr zip_uint32_t TYPE = 0170000;
    constexpr zip_uint32_t LINK = 0120000;
    zip_uint8_t system = 0;
    zip_uint32_t attributes = 0;
    zip_file_get_external_attributes(archive_.get(), zip_uint64_t(member), 0, &system, &attributes);
    // For archives made on Unix, the upper 16 bits contain the file mode. A link with mode 0120777
    // gives 0120000 under the mask. If the attributes can't be read, system stays 0 and the result
    // is false.
    return system == ZIP_OPSYS_UNIX && (attributes >> 16 & TYPE) == LINK;
}

std::function<QByteArrayView()> ZipArchive::pieces(qsizetype member) const {
    // std::function requires a copyable target, but Member can't be copied, hence the shared
    // pointer. Copies of the function share one reading position, and the archive must outlive
    // them all.
    return [source = std::make_shared<Member>(archive_.get(), member)] { return source->next(); };
}

void ZipArchive::extract(qsizetype member, QIODevice& target, qint64 max_size, const std::stop_token& stop) const {
    Member source(archive_.get(), member);
    // Rejects an oversized file before anything is written. The stated size may be too small, so
    // the loop also counts the real bytes, and does so before writing them; the target thus
    // receives at most max_size bytes.
    if (source.stated_size() > max_size) throw_member_too_large();
    qint64 written = 0;
    for (QByteArrayView part = source.next(); !part.isEmpty(); part = source.next()) {
        if (stop.stop_requested()) throw TaskFailure(TaskError::Cancelled, u"It was cancelled."_s);
        written += part.size();
        if (written > max_size) throw_member_too_large();
        // If the disk is full, write() may accept part of the data. Only the next call reports the error.
        for (qint64 count = 0; !part.isEmpty(); part = part.sliced(count)) {
            count = target.write(part.data(), part.size());
            // Treating 0 as a failure also prevents an endless loop, because `part` would not get
            // shorter.
            if (count <= 0) throw TaskFailure(TaskError::File, target.errorString());
        }
    }
}
