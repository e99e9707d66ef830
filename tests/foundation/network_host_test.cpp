#include "foundation/network_host.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(NetworkHost, DistinguishesPrivateFromPublicAddresses) {
    const std::pair<QString, bool> cases[] = {
        {u"127.0.0.1"_s, true},    {u"10.200.0.1"_s, true},   {u"11.0.0.1"_s, false},    {u"172.31.255.1"_s, true},
        {u"172.32.0.1"_s, false},  {u"192.168.1.2"_s, true},  {u"192.169.1.2"_s, false}, {u"169.254.9.9"_s, true},
        {u"100.127.0.1"_s, true},  {u"100.128.0.1"_s, false}, {u"::1"_s, true},          {u"::2"_s, false},
        {u"fd12:3456::1"_s, true}, {u"fe80::1"_s, true},      {u"fec0::1"_s, false},     {u"2001:4860::8888"_s, false},
    };
    for (const auto& [name, is_private] : cases) {
        const QByteArrayList addresses = network_host::addresses(name);
        ASSERT_FALSE(addresses.isEmpty()) << name.toStdString();
        EXPECT_EQ(network_host::is_private(addresses.constFirst()), is_private) << name.toStdString();
    }
    EXPECT_TRUE(network_host::addresses(u"nobody.invalid"_s).isEmpty());
}

TEST(NetworkHost, RecognizesNetworksOfThisComputer) {
    const QList<network_host::Network> networks = network_host::local_networks();
    ASSERT_FALSE(networks.isEmpty()) << "every computer has a loopback network";
    for (const network_host::Network& network : networks) {
        EXPECT_TRUE(network_host::is_local_address(network.start));
        EXPECT_GT(network.prefix_length, 0);
        EXPECT_LE(network.prefix_length, network.start.size() * 8);
    }
    EXPECT_FALSE(network_host::is_local_address(network_host::addresses(u"8.8.8.8"_s).constFirst()));
}
