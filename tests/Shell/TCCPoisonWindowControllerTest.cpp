#include "Shell/TCCPoisonWindowController.h"

#include "App/HealthState.h"

#include "ViewStage.h"

#include <QDir>
#include <QGuiApplication>
#include <QQuickView>
#include <QSignalSpy>

using namespace Qt::StringLiterals;

TEST(TCCPoisonWindowController, staysUntilTheExtraCopyIsGone)
{
    ViewStage stage;
    stage.platform.bundle.path = InstallPathPolicy::preferredPath;
    QDir copy(stage.platform.folders.home + "/Applications/Brillhaven.app"_L1);
    copy.mkpath(u"."_s);
    HealthState &health = *stage.app.health();
    const TCCPoisonWindowController controller(health, stage.engine);

    ASSERT_TRUE(health.denyTalkIfPoisoned());
    const QWindowList windows = QGuiApplication::topLevelWindows();
    const auto found = std::ranges::find(windows, u"Use one Brillhaven"_s, &QWindow::title);
    ASSERT_NE(found, windows.end());
    auto *window = qobject_cast<QQuickView *>(*found);
    EXPECT_EQ(window->status(), QQuickView::Ready);
    EXPECT_FALSE(window->grabWindow().isNull());

    QSignalSpy checks(&health, &HealthState::tccTalkBlockedChanged);
    window->close();
    ASSERT_TRUE(checks.wait());
    EXPECT_TRUE(window->isVisible());

    copy.removeRecursively();
    window->close();
    ASSERT_TRUE(checks.wait());
    EXPECT_FALSE(window->isVisible());
}
