#include "store/zip_archive.h"

#include "foundation/task_result.h"

#include <QFile>
#include <QFileInfo>

#include <zip.h>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

/// Lets the library read through QFile, which knows every system's file names.
zip_int64_t read_source(void* user, void* data, zip_uint64_t length, zip_source_cmd_t command) {
    QFile& file = *static_cast<QFile*>(user);
    switch (command) {
        case ZIP_SOURCE_OPEN:
            return file.seek(0) ? 0 : -1;
        case ZIP_SOURCE_READ:
            return file.read(static_cast<char*>(data), qint64(length));
        case ZIP_SOURCE_TELL:
            return file.pos();
        case ZIP_SOURCE_SEEK: {
            const zip_int64_t target = zip_source_seek_compute_offset(zip_uint64_t(file.pos()),
                                                                      zip_uint64_t(file.size()), data, length, nullptr);
            return target >= 0 && file.seek(target) ? 0 : -1;
        }
        case ZIP_SOURCE_STAT: {
            auto* const stat = static_cast<zip_stat_t*>(data);
            zip_stat_init(stat);
            stat->valid = ZIP_STAT_SIZE;
            stat->size = zip_uint64_t(file.size());
            return sizeof(*stat);
        }
        case ZIP_SOURCE_ERROR: {
            zip_error_t error;
            zip_error_init(&error);
            zip_error_set(&error, ZIP_ER_READ, 0);
            return zip_error_to_data(&error, data, length);
        }
        case ZIP_SOURCE_SUPPORTS:
            return zip_source_make_command_bitmap(ZIP_SOURCE_OPEN, ZIP_SOURCE_READ, ZIP_SOURCE_CLOSE, ZIP_SOURCE_STAT,
                                                  ZIP_SOURCE_ERROR, ZIP_SOURCE_SEEK, ZIP_SOURCE_TELL, ZIP_SOURCE_FREE,
                                                  -1);
        case ZIP_SOURCE_CLOSE:
        case ZIP_SOURCE_FREE:
            return 0;
        default:
            return -1;
    }
}

[[noreturn]] void fail(const zip_error_t* error) {
    const int code = zip_error_code_zip(error);
    if (code == ZIP_ER_NOPASSWD || code == ZIP_ER_WRONGPASSWD)
        throw TaskFailure(u"Password"_s, u"The file is protected with a password."_s);
    throw TaskFailure(u"Damaged"_s, u"The archive is damaged (%1)."_s.arg(
                                        QString::fromUtf8(zip_error_strerror(const_cast<zip_error_t*>(error)))));
}

/// One member while it is unpacked.
class Member {
public:
    Member(zip* archive, qsizetype index) : archive_(archive), file_(zip_fopen_index(archive, zip_uint64_t(index), 0)) {
        if (!file_) fail(zip_get_error(archive_));
    }
    ~Member() { zip_fclose(file_); }
    Q_DISABLE_COPY_MOVE(Member)

    /// Nothing at the end. The library compares the checksum there.
    QByteArrayView next() {
        const zip_int64_t count = zip_fread(file_, buffer_.data(), zip_uint64_t(buffer_.size()));
        if (count < 0) fail(zip_file_get_error(file_));
        return QByteArrayView(buffer_).first(count);
    }

private:
    zip* const archive_;
    zip_file_t* const file_;
    QByteArray buffer_ = QByteArray(256 * 1024, Qt::Uninitialized);
};

}  // namespace

void ZipArchive::Close::operator()(zip* archive) const { zip_discard(archive); }

ZipArchive::ZipArchive(const QString& path) : file_(std::make_unique<QFile>(path)) {
    if (!QFileInfo(path).isFile() || !file_->open(QIODevice::ReadOnly)) {
        throw TaskFailure(u"File"_s, u"The file could not be opened: "_s + file_->errorString());
    }
    zip_error_t error;
    zip_error_init(&error);
    zip_source_t* const source = zip_source_function_create(read_source, file_.get(), &error);
    if (source) archive_.reset(zip_open_from_source(source, ZIP_RDONLY, &error));
    if (!archive_) {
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

QByteArray ZipArchive::read(qsizetype member, qsizetype most) const {
    Member source(archive_.get(), member);
    QByteArray bytes;
    for (QByteArrayView part = source.next(); !part.isEmpty(); part = source.next()) {
        if (bytes.size() + part.size() > most) throw TaskFailure(u"TooLarge"_s, u"The file is too large."_s);
        bytes.append(part);
    }
    return bytes;
}

void ZipArchive::extract(qsizetype member, QIODevice& target, qint64 most, const std::stop_token& stop) const {
    Member source(archive_.get(), member);
    qint64 written = 0;
    for (QByteArrayView part = source.next(); !part.isEmpty(); part = source.next()) {
        if (stop.stop_requested()) throw TaskFailure(TaskError::CANCELLED, u"It was cancelled."_s);
        written += part.size();
        if (written > most) throw TaskFailure(u"TooLarge"_s, u"The file is too large."_s);
        if (target.write(part.data(), part.size()) != part.size()) throw TaskFailure(u"File"_s, target.errorString());
    }
}
