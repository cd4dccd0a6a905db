#include "Island/HorizontalSwipe.h"

#include <gtest/gtest.h>

using namespace std::chrono_literals;
using enum HorizontalSwipe::Direction;

TEST(HorizontalSwipe, firesOnceForAGesture)
{
    HorizontalSwipe swipe;
    EXPECT_FALSE(swipe.scroll({-30, 2}, Qt::ScrollBegin, 0ms));
    EXPECT_EQ(swipe.scroll({-25, 2}, Qt::ScrollUpdate, 10ms), Forward);
    EXPECT_FALSE(swipe.scroll({-90, 0}, Qt::ScrollUpdate, 400ms));
    EXPECT_FALSE(swipe.scroll({-90, 0}, Qt::ScrollMomentum, 600ms));
    EXPECT_EQ(swipe.scroll({60, 0}, Qt::ScrollBegin, 610ms), Backward);
}

TEST(HorizontalSwipe, isNoScrollThatDriftsButMayFollowOne)
{
    HorizontalSwipe swipe;
    for (auto now = 0ms; now < 400ms; now += 20ms)
        EXPECT_FALSE(swipe.scroll({20, 30}, Qt::NoScrollPhase, now));
    EXPECT_EQ(swipe.scroll({60, 0}, Qt::NoScrollPhase, 1s), Backward);
}
