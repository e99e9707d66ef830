#include "exchange/backup_extractor.h"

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

constexpr qint64 MOST_BYTES_AT_ONCE = 100'000'000;  // thousands of templates

[[noreturn]] void fail(const QString& reason) { throw TaskFailure(TaskError::File, reason); }
[[noreturn]] void refuse(const QString& reason) { throw TaskFailure(TaskError::Content, reason); }

/// Where a member goes below the folder; empty when it doesn't belong to the item.
QString target_of(const QString& member, const BackupItem& item) {
    QStringList parts = QString(member).replace(u'\\', u'/').split(u'/');
    if (parts.first() != item.file_name()) return {};
    if (item.kind != BackupItem::BrowserProfile) return parts.size() == 1 ? parts.first() : QString();
    parts.removeIf([](const QString& part) { return part.isEmpty() || part == u"." || part == u".."; });
    if (!std::ranges::all_of(parts, files::is_possible_name))
        refuse(u"It holds a name that cannot be stored: "_s + member);
    return parts.size() == 1 ? QString() : parts.join(u'/');  // no file in the place of the folder
}

/// Gives whether anything had to go.
bool leave_out_strange_pictures(CardRecord& card, ArtworkPaths& paths) {
    bool has_any = false;
    for (QString* const path : {&card.image_path, &card.second_image_path}) {
        const QString reason = paths.refusal(*path);
        if (reason.isEmpty()) continue;
        log_warning(reason);
        *path = {};
        if (card.automation_status == CardStatus::None) card.automation_status = CardStatus::from_text(reason);
        has_any = true;
    }
    return has_any;
}

/// The list looks at the pictures as soon as it shows the cards.
void leave_out_strange_pictures(const QString& path, const TaskControl& control) {
    constexpr qsizetype CARDS_AT_ONCE = 500;  // a store may be larger than the memory
    ArtworkPaths paths(path);
    DatabaseManager store(path);
    const QStringList ids = store.card_ids();
    for (qsizetype i = 0; i < ids.size(); i += CARDS_AT_ONCE) {
        QList<StoredCard> changed;
        for (StoredCard& card : store.load_cards(ids.mid(i, CARDS_AT_ONCE))) {
            control.throw_if_cancelled();  // a server's name can take seconds to be found
            if (card.data && leave_out_strange_pictures(*card.data, paths)) changed.append(card);
        }
        store.save_many_cards(changed);
    }
}

void prepare_cards(const QString& path, const TaskControl& control) {
    try {
        check_card_store(path);
    } catch (const NewerStore&) {
        throw;
    } catch (const std::exception& error) {
        refuse(QString::fromUtf8(error.what()));
    }
    const QString own = path + u".own"_s;
    copy_strange_listings(path, own);
    try {
        leave_out_strange_pictures(own, control);
    } catch (const std::runtime_error& error) {
        fail(QString::fromUtf8(error.what()));
    }
    if (QString reason; !files::move(own, path, &reason)) fail(reason);
}

/// Nothing reads the file before the lines are gone that could do harm.
void prepare_settings(const QString& path, const QByteArray& text, const restore::AdaptSettings& adapt) {
    const QByteArray lines = settings_lines(text);
    QString reason;
    if (lines != text && !files::write_atomically(path, lines, &reason)) fail(reason);
    QSettings settings(path, settings_format());
    adapt(settings);
    if (!write_settings(settings)) fail(u"The restored settings could not be written."_s);
}

}  // namespace

restore::Unpacked Unpacking::run(const QList<BackupItem>& items, const restore::AdaptSettings& adapt) {
    restore::Unpacked end;
    QStringList reasons;
    for (const BackupItem& item : items) {
        const auto leave_out = [&](QList<BackupItem>& left_out, const QString& reason) {
            reasons.append(reason);
            log_warning(reason);
            remove(item);
            left_out.append(item);
        };
        try {
            const bool is_there = unpack(item);
            if (is_there) check(item, adapt);
            (is_there ? end.whole : end.missing).append(item);
        } catch (const NewerStore&) {
            leave_out(end.newer,
                      u"A newer version of Vantrelle has saved the listings in this backup. Please restore them "
                      "with that version."_s);
        } catch (const TaskFailure& failure) {
            if (failure.error().kind != TaskError::Content) throw;
            leave_out(end.damaged, u"%1 in the backup is damaged: %2"_s.arg(item.name, failure.error().message));
        }
    }
    if (!end.whole.isEmpty()) return end;
    refuse(reasons.isEmpty() ? u"The selected items were not found in this backup file."_s : reasons.join(u'\n'));
}

/// False: the archive lacks it.
bool Unpacking::unpack(const BackupItem& item) {
    const bool is_read_at_once = item.kind != BackupItem::Cards && item.kind != BackupItem::BrowserProfile;
    const qint64 most = is_read_at_once ? MOST_BYTES_AT_ONCE : std::numeric_limits<qint64>::max();
    bool is_there = false;
    for (qsizetype member = 0; member < archive_.names().size(); ++member) {
        const QString& name = archive_.names()[member];
        const QString target = target_of(name, item);
        if (target.isEmpty() || name.endsWith(u'/') || archive_.is_link(member)) continue;
        unpack_member(member, QDir(folder_).filePath(target), most);
        control_.report(int(member) + 1, int(archive_.names().size()));
        is_there = true;
    }
    return is_there;
}

void Unpacking::unpack_member(qsizetype member, const QString& target, qint64 most) {
    const QString folder = QFileInfo(target).path();
    if (!QDir().mkpath(folder)) fail(u"The folder %1 could not be created."_s.arg(folder));
    const auto write_to = [&](QFileDevice& file) {
        if (!file.open(QIODevice::WriteOnly)) fail(file.errorString());
        archive_.extract(member, file, most, control_.stop);
    };
    if (folder == folder_) {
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

void Unpacking::check(const BackupItem& item, const restore::AdaptSettings& adapt) const {
    if (item.kind == BackupItem::BrowserProfile) return;
    const QString path = QDir(folder_).filePath(item.file_name());
    if (item.kind == BackupItem::Cards) return prepare_cards(path, control_);
    QFile file(path);
    if (!files::open_to_read(file)) fail(file.errorString());
    const QByteArray bytes = file.readAll();
    file.close();
    if (const QString damage = item.damage_of(bytes); !damage.isEmpty()) refuse(damage);
    if (item.kind == BackupItem::Settings) prepare_settings(path, bytes, adapt);
}

/// With all that lies beside it and begins like it, such as a journal of the listings.
void Unpacking::remove(const BackupItem& item) const {
    const auto all = QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot;
    for (const QFileInfo& file : QDir(folder_).entryInfoList({item.file_name() + u'*'}, all))
        if (!(file.isDir() ? QDir(file.filePath()).removeRecursively() : QFile::remove(file.filePath())))
            fail(u"%1 could not be removed."_s.arg(file.filePath()));
}
