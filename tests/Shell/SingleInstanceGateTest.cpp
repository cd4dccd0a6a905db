#include "Shell/SingleInstanceGate.h"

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
    const RunningApplication editor{.pid = self + 1, .bundleIdentifier = u"org.editor"_s};
    const RunningApplication copy{.pid = self + 2, .bundleIdentifier = platform.bundle.identifier};
};

} // namespace

TEST_F(SingleInstanceGateTest, theFirstCopyTakesOverAStaleFileAndKeepsIt)
{
    ASSERT_TRUE(Files::replace(lockFile, "123456789012\n"));

    EXPECT_TRUE(SingleInstanceGate::acquireOrHandoff());
    EXPECT_EQ(Files::tail(lockFile, 99), u"%1\n"_s.arg(self));
    EXPECT_EQ(otherLock->take(), FileLock::Outcome::HeldElsewhere);
}

TEST_F(SingleInstanceGateTest, aSecondCopyActivatesTheFirst)
{
    otherLock->take();
    otherLock->replaceContent("7\n");
    applications.applications = {editor, copy};

    EXPECT_FALSE(SingleInstanceGate::acquireOrHandoff());
    EXPECT_EQ(applications.activated, QList{copy.pid});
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
    ending.applications = {copy};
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
    starting.applications = {copy};
    otherLock->take();

    EXPECT_FALSE(SingleInstanceGate::acquireOrHandoff());
    EXPECT_EQ(starting.activated, (QList{copy.pid, copy.pid}));
}

TEST_F(SingleInstanceGateTest, findsTheOneThatRunsAmongOthersThatWaitToo)
{
    struct Several : FakeApplications
    {
        int answering = 0;
        bool activate(int pid) override { return FakeApplications::activate(pid) && pid == answering; }
    };
    auto &several = platform.use<Several>(platform.applications);
    const RunningApplication waiting{.pid = self + 3, .bundleIdentifier = copy.bundleIdentifier};
    several.applications = {waiting, copy};
    several.answering = copy.pid;
    otherLock->take();

    EXPECT_FALSE(SingleInstanceGate::acquireOrHandoff());
    EXPECT_EQ(several.activated, (QList{waiting.pid, copy.pid}));
}

TEST_F(SingleInstanceGateTest, withoutALockFileOnlyALoneCopyGoesOn)
{
    QDir().mkpath(lockFile);
    EXPECT_TRUE(SingleInstanceGate::acquireOrHandoff());

    applications.applications = {copy};
    EXPECT_FALSE(SingleInstanceGate::acquireOrHandoff());
    EXPECT_EQ(applications.activated, QList{copy.pid});
}
