/*
 * Lets libzip read and write files through Qt, so that opening and replacing files follows the
 * rules of this program. libzip sends commands to on_command(), whose state is a Source allocated
 * for each archive file. Reading goes open, read or seek, close; writing goes begin, write or
 * seek, then commit or roll back. A target uses QSaveFile, so the existing file stays untouched
 * until the commit. Failures return -1, after which libzip asks for the details with
 * ZIP_SOURCE_ERROR.
 */
#include "exchange/zip_file_source.h"

#include "foundation/files.h"

#include <QFile>
#include <QFileInfo>
#include <QSaveFile>

#include <zip.h>

#include <cerrno>
#include <memory>

using namespace Qt::StringLiterals;

namespace {

struct Source {
    QString path;
    std::unique_ptr<QFile> reading = {};
    std::unique_ptr<QSaveFile> writing = {};
    bool is_target = false;
    QString* reason = nullptr;  ///< receives the reason if writing fails; null for a file that is only read
    // Code reported for ZIP_SOURCE_ERROR; changes to ZIP_ER_WRITE once writing begins.
    int error = ZIP_ER_READ;

    // The file being written takes precedence, so that the commands for seeking and telling can
    // share this. One of the two files must be open.
    QFileDevice& file() const { return writing ? static_cast<QFileDevice&>(*writing) : *reading; }
};

zip_int64_t stat(const Source& source, void* data) {
    const QFileInfo info(source.path);
    auto* const stat = static_cast<zip_stat_t*>(data);
    zip_stat_init(stat);
    // libzip uses only the fields flagged here, so a field that is added below needs its flag too.
    stat->valid = ZIP_STAT_SIZE | ZIP_STAT_MTIME;
    stat->size = zip_uint64_t(info.size());
    stat->mtime = time_t(info.lastModified().toSecsSinceEpoch());
    return sizeof(*stat);
}

bool seek(QFileDevice& file, void* data, zip_uint64_t length) {
    // Resolves libzip's offset, which may be relative to the start, the current position or the
    // end of the file, to an absolute position. The result is negative if the request is invalid
    // or leaves the file.
    const zip_int64_t target =
        zip_source_seek_compute_offset(zip_uint64_t(file.pos()), zip_uint64_t(file.size()), data, length, nullptr);
    return target >= 0 && file.seek(target);
}

/// Converts the success of a write operation to libzip's result code. Stores the reason for the first failure, because
/// libzip doesn't report it.
zip_int64_t write_result(const Source& source, bool is_successful, const QString& reason = {}) {
    if (!is_successful && source.reason->isEmpty())
        *source.reason = reason.isEmpty() ? source.writing->errorString() : reason;
    return is_successful ? 0 : -1;
}

zip_int64_t commit(const Source& source) {
    QString reason;
    // `reason` is passed by reference and read only inside write_result(), so it contains what
    // commit() stored, whatever the order in which the arguments are evaluated. If it is still
    // empty, the file's own error text is used.
    return write_result(source, files::commit(*source.writing, &reason), reason);
}

zip_int64_t read_error(const Source& source, void* data, zip_uint64_t length) {
    zip_error_t error;
    zip_error_init(&error);
    // For a target that isn't being written yet, a read error with ENOENT tells libzip that the
    // file doesn't exist, so it creates a new archive. This belongs together with the failing
    // ZIP_SOURCE_STAT; any other code would make opening the target fail.
    zip_error_set(&error, source.error, source.is_target && source.error == ZIP_ER_READ ? ENOENT : 0);
    return zip_error_to_data(&error, data, length);
}

zip_int64_t on_command(void* state, void* data, zip_uint64_t length, zip_source_cmd_t command) {
    Source& source = *static_cast<Source*>(state);
    const auto result = [](bool is_successful) { return zip_int64_t(is_successful ? 0 : -1); };
    switch (command) {
        case ZIP_SOURCE_OPEN:
            source.reading = std::make_unique<QFile>(source.path);
            return result(files::open_for_reading(*source.reading));
        case ZIP_SOURCE_READ:
            // QFile's results already match what libzip expects: the number of bytes, 0 at the end
            // and -1 for an error.
            return source.reading->read(static_cast<char*>(data), qint64(length));
        case ZIP_SOURCE_CLOSE:
            source.reading.reset();
            return 0;
        case ZIP_SOURCE_STAT:
            return source.is_target ? -1 : stat(source, data);  // hide an existing target, which will be replaced
        case ZIP_SOURCE_ERROR:
            return read_error(source, data, length);
        case ZIP_SOURCE_TELL:
        case ZIP_SOURCE_TELL_WRITE:
            return source.file().pos();
        case ZIP_SOURCE_SEEK:
            return result(seek(source.file(), data, length));
        case ZIP_SOURCE_SEEK_WRITE:
            return write_result(source, seek(source.file(), data, length), files::DISK_FULL);
        case ZIP_SOURCE_BEGIN_WRITE:
            source.error = ZIP_ER_WRITE;
            source.writing = std::make_unique<QSaveFile>(source.path);
            return write_result(source, source.writing->open(QIODevice::WriteOnly));
        case ZIP_SOURCE_WRITE:
            // Accepts only a complete write. A partial one counts as a full disk.
            if (source.writing->write(static_cast<const char*>(data), qint64(length)) == qint64(length))
                return zip_int64_t(length);
            return write_result(source, false, files::DISK_FULL);
        case ZIP_SOURCE_COMMIT_WRITE:
            return commit(source);
        case ZIP_SOURCE_ROLLBACK_WRITE:
            // Destroying a QSaveFile without a commit discards its temporary file and keeps the
            // old one.
            source.writing.reset();
            return 0;
        case ZIP_SOURCE_FREE:
            // `source` is invalid from here on, so nothing may use it after this.
            delete &source;
            return 0;
        case ZIP_SOURCE_SUPPORTS: {
            const zip_int64_t reading =
                zip_source_make_command_bitmap(ZIP_SOURCE_OPEN, ZIP_SOURCE_READ, ZIP_SOURCE_CLOSE, ZIP_SOURCE_STAT,
                                               ZIP_SOURCE_ERROR, ZIP_SOURCE_SEEK, ZIP_SOURCE_TELL, ZIP_SOURCE_FREE, -1);
            const zip_int64_t writing = zip_source_make_command_bitmap(
                ZIP_SOURCE_BEGIN_WRITE, ZIP_SOURCE_WRITE, ZIP_SOURCE_COMMIT_WRITE, ZIP_SOURCE_ROLLBACK_WRITE,
                ZIP_SOURCE_SEEK_WRITE, ZIP_SOURCE_TELL_WRITE, ZIP_SOURCE_REMOVE, -1);
            // Only a target announces the commands for writing, so libzip treats other sources as
            // read-only. The -1 in both lists marks their end.
            return source.is_target ? reading | writing : reading;
        }
        default:
            return -1;
    }
}

zip_source* make(std::unique_ptr<Source> source) {
    zip_error_t error;
    zip_error_init(&error);
    // If this fails, the unique pointer still owns the object and deletes it, and the caller gets
    // null.
    zip_source* const created = zip_source_function_create(on_command, source.get(), &error);
    if (created) source.release();  // libzip now owns the object: on_command() deletes it at ZIP_SOURCE_FREE
    return created;
}

}  // namespace

zip_source* make_zip_file_source(const QString& path) { return make(std::make_unique<Source>(Source{.path = path})); }

zip_source* make_zip_target(const QString& path, QString* reason) {
    return make(std::make_unique<Source>(Source{.path = path, .is_target = true, .reason = reason}));
}
