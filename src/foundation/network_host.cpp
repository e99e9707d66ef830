#include "foundation/network_host.h"

#include <algorithm>
#include <array>

namespace {
QByteArray ipv6(const char* start) { return QByteArray::fromHex(start).leftJustified(16, '\0'); }
}  // namespace

bool network_host::Network::contains(const QByteArray& address) const {
    if (address.size() != start.size()) return false;
    const qsizetype whole = bits / 8;
    const int rest = 8 - bits % 8;
    return address.first(whole) == start.first(whole) &&
           (rest == 8 || uchar(address[whole]) >> rest == uchar(start[whole]) >> rest);
}

bool network_host::is_private(const QByteArray& address) {
    static const std::array NETWORKS{
        Network{QByteArray::fromHex("0a000000"), 8},
        Network{QByteArray::fromHex("ac100000"), 12},
        Network{QByteArray::fromHex("c0a80000"), 16},
        Network{QByteArray::fromHex("a9fe0000"), 16},
        Network{QByteArray::fromHex("64400000"), 10},  // private networks that span the internet use these
        Network{QByteArray::fromHex("7f000000"), 8},
        Network{ipv6("fc"), 7},
        Network{ipv6("fe80"), 10},
        Network{QByteArray(15, '\0') + '\1', 128}};
    return std::ranges::any_of(NETWORKS, [&](const Network& network) { return network.contains(address); });
}

/// A network without common bits is the whole world.
bool network_host::is_near(const QByteArray& address) {
    return is_private(address) || std::ranges::any_of(own_networks(), [&](const Network& network) {
               return network.bits > 0 && network.contains(address);
           });
}
