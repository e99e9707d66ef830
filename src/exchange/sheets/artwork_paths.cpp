#include "exchange/sheets/artwork_paths.h"

#include "foundation/network_host.h"

#include <QDir>
#include <QFileInfo>
#include <QRegularExpression>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

/// Returns the server's name in a network path: "NAS" for "\\NAS\art\a.png" and "\\?\UNC\NAS\art\a.png". Empty for
/// paths with a drive letter, including "\\?\C:\a.png".
QString server_of(const QString& path) {
    static const QRegularExpression server(u"^//(?![?.]/[a-z]:)(?:[?.]/unc/)?([^/@]+)"_s,
                                           QRegularExpression::CaseInsensitiveOption);
    return server.match(QString(path).replace(u'\\', u'/')).captured(1);
}

/// Returns whether the server may be outside the local network. Trusts names such as "NAS" and "NAS.local" even if they
/// can't be resolved: such names don't exist on the internet, so they can only belong to local computers.
bool is_untrusted(const QString& server) {
    static const QRegularExpression local_name(
        u"^[\\w-]+(\\.(local|internal|home\\.arpa))?$"_s,
        QRegularExpression::UseUnicodePropertiesOption | QRegularExpression::CaseInsensitiveOption);
    const QByteArrayList addresses = network_host::addresses(server);
    if (addresses.isEmpty()) return !local_name.match(server).hasMatch();
    // Require all addresses to be local: the owner of a domain name can assign it both local and public addresses.
    return !std::ranges::all_of(addresses, network_host::is_local_address);
}

}  // namespace

ArtworkPaths::ArtworkPaths(const QString& workbook) : folder_(QFileInfo(workbook).absolutePath()) {}

QString ArtworkPaths::absolute_path(const QString& written) const {
    static const QRegularExpression absolute_start(u"^([a-z]:)?[/\\\\]"_s, QRegularExpression::CaseInsensitiveOption);
    if (written.isEmpty() || absolute_start.match(written).hasMatch()) return written;
    return QDir::toNativeSeparators(folder_ + u'/' + written);
}

QString ArtworkPaths::rejection_reason(const QString& written) {
    const QString server = server_of(written);
    if (server.isEmpty()) return {};
    auto known = untrusted_.constFind(server);
    if (known == untrusted_.constEnd()) known = untrusted_.insert(server, is_untrusted(server));
    return *known ? u"Image left out: the server \"%1\" is not on your local network"_s.arg(server) : QString();
}
