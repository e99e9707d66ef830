#include "foundation/network_host.h"

#include <netdb.h>
#include <netinet/in.h>

QByteArrayList network_host::addresses(const QString& name) {
    QByteArrayList found;
    addrinfo* list = nullptr;
    if (::getaddrinfo(name.toUtf8().constData(), nullptr, nullptr, &list) != 0) return found;
    for (const addrinfo* each = list; each; each = each->ai_next) {
        if (each->ai_family == AF_INET)
            found.append(QByteArray(
                reinterpret_cast<const char*>(&reinterpret_cast<const sockaddr_in*>(each->ai_addr)->sin_addr), 4));
        else if (each->ai_family == AF_INET6)
            found.append(QByteArray(
                reinterpret_cast<const char*>(&reinterpret_cast<const sockaddr_in6*>(each->ai_addr)->sin6_addr), 16));
    }
    ::freeaddrinfo(list);
    return found;
}
