#include "exchange/backup_extractor.h"

#include "exchange/file_failure.h"
#include "exchange/sheets/artwork_paths.h"
#include "exchange/zip_archive.h"
#include "foundation/debug_log.h"
#include "foundation/files.h"
#include "foundation/settings.h"
#include "foundation/settings_format.h"
#include "foundation/settings_repair.h"
#include "store/database/database_manager.h"
#include "store/database/untrusted_store.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QSaveFile>

#include <algorithm>
#include <limits>

using namespace Qt::StringLiterals;

namespace {

/// Maximum size in bytes of a backup's settings, templates and other files that are read into memory as a whole. Enough
/// for thousands of templates; larger files are treated as damaged.
constexpr qint64 MAX_SMALL_FILE_SIZE = 100'000'000;

[[noreturn]] void reject(const QString& reason) { throw TaskFailure(TaskError::Content, reason); }

QString without_period(const QString& sentence) { return sentence.endsWith(u'.') ? sentence.chopped(1) : sentence; }

/// Returns where to unpack an archive member, relative to the target folder; empty if there is nothing to unpack for
/// the item.
QString target_path(const QString& member, const BackupItem& item) {
    QStringList parts = QString(member).replace(u'\\', u'/').split(u'/');
    if (parts.first() != item.file_name()) return {};
    if (item.kind != BackupItem::BrowserProfile) return parts.size() == 1 ? parts.first() : QString();
    parts.removeIf([](const QString& part) { return part.isEmpty() || part == u"." || part == u".."; });
    if (!std::ranges::all_of(parts, files::is_valid_name))
        reject(u"it contains a file name that can't be used on this computer: "_s + member);
    return parts.size() == 1 ? QString() : parts.join(u'/');  // skips the entry of the profile folder itself
}

/// Removes paths of pictures on untrusted servers from the card. Returns whether the card has changed.
bool remove_untrusted_pictures(CardRecord& card, ArtworkPaths& paths) {
    bool is_changed = false;
    for (QString* const path : {&card.image_path, &card.second_image_path}) {
        const QString reason = paths.rejection_reason(*path);
        if (reason.isEmpty()) continue;
        log_warning(reason);
        *path = {};
        if (card.automation_status == CardStatus::None) card.automation_status = CardStatus::from_text(reason);
        is_changed = true;
    }
    return is_changed;
}

/// Removes paths of pictures on untrusted servers from all cards in the database `path`. Otherwise, the program would
/// access those servers as soon as it shows the cards.
void remove_untrusted_pictures(const QString& path, const TaskControl& control) {
    constexpr qsizetype BATCH_SIZE = 500;  // cards loaded at a time, because all of them may not fit into memory
    ArtworkPaths paths(path);
    DatabaseManager store(path);
    const QStringList ids = store.card_ids();
    for (qsizetype i = 0; i < ids.size(); i += BATCH_SIZE) {
        QList<StoredCard> changed;
        for (StoredCard& card : store.load_cards(ids.mid(i, BATCH_SIZE))) {
            // Check for cancellation before each card: if its picture is on a server, looking up the server's address
            // can take seconds.
            control.throw_if_cancelled();
            if (card.data && remove_untrusted_pictures(*card.data, paths)) changed.append(card);
        }
        store.save_many_cards(changed);
    }
}

void prepare_cards(const QString& path, const TaskControl& control) {
    try {
        require_valid_card_store(path);
    } catch (const NewerStore&) {
        throw;
    } catch (const std::exception& error) {
        reject(QString::fromUtf8(error.what()));
    }
    const QString safe_copy = path + u".own"_s;
    copy_untrusted_listings(path, safe_copy);
    try {
        remove_untrusted_pictures(safe_copy, control);
    } catch (const std::runtime_error& error) {
        throw_file_failure(QString::fromUtf8(error.what()));
    }
    if (QString reason; !files::move(safe_copy, path, &reason)) throw_file_failure(reason);
}

/// Removes invalid lines from the restored settings file `path`, whose content is `text`. Otherwise, the next start of
/// the program could report the file as damaged. Then calls `adapt` to add this computer's own values.
void prepare_settings(const QString& path, const QByteArray& text, const restore::AdaptSettings& adapt) {
    const QByteArray lines = remove_invalid_lines(text);
    QString reason;
    if (lines != text && !files::write_atomically(path, lines, &reason)) throw_file_failure(reason);
    QSettings settings(path, settings_format());
    adapt(settings);
    if (!write_settings(settings)) throw_file_failure(u"The restored settings could not be written."_s);
}

}  // namespace

