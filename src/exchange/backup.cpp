#include "exchange/backup.h"

#include "exchange/archive_writer.h"
#include "exchange/file_failure.h"
#include "foundation/app_paths.h"
#include "foundation/debug_log.h"
#include "foundation/files.h"
#include "foundation/json.h"
#include "foundation/settings_format.h"
#include "foundation/settings_repair.h"
#include "store/database/database_manager.h"

#include <QDir>
#include <QDirIterator>
#include <QFileInfo>

#include <mutex>
#include <optional>

using namespace Qt::StringLiterals;

namespace {

/// Returns the content of the item's file without the private settings; nullopt if the file can't be used.
std::optional<QByteArray> read(const BackupItem& item, const QStringList& private_settings) {
    QFile file(item.path);
    const bool is_open = files::open_for_reading(file);
    const QByteArray bytes = file.readAll();
    if (const QString damage = is_open ? item.find_damage(bytes) : file.errorString(); !damage.isEmpty()) {
        log_warning(u"%1 was left out of the backup: %2"_s.arg(item.file_name(), damage));
        return std::nullopt;
    }
    if (item.kind != BackupItem::Settings) return bytes;
    const std::optional<QByteArray> settings = without_settings(bytes, private_settings);
    if (!settings) throw_file_failure(u"There is not enough disk space to prepare the settings."_s);
    return settings;
}

/// Temporary copy of the card database. It is created in the database's folder, where the program deletes leftover
/// copies when it starts. If that is impossible, for example on a full disk, the copy is created beside the archive.
class CardsCopy {
public:
    CardsCopy(const QString& cards_file, const QString& archive) {
        // Without the lock, don't copy to the database's folder: another backup is still running and may have its
        // own copy there, under the same name.
        if (lock_.owns_lock() && copy(cards_file, backup_copy_path(cards_file)).isNull()) return;
        const QString problem = copy(cards_file, archive + u".listings.new"_s);
        if (!problem.isNull()) throw_unreadable(problem);
    }
    ~CardsCopy() { QFile::remove(path_); }
    CardsCopy(const CardsCopy&) = delete;
    CardsCopy& operator=(const CardsCopy&) = delete;

    const QString& path() const { return path_; }

private:
    /// Copies the database to `path`. Returns null on success, or an error message if copying to another path may still
    /// succeed. Throws a TaskFailure if no path would help, because the database is locked or was saved by a newer
    /// version of the program.
    QString copy(const QString& cards_file, const QString& path) {
        try {
            copy_card_store(cards_file, path);
            path_ = path;
            return {};
        } catch (const StoreUnavailable& error) {
            QFile::remove(path);
            throw_unreadable(QString::fromUtf8(error.what()));
        } catch (const std::exception& error) {
            QFile::remove(path);
            return QString::fromUtf8(error.what());
        }
    }
    [[noreturn]] static void throw_unreadable(const QString& reason) {
        throw_file_failure(u"The listings could not be read: "_s + reason);
    }

    static inline std::mutex mutex_;
    const std::unique_lock<std::mutex> lock_{mutex_, std::try_to_lock};
    QString path_;
};

}  // namespace

QString BackupItem::file_name() const { return QFileInfo(path).fileName(); }

QString BackupItem::find_damage(const QByteArray& bytes) const {
    if (kind != Settings) return json::try_parse(bytes).is_object() ? QString() : u"it contains no JSON object."_s;
    const bool has_settings = bytes.trimmed().isEmpty() || !remove_invalid_lines(bytes).trimmed().isEmpty();
    return has_settings ? QString() : u"it contains no settings."_s;
}

const QList<BackupItem>& backup_items() {
    static const QList<BackupItem> items{
        {u"Database"_s, AppPaths::DB_FILE(), BackupItem::Cards},
        {u"Price Defaults"_s, AppPaths::PRICES_FILE(), BackupItem::Prices},
        {u"Color Preferences"_s, AppPaths::COLORS_FILE(), BackupItem::Colors},
        {u"Templates"_s, AppPaths::TEMPLATES_FILE(), BackupItem::Templates},
        {u"App Settings"_s, AppPaths::APP_SETTINGS(), BackupItem::Settings},
        {u"Chrome Profile"_s, AppPaths::CHROME_PROFILE(), BackupItem::BrowserProfile},
    };
    return items;
}

QString convert_copy_to_backup(const QString& copy, const TaskControl& control) {
    const QString archive = copy + u".zip"_s;
    if (!QFileInfo::exists(copy)) return QFileInfo::exists(archive) ? archive : QString();
    ArchiveWriter writer(archive);
    writer.add_file(QFileInfo(AppPaths::DB_FILE()).fileName(), copy);
    writer.finish(control);
    files::make_private(archive);
    QFile::remove(copy);
    return archive;
}

Backup::Backup(const QList<BackupItem>& items, const QStringList& private_settings) {
    for (const BackupItem& item : items) {
        if (!QFileInfo::exists(item.path)) continue;
        if (item.kind == BackupItem::Cards) {
            cards_file_ = item.path;
        } else if (item.kind == BackupItem::BrowserProfile) {
            profile_folder_ = item.path;
        } else {
            const std::optional<QByteArray> bytes = read(item, private_settings);
            if (bytes)
                small_files_.append({item.file_name(), *bytes});
            else
                left_out_.append(item);
        }
    }
}

void Backup::write(const QString& archive, const TaskControl& control) const {
    ArchiveWriter writer(archive);
    std::optional<const CardsCopy> cards;  // must outlive writer.finish(), because its destructor deletes the copy
    if (!cards_file_.isEmpty())
        writer.add_file(QFileInfo(cards_file_).fileName(), cards.emplace(cards_file_, archive).path());
    for (const SmallFile& file : small_files_) writer.add_bytes(file.name, file.bytes);
    if (!profile_folder_.isEmpty()) {
        const QDir data_folder = QFileInfo(profile_folder_).dir();
        // Skip the links and sockets that a running browser creates: they are useless after a restore.
        QDirIterator files(profile_folder_, QDir::Files | QDir::Hidden | QDir::NoSymLinks,
                           QDirIterator::Subdirectories);
        while (files.hasNext()) {
            const QString path = files.next();
            control.throw_if_cancelled();
            if (files.fileInfo().isFile()) writer.add_file(data_folder.relativeFilePath(path), path);
        }
    }
    if (writer.is_empty())
        throw TaskFailure(TaskError::Content, left_out_.isEmpty() ? u"None of the selected items exists yet."_s
                                                                  : u"The selected items are damaged."_s);
    writer.finish(control);
    files::make_private(archive);  // the archive may contain the browser's logins
}
