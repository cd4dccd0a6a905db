#include "App/Health/HealthState.h"

#include "App/AppState.h"
#include "App/Updates/AppUpdateService.h"
#include "Channels/MessagingGatewayService.h"
#include "Settings/IslandSettings.h"

#include "App/Activity/ActivityState.h"
#include "FakeOpener.h"
#include "FakePermissions.h"
#include "Support.h"
#include "TestPlatform.h"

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
    /// The items' ids.
    QString strip()
    {
        health.refreshHealthStrip();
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
    Count changes(health, &HealthState::healthStripItemsChanged);
    EXPECT_EQ(strip(), QString());
    EXPECT_EQ(changes.times, 0);
}

TEST_F(Health, listsAllProblemsInTheirOrder)
{
    platform.use<FakePermissions>(platform.permissions).missing = {Permission::Microphone};
    AppUpdateService::shared().setIsOutdated(true);
    MessagingGatewayService::shared().setTelegramProblem(u"wrong token"_s);
    EXPECT_EQ(strip(), u"mic telegram-token update-available"_s);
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
    EXPECT_EQ(health.healthStripItems().size(), 1) << "the watch has given up";
    EXPECT_TRUE(health.permissionGrantPendingExpandRefresh);

    health.recheckPermissions();
    platform.time().advance(400ms);
    EXPECT_EQ(health.healthStripItems().size(), 0);
    EXPECT_FALSE(health.permissionGrantPendingExpandRefresh);
}