restore::UnpackedBackup BackupExtractor::run(const QList<BackupItem>& items, const restore::AdaptSettings& adapt) {
    restore::UnpackedBackup result;
    QStringList damaged;  // names of damaged items, each with the reason
    for (const BackupItem& item : items) {
        try {
            const bool is_found = unpack(item);
            if (is_found) prepare(item, adapt);
            (is_found ? result.intact : result.missing).append(item);
        } catch (const NewerStore&) {
            remove(item);
            result.newer.append(item);
        } catch (const TaskFailure& failure) {
            if (failure.error().kind != TaskError::Content) throw;
            remove(item);
            result.damaged.append(item);
            damaged.append(u"%1 (%2)"_s.arg(item.name, without_period(failure.error().message)));
        }
    }
    QStringList problems;
    if (!damaged.isEmpty()) problems.append(u"These items in the backup are damaged: "_s + damaged.join(u", "_s));
    if (!result.newer.isEmpty())
        problems.append(
            u"The listings in this backup were saved by a newer version of Vantrelle. Please restore them with that "
            "version."_s);
    for (const QString& problem : std::as_const(problems)) log_warning(problem);
    if (!result.intact.isEmpty()) return result;
    reject(problems.isEmpty() ? u"The selected items were not found in this backup file."_s : problems.join(u'\n'));
}

/// Unpacks the files that belong to the item. Returns false if the archive contains none.
bool BackupExtractor::unpack(const BackupItem& item) {
    const bool is_small_file = item.kind != BackupItem::Cards && item.kind != BackupItem::BrowserProfile;
    const qint64 max_size = is_small_file ? MAX_SMALL_FILE_SIZE : std::numeric_limits<qint64>::max();
    bool is_found = false;
    for (qsizetype member = 0; member < archive_.names().size(); ++member) {
        const QString& name = archive_.names()[member];
        const QString target = target_path(name, item);
        if (target.isEmpty() || name.endsWith(u'/') || archive_.is_link(member)) continue;
        unpack_member(member, QDir(folder_).filePath(target), max_size);
        control_.report(int(member) + 1, int(archive_.names().size()));
        is_found = true;
    }
    return is_found;
}

void BackupExtractor::unpack_member(qsizetype member, const QString& target, qint64 max_size) {
    const QString folder = QFileInfo(target).path();
    if (!QDir().mkpath(folder)) throw_file_failure(u"The folder %1 could not be created."_s.arg(folder));
    const auto write_to = [&](QFileDevice& file) {
        if (!file.open(QIODevice::WriteOnly)) throw_file_failure(file.errorString());
        archive_.extract(member, file, max_size, control_.stop);
    };
    if (folder == folder_) {
        // QSaveFile syncs the file to disk. Otherwise, a power failure soon after the restore could destroy the data.
        QSaveFile file(target);
        write_to(file);
        if (QString reason; !files::commit(file, &reason)) throw_file_failure(reason);
    } else {
        QFile file(target);  // no QSaveFile: syncing thousands of browser files to disk would take minutes
        write_to(file);
        if (!file.flush()) throw_file_failure(file.errorString());
    }
    files::make_private(target);
}

void BackupExtractor::prepare(const BackupItem& item, const restore::AdaptSettings& adapt) const {
    if (item.kind == BackupItem::BrowserProfile) return;
    const QString path = QDir(folder_).filePath(item.file_name());
    if (item.kind == BackupItem::Cards) {
        prepare_cards(path, control_);
        return;
    }
    QFile file(path);
    if (!files::open_for_reading(file)) throw_file_failure(file.errorString());
    const QByteArray bytes = file.readAll();
    file.close();
    if (const QString damage = item.find_damage(bytes); !damage.isEmpty()) reject(damage);
    if (item.kind == BackupItem::Settings) prepare_settings(path, bytes, adapt);
}

/// Deletes the unpacked item and all files whose names begin with its name, such as the database's journal.
void BackupExtractor::remove(const BackupItem& item) const {
    const auto all = QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot;
    for (const QFileInfo& file : QDir(folder_).entryInfoList({item.file_name() + u'*'}, all))
        if (!(file.isDir() ? QDir(file.filePath()).removeRecursively() : QFile::remove(file.filePath())))
            throw_file_failure(u"%1 could not be removed."_s.arg(file.filePath()));
}
