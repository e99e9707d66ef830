#pragma once

#include <QByteArray>
#include <QString>

#include <map>
#include <vector>

/// Compound file: named streams in one file, the container format of older Office documents. The whole file is kept in
/// memory.
class CompoundFile {
public:
    explicit CompoundFile(const QString& path);  ///< throws a TaskFailure if the file can't be read

    bool has(const QString& name) const { return streams_.contains(name.toLower()); }
    QByteArray read(const QString& name) const;  ///< returns a stream's content; names are not case-sensitive

private:
    struct Stream {
        quint32 start = 0;
        quint64 size = 0;
    };

    QByteArrayView sector(quint32 number) const;
    std::vector<quint32> read_table(const QByteArray& bytes) const;
    QByteArray read_chain(quint32 start) const;
    void read_directory(quint32 start);

    QByteArray bytes_;
    int sector_size_ = 512;
    quint64 small_stream_limit_ = 4096;
    std::vector<quint32> next_sector_;
    std::vector<quint32> next_small_sector_;
    QByteArray small_sectors_;
    std::map<QString, Stream> streams_;
};
