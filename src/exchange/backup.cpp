#include "exchange/backup.h"

#include "exchange/archive_writer.h"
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

[[noreturn]] void fail(const QString& reason) { throw TaskFailure(TaskError::File, reason); }

/// Nothing when the file is of no use.
std::optional<QByteArray> read(const BackupItem& item, const QStringList& private_settings) {
    QFile file(item.path);
    const bool is_open = files::open_to_read(file);
    const QByteArray bytes = file.readAll();
    if (const QString damage = is_open ? item.damage_of(bytes) : file.errorString(); !damage.isEmpty()) {
        log_warning(u"%1 is left out of the backup: %2"_s.arg(item.file_name(), damage));
        return std::nullopt;
    }
    if (item.kind != BackupItem::Settings) return bytes;
    const std::optional<QByteArray> settings = without_settings(bytes, private_settings);
    if (!settings) fail(u"The disk has no room to prepare the settings."_s);
    return settings;
}

/// The card database as it is at one moment, whatever is written meanwhile. It lies beside the original, where the next
/// start removes what a program that was killed has left. Where there is no room, a backup is wanted most: then it lies
/// beside the archive, perhaps on another disk.
class CardsCopy {
public:
    CardsCopy(const QString& cards_file, const QString& archive) {
        QString problem = u"Another backup has its copy there."_s;  // one that was called off and is still busy
        if (alone_) problem = copy(cards_file, copy_of_card_store(cards_file));
        if (!problem.isNull()) problem = copy(cards_file, archive + u".listings.new"_s);
        if (!problem.isNull()) refuse(problem);
    }
    ~CardsCopy() { QFile::remove(path_); }
    CardsCopy(const CardsCopy&) = delete;
    CardsCopy& operator=(const CardsCopy&) = delete;

    const QString& path() const { return path_; }

private:
    /// Gives why there is no copy; null: there is one.
    QString copy(const QString& cards_file, const QString& path) {
        try {
            copy_card_store(cards_file, path);
            path_ = path;
            return {};
        } catch (const StoreRefused& error) {
            QFile::remove(path);
            refuse(QString::fromUtf8(error.what()));  // and would be elsewhere, too
        } catch (const std::exception& error) {
            QFile::remove(path);
            return QString::fromUtf8(error.what());
        }
    }
    [[noreturn]] static void refuse(const QString& reason) { fail(u"The listings could not be read: "_s + reason); }

    static inline std::mutex mutex_;
    const std::unique_lock<std::mutex> alone_{mutex_, std::try_to_lock};
    QString path_;
};

}  // namespace

QString BackupItem::file_name() const { return QFileInfo(path).fileName(); }

QString BackupItem::damage_of(const QByteArray& bytes) const {
    if (kind != Settings) return json::try_parse(bytes).is_object() ? QString() : u"it holds no JSON object."_s;
    const bool is_whole = bytes.trimmed().isEmpty() || !settings_lines(bytes).trimmed().isEmpty();
    return is_whole ? QString() : u"it holds no settings."_s;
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

QString pack_copied_cards(const QString& copy, const TaskControl& control) {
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
    std::optional<const CardsCopy> cards;  // read only when the archive is finished
    if (!cards_file_.isEmpty())
        writer.add_file(QFileInfo(cards_file_).fileName(), cards.emplace(cards_file_, archive).path());
    for (const SmallFile& file : small_files_) writer.add_bytes(file.name, file.bytes);
    if (!profile_folder_.isEmpty()) {
        const QDir data_folder = QFileInfo(profile_folder_).dir();
        // A running browser keeps links and sockets there, which are of no use to another one.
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
    files::make_private(archive);  // it holds sign-ins
}
