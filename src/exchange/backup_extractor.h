#pragma once

#include "exchange/restore.h"

class ZipArchive;

/// Extractor that unpacks items of a backup into a separate folder and checks them. Leaves out damaged items, but
/// unpacks the others.
class BackupExtractor {
public:
    BackupExtractor(const ZipArchive& archive, const QString& folder, const TaskControl& control)
        : archive_(archive), folder_(folder), control_(control) {}

    restore::UnpackedBackup run(const QList<BackupItem>& items, const restore::AdaptSettings& adapt);

private:
    bool unpack(const BackupItem& item);
    void unpack_member(qsizetype member, const QString& target, qint64 max_size);
    void prepare(const BackupItem& item, const restore::AdaptSettings& adapt) const;
    void remove(const BackupItem& item) const;

    const ZipArchive& archive_;
    const QString folder_;
    const TaskControl& control_;
};
