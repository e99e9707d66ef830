#include "exchange/restore.h"

#include "exchange/backup_extractor.h"
#include "exchange/zip_archive.h"
#include "foundation/app_paths.h"
#include "foundation/debug_log.h"
#include "foundation/files.h"
#include "store/database/readable_store.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>

#include <mutex>

using namespace Qt::StringLiterals;

namespace {

QString data_path(const QString& name) { return QDir(AppPaths::UPLOADER_DIR()).filePath(name); }

/// What ends so is of no use any more, and anybody may delete it at any time.
const QString DONE = u".done"_s;

// Beside the data, because only there a file changes its place at once, however large it is.
QString new_folder() { return data_path(u"restore-new"_s); }
QString old_folder() { return data_path(u"restore-old"_s); }
QString done_folder() { return old_folder() + DONE; }

/// In the place of a present file that there was not.
const QString ABSENT = u".absent"_s;

[[noreturn]] void fail(const QString& reason) { throw TaskFailure(TaskError::File, reason); }

void move(const QString& from, const QString& to) {
    QString reason;
    if (!files::move(from, to, &reason)) fail(u"%1 could not be moved: %2"_s.arg(QFileInfo(from).fileName(), reason));
}

void make_folder(const QString& path) {
    if (!QDir().mkpath(path)) fail(u"The folder %1 could not be created."_s.arg(path));
}

bool remove_folder(const QString& path) {
    const bool is_removed = QDir(path).removeRecursively();
    if (!is_removed) log_warning(u"%1 could not be removed."_s.arg(path));
    return is_removed;
}

/// At once, however much it holds. Where that fails, the next restore removes it.
void give_up_new_folder() { files::move(new_folder(), new_folder() + DONE); }

// --- The exchange ----------------------------------------------------------------------------------------------------

/// The database's journals go with it, and what it has to learn yet: the restored one must not meet those of another.
QStringList files_of(const QString& name) {
    if (name != QFileInfo(AppPaths::DB_FILE()).fileName()) return {name};
    return {name + u"-journal"_s, name + u"-wal"_s, name + u"-shm"_s, name + u".waiting"_s, name};
}

void put_in_place(const QString& name) {
    const QString present = data_path(name);
    const QString kept = QDir(old_folder()).filePath(name);
    const QString unpacked = QDir(new_folder()).filePath(name);
    if (QFileInfo::exists(present)) {
        move(present, kept);
    } else {
        QFile mark(kept + ABSENT);
        if (!mark.open(QIODevice::WriteOnly)) fail(mark.errorString());
    }
    if (QFileInfo::exists(unpacked)) move(unpacked, present);
}

void put_back(const QFileInfo& kept) {
    const bool was_absent = kept.fileName().endsWith(ABSENT);
    const QString name = was_absent ? kept.fileName().chopped(ABSENT.size()) : kept.fileName();
    const QString restored = data_path(name);
    if (QFileInfo::exists(restored)) {
        const QString back = QDir(new_folder()).filePath(name);
        QFile::remove(back);
        remove_folder(back);
        move(restored, back);
    }
    if (was_absent)
        QFile::remove(kept.filePath());
    else
        move(kept.filePath(), restored);
}

/// Safe to be interrupted and begun again at any point.
void undo() {
    make_folder(new_folder());
    QStringList failures;
    for (const QFileInfo& kept :
         QDir(old_folder()).entryInfoList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot)) {
        try {
            put_back(kept);
        } catch (const TaskFailure& failure) {
            failures.append(failure.error().message);  // the others need not wait for it
        }
    }
    if (!failures.isEmpty())
        fail(
            u"A restore was not completed, and some of your data could not be put back yet. Please start the program "
            "again. "_s +
            failures.join(u' '));
    if (!QDir().rmdir(old_folder())) log_warning(u"%1 could not be removed."_s.arg(old_folder()));
}

}  // namespace

namespace restore {

Unpacked unpack(const QString& archive_path, const QList<BackupItem>& items, const AdaptSettings& adapt,
                const TaskControl& control) {
    const ZipArchive archive(archive_path);
    control.throw_if_cancelled();  // it may have taken minutes, and another restore be under way
    static std::mutex mutex;
    const std::unique_lock alone(mutex, std::try_to_lock);  // one that was called off may still be busy
    remove_leftovers();
    QDir().rmdir(old_folder());
    if (!alone || QFileInfo::exists(old_folder()) || QFileInfo::exists(done_folder()) || !remove_folder(new_folder()))
        fail(u"An earlier restore is not cleaned up yet. Please restart the program and try again."_s);
    try {
        make_folder(new_folder());
        files::make_private(new_folder());
        Unpacked unpacked = Unpacking(archive, new_folder(), control).run(items, adapt);
        control.throw_if_cancelled();
        return unpacked;
    } catch (...) {
        remove_folder(new_folder());
        throw;
    }
}

void keep_online_facts(const OnlineFacts& unsaved) {
    const QString present = AppPaths::DB_FILE();
    try {
        take_over_online_facts(present, unsaved, QDir(new_folder()).filePath(QFileInfo(present).fileName()));
    } catch (const std::exception& error) {
        remove_folder(new_folder());
        fail(QString::fromUtf8(error.what()));
    }
}

void exchange() {
    try {
        make_folder(old_folder());
        for (const QString& item : QDir(new_folder()).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot))
            for (const QString& name : files_of(item)) put_in_place(name);
        move(old_folder(), done_folder());
    } catch (const TaskFailure&) {
        undo();
        give_up_new_folder();
        throw;
    }
    give_up_new_folder();
}

void undo_interrupted_exchange() {
    if (QFileInfo::exists(old_folder())) {
        log_warning(u"The program ended while a backup was being restored. The data from before it are put back."_s);
        undo();
    }
    give_up_new_folder();
}

void remove_leftovers() {
    static std::mutex mutex;
    const std::lock_guard one_at_a_time(mutex);
    for (const QString& folder : {new_folder() + DONE, done_folder()})
        if (QFileInfo::exists(folder)) remove_folder(folder);
}

}  // namespace restore
