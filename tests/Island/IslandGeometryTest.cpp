#include "Island/IslandGeometry.h"

#include "Island/Panel/NotchDropRailController.h"
#include "Island/ScreenDetector.h"

#include "FakeScreens.h"
#include "Support.h"

using namespace Qt::StringLiterals;

static Screen screen(double x, double width)
{
    return {.frame = {x, 0, width, 982}, .visibleFrame = {x, 0, width, 982}};
}

static Screen notched()
{
    Screen second = screen(1512, 1000);
    second.topLeftArea = Frame{1512, 950, 300, 32};
    second.topRightArea = Frame{2012, 950, 500, 32};
    return second;
}

TEST(IslandGeometry, thePanelHangsFromTheNotchAndHoldsTheIsland)
{
    EXPECT_EQ(IslandGeometry::panelFrame(screen(0, 1512), 32), (Frame{406, 950, 700, 32}));
    EXPECT_EQ(IslandGeometry::panelFrame(screen(0, 600), 32), (Frame{4, 950, 592, 32}));
    EXPECT_EQ(IslandGeometry::panelFrame(notched(), 400), (Frame{1562, 582, 700, 400}));

    EXPECT_EQ(IslandGeometry::expandedVisualFrame({0, 500, 700, 400}, 200), (Frame{40, 540, 620, 360}));
    EXPECT_EQ(IslandGeometry::collapsedVisualFrame({0, 500, 700, 64}, 200, 32), (Frame{228, 532, 244, 32}));
}

TEST(ScreenDetector, prefersTheScreenWithANotch)
{
    const auto chosen = [](const QList<Screen> &all) { return ScreenDetector::signature(ScreenDetector::preferredScreen(FakeScreens(all))); };
    EXPECT_EQ(chosen({screen(0, 1512), notched()}), u"1512.0,0.0,1000.0x982.0"_s);
    EXPECT_EQ(chosen({screen(0, 1512.5), screen(-800, 800)}), u"0.0,0.0,1512.5x982.0"_s);
    EXPECT_EQ(chosen({}), u"0.0,0.0,0.0x0.0"_s);
}

TEST(NotchDropRailController, reachesALittleBeyondTheIsland)
{
    using enum NotchDropRailController::Island;
    NotchDropRailController rail;
    rail.updateDropBounds({0, 100, 700, 20}, Collapsed, 200);
    EXPECT_EQ(rail.dropRect(), (Frame{172, 82, 356, 64}));
    rail.updateDropBounds({0, 100, 700, 400}, Expanded, 200);
    EXPECT_EQ(rail.dropRect(), (Frame{-18, 82, 736, 436}));
    rail.updateDropBounds({0, 100, 700, 1}, Expanded, 200);
    EXPECT_EQ(rail.dropRect(), Frame());
    rail.recalculateDropBounds({}, screen(0, 1000));
    EXPECT_EQ(rail.dropRect(), (Frame{342, 932, 316, 68}));
}
