#include "foundation/settings_format.h"

#include "foundation/files.h"
#include "foundation/settings_repair.h"

#include <QDataStream>
#include <QFile>
#include <QResource>
#include <QTemporaryDir>

#include <atomic>
#include <optional>

using namespace Qt::StringLiterals;

namespace {

/// In-memory file for QSettings, which can parse INI only from files. Uses a Qt resource, because a temporary file
/// can't be written if the disk is full: the settings would seem empty, and the next save would erase them.
class FileInMemory {
public:
    explicit FileInMemory(const QByteArray& bytes) : resource_(to_resource(bytes)) {
        QResource::registerResource(data(), root_);
    }
    ~FileInMemory() { QResource::unregisterResource(data(), root_); }
    FileInMemory(const FileInMemory&) = delete;
    FileInMemory& operator=(const FileInMemory&) = delete;

    QString path() const { return u':' + root_ + u"/s"_s; }

private:
    const uchar* data() const { return reinterpret_cast<const uchar*>(resource_.constData()); }

    /// Packs `bytes` as the file "s" into a binary Qt resource (.rcc), so that QSettings can read them from memory.
    static QByteArray to_resource(const QByteArray& bytes) {
        constexpr quint32 TREE = 20;
        constexpr quint32 NAMES = TREE + 2 * 14;
        constexpr quint32 CONTENTS = NAMES + 8;
        QByteArray resource;
        QDataStream stream(&resource, QIODevice::WriteOnly);
        stream.writeRawData("qres", 4);
        stream << quint32(1) << TREE << CONTENTS << NAMES;
        // Resource entry of the root folder: offset of its name, type (folder), file count, index of the first file.
        stream << quint32(0) << quint16(2) << quint32(1) << quint32(1);
        // Resource entry of the file "s": offset of its name, type (uncompressed), country and language (not
        // localized), offset of its content.
        stream << quint32(0) << quint16(0) << quint16(0) << quint16(1) << quint32(0);
        // Name of the file "s": length, hash and text. The hash of a single character is its code.
        stream << quint16(1) << quint32('s') << quint16('s');
        // Use writeBytes(), because operator<< would write -1 as the length of a null array.
        stream.writeBytes(bytes.constData(), uint(bytes.size()));
        return resource;
    }

    static QString unique_root() {
        static std::atomic<int> count = 0;  // makes file names unique, because QSettings caches files by name
        return u"/settings/%1"_s.arg(++count);
    }

    const QString root_ = unique_root();
    const QByteArray resource_;
};

QSettings::SettingsMap from_ini(const QByteArray& bytes) {
    const FileInMemory file(bytes);
    const QSettings ini(file.path(), QSettings::IniFormat);
    QSettings::SettingsMap values;
    for (const QString& key : ini.allKeys()) values.insert(key, ini.value(key));
    return values;
}

/// Returns the values as INI text, or std::nullopt if the temporary file that QSettings requires can't be written.
std::optional<QByteArray> to_ini(const QSettings::SettingsMap& values) {
    const QTemporaryDir folder;
    QSettings ini(folder.filePath(u"settings.ini"_s), QSettings::IniFormat);
    for (const auto& [key, value] : values.asKeyValueRange()) ini.setValue(key, value);
    const qsizetype count = ini.allKeys().size();
    // Without values, QSettings creates no file. The code below would mistake that for a failure.
    if (count == 0) return QByteArray();
    ini.sync();
    QFile file(ini.fileName());
    if (!files::open_for_reading(file)) return std::nullopt;
    const QByteArray bytes = file.readAll();
    const bool is_complete = bytes.endsWith('\n') && from_ini(bytes).size() == count;
    return is_complete ? std::optional(bytes) : std::nullopt;
}

/// Reads the valid lines of a settings file. Always succeeds, because invalid lines are skipped.
bool read(QIODevice& file, QSettings::SettingsMap& values) {
    values = from_ini(remove_invalid_lines(file.readAll()));
    return true;
}

/// Writes the settings to a temporary file. QSettings replaces the old file only if this returns true.
bool write(QIODevice& file, const QSettings::SettingsMap& values) {
    const std::optional<QByteArray> bytes = to_ini(values);
    return bytes && files::write_all(static_cast<QFileDevice&>(file), *bytes);
}

}  // namespace

QSettings::Format settings_format() {
    static const QSettings::Format format = QSettings::registerFormat(u"conf"_s, read, write);
    return format;
}

std::optional<QByteArray> without_settings(const QByteArray& text, const QStringList& keys) {
    QSettings::SettingsMap values = from_ini(remove_invalid_lines(text));
    for (const QString& key : keys) values.remove(key);
    return to_ini(values);
}
