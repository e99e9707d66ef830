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

/// Qt reads INI from files only. This one is in memory, as a resource: the settings must be readable on a full disk, or
/// the next write would forget them.
class FileInMemory {
public:
    explicit FileInMemory(const QByteArray& bytes) : resource_(as_resource(bytes)) {
        QResource::registerResource(data(), root_);
    }
    ~FileInMemory() { QResource::unregisterResource(data(), root_); }
    FileInMemory(const FileInMemory&) = delete;
    FileInMemory& operator=(const FileInMemory&) = delete;

    QString path() const { return u':' + root_ + u"/s"_s; }

private:
    const uchar* data() const { return reinterpret_cast<const uchar*>(resource_.constData()); }

    /// What Qt's resource compiler makes of a file "s".
    static QByteArray as_resource(const QByteArray& bytes) {
        constexpr quint32 TREE = 20;
        constexpr quint32 NAMES = TREE + 2 * 14;
        constexpr quint32 CONTENTS = NAMES + 8;
        QByteArray resource;
        QDataStream stream(&resource, QIODevice::WriteOnly);
        stream.writeRawData("qres", 4);
        stream << quint32(1) << TREE << CONTENTS << NAMES;
        stream << quint32(0) << quint16(2) << quint32(1) << quint32(1);                // a folder, with one entry
        stream << quint32(0) << quint16(0) << quint16(0) << quint16(1) << quint32(0);  // a file, for every language
        stream << quint16(1) << quint32('s') << quint16('s');                          // the name's length and hash
        stream.writeBytes(bytes.constData(), uint(bytes.size()));  // an empty one may be null, which is no length
        return resource;
    }

    static QString free_root() {
        static std::atomic<int> count = 0;  // Qt remembers files by their names
        return u"/settings/%1"_s.arg(++count);
    }

    const QString root_ = free_root();
    const QByteArray resource_;
};

QSettings::SettingsMap from_ini(const QByteArray& bytes) {
    const FileInMemory file(bytes);
    const QSettings ini(file.path(), QSettings::IniFormat);
    QSettings::SettingsMap values;
    for (const QString& key : ini.allKeys()) values.insert(key, ini.value(key));
    return values;
}

/// Nothing when the disk has no room for it.
std::optional<QByteArray> to_ini(const QSettings::SettingsMap& values) {
    const QTemporaryDir folder;
    QSettings ini(folder.filePath(u"settings.ini"_s), QSettings::IniFormat);
    for (const auto& [key, value] : values.asKeyValueRange()) ini.setValue(key, value);
    const qsizetype count = ini.allKeys().size();
    if (count == 0) return QByteArray();  // Qt makes no file for nothing
    ini.sync();
    QFile file(ini.fileName());
    if (!files::open_to_read(file)) return std::nullopt;
    const QByteArray bytes = file.readAll();
    const bool is_whole = bytes.endsWith('\n') && from_ini(bytes).size() == count;
    return is_whole ? std::optional(bytes) : std::nullopt;
}

/// Always true: of a file with lines that make no sense, the others count.
bool read(QIODevice& file, QSettings::SettingsMap& values) {
    values = from_ini(settings_lines(file.readAll()));
    return true;
}

/// Qt hands over the new file, and puts it in the place of the old one if this gives true.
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
    QSettings::SettingsMap values = from_ini(settings_lines(text));
    for (const QString& key : keys) values.remove(key);
    return to_ini(values);
}
