#include "foundation/network_host.h"

#include <ifaddrs.h>
#include <netdb.h>
#include <netinet/in.h>

#include "foundation/address_list.h"

#include <bit>

QByteArrayList network_host::addresses(const QString& name) {
    addrinfo* list = nullptr;
    if (::getaddrinfo(name.toUtf8().constData(), nullptr, nullptr, &list) != 0) return {};
    const QByteArrayList found = addresses_in(list);
    ::freeaddrinfo(list);
    return found;
}

QList<network_host::Network> network_host::local_networks() {
    ifaddrs* list = nullptr;
    if (::getifaddrs(&list) != 0) return {};
    QList<Network> networks;
    for (const ifaddrs* each = list; each; each = each->ifa_next) {
        const QByteArray address = address_bytes(each->ifa_addr);
        if (address.isEmpty() || !each->ifa_netmask) continue;
        int prefix_length = 0;
        for (const char part : address_bytes(each->ifa_netmask)) prefix_length += std::popcount(uchar(part));
        networks.append({address, prefix_length});
    }
    ::freeifaddrs(list);
    return networks;
}
