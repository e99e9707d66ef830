#include "foundation/network_host.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(NetworkHost, TellsTheOwnNetworkFromTheRestOfTheWorld) {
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
