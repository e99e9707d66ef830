#pragma once

#include <QByteArray>
#include <QFile>
#include <QString>
#include <QStringList>

#include <functional>
#include <optional>

class QSaveFile;

namespace files {

/// Windows lets nobody replace, move or delete a file that another program is reading, such as a virus scanner right
/// after it was written. There an action that fails is tried again for half a second; elsewhere it has one try.
bool patiently(const std::function<bool()>& action);

/// Opens a file for reading, patiently when it is there.
bool open_to_read(QFile& file);

/// Whether another program has this file open so that nobody can replace it.
bool is_held(const QString& path);

/// Whether a file may be called so, wherever its name comes from. On Windows, "a:b" would be a hidden part of "a".
bool is_possible_name(const QString& name);

/// How this system's programs end a line of a text.
QLatin1StringView line_end();

/// Why a file could not be replaced. Windows says only that access is denied when another program has it open.
QString explain_refusal(const QString& path, const QString& system_reason);

/// Gives a file or folder another name on the same disk, patiently. False with a reason when it failed.
bool move(const QString& from, const QString& to, QString* reason = nullptr);

/// Replaces a file by a complete new one or leaves the old one as it is. False with a reason when it failed.
bool write_atomically(const QString& path, const QByteArray& bytes, QString* reason = nullptr);

/// Whether the disk took all the bytes. The last ones wait in memory, and QSaveFile::commit() does not look whether
/// there is room for them: without this question, a file that was cut short takes the old one's place.
bool write_all(QFileDevice& file, const QByteArray& bytes);

/// Replaces the old file by one that was written piece by piece. Patient only before it does, since it can do so once.
bool commit(QSaveFile& file, QString* reason = nullptr);

/// Whether the user may not create anything in this folder. Tried, because not every system tells it beforehand.
bool refuses_new_files(const QString& folder);

/// Lets only its owner read a file or folder that holds secrets. On Windows the user's folder sees to that.
void make_private(const QString& path);

/// Makes a file's folder anew, for its owner only, when somebody has deleted it while the program runs.
void restore_folder(const QString& file_path);

/// A free name beside `path`: path + ".damaged-" + time (with a counter when that is taken).
QString damaged_name(const QString& path);
QString aside_name(const QString& path, const QString& why);  ///< the same for a copy that has another reason

/// The user's files that turned out damaged since the start, each once: the main window tells about them.
QStringList found_damaged();

}  // namespace files

/// A file that holds the user's work. What cannot be read or understood is never overwritten: before the next
/// save it is copied beside itself, and while that fails nothing is saved over it.
class UserFile {
public:
    explicit UserFile(QString path);

    const QString& path() const { return path_; }

    /// The file's bytes; nothing when there is no file or when it could not be read (then it counts as damaged).
    std::optional<QByteArray> read();
    void mark_damaged(const QString& reason);  ///< the reader could not make sense of what read() gave
    bool is_damaged() const { return damaged_; }
    bool is_unread() const { return unread_; }  ///< damaged perhaps only for a moment, while another program held it

    /// Writes the file whole. A failure leaves the old file, one line in the debug log, and gives false.
    bool write(const QByteArray& bytes, QString* reason = nullptr);
    bool remove();  ///< a damaged file is first kept aside, as before a save

    /// Keeps a copy of a damaged file at once, and gives its path. Empty: that did not work yet.
    QString copy_aside();

private:
    std::nullopt_t fail_to_read(const QString& reason);
    bool set_aside(QString* reason = nullptr);

    QString path_;
    bool damaged_ = false;
    bool unread_ = false;
};
