#include "Platform/Linux/Desktop/DesktopApplications.h"

#include "Platform/Storage/Files.h"

#include "FakeProcesses.h"
#include "FakeWindows.h"
#include "Support.h"
#include "TestPlatform.h"
#include "TestVariable.h"

#include <future>

#include <unistd.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

struct ApplicationsTest : testing::Test
{
    QString tableFile() const
    {
        const QString path = platform.folders.home + u"/applications.json"_s;
        EXPECT_TRUE(Files::replace(path, R"([{"id": "org.example.Editor", "name": "Editor", "executables": ["editor"],
                                              "commands": ["no-such-editor", "true"], "desktopEntries": []}])"));
        return path;
    }

    void run(int pid, const QString &executable, int parent = 1, uint user = getuid())
    {
        processes.running[pid] = {.executable = executable, .status = {.parent = parent, .user = user}};
    }

    QList<int> runningPids() const
    {
        QList<int> pids;
        for (const RunningApplication &application : applications.running())
            pids << application.pid;
        return pids;
    }

    TestPlatform platform;
    FakeProcesses &processes = platform.use<FakeProcesses>(platform.processes);
    FakeWindows &windows = platform.use<FakeWindows>(platform.windows);
    DesktopApplications applications{platform, tableFile()};
};

} // namespace

TEST_F(ApplicationsTest, listsOnlyMainProcessesOfThisUser)
{
    run(10, u"/opt/editor"_s);
    run(11, u"/opt/editor"_s, 10);
    run(12, u"/opt/editor"_s, 1, getuid() + 1);
    run(13, u"/opt/brillhaven-gateway"_s);
    run(14, u"/build/Brillhaven"_s);

    EXPECT_EQ(runningPids(), (QList{10, 14}));
    EXPECT_EQ(applications.firstRunning(platform.bundle.identifier).value().pid, 14);
}

TEST_F(ApplicationsTest, noticesALauncherThatBecameTheApplicationAndItsEnd)
{
    run(10, u"/bin/sh"_s);
    EXPECT_EQ(runningPids(), QList<int>());
    run(10, u"/opt/editor"_s);
    platform.time().advance(25s);
    EXPECT_EQ(runningPids(), QList{10});
    run(10, {});
    EXPECT_EQ(runningPids(), QList<int>());
}

TEST_F(ApplicationsTest, findsAndStartsOnlyWhatIsInstalled)
{
    EXPECT_TRUE(applications.installed(u"org.example.Editor"_s).endsWith(u"/true"));
    EXPECT_TRUE(applications.launch(u"org.example.Editor"_s));
    EXPECT_EQ(applications.installed(u"org.example.Other"_s), QString());
    EXPECT_FALSE(applications.launch(u"org.example.Other"_s));
}

TEST_F(ApplicationsTest, activatesTheFrontWindowOrAsksACopyToReopen)
{
    windows.windows = {{.id = 5, .ownerPid = 0}, {.id = 6, .ownerPid = 10}, {.id = 7, .ownerPid = 10}};
    EXPECT_FALSE(applications.activate(0));
    EXPECT_TRUE(applications.activate(10));
    EXPECT_EQ(windows.activeWindow, 6U);

    bool isReopened = false;
    QObject::connect(&applications, &Applications::reopenRequested, [&] { isReopened = true; });
    run(getpid(), u"/build/Brillhaven"_s);
    auto answer = std::async(std::launch::async, [&] { return applications.activate(getpid()); });
    EXPECT_TRUE(waitUntil([&] { return isReopened; }));
    EXPECT_TRUE(answer.get());
}

TEST_F(ApplicationsTest, aStrangerIsKnownByItsDesktopEntry)
{
    const QString data = platform.folders.data;
    const TestVariable own("XDG_DATA_HOME", data.toUtf8()), common("XDG_DATA_DIRS", data.toUtf8());
    const QByteArray entry = "[Desktop Entry]\nName=Seed List\nExec=true %U\n[Desktop Action new]\nName=New\nExec=nothing\n";
    ASSERT_TRUE(Files::replace(data + u"/applications/org.example.Seeds.desktop"_s, entry));
    ASSERT_TRUE(Files::replace(data + u"/downloaded.desktop"_s, entry));

    EXPECT_EQ(applications.identifierNamed(u"seed list"_s), u"org.example.Seeds"_s);
    const QString asked = data + u"/xdg-mime"_s;
    ASSERT_TRUE(Files::replace(asked, "#!/bin/sh\n[ $3 = x-scheme-handler/https ] && echo org.example.Seeds.desktop\n"));
    ASSERT_TRUE(QFile::setPermissions(asked, QFile::ReadOwner | QFile::ExeOwner));
    const TestVariable path("PATH", QFile::encodeName(data) + ":/usr/bin:/bin");
    EXPECT_EQ(applications.identifierNamed(u"Browser"_s), u"org.example.Seeds"_s) << "the user's own";
    EXPECT_FALSE(applications.launch(u"../downloaded"_s));

    windows.windows = {{.id = 1, .ownerPid = 10, .ownerName = u"Seeds"_s}};
    EXPECT_FALSE(applications.frontmost());
    windows.activeWindow = 1;
    EXPECT_EQ(applications.frontmost().value().bundlePath, applications.installed(u"org.example.Seeds"_s));
    EXPECT_EQ(applications.frontmost().value().name, u"Seed List"_s);
    windows.windows = {{.id = 1, .ownerPid = 10, .ownerName = u"jetbrains-idea"_s}};
    EXPECT_EQ(applications.frontmost().value().bundleIdentifier, u"jetbrains-idea"_s);
}
