#pragma once

#include "foundation/background_task.h"

#include <QByteArrayList>
#include <QString>

struct zip;
struct zip_source;

/// Writer for a ZIP archive. Replaces an existing file only once the archive is complete. Throws a TaskFailure on
/// failure.
class ArchiveWriter {
public:
    enum class Packing { Small, Fast };

    explicit ArchiveWriter(const QString& path, Packing packing = Packing::Small);
    ~ArchiveWriter();
    Q_DISABLE_COPY_MOVE(ArchiveWriter)

    bool is_empty() const;
    void add_file(const QString& name, const QString& path);
    /// Adds a file whose content is `bytes`, which must stay valid until finish() returns.
    void add_bytes(const QString& name, QByteArrayView bytes);
    /// Adds a file that consists of the arrays in `bytes`, which must stay valid until finish() returns.
    void add_pieces(const QString& name, const QByteArrayList& bytes);

    /// Writes the archive. Only this call reads the files passed to add_file(), so they must still exist.
    void finish(const TaskControl& control);

private:
    void add(const QString& name, zip_source* content);
    [[noreturn]] void fail(const char* reason) const;

    zip* archive_ = nullptr;
    const Packing packing_;
    QString reason_;  ///< why writing to the archive's file failed; empty if it didn't
};
