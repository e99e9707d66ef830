#pragma once

#include <QByteArray>
#include <QFile>
#include <QString>
#include <QStringList>

#include <functional>
#include <optional>

class QSaveFile;

namespace files {

/// Likely reason for an incomplete write.
inline constexpr QLatin1StringView DISK_FULL{"The disk may be full."};

/// Runs `action` and, on Windows, retries it for half a second if it fails. Windows may not let a program replace, move
/// or delete a file that another program, such as a virus scanner, has open.
bool retry_while_locked(const std::function<bool()>& action);

/// Opens a file for reading. If another program has locked it, retries for half a second.
bool open_for_reading(QFile& file);

/// Returns whether the file can't be replaced because another program has it open.
bool is_locked(const QString& path);

/// Returns false for names with a colon on Windows, where "a:b" is a hidden data stream of the file "a". Checks nothing
/// else.
bool is_valid_name(const QString& name);

/// Returns the line ending of text files on this system.
QLatin1StringView line_ending();

/// Returns the reason why a file could not be replaced. If another program has the file open, says so, because Windows
/// reports only that access is denied. Otherwise, returns `system_reason`.
QString describe_replace_error(const QString& path, const QString& system_reason);

/// Renames a file or folder, or moves it on the same disk. Replaces an existing file. If another program has locked one
/// of the files, retries for half a second. Returns false and sets `reason` on failure.
bool move(const QString& from, const QString& to, QString* reason = nullptr);

/// Replaces a file only after the new one is complete. On failure, keeps the old file, returns false and sets `reason`.
bool write_atomically(const QString& path, const QByteArray& bytes, QString* reason = nullptr);

/// Writes and flushes `bytes`. Returns false on failure, such as a full disk. QSaveFile::commit() doesn't detect a
/// failed flush and would replace the old file with a truncated one.
bool write_all(QFileDevice& file, const QByteArray& bytes);

/// Commits a QSaveFile. If another program has locked the old file, first waits briefly, because a failed commit can't
/// be repeated.
bool commit(QSaveFile& file, QString* reason = nullptr);

/// Returns whether missing permissions or a read-only disk prevent creating folders in a folder. Tries to create a
/// temporary one there, because not every system reports permissions reliably.
bool is_folder_read_only(const QString& folder);

/// Makes a file or folder accessible only to its owner. On Windows, only the user's home folder ensures that.
void make_private(const QString& path);

/// Creates a file's folder, accessible only to its owner, unless the folder exists.
void recreate_folder(const QString& file_path);

/// Returns an unused path for a copy of a file: `path` + "." + `reason` + "-" + time, and a counter if necessary.
QString preserved_copy_path(const QString& path, const QString& reason);
QString damaged_copy_path(const QString& path);  ///< preserved_copy_path() with the reason "damaged"

/// Returns the paths of all user files that were damaged or unreadable since the program started, without duplicates.
QStringList damaged_files();

}  // namespace files

/// File that contains the user's data. If the file is known to be damaged, write() first saves a copy, and fails if
/// that is impossible.
class UserFile {
public:
    explicit UserFile(QString path);

    const QString& path() const { return path_; }

    /// Returns the file's content, or std::nullopt if the file is missing or unreadable. Treats an unreadable file as
    /// damaged, so that the next write() saves a copy of it first.
    std::optional<QByteArray> read();
    void mark_damaged(const QString& reason);  ///< call if read() returned invalid content; logs `reason`
    bool is_damaged() const { return damaged_; }

    /// Returns whether the last read failed, for example because the file was locked, and no copy was saved since.
    bool read_failed() const { return read_failed_; }

    /// Replaces the whole file. On failure, keeps the old file, logs the problem, sets `reason` and returns false.
    bool write(const QByteArray& bytes, QString* reason = nullptr);
    bool remove();  ///< deletes the file; if it is damaged, keeps a copy

    /// Copies a damaged file now, so that the next write() doesn't need to. Returns the copy's path, or an empty string
    /// on failure.
    QString save_copy();

private:
    std::nullopt_t fail_to_read(const QString& reason);
    bool preserve_damaged(QString* reason = nullptr);

    QString path_;
    bool damaged_ = false;
    bool read_failed_ = false;
};
