#include "exchange/sheets/artwork_paths.h"

#include "foundation/network_host.h"

#include <QDir>
#include <QFileInfo>
#include <QRegularExpression>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

/// "NAS" of "\\NAS\art\a.png". Windows knows longer forms, too: "\\?\UNC\NAS\art\a.png", and "\\?\C:\a.png" for a file
/// of this computer.
QString server_of(const QString& path) {
    static const QRegularExpression server(u"^//(?![?.]/[a-z]:)(?:[?.]/unc/)?([^/@]+)"_s,
                                           QRegularExpression::CaseInsensitiveOption);
    return server.match(QString(path).replace(u'\\', u'/')).captured(1);
}

/// A mere name that nobody knows now is that of a computer in the own network which is off. So is "NAS.local": nobody
/// on the internet can own such a name.
bool is_strange(const QString& server) {
    static const QRegularExpression mere_name(
        u"^[\\w-]+(\\.(local|internal|home\\.arpa))?$"_s,
        QRegularExpression::UseUnicodePropertiesOption | QRegularExpression::CaseInsensitiveOption);
    const QByteArrayList addresses = network_host::addresses(server);
    if (addresses.isEmpty()) return !mere_name.match(server).hasMatch();
    return !std::ranges::all_of(addresses, network_host::is_near);  // whoever owns a name chooses its addresses
}

}  // namespace

ArtworkPaths::ArtworkPaths(const QString& workbook) : folder_(QFileInfo(workbook).absolutePath()) {}

QString ArtworkPaths::complete(const QString& written) const {
    static const QRegularExpression beginning(u"^([a-z]:)?[/\\\\]"_s, QRegularExpression::CaseInsensitiveOption);
    if (written.isEmpty() || beginning.match(written).hasMatch()) return written;
    return QDir::toNativeSeparators(folder_ + u'/' + written);
}

QString ArtworkPaths::refusal(const QString& written) {
    const QString server = server_of(written);
    if (server.isEmpty()) return {};
    auto known = strange_.constFind(server);
    if (known == strange_.constEnd()) known = strange_.insert(server, is_strange(server));
    return *known ? u"Picture left out: the server \"%1\" is not in your own network"_s.arg(server) : QString();
}
