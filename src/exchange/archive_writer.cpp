/*
 * Wraps libzip so that an archive is collected first and written in one go. The add functions turn
 * files or memory into libzip sources and register them as entries; finish() then makes libzip
 * read, compress and write them, with progress and cancellation. Errors from libzip are thrown by
 * fail(), which prefers the reason recorded for the target file. After a successful finish(), the
 * writer must not be used again.
 */
#include "exchange/archive_writer.h"

#include "exchange/zip_file_source.h"

#include <zip.h>

#include <vector>

using namespace Qt::StringLiterals;

ArchiveWriter::ArchiveWriter(const QString& path, Packing packing) : packing_(packing) {
    zip_error_t error;
    zip_error_init(&error);
    zip_source_t* const target = make_zip_target(path, &reason_);
    archive_ = target ? zip_open_from_source(target, ZIP_CREATE | ZIP_TRUNCATE, &error) : nullptr;
    if (archive_) return;
    // libzip takes over the target only if opening succeeds.
    if (target) zip_source_free(target);
    fail(zip_error_strerror(&error));
}

ArchiveWriter::~ArchiveWriter() {
    // Still set if finish() wasn't called or failed. Discarding drops the entries without writing
    // the archive.
    if (archive_) zip_discard(archive_);
}

void ArchiveWriter::fail(const char* reason) const {
    throw TaskFailure(TaskError::File, reason_.isEmpty() ? QString::fromUtf8(reason) : reason_);
}

bool ArchiveWriter::is_empty() const { return zip_get_num_entries(archive_, 0) == 0; }

void ArchiveWriter::add(const QString& name, zip_source_t* content) {
    const zip_int64_t entry =
        content ? zip_file_add(archive_, name.toUtf8().constData(), content, ZIP_FL_ENC_UTF_8) : -1;
    // zip_file_add() takes ownership of the source only on success, so after a failure it has to
    // be freed here.
    if (entry < 0 && content) zip_source_free(content);
    const zip_uint32_t level = packing_ == Packing::Fast ? 1 : 0;  // 1 is the fastest level, 0 stands for the default
    if (entry < 0 || zip_set_file_compression(archive_, zip_uint64_t(entry), ZIP_CM_DEFLATE, level) < 0)
        fail(zip_strerror(archive_));
}

void ArchiveWriter::add_file(const QString& name, const QString& path) { add(name, make_zip_file_source(path)); }

void ArchiveWriter::add_bytes(const QString& name, QByteArrayView bytes) {
    // The final 0 tells libzip not to free the bytes, which remain the caller's.
    add(name, zip_source_buffer(archive_, bytes.data(), zip_uint64_t(bytes.size()), 0));
}

void ArchiveWriter::add_pieces(const QString& name, const QByteArrayList& bytes) {
    std::vector<zip_buffer_fragment_t> pieces;
    for (const QByteArray& piece : bytes) {
        if (piece.isEmpty()) continue;  // an empty fragment would make libzip read invalid memory
        pieces.push_back({reinterpret_cast<zip_uint8_t*>(const_cast<char*>(piece.data())), zip_uint64_t(piece.size())});
    }
    // libzip copies the list of fragments, so `pieces` may go out of scope, but not the bytes they
    // point to.
    add(name, zip_source_buffer_fragment(archive_, pieces.data(), pieces.size(), 0));
}

void ArchiveWriter::finish(const TaskControl& control) {
    constexpr int STEPS = 1000;
    auto* const callback_state = const_cast<TaskControl*>(&control);
    zip_register_progress_callback_with_state(
        archive_, 1.0 / STEPS,
        [](zip_t*, double part, void* state) {
            // `part` runs from 0 to 1, so 0.25 is reported as 250 of 1000.
            static_cast<const TaskControl*>(state)->report(int(part * STEPS), STEPS);
        },
        nullptr, callback_state);
    zip_register_cancel_callback_with_state(
        archive_,
        [](zip_t*, void* state) { return int(static_cast<const TaskControl*>(state)->stop.stop_requested()); }, nullptr,
        callback_state);
    if (zip_close(archive_) == 0) {
        // A successful zip_close() has freed the archive, and the destructor must not discard it
        // again. After a failure it still exists, and the destructor takes care of it.
        archive_ = nullptr;
        return;
    }
    // Cancelling also makes zip_close() fail. This check comes first, so that it isn't reported as
    // a file error.
    control.throw_if_cancelled();
    fail(zip_strerror(archive_));
}
