#include "exchange/restore.h"

#include "exchange/zip_archive.h"
#include "foundation/app_paths.h"
#include "foundation/debug_log.h"
#include "foundation/files.h"
#include "foundation/json.h"
#include "foundation/settings.h"
#include "foundation/settings_format.h"
#include "foundation/settings_lines.h"
#include "store/card_store.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QSaveFile>

#include <limits>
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

// --- Unpacking -------------------------------------------------------------------------------------------------------

/// Where a member goes below the folder for the new items; empty when it belongs to none of the chosen ones.
QString target_of(const QString& member, const QList<BackupItem>& items) {
    QStringList parts = QString(member).replace(u'\\', u'/').split(u'/');
    const auto item = std::ranges::find(items, parts.first(), &BackupItem::file_name);
    if (item == items.end()) return {};
    if (item->kind != BackupItem::BrowserProfile) return parts.size() == 1 ? parts.first() : QString();
    parts.removeIf([](const QString& part) { return part.isEmpty() || part == u"." || part == u".."; });
    if (!std::ranges::all_of(parts, files::is_possible_name))
        fail(u"The backup holds a name that cannot be stored: "_s + member);
    return parts.size() == 1 ? QString() : parts.join(u'/');  // no file in the place of the folder
}

void unpack_member(const ZipArchive& archive, qsizetype member, const QString& target, const TaskControl& control) {
    make_folder(QFileInfo(target).path());
    const auto write_to = [&](QFileDevice& file) {
        if (!file.open(QIODevice::WriteOnly)) fail(file.errorString());
        archive.extract(member, file, std::numeric_limits<qint64>::max(), control.stop);
    };
    if (QFileInfo(target).path() == new_folder()) {
        // On the disk before the present one goes: a power cut must not cost both.
        QSaveFile file(target);
        write_to(file);
        if (QString reason; !files::commit(file, &reason)) fail(reason);
    } else {
        QFile file(target);  // one of thousands, for which the disk would take minutes
        write_to(file);
        if (!file.flush()) fail(file.errorString());
    }
    files::make_private(target);
}

/// Nothing reads the file before the lines are gone that could do harm.
void prepare_settings(const QString& path, const restore::AdaptSettings& adapt) {
    QFile file(path);
    if (!files::open_to_read(file)) fail(file.errorString());
    const QByteArray text = file.readAll();
    file.close();
    const QByteArray lines = settings_lines(text);
    QString reason;
    if (lines != text && !files::write_atomically(path, lines, &reason)) fail(reason);
    QSettings settings(path, settings_format());
    adapt(settings);
    if (!write_settings(settings)) fail(u"The restored settings could not be written."_s);
}

void check(const BackupItem& item, const QString& path) {
    const auto refuse = [&](const QString& reason) {
        fail(u"%1 in the backup is damaged: %2"_s.arg(item.name, reason));
    };
    if (item.kind == BackupItem::Cards) {
        try {
            check_card_store(path);
        } catch (const std::exception& error) {
            refuse(QString::fromUtf8(error.what()));
        }
    } else if (item.kind != BackupItem::BrowserProfile && item.kind != BackupItem::Settings) {
        QFile file(path);
        if (!files::open_to_read(file) || !json::try_parse(file.readAll()).is_object())
            refuse(u"it holds no JSON object."_s);
    }
}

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

QList<BackupItem> unpack(const QString& archive_path, const QList<BackupItem>& items, const AdaptSettings& adapt,
                         const TaskControl& control) {
    remove_leftovers();
    QDir().rmdir(old_folder());
    if (QFileInfo::exists(old_folder()) || QFileInfo::exists(done_folder()) || !remove_folder(new_folder()))
        fail(u"An earlier restore is not cleaned up yet. Please restart the program and try again."_s);
    const ZipArchive archive(archive_path);
    try {
        make_folder(new_folder());
        files::make_private(new_folder());
        bool has_any = false;
        for (qsizetype member = 0; member < archive.names().size(); ++member) {
            const QString& name = archive.names()[member];
            const QString target = target_of(name, items);
            if (!target.isEmpty() && !name.endsWith(u'/') && !archive.is_link(member)) {
                unpack_member(archive, member, QDir(new_folder()).filePath(target), control);
                has_any = true;
            }
            control.report(int(member) + 1, int(archive.names().size()));
        }
        if (!has_any) fail(u"The selected items were not found in this backup file."_s);
        QList<BackupItem> missing;
        for (const BackupItem& item : items) {
            const QString path = QDir(new_folder()).filePath(item.file_name());
            if (!QFileInfo::exists(path))
                missing.append(item);
            else if (item.kind == BackupItem::Settings)
                prepare_settings(path, adapt);
            else
                check(item, path);
        }
        return missing;
    } catch (...) {
        remove_folder(new_folder());
        throw;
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
