#pragma once

#include "foundation/background_task.h"

#include <QByteArrayList>
#include <QString>

struct zip;
struct zip_source;

/// Writes a ZIP archive, which replaces an older file only when it is complete. Throws a TaskFailure.
class ArchiveWriter {
public:
    enum class Packing { Small, Fast };

    explicit ArchiveWriter(const QString& path, Packing packing = Packing::Small);
    ~ArchiveWriter();
    Q_DISABLE_COPY_MOVE(ArchiveWriter)

    bool is_empty() const;
    void add_file(const QString& name, const QString& path);
    void add_bytes(const QString& name, QByteArrayView bytes);          ///< they must stay until the end
    void add_pieces(const QString& name, const QByteArrayList& bytes);  ///< one member out of many; they must stay, too

    /// Only now the files are read and the archive is written.
    void finish(const TaskControl& control);

private:
    void add(const QString& name, zip_source* content);
    [[noreturn]] void fail(const char* reason) const;

    zip* archive_ = nullptr;
    const Packing packing_;
    QString reason_;  ///< why the file could not be written
};
