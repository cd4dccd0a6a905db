#include "Platform/Storage/BrillhavenAppSupport.h"

#include "Support.h"
#include "TestPlatform.h"

#include <QDir>

using namespace BrillhavenAppSupport;
using namespace Qt::StringLiterals;

TEST(BrillhavenAppSupport, prefersTheOverrideThenTheUsersFolder)
{
    TestPlatform platform;
    EXPECT_EQ(applicationSupportDirectory(), platform.folders.data);

    platform.folders.data.clear();
    EXPECT_EQ(applicationSupportDirectory(), platform.folders.temporary);

    testingApplicationSupportDirectory() = u"/elsewhere"_s;
    EXPECT_EQ(applicationSupportDirectory(), u"/elsewhere"_s);
    EXPECT_TRUE(QDir(platform.folders.home).isEmpty()) << "whoever uses the folder creates it";
}
