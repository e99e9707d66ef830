#include "store/zip_file_source.h"

#include <QFile>
#include <QFileInfo>
#include <QSaveFile>

#include <zip.h>

#include <cerrno>
#include <memory>

namespace {

struct Source {
    QString path;
    std::unique_ptr<QFile> reading = {};
    std::unique_ptr<QSaveFile> writing = {};
    bool is_target = false;
    int error = ZIP_ER_READ;

    QFileDevice& file() const { return writing ? static_cast<QFileDevice&>(*writing) : *reading; }
};

zip_int64_t stat(const Source& source, void* data) {
    const QFileInfo info(source.path);
    auto* const stat = static_cast<zip_stat_t*>(data);
    zip_stat_init(stat);
    stat->valid = ZIP_STAT_SIZE | ZIP_STAT_MTIME;
    stat->size = zip_uint64_t(info.size());
    stat->mtime = time_t(info.lastModified().toSecsSinceEpoch());
    return sizeof(*stat);
}

bool seek(QFileDevice& file, void* data, zip_uint64_t length) {
    const zip_int64_t target =
        zip_source_seek_compute_offset(zip_uint64_t(file.pos()), zip_uint64_t(file.size()), data, length, nullptr);
    return target >= 0 && file.seek(target);
}

zip_int64_t tell_error(const Source& source, void* data, zip_uint64_t length) {
    zip_error_t error;
    zip_error_init(&error);
    zip_error_set(&error, source.error, source.is_target && source.error == ZIP_ER_READ ? ENOENT : 0);
    return zip_error_to_data(&error, data, length);
}

zip_int64_t answer(void* user, void* data, zip_uint64_t length, zip_source_cmd_t command) {
    Source& source = *static_cast<Source*>(user);
    const auto done = [](bool worked) { return zip_int64_t(worked ? 0 : -1); };
    switch (command) {
        case ZIP_SOURCE_OPEN:
            source.reading = std::make_unique<QFile>(source.path);
            return done(source.reading->open(QIODevice::ReadOnly));
        case ZIP_SOURCE_READ:
            return source.reading->read(static_cast<char*>(data), qint64(length));
        case ZIP_SOURCE_CLOSE:
            source.reading.reset();
            return 0;
        case ZIP_SOURCE_STAT:
            return source.is_target ? -1 : stat(source, data);  // whatever has this name now is to be replaced
        case ZIP_SOURCE_ERROR:
            return tell_error(source, data, length);
        case ZIP_SOURCE_TELL:
        case ZIP_SOURCE_TELL_WRITE:
            return source.file().pos();
        case ZIP_SOURCE_SEEK:
        case ZIP_SOURCE_SEEK_WRITE:
            return done(seek(source.file(), data, length));
        case ZIP_SOURCE_BEGIN_WRITE:
            source.error = ZIP_ER_WRITE;
            source.writing = std::make_unique<QSaveFile>(source.path);
            return done(source.writing->open(QIODevice::WriteOnly));
        case ZIP_SOURCE_WRITE:
            return source.writing->write(static_cast<const char*>(data), qint64(length));
        case ZIP_SOURCE_COMMIT_WRITE:
            return done(source.writing->flush() && source.writing->commit());
        case ZIP_SOURCE_ROLLBACK_WRITE:
            source.writing.reset();
            return 0;
        case ZIP_SOURCE_FREE:
            delete &source;
            return 0;
        case ZIP_SOURCE_SUPPORTS: {
            const zip_int64_t reading =
                zip_source_make_command_bitmap(ZIP_SOURCE_OPEN, ZIP_SOURCE_READ, ZIP_SOURCE_CLOSE, ZIP_SOURCE_STAT,
                                               ZIP_SOURCE_ERROR, ZIP_SOURCE_SEEK, ZIP_SOURCE_TELL, ZIP_SOURCE_FREE, -1);
            const zip_int64_t writing = zip_source_make_command_bitmap(
                ZIP_SOURCE_BEGIN_WRITE, ZIP_SOURCE_WRITE, ZIP_SOURCE_COMMIT_WRITE, ZIP_SOURCE_ROLLBACK_WRITE,
                ZIP_SOURCE_SEEK_WRITE, ZIP_SOURCE_TELL_WRITE, ZIP_SOURCE_REMOVE, -1);
            return source.is_target ? reading | writing : reading;
        }
        default:
            return -1;
    }
}

zip_source* make(std::unique_ptr<Source> source) {
    zip_error_t error;
    zip_error_init(&error);
    zip_source* const made = zip_source_function_create(answer, source.get(), &error);
    if (made) source.release();  // the library frees it with its last word
    return made;
}

}  // namespace

zip_source* make_zip_file_source(const QString& path) { return make(std::make_unique<Source>(Source{.path = path})); }

zip_source* make_zip_target(const QString& path) {
    return make(std::make_unique<Source>(Source{.path = path, .is_target = true}));
}
