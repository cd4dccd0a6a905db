#include "Platform/Linux/LinuxHostLoad.h"

#include "Support.h"

#include <QDir>
#include <QStorageInfo>

TEST(HostLoad, readsThisMachine)
{
    const LinuxHostLoad load;

    EXPECT_GT(load.processorTicks().value().idle, 0U);
    const HostLoad::Memory memory = load.memory().value();
    EXPECT_GT(memory.usedBytes, 1 << 20);
    EXPECT_LT(memory.usedBytes, memory.totalBytes);
    EXPECT_EQ(load.volume(QDir::currentPath()).value().totalBytes, QStorageInfo(QDir::current()).bytesTotal());
    EXPECT_FALSE(load.volume(QStringLiteral("/no/such/folder")));
}
