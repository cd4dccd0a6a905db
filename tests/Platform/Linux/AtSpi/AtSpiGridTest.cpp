#include "Platform/Linux/AtSpi/AtSpiGrid.h"

#include "Support.h"

TEST(AtSpiGrid, findsPlacesByTheWindowThatTheyLieIn)
{
    const struct { const char *program; QRectF told, pixels, button; QPointF click; } cases[] = {
        {"in its own units", {100, 100, 400, 300}, {200, 200, 800, 600}, {140, 120, 60, 20}, {340, 260}},
        {"in pixels", {200, 200, 800, 600}, {200, 200, 800, 600}, {240, 220, 60, 20}, {270, 230}},
        {"on a second screen", {2100, 100, 400, 300}, {2200, 200, 800, 600}, {2140, 120, 60, 20}, {2340, 260}},
        {"without the title bar", {100, 120, 400, 280}, {200, 200, 800, 600}, {140, 130, 60, 20}, {340, 280}},
        {"from its window's corner", {0, 0, 400, 300}, {200, 200, 800, 600}, {40, 20, 60, 20}, {340, 260}},
    };
    for (const auto &[program, told, pixels, button, click] : cases) {
        const AtSpiGrid grid = AtSpiGrid::between(told, pixels, 2);
        EXPECT_EQ(grid.pixelsOf(button).center(), click) << program;
        EXPECT_EQ(grid.toldOf(click), button.center()) << program;
    }
}
