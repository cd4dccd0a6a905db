#include "App/Health/HealthState.h"

#include "App/AppState.h"
#include "App/Health/TCCLaunchIdentity.h"
#include "App/Updates/AppUpdateService.h"
#include "Settings/IslandSettings.h"

#include "App/Activity/ActivityState.h"
#include "BackgroundWork.h"
#include "FakeApplications.h"
#include "FakeOpener.h"
#include "FakePermissions.h"
#include "Support.h"
#include "TestPlatform.h"

#include <QDir>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

struct Count : QObject
{
    Count(HealthState &health, void (HealthState::*signal)()) { connect(&health, signal, this, [this] { ++times; }); }
    int times = 0;
};

struct Health : testing::Test
{
    Health() { platform.bundle.path = InstallPathPolicy::preferredPath; }

    /// The items' ids, once other copies have been looked for.
    QString strip()
    {
        health.refreshHealthStrip();
        finishBackgroundWork(health);
        QStringList ids;
        for (const HealthStripItem &item : health.healthStripItems())
            ids << item.id;
        return ids.join(u' ');
    }

    TestPlatform platform;
    FakeOpener &opener = platform.use<FakeOpener>(platform.opener);
    AppState app;
    HealthState &health = *app.health();
};

} // namespace

TEST_F(Health, isQuietOnADesktopThatAsksForNoPermission)
{
    BrillhavenSettings::lastBundlePath.set(u"/opt/Old/Brillhaven.app"_s);
    EXPECT_TRUE(TCCLaunchIdentity::recordCurrentLaunch(platform.bundle.path, {}));
    Count changes(health, &HealthState::healthStripItemsChanged);
    EXPECT_EQ(strip(), QString());
    EXPECT_EQ(changes.times, 0);
    EXPECT_FALSE(health.denyTalkIfPoisoned());

    platform.use<FakePermissions>(platform.permissions);
    EXPECT_EQ(strip(), u"tcc-reset"_s) << "where permissions can go stale";
}

TEST_F(Health, listsAllProblemsInTheirOrder)
{
    platform.bundle.path = u"/src/dist/Brillhaven.app"_s;
    platform.use<FakePermissions>(platform.permissions).missing = {Permission::Microphone, Permission::Accessibility, Permission::SpeechRecognition};
    AppUpdateService::shared().setIsOutdated(true);
    EXPECT_EQ(strip(), u"extra-copies ax mic tcc-reset speech update-available install-path"_s);
    EXPECT_EQ(health.healthStripItems().first().actionLabel, u"Show extras"_s);
    EXPECT_EQ(health.healthStripItems().last().title, u"Unstable install path"_s);

    health.handleHealthStripAction(HealthStripAction::DismissInstallWarning);
    EXPECT_EQ(health.healthStripItems().last().id, u"update-available"_s);
    EXPECT_TRUE(BrillhavenSettings::installPathWarningDismissed());
}

TEST_F(Health, blocksTalkWhileThereIsAnotherCopy)
{
    const QString copy = platform.folders.home + "/Applications/Brillhaven.app"_L1;
    auto &applications = platform.use<FakeApplications>(platform.applications);
    QDir().mkpath(copy);
    Count windows(health, &HealthState::repairWindowWanted);
    EXPECT_EQ(strip(), u"extra-copies"_s);
    EXPECT_EQ(windows.times, 0);
    EXPECT_TRUE(health.denyTalkIfPoisoned());
    EXPECT_EQ(windows.times, 1);
    EXPECT_EQ(app.activity()->activityLines().value(0).title, u"Talk blocked"_s);
    health.revealExtraCopiesInFinder();
    EXPECT_EQ(opener.revealed, QStringList{copy});

    applications.applications = {{.pid = 1, .bundleIdentifier = platform.bundle.identifier, .bundlePath = copy}};
    strip();
    EXPECT_EQ(health.healthStripItems().value(0).action, HealthStripAction::QuitExtraCopies);

    applications.applications.clear();
    QDir(copy).removeRecursively();
    EXPECT_EQ(strip(), QString());
    EXPECT_FALSE(health.tccTalkBlocked());
}

TEST_F(Health, watchesForAGrantForTwentySeconds)
{
    auto &permissions = platform.use<FakePermissions>(platform.permissions);
    permissions.missing = {Permission::Microphone};
    opener.succeeds = false;
    health.handleHealthStripAction(HealthStripAction::OpenMicrophone);
    EXPECT_EQ(permissions.requested, QList{Permission::Microphone});
    EXPECT_EQ(opener.opened.size(), 2);

    platform.time().advance(20s);
    permissions.missing.clear();
    platform.time().advance(1s);
    EXPECT_EQ(health.healthStripItems().size(), 2) << "the watch has given up";
    EXPECT_TRUE(health.permissionGrantPendingExpandRefresh);

    health.recheckPermissions();
    platform.time().advance(400ms);
    EXPECT_EQ(health.healthStripItems().size(), 0);
    EXPECT_FALSE(health.permissionGrantPendingExpandRefresh);
}

TEST(TCCLaunchIdentity, changesWithThePathOrTheTeam)
{
    const QString here = InstallPathPolicy::preferredPath;
    const struct { QString lastPath, lastTeam; std::optional<QString> team; bool changed; } cases[] = {
        {{}, u"A"_s, u"B"_s, false},
        {u"/applications/Brillhaven.app"_s, u"A"_s, {}, false},
        {here, {}, u"B"_s, false},
        {here, u"A"_s, u"B"_s, true},
    };
    for (const auto &[lastPath, lastTeam, team, changed] : cases) {
        const TestPlatform platform;
        BrillhavenSettings::lastBundlePath.set(lastPath);
        BrillhavenSettings::lastTeamID.set(lastTeam);
        EXPECT_EQ(TCCLaunchIdentity::recordCurrentLaunch(here, team), changed) << lastPath.toStdString();
        EXPECT_EQ(TCCLaunchIdentity::recordCurrentLaunch(u"/elsewhere"_s, {}), changed);
        EXPECT_EQ(BrillhavenSettings::lastBundlePath(), here);
    }
}
