#include "Platform/Storage/BrillhavenAppSupport.h"

#include "Support.h"
#include "TestPlatform.h"

#include <QDir>

using namespace BrillhavenAppSupport;

TEST(BrillhavenAppSupport, isTheUsersFolderOrElseTheTemporaryOne)
{
    TestPlatform platform;
    EXPECT_EQ(applicationSupportDirectory(), platform.folders.data);

    platform.folders.data.clear();
    EXPECT_EQ(applicationSupportDirectory(), platform.folders.temporary);

    EXPECT_TRUE(QDir(platform.folders.home).isEmpty()) << "whoever uses the folder creates it";
}
