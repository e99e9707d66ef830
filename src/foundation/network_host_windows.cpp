#include "foundation/network_host.h"

#include <winsock2.h>
#include <ws2tcpip.h>

QByteArrayList network_host::addresses(const QString& name) {
    static WSADATA data;
    static const int failure = WSAStartup(MAKEWORD(2, 2), &data);
    QByteArrayList found;
    ADDRINFOW* list = nullptr;
    if (failure != 0 || GetAddrInfoW(reinterpret_cast<const wchar_t*>(name.utf16()), nullptr, nullptr, &list) != 0)
        return found;
    for (const ADDRINFOW* each = list; each; each = each->ai_next) {
        if (each->ai_family == AF_INET)
            found.append(QByteArray(
                reinterpret_cast<const char*>(&reinterpret_cast<const sockaddr_in*>(each->ai_addr)->sin_addr), 4));
        else if (each->ai_family == AF_INET6)
            found.append(QByteArray(
                reinterpret_cast<const char*>(&reinterpret_cast<const sockaddr_in6*>(each->ai_addr)->sin6_addr), 16));
    }
    FreeAddrInfoW(list);
    return found;
}
