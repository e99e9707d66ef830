#include "foundation/network_host.h"

#include <winsock2.h>
#include <ws2tcpip.h>

#include <iphlpapi.h>

#include "foundation/address_list.h"

#include <vector>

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

QList<network_host::Network> network_host::local_networks() {
    constexpr ULONG ONLY_ADDRESSES = GAA_FLAG_SKIP_ANYCAST | GAA_FLAG_SKIP_MULTICAST | GAA_FLAG_SKIP_DNS_SERVER;
    ULONG size = 0;
    GetAdaptersAddresses(AF_UNSPEC, ONLY_ADDRESSES, nullptr, nullptr, &size);
    std::vector<IP_ADAPTER_ADDRESSES> list(size / sizeof(IP_ADAPTER_ADDRESSES) + 1);
    if (GetAdaptersAddresses(AF_UNSPEC, ONLY_ADDRESSES, nullptr, list.data(), &size) != ERROR_SUCCESS) return {};
    QList<Network> networks;
    for (const IP_ADAPTER_ADDRESSES* adapter = list.data(); adapter; adapter = adapter->Next)
        for (const auto* each = adapter->FirstUnicastAddress; each; each = each->Next)
            if (const QByteArray address = address_bytes(each->Address.lpSockaddr); !address.isEmpty())
                networks.append({address, each->OnLinkPrefixLength});
    return networks;
}
