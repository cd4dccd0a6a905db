#include "App/Copies/SingleInstanceGate.h"

#include "App/Copies/InstallPathPolicy.h"
#include "Platform/Storage/FileLock.h"
#include "Platform/Storage/Files.h"

#include "FakeApplications.h"
#include "Support.h"
#include "TestPlatform.h"

#include <QCoreApplication>

using namespace Qt::StringLiterals;

namespace {

struct SingleInstanceGateTest : testing::Test
{
    TestPlatform platform;
    FakeApplications &applications = platform.use<FakeApplications>(platform.applications);
    const QString lockFile = platform.folders.dotFolder() + u"/brillhaven.lock"_s;
    std::optional<FileLock> otherLock{lockFile};
    const int self = int(QCoreApplication::applicationPid());
    const RunningApplication build{.pid = self + 1, .executable = u"/x/.build/debug/Brillhaven"_s};
    const RunningApplication installed{.pid = self + 2, .bundlePath = InstallPathPolicy::preferredPath};
};

} // namespace

TEST_F(SingleInstanceGateTest, theFirstCopyTakesOverAStaleFileAndKeepsIt)
{
    ASSERT_TRUE(Files::replace(lockFile, "123456789012\n"));

    EXPECT_TRUE(SingleInstanceGate::acquireOrHandoff());
    EXPECT_EQ(Files::tail(lockFile, 99), u"%1\n"_s.arg(self));
    EXPECT_EQ(otherLock->take(), FileLock::Outcome::HeldElsewhere);
}

TEST_F(SingleInstanceGateTest, aSecondCopyActivatesThePreferredOne)
{
    otherLock->take();
    otherLock->replaceContent("7\n");
    applications.applications = {build, installed};

    EXPECT_FALSE(SingleInstanceGate::acquireOrHandoff());
    EXPECT_EQ(applications.activated, QList{installed.pid});
    EXPECT_EQ(Files::tail(lockFile, 99), u"7\n"_s);
}

TEST_F(SingleInstanceGateTest, takesThePlaceOfACopyThatIsAboutToEnd)
{
    struct Ending : FakeApplications
    {
        std::optional<FileLock> *lock = nullptr;
        bool activate(int) override { lock->reset(); return false; }
    };
    auto &ending = platform.use<Ending>(platform.applications);
    ending.applications = {build};
    ending.lock = &otherLock;
    otherLock->take();

    EXPECT_TRUE(SingleInstanceGate::acquireOrHandoff());
    EXPECT_EQ(Files::tail(lockFile, 99), u"%1\n"_s.arg(self));
}

TEST_F(SingleInstanceGateTest, asksACopyAgainThatHasOnlyJustStarted)
{
    struct Starting : FakeApplications
    {
        bool activate(int pid) override { return FakeApplications::activate(pid) && activated.size() > 1; }
    };
    auto &starting = platform.use<Starting>(platform.applications);
    starting.applications = {build};
    otherLock->take();

    EXPECT_FALSE(SingleInstanceGate::acquireOrHandoff());
    EXPECT_EQ(starting.activated, (QList{build.pid, build.pid}));
}

TEST_F(SingleInstanceGateTest, findsTheOneThatRunsAmongOthersThatWaitToo)
{
    struct Several : FakeApplications
    {
        int answering = 0;
        bool activate(int pid) override { return FakeApplications::activate(pid) && pid == answering; }
    };
    auto &several = platform.use<Several>(platform.applications);
    const RunningApplication waiting{.pid = self + 3, .executable = build.executable};
    several.applications = {waiting, build};
    several.answering = build.pid;
    otherLock->take();

    EXPECT_FALSE(SingleInstanceGate::acquireOrHandoff());
    EXPECT_EQ(several.activated, (QList{waiting.pid, build.pid}));
}

TEST_F(SingleInstanceGateTest, thePreferredCopyTakesTheLockFromABuild)
{
    struct Quitting : Processes
    {
        std::optional<FileLock> *lock = nullptr;
        bool terminate(int) override { lock->reset(); return true; }
    };
    platform.use<Quitting>(platform.processes).lock = &otherLock;
    platform.bundle.path = InstallPathPolicy::preferredPath;
    otherLock->take();
    applications.applications = {build};

    EXPECT_TRUE(SingleInstanceGate::acquireOrHandoff());
    EXPECT_EQ(Files::tail(lockFile, 99), u"%1\n"_s.arg(self));
}

TEST_F(SingleInstanceGateTest, withoutALockFileOnlyALoneCopyGoesOn)
{
    QDir().mkpath(lockFile);
    EXPECT_TRUE(SingleInstanceGate::acquireOrHandoff());

    applications.applications = {build};
    EXPECT_FALSE(SingleInstanceGate::acquireOrHandoff());
    EXPECT_EQ(applications.activated, QList{build.pid});
}
