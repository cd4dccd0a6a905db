#include "Shell/AppDelegate.h"

#include "App/AppState.h"
#include "App/Copies/InstallPathPolicy.h"
#include "App/Island/IslandState.h"
#include "Platform/Applications.h"

#include "FakeScreens.h"
#include "Support.h"
#include "TestPlatform.h"

#include <QGuiApplication>
#include <QTest>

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

TEST(AppDelegate, showsOneIslandUntilItEnds)
{
    TestPlatform platform;
    platform.bundle.path = InstallPathPolicy::preferredPath;
    platform.screens = std::make_unique<FakeScreens>(QList{screen(800, 800)});
    AppDelegate delegate;

    delegate.applicationDidFinishLaunching();
    delegate.applicationDidFinishLaunching();
    ASSERT_EQ(shownWindows().size(), 1);
    shownWindows().first()->close(); // as a quit does that another window then refuses
    Q_EMIT platform.applications->reopenRequested();
    ASSERT_EQ(shownWindows().size(), 1);

    delegate.applicationWillTerminate();
    EXPECT_EQ(shownWindows().size(), 0);
    delegate.applicationWillTerminate();
}

TEST(AppDelegate, clickAndKeysReachTheIsland)
{
    TestPlatform platform;
    platform.bundle.path = InstallPathPolicy::preferredPath;
    platform.screens = std::make_unique<FakeScreens>(QList{screen(800, 800)});
    AppDelegate delegate;
    delegate.applicationDidFinishLaunching();
    const IslandState &island = *delegate.appState().island();
    QWindow *window = shownWindows().value(0);
    ASSERT_TRUE(window);

    QTest::mouseClick(window, Qt::LeftButton, {}, {400, 100});
    EXPECT_EQ(island.surface(), IslandState::IslandSurface::Collapsed) << "pressed below the island";
    QTest::mouseClick(window, Qt::LeftButton, {}, {400, 10});
    EXPECT_EQ(island.surface(), IslandState::IslandSurface::Expanded);
    QTest::mouseClick(window, Qt::LeftButton, {}, {400, 10});
    EXPECT_EQ(island.surface(), IslandState::IslandSurface::Collapsed);

    window->requestActivate();
    QTest::keyClick(window, Qt::Key_Comma, Qt::ControlModifier);
    EXPECT_TRUE(island.showSettings());
    EXPECT_EQ(island.surface(), IslandState::IslandSurface::Expanded);
}

TEST(AppDelegate, theIslandFollowsTheScreen)
{
    TestPlatform platform;
    platform.bundle.path = InstallPathPolicy::preferredPath;
    auto &screens = static_cast<FakeScreens &>(*(platform.screens = std::make_unique<FakeScreens>(QList{screen(800, 800)})));
    AppDelegate delegate;
    delegate.applicationDidFinishLaunching();
    const QWindow *window = shownWindows().value(0);
    ASSERT_TRUE(window);
    EXPECT_EQ(window->geometry(), QRect(0, 0, 800, 800));

    screens.change({screen(2560, 1440)});
    EXPECT_EQ(window->geometry(), QRect(520, 0, 1520, 1440));
}
