#include "Platform/Network/PublicWebRelay.h"

#include <gtest/gtest.h>

TEST(PublicWebRelay, tellsTheWebFromThisMachineAndItsNeighbours)
{
    const struct { const char *address; bool isPublic; } cases[] = {
        {"142.250.74.14", true}, {"2a00:1450:400f:80d::200e", true}, {"64:ff9b::8efa:4a0e", true},
        {"127.0.0.53", false}, {"0.0.0.0", false}, {"10.1.2.3", false}, {"172.31.0.1", false}, {"192.168.1.1", false},
        {"169.254.169.254", false}, {"100.100.100.200", false}, {"255.255.255.255", false}, {"239.255.255.250", false},
        {"::", false}, {"::1", false}, {"::ffff:127.0.0.1", false}, {"fe80::1", false}, {"fd00:ec2::254", false},
        {"64:ff9b::7f00:1", false}, {"2002:7f00:1::", false},
    };
    for (const auto &[address, isPublic] : cases)
        EXPECT_EQ(PublicWebRelay::isPublic(QHostAddress(QString::fromLatin1(address))), isPublic) << address;
}
