#include "foundation/network_host.h"

#include <winsock2.h>
#include <ws2tcpip.h>

#include "foundation/address_list.h"

QByteArrayList network_host::addresses(const QString& name) {
    static WSADATA data;
    static const int failure = WSAStartup(MAKEWORD(2, 2), &data);
    ADDRINFOW* list = nullptr;
    if (failure != 0 || GetAddrInfoW(reinterpret_cast<const wchar_t*>(name.utf16()), nullptr, nullptr, &list) != 0)
        return {};
    const QByteArrayList found = addresses_in(list);
    FreeAddrInfoW(list);
    return found;
}
