#include "App/Copies/ExtraBrillhavenProbe.h"

#include "App/Copies/PermissionHealthCopy.h"

#include "FakeApplications.h"
#include "FakeProcesses.h"
#include "Support.h"
#include "TestPlatform.h"

#include <QCoreApplication>

using namespace Qt::StringLiterals;

static RunningApplication copyAt(int pid, const QString &path)
{
    return {.pid = pid, .bundleIdentifier = u"com.corvanel.brillhaven"_s, .bundlePath = path};
}

TEST(ExtraBrillhavenProbe, reportsTheOtherCopiesThatRun)
{
    TestPlatform platform;
    const QString home = platform.folders.home;
    platform.bundle.path = home + u"/Applications/Brillhaven.app"_s;
    for (const QString &bundle : {home + u"/Desktop/try/dist/Brillhaven.app"_s, platform.bundle.path})
        QDir().mkpath(bundle);
    platform.use<FakeApplications>(platform.applications).applications = {
        copyAt(7, home + u"/dist/Brillhaven.app/"_s), copyAt(8, u"/z/Brillhaven.app"_s)};

    const ExtraCopyReport report = ExtraBrillhavenProbe::scan();

    EXPECT_EQ(report.selfKind, InstallPathKind::UserApplications);
    EXPECT_EQ(PermissionHealthCopy::extraCopiesDetail(report.extras).section(u"other copies: "_s, 1),
              u"running %1/dist/Brillhaven.app; running /z/Brillhaven.app"_s.arg(home));
}

TEST(ExtraBrillhavenProbe, quitsBuildsAndReportedCopiesAndNothingElse)
{
    TestPlatform platform;
    const auto &processes = platform.use<FakeProcesses>(platform.processes);
    const int self = int(QCoreApplication::applicationPid());
    platform.use<FakeApplications>(platform.applications).applications = {
        {.pid = self + 1, .executable = u"/x/.build/debug/Brillhaven"_s},
        copyAt(self + 2, u"/Volumes/reported/Brillhaven.app"_s),
        copyAt(self + 3, u"/Volumes/other/Brillhaven.app"_s),
        copyAt(self + 4, u"/Applications/Old.app"_s),
        copyAt(self + 5, {}),
        copyAt(self, u"/x/dist/Brillhaven.app"_s),
        copyAt(-1, u"/x/dist/Brillhaven.app"_s),
        {.pid = self + 6, .bundleIdentifier = u"com.apple.finder"_s, .executable = u"/x/Brillhaven"_s},
        {.pid = self + 7, .name = u"Brillhaven"_s, .executable = u"/System/agent"_s},
        {.pid = self + 8, .name = u"Editor"_s, .executable = u"/usr/bin/editor"_s},
    };
    const ExtraCopyReport report{.extras = {{u"/volumes/REPORTED/Brillhaven.app"_s}, {u"/Applications/Old.app"_s}}};

    EXPECT_EQ(ExtraBrillhavenProbe::quitExtras(report), 2);
    EXPECT_EQ(processes.terminated, (QList{self + 1, self + 2}));
}
