#include "exchange/sheets/archive_images.h"

#include "foundation/clock.h"
#include "foundation/console.h"
#include "foundation/files.h"

#include <QDir>
#include <QRegularExpression>
#include <QSaveFile>
#include <QSet>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

constexpr qsizetype MAX_ARCHIVES = 6;

/// Maximum size in bytes of an unpacked image, since a malicious archive could otherwise fill the disk. Far above the
/// marketplace's limit of 25 MB, so that an image that is merely too large for the marketplace is still imported, and
/// the user is told about its size.
constexpr qint64 MAX_IMAGE_SIZE = 250'000'000;

QString base_name(const QString& path) {
    return path.mid(std::max(path.lastIndexOf(u'/'), path.lastIndexOf(u'\\')) + 1);
}

QString normalized(const QString& name) { return name.trimmed().toLower(); }

/// Returns the ZIP files to search, at most MAX_ARCHIVES: first the marketplace's own exports, then the others, each
/// group from newest to oldest.
QStringList find_candidate_zip_files(const QDir& folder) {
    QFileInfoList archives = folder.entryInfoList({u"*.zip"_s}, QDir::Files | QDir::Hidden, QDir::Name);
    const auto is_export = [](const QFileInfo& file) {
        return file.fileName().startsWith(u"ZizudezurExportData"_s, Qt::CaseInsensitive);
    };
    std::ranges::stable_sort(archives, [&](const QFileInfo& a, const QFileInfo& b) {
        if (is_export(a) != is_export(b)) return is_export(a);
        return a.lastModified() > b.lastModified();
    });
    QStringList paths;
    for (const QFileInfo& archive : archives.first(std::min(archives.size(), MAX_ARCHIVES)))
        paths.append(archive.filePath());
    return paths;
}

QString unique_target_path(const QDir& folder, const QString& filename) {
    const qsizetype dot = filename.lastIndexOf(u'.');
    const qsizetype cut = dot > 0 && dot < filename.size() - 1 ? dot : filename.size();
    QString path = folder.filePath(filename);
    for (int i = 1; QFileInfo::exists(path); ++i)
        path = folder.filePath(filename.left(cut) + u'_' + QString::number(i) + filename.mid(cut));
    return path;
}

/// Replaces characters that Windows doesn't allow in file names, and changes reserved names such as "CON".
QString make_storable(QString name) {
    static const QRegularExpression forbidden(u"[<>:\"|?*\\x{0}-\\x{1f}]"_s);
    static const QRegularExpression device(u"^(con|prn|aux|nul|com[0-9]|lpt[0-9])(\\.|$)"_s,
                                           QRegularExpression::CaseInsensitiveOption);
    name.replace(forbidden, u"_"_s);
    while (name.endsWith(u'.') || name.endsWith(u' ')) name.chop(1);
    return name.isEmpty() || device.match(name).hasMatch() ? u'_' + name : name;
}

}  // namespace

ArchiveImages::ArchiveImages(const QString& spreadsheet, const QStringList& wanted_names, const TaskControl& control)
    : control_(control) {
    QSet<QString> remaining;
    for (const QString& name : wanted_names) remaining.insert(normalized(name));
    remaining.remove({});
    if (remaining.isEmpty()) return;

    const QDir folder(QFileInfo(QFileInfo(spreadsheet).canonicalFilePath()).path());
    for (const QString& path : find_candidate_zip_files(folder)) {
        control.throw_if_cancelled();
        if (remaining.isEmpty()) break;
        try {
            auto archive = std::make_unique<ZipArchive>(path);
            for (qsizetype member = 0; member < archive->names().size(); ++member) {
                const QString key = normalized(base_name(archive->names()[member]));
                if (remaining.remove(key)) index_.insert(key, {path, member});
            }
            archives_[path] = std::move(archive);
        } catch (const TaskFailure&) {
            continue;  // skip files that aren't readable ZIP archives
        }
    }
    if (index_.isEmpty()) return;
    target_folder_ = folder.filePath(u"ZizudezurImages"_s);
    if (!folder.mkpath(target_folder_))
        throw TaskFailure(TaskError::File, u"The folder for the images could not be created: "_s + target_folder_);
}

QString ArchiveImages::resolve(const QString& name) {
    const QString key = normalized(name);
    if (const auto known = extracted_.constFind(key); known != extracted_.constEnd()) return *known;
    const auto entry = index_.constFind(key);
    if (entry == index_.constEnd()) return {};
    const QString path = extract(*entry, name.trimmed());
    if (!path.isNull()) extracted_.insert(key, path);
    return path;
}

QString ArchiveImages::extract(const Entry& entry, const QString& name) {
    const ZipArchive& archive = *archives_.at(entry.archive);
    try {
        QSaveFile target(unique_target_path(target_folder_, build_renamed_filename(name)));
        if (!target.open(QIODevice::WriteOnly)) throw TaskFailure(TaskError::File, target.errorString());
        archive.extract(entry.member, target, MAX_IMAGE_SIZE, control_.stop);
        if (QString reason; !files::commit(target, &reason)) throw TaskFailure(TaskError::File, reason);
        return target.fileName();
    } catch (const TaskFailure& failure) {
        control_.throw_if_cancelled();
        console::print(u"[IMPORT] Failed to extract %1 from %2: %3"_s.arg(archive.names()[entry.member], entry.archive,
                                                                          failure.error().message));
        return {};
    }
}

/// Shortens the long names of downloaded images to their last two parts: "a-b-c-d.png" becomes "c-d.png".
QString build_renamed_filename(const QString& original_name) {
    const QString name = base_name(original_name);
    QStringList parts;
    for (const QString& part : name.split(u'-'))
        if (!part.trimmed().isEmpty()) parts.append(part.trimmed());
    QString candidate = parts.size() >= 2 ? parts[parts.size() - 2] + u'-' + parts.last() : name;
    if (candidate.isEmpty()) candidate = u"image_%1.png"_s.arg(clock_time::milliseconds() / 1000);
    return make_storable(candidate);
}
