#include "Companion/Underlay/EditedFile.h"

#include "Platform/Facilities/Windows.h"
#include "Platform/Storage/Files.h"

#include "FakeProcesses.h"
#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;

TEST(EditedFile, isTheOneThatTheTitleNames)
{
    TestPlatform platform;
    const QString &home = platform.folders.home;
    for (const QString &file : {u"/birch/client.py"_s, u"/tea house/client.py"_s})
        ASSERT_TRUE(Files::replace(home + file, "x"));
    auto &processes = platform.use<FakeProcesses>(platform.processes);
    processes.running[7] = {.arguments = QStringList{u"editor"_s, home + "/birch/client.py"_L1}}; // a second file was opened later

    const struct { QString title, file; } cases[] = {
        {home + "/tea house/client.py - Mousepad"_L1, u"/tea house/client.py"_s},
        {u"*~/tea house/client.py - Mousepad"_s, u"/tea house/client.py"_s},
        {u"client.py (~/tea house) - GVIM"_s, u"/tea house/client.py"_s},
        {u"client.py - ~/tea house - Geany"_s, u"/tea house/client.py"_s},
        {u"client.py — Kate"_s, u"/birch/client.py"_s},
    };
    for (const auto &[title, file] : cases)
        EXPECT_EQ(EditedFile::of({.ownerPid = 7}, title), home + file) << title.toStdString();
}
