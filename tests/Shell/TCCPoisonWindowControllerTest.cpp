#include "Shell/TCCPoisonWindowController.h"

#include "App/Health/HealthState.h"

#include "BackgroundWork.h"
#include "FakeApplications.h"
#include "ViewStage.h"

#include <QGuiApplication>
#include <QQuickView>
#include <QSignalSpy>

using namespace Qt::StringLiterals;

namespace {

struct RepairWindow : testing::Test
{
    void SetUp() override
    {
        stage.platform.bundle.path = InstallPathPolicy::preferredPath;
        applications.applications = {
            {.pid = 1, .bundleIdentifier = stage.platform.bundle.identifier, .bundlePath = u"/x/Brillhaven.app"_s}};
        health.refreshTCCPoisonState(HealthState::PresentIfBlocked::No);
        ASSERT_TRUE(waitUntil([this] { return health.tccTalkBlocked(); }));
        ASSERT_TRUE(health.denyTalkIfPoisoned());
        finishBackgroundWork(health);
        const QWindowList windows = QGuiApplication::topLevelWindows();
        const auto found = std::ranges::find(windows, u"Use one Brillhaven"_s, &QWindow::title);
        ASSERT_NE(found, windows.end());
        window = qobject_cast<QQuickView *>(*found);
        ASSERT_EQ(window->status(), QQuickView::Ready);
        EXPECT_FALSE(window->grabWindow().isNull());
    }

    void click(const QString &caption) const
    {
        for (const QQuickItem *item : window->rootObject()->findChildren<QQuickItem *>()) {
            if (item->property("text") == caption)
                return QTest::mouseClick(window, Qt::LeftButton, {}, item->mapToScene(item->boundingRect().center()).toPoint());
        }
        ADD_FAILURE() << "no button " << caption.toStdString();
    }

    ViewStage stage;
    FakeApplications &applications = stage.platform.use<FakeApplications>(stage.platform.applications);
    HealthState &health = *stage.app.health();
    TCCPoisonWindowController controller{health, stage.engine};
    QSignalSpy checks{&health, &HealthState::tccTalkBlockedChanged};
    QQuickView *window = nullptr;
};

} // namespace

TEST_F(RepairWindow, staysUntilTheExtraCopyIsGone)
{
    window->close();
    ASSERT_TRUE(checks.wait());
    EXPECT_TRUE(window->isVisible());

    applications.applications.clear();
    window->close();
    ASSERT_TRUE(checks.wait());
    EXPECT_FALSE(window->isVisible());
}

TEST_F(RepairWindow, eachButtonDoesItsWork)
{
    click(u"Quit extras"_s);
    EXPECT_TRUE(health.permissionGrantPendingExpandRefresh);
    finishBackgroundWork(health);
    applications.applications.clear();
    click(u"Recheck"_s);
    EXPECT_TRUE(waitUntil([this] { return !window->isVisible(); }));
}
