#include "Island/NotchMetrics.h"

#include "Support.h"

TEST(NotchMetrics, followTheScreen)
{
    const auto screen = [](double width, double menuBar, double topInset = 0, double gap = 0) {
        Screen screen{.frame = {0, 0, width, 982}, .visibleFrame = {0, 0, width, 982 - menuBar}, .topInset = topInset};
        if (gap > 0) {
            screen.topLeftArea = {0, 950, 500, 32};
            screen.topRightArea = {500 + gap, 950, width - 500 - gap, 32};
        }
        return screen;
    };
    const struct { const char *what; Screen screen; double width, height, centre; bool isOverWindows = false; } cases[] = {
        {"plain screen", screen(1512, 0), 211.68, 32, 756, true},
        {"small screen", screen(800, 24), 160, 24, 400},
        {"wide screen", screen(3840, 28), 240, 28, 1920},
        {"camera housing", screen(1512, 37, 38, 200), 200, 38, 600},
        {"housing too narrow to give the width", screen(1512, 37, 38, 60), 211.68, 38, 530},
    };
    for (const auto &[what, screen, width, height, centre, isOverWindows] : cases) {
        const NotchMetrics notch = NotchMetrics::of(screen);
        EXPECT_DOUBLE_EQ(notch.width, width) << what;
        EXPECT_DOUBLE_EQ(notch.height, height) << what;
        EXPECT_DOUBLE_EQ(notch.centre, centre) << what;
        EXPECT_EQ(notch.isOverWindows, isOverWindows) << what;
    }
}
