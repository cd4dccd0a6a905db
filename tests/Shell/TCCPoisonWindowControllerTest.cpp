#include "Shell/TCCPoisonWindowController.h"

#include "App/Copies/TCCResetGuidance.h"
#include "App/Health/HealthState.h"

#include "BackgroundWork.h"
#include "BackgroundWork.h"
#include "FakeOpener.h"
#include "FakePasteboard.h"
#include "ViewStage.h"

#include <QDir>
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
        copy.mkpath(u"."_s);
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
    QDir copy{stage.platform.folders.home + "/Applications/Brillhaven.app"_L1};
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

    copy.removeRecursively();
    window->close();
    ASSERT_TRUE(checks.wait());
    EXPECT_FALSE(window->isVisible());
}

TEST_F(RepairWindow, eachButtonDoesItsWork)
{
    const auto &opener = stage.platform.use<FakeOpener>(stage.platform.opener);
    const auto &pasteboard = stage.platform.use<FakePasteboard>(stage.platform.pasteboard);
    click(u"Quit extras"_s);
    EXPECT_TRUE(health.permissionGrantPendingExpandRefresh);
    click(u"Copy reset commands"_s);
    EXPECT_EQ(pasteboard.text, TCCResetGuidance::resetCommands());
    click(u"Open Settings"_s);
    EXPECT_EQ(opener.opened.value(0).query(), u"Privacy_Microphone"_s);
    click(u"Open /Applications"_s);
    EXPECT_EQ(opener.opened.value(1).toLocalFile(), InstallPathPolicy::preferredPath);
    click(u"Show extras"_s);
    EXPECT_EQ(opener.revealed, QStringList{copy.path()});

    finishBackgroundWork(health);
    copy.removeRecursively();
    click(u"Recheck"_s);
    EXPECT_TRUE(waitUntil([this] { return !window->isVisible(); }));
}
