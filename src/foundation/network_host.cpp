#include "foundation/network_host.h"

#include <algorithm>
#include <array>

namespace {
QByteArray ipv6(const char* start) { return QByteArray::fromHex(start).leftJustified(16, '\0'); }
}  // namespace

bool network_host::Network::contains(const QByteArray& address) const {
    if (address.size() != start.size()) return false;
    const qsizetype whole_bytes = prefix_length / 8;
    if (address.first(whole_bytes) != start.first(whole_bytes)) return false;
    if (prefix_length % 8 == 0) return true;
    const int shift = 8 - prefix_length % 8;
    return uchar(address[whole_bytes]) >> shift == uchar(start[whole_bytes]) >> shift;
}

bool network_host::is_private(const QByteArray& address) {
    static const std::array NETWORKS{
        Network{QByteArray::fromHex("0a000000"), 8},
        Network{QByteArray::fromHex("ac100000"), 12},
        Network{QByteArray::fromHex("c0a80000"), 16},
        Network{QByteArray::fromHex("a9fe0000"), 16},
        Network{QByteArray::fromHex("64400000"), 10},  // shared address space, also used by VPNs
        Network{QByteArray::fromHex("7f000000"), 8},
        Network{ipv6("fc"), 7},
        Network{ipv6("fe80"), 10},
        Network{QByteArray(15, '\0') + '\1', 128}};
    return std::ranges::any_of(NETWORKS, [&](const Network& network) { return network.contains(address); });
}

/// Ignores networks with a prefix length of 0, because they would contain every address.
bool network_host::is_local_address(const QByteArray& address) {
    return is_private(address) || std::ranges::any_of(local_networks(), [&](const Network& network) {
               return network.prefix_length > 0 && network.contains(address);
           });
}
