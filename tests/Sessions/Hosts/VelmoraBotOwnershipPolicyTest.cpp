#include "Sessions/Hosts/VelmoraBotOwnershipPolicy.h"

#include "TestCards.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using namespace TestCards;
using namespace VelmoraBotOwnershipPolicy;

TEST(VelmoraBotOwnershipPolicy, walksThirtyTwoProcessesAtMost)
{
    ProcessMap chain{{2, {1, u"/opt/bot/main"_s}}, {50, {51}}, {51, {50}}};
    for (int pid = 3; pid <= 34; ++pid)
        chain[pid] = {pid - 1, u"/usr/bin/sh"_s};
    const QStringList bundle{u"/"_s, u"/opt/bot/"_s};
    EXPECT_EQ(ownerRoot(33, chain, bundle, {}), 2);
    EXPECT_TRUE(inspectionComplete(33, chain));
    for (const int pid : {34, 50, 99}) { // too deep, in a circle, unknown
        EXPECT_FALSE(ownerRoot(pid, chain, bundle, {})) << pid;
        EXPECT_FALSE(inspectionComplete(pid, chain)) << pid;
    }
}

TEST(VelmoraBotOwnershipPolicy, claimsGrandchildrenButNotThePersona)
{
    const auto cards = includingLinkedChildren({{.id = u"c"_s, .parentSessionId = u"b"_s},
                                                {.id = u"b"_s, .parentSessionId = u"a"_s},
                                                {.id = u"a"_s, .hostAppBundleID = u"com.zuredadev.sand"_s},
                                                {.id = u"me"_s, .source = u"vessa"_s, .parentSessionId = u"a"_s}});
    EXPECT_TRUE(cards[0].isVelmoraBotActivity());
    EXPECT_FALSE(cards[3].isVelmoraBotActivity());
}

TEST(VelmoraBotOwnershipPolicy, forgetsTheOldestAndTheDisproved)
{
    Retention retention;
    const auto isRemembered = [&](int id) {
        return retention.apply({.id = QString::number(id)}, {.inspectionComplete = true}, now).isVelmoraBotActivity();
    };
    for (int id = 0; id < 257; ++id)
        retention.apply({.id = QString::number(id), .cliPid = 9}, {.liveVerified = true}, ago(300s - id * 1s));
    retention.apply({.id = u"1"_s, .cliPid = 9}, {.inspectionComplete = false}, now);
    retention.apply({.id = u"2"_s, .cliPid = 9}, {.inspectionComplete = true}, now);
    EXPECT_FALSE(isRemembered(0));
    EXPECT_TRUE(isRemembered(1));
    EXPECT_FALSE(isRemembered(2));
}
