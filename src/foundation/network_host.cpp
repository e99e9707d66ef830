#include "foundation/network_host.h"

#include <algorithm>
#include <array>

namespace {

struct Network {
    QByteArray start;
    int bits;
};

bool contains(const Network& network, const QByteArray& address) {
    if (address.size() != network.start.size()) return false;
    const qsizetype whole = network.bits / 8;
    const int rest = 8 - network.bits % 8;
    return address.first(whole) == network.start.first(whole) &&
           (rest == 8 || uchar(address[whole]) >> rest == uchar(network.start[whole]) >> rest);
}

QByteArray ipv6(const char* start) { return QByteArray::fromHex(start).leftJustified(16, '\0'); }

}  // namespace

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
    return std::ranges::any_of(NETWORKS, [&](const Network& network) { return contains(network, address); });
}
