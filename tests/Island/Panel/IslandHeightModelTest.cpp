#include "Island/Panel/IslandHeightModel.h"

#include <gtest/gtest.h>

TEST(IslandHeightModel, givesTheBodyItsShareOfTheScreen)
{
    const struct { const char *name; PanelHeightPolicy::Content content; double available, body; } cases[] = {
        {"four cards", {.sideColumn = 8, .feed = 574, .footer = 30, .sessionsFloor = 438}, 896, 307},
        {"short chat", {.sideColumn = 8, .feed = 300, .footer = 30}, 896, 300},
        {"long chat", {.sideColumn = 8, .feed = 500, .footer = 30}, 896, 307.8},
        {"full height", {.sideColumn = 8, .feed = 574, .footer = 30, .sessionsFloor = 438, .isFullHeight = true}, 896, 574},
        {"settings", {.sideColumn = 158, .feed = 270, .footer = 18, .showsSettings = true}, 896, 480},
        {"low screen", {.sideColumn = 8, .feed = 710, .footer = 30, .sessionsFloor = 438}, 320, 154},
        {"tall side column", {.sideColumn = 600, .feed = 438, .footer = 30, .sessionsFloor = 438}, 896, 600},
    };
    for (const auto &[name, content, available, body] : cases)
        EXPECT_NEAR(IslandHeightModel::contentBodyHeight(content, 32, available), body, 0.01) << name;
    EXPECT_DOUBLE_EQ(IslandHeightModel::mainIslandHeight(cases[0].content, 32, 896), 393);
}
