#include "exchange/restore.h"

#include "exchange/backup_extractor.h"
#include "exchange/file_failure.h"
#include "exchange/zip_archive.h"
#include "foundation/app_paths.h"
#include "foundation/debug_log.h"
#include "foundation/files.h"
#include "store/database/store_recovery.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>

#include <mutex>

using namespace Qt::StringLiterals;

namespace {

QString data_path(const QString& name) { return QDir(AppPaths::UPLOADER_DIR()).filePath(name); }

/// Suffix of folders that are no longer needed and may be deleted at any time.
const QString OBSOLETE = u".done"_s;

// Keep these folders in the data folder: moving files within a disk is instant, whatever their size.
QString new_folder() { return data_path(u"restore-new"_s); }
QString old_folder() { return data_path(u"restore-old"_s); }
QString done_folder() { return old_folder() + OBSOLETE; }

/// Suffix of empty marker files in old_folder(). For example, "data.db.absent" records that the user had no file
/// "data.db" before the restore.
const QString ABSENT = u".absent"_s;

void move(const QString& from, const QString& to) {
    QString reason;
    if (!files::move(from, to, &reason))
        throw_file_failure(u"%1 could not be moved: %2"_s.arg(QFileInfo(from).fileName(), reason));
}

void make_folder(const QString& path) {
    if (!QDir().mkpath(path)) throw_file_failure(u"The folder %1 could not be created."_s.arg(path));
}

bool remove_folder(const QString& path) {
    const bool is_removed = QDir(path).removeRecursively();
    if (!is_removed) log_warning(u"%1 could not be removed."_s.arg(path));
    return is_removed;
}

/// Renames the folder of unpacked files to mark it as obsolete, which is faster than deleting it. If that fails, the
/// folder remains until the next start of the program or the next restore.
void discard_new_folder() { files::move(new_folder(), new_folder() + OBSOLETE); }

// --- Replacing the files ---------------------------------------------------------------------------------------------

/// Returns all files that a restore replaces or removes for an item. For the database, these include its journals and
/// pending changes: if they remained, they would be applied to the restored database.
QStringList item_files(const QString& name) {
    if (name != QFileInfo(AppPaths::DB_FILE()).fileName()) return {name};
    return {name + u"-journal"_s, name + u"-wal"_s, name + u"-shm"_s, name + u".waiting"_s, name};
}

/// Moves the user's current file, if any, to old_folder(), and puts the unpacked file, if any, in its place.
void replace_file(const QString& name) {
    const QString current = data_path(name);
    const QString previous = QDir(old_folder()).filePath(name);
    const QString unpacked = QDir(new_folder()).filePath(name);
    if (QFileInfo::exists(current)) {
        move(current, previous);
    } else {
        QFile marker(previous + ABSENT);
        if (!marker.open(QIODevice::WriteOnly)) throw_file_failure(marker.errorString());
    }
    if (QFileInfo::exists(unpacked)) move(unpacked, current);
}

/// Undoes replace_file(). `previous` is an entry of old_folder(): the file that was replaced, or an empty marker file
/// if there was none.
void put_back(const QFileInfo& previous) {
    const bool was_absent = previous.fileName().endsWith(ABSENT);
    const QString name = was_absent ? previous.fileName().chopped(ABSENT.size()) : previous.fileName();
    const QString restored = data_path(name);
    if (QFileInfo::exists(restored)) {
        const QString unpacked = QDir(new_folder()).filePath(name);
        QFile::remove(unpacked);
        remove_folder(unpacked);
        move(restored, unpacked);
    }
    if (was_absent)
        QFile::remove(previous.filePath());
    else
        move(previous.filePath(), restored);
}

/// Puts back all files that a restore has replaced. If the program ends before this function has finished, another call
/// puts back the remaining files.
void roll_back() {
    make_folder(new_folder());
    QStringList failures;
    for (const QFileInfo& previous :
         QDir(old_folder()).entryInfoList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot)) {
        try {
            put_back(previous);
        } catch (const TaskFailure& failure) {
            failures.append(failure.error().message);  // reported once the other files have been put back
        }
    }
    if (!failures.isEmpty())
        throw_file_failure(
            u"A restore was not completed, and some of your data could not be put back yet. Please start Vantrelle "
            "again. "_s +
            failures.join(u' '));
    if (!QDir().rmdir(old_folder())) log_warning(u"%1 could not be removed."_s.arg(old_folder()));
}

}  // namespace

namespace restore {

UnpackedBackup unpack(const QString& archive_path, const QList<BackupItem>& items, const AdaptSettings& adapt,
                      const TaskControl& control) {
    const ZipArchive archive(archive_path);
    // Opening the archive can take minutes. By now, the user may have cancelled this restore and started another.
    control.throw_if_cancelled();
    static std::mutex mutex;
    const std::unique_lock lock(mutex, std::try_to_lock);  // fails if a cancelled restore is still running
    remove_leftovers();
    QDir().rmdir(old_folder());
    if (!lock || is_rollback_pending() || QFileInfo::exists(done_folder()) || !remove_folder(new_folder()))
        throw_file_failure(
            u"An earlier restore has not finished cleaning up. Please restart Vantrelle and try again."_s);
    try {
        make_folder(new_folder());
        files::make_private(new_folder());
        UnpackedBackup unpacked = BackupExtractor(archive, new_folder(), control).run(items, adapt);
        control.throw_if_cancelled();
        return unpacked;
    } catch (...) {
        remove_folder(new_folder());
        throw;
    }
}

void merge_known_submissions(const KnownSubmissions& unsaved) {
    const QString current = AppPaths::DB_FILE();
    try {
        transfer_submissions(current, unsaved, QDir(new_folder()).filePath(QFileInfo(current).fileName()));
    } catch (const std::exception& error) {
        remove_folder(new_folder());
        throw_file_failure(QString::fromUtf8(error.what()));
    }
}

void replace_files() {
    try {
        make_folder(old_folder());
        for (const QString& item : QDir(new_folder()).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot))
            for (const QString& name : item_files(item)) replace_file(name);
        move(old_folder(), done_folder());
    } catch (const TaskFailure&) {
        roll_back();
        discard_new_folder();
        throw;
    }
    discard_new_folder();
}

bool is_rollback_pending() { return QFileInfo::exists(old_folder()); }

void roll_back_interrupted_restore() {
    if (is_rollback_pending()) {
        log_warning(u"The program ended while a backup was being restored. The previous data will be put back."_s);
        roll_back();
    }
    discard_new_folder();
}

void remove_leftovers() {
    static std::mutex mutex;
    const std::lock_guard lock(mutex);
    for (const QString& folder : {new_folder() + OBSOLETE, done_folder()})
        if (QFileInfo::exists(folder)) remove_folder(folder);
}

}  // namespace restore
