#include "System/HostHardwareProfile.h"

#include "FakeHostLoad.h"
#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;

TEST(HostHardwareProfile, isCapturedOnceADayUnlessForced)
{
    TestPlatform platform;
    auto &host = platform.use<FakeHostLoad>(platform.hostLoad);
    host.memoryUse = {.totalBytes = 16'600'000'000};
    EXPECT_EQ(HostHardwareProfile::current().oneLiner(), u"Computer · 15 GB RAM"_s);

    host.memoryUse.reset();
    EXPECT_EQ(HostHardwareProfile::current().memoryGB, 15);
    EXPECT_TRUE(HostHardwareProfile::current(Force::Yes).markdown().contains(u"\n- Memory: —\n"));

    host.memoryUse = {.totalBytes = qint64(24) << 30};
    platform.time().advance(std::chrono::hours(24));
    EXPECT_EQ(HostHardwareProfile::current().memoryGB, 24);
}
