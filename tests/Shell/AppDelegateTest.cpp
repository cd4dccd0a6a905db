#include "Shell/AppDelegate.h"

#include "App/AppState.h"
#include "App/Island/IslandState.h"
#include "Platform/Facilities/Applications.h"

#include "BackgroundWork.h"
#include "FakeScreens.h"
#include "Support.h"
#include "TestPlatform.h"

#include <QGuiApplication>
#include <QTest>

using namespace std::chrono_literals;

static Screen screen(double width, double height)
{
    return {.frame = {0, 0, width, height}, .visibleFrame = {0, 0, width, height}};
}

static QList<QWindow *> shownWindows()
{
    QList<QWindow *> windows = QGuiApplication::topLevelWindows();
    windows.removeIf([](const QWindow *window) { return !window->isVisible(); });
    return windows;
}

struct AppDelegateTest : testing::Test
{
    ~AppDelegateTest() override { finishBackgroundWork(delegate.appState()); } // what the launch has started

    TestPlatform platform;
    FakeScreens &screens = platform.use<FakeScreens>(platform.screens, QList{screen(800, 800)});
    AppDelegate delegate;
};

TEST_F(AppDelegateTest, showsOneIslandUntilItEnds)
{
    delegate.applicationDidFinishLaunching();
    delegate.applicationDidFinishLaunching();
    ASSERT_EQ(shownWindows().size(), 1);
    shownWindows().first()->close(); // a quit closes the island too, even if another window then refuses to close
    Q_EMIT platform.applications->reopenRequested();
    ASSERT_EQ(shownWindows().size(), 1);

    delegate.applicationWillTerminate();
    EXPECT_EQ(shownWindows().size(), 0);
    delegate.applicationWillTerminate();
}

TEST_F(AppDelegateTest, clickAndKeysReachTheIsland)
{
    delegate.applicationDidFinishLaunching();
    const IslandState &island = *delegate.appState().island();
    QWindow *window = shownWindows().value(0);
    ASSERT_TRUE(window);

    QTest::mouseClick(window, Qt::LeftButton, {}, {400, 100});
    EXPECT_EQ(island.surface(), IslandState::IslandSurface::Collapsed) << "pressed below the island";
    QTest::mouseClick(window, Qt::LeftButton, {}, {400, 2});
    EXPECT_EQ(island.surface(), IslandState::IslandSurface::Expanded);
    platform.time().advance(340ms); // a click that comes at once would leave it open
    QTest::mouseClick(window, Qt::LeftButton, {}, {400, 10});
    EXPECT_EQ(island.surface(), IslandState::IslandSurface::Collapsed);

    window->requestActivate();
    QTest::keyClick(window, Qt::Key_Comma, Qt::ControlModifier);
    EXPECT_TRUE(island.showSettings());
    EXPECT_EQ(island.surface(), IslandState::IslandSurface::Expanded);
}

TEST_F(AppDelegateTest, theIslandFollowsTheScreen)
{
    delegate.applicationDidFinishLaunching();
    const QWindow *window = shownWindows().value(0);
    ASSERT_TRUE(window);
    EXPECT_EQ(window->geometry(), QRect(0, 0, 800, 800));

    screens.change({screen(2560, 1440)});
    EXPECT_EQ(window->geometry(), QRect(520, 0, 1520, 1440));
}
