#include "Island/Panel/PanelHeightPolicy.h"

#include "Island/HealthStripVisibility.h"
#include "Island/IslandExpandedTopChrome.h"

#include "Support.h"

using namespace Qt::StringLiterals;

TEST(PanelHeightPolicy, fitsTheBodyToItsContentAndTheScreen)
{
    // Notch, footer and margins take 86, the glow 40.
    const struct { const char *name; double screen; PanelHeightPolicy::Content content; double body; } cases[] = {
        {"sessions take three quarters", 900, {.sideColumn = 8, .feed = 574, .sessionsFloor = 438}, 307},
        {"a tall side column stops at the floor", 900, {.sideColumn = 600, .feed = 438, .sessionsFloor = 438}, 438},
        {"sessions on a low screen", 300, {.sideColumn = 8, .feed = 710, .sessionsFloor = 438}, 154},
        {"a short chat", 900, {.sideColumn = 8, .feed = 86}, 100},
        {"a long chat, rounded up", 900, {.sideColumn = 8, .feed = 500}, 308},
        {"a chat beside a tall column", 900, {.sideColumn = 600, .feed = 86}, 600},
        {"full height", 900, {.feed = 86, .isFullHeight = true}, 470},
        {"full height ends with the screen", 900, {.feed = 2000, .isFullHeight = true}, 810},
        {"settings", 900, {.sideColumn = 158, .feed = 270, .showsSettings = true}, 480},
        {"settings at full height", 900, {.feed = 86, .isFullHeight = true, .showsSettings = true}, 810},
        {"strips leave a least body", 300, {.topChrome = 200, .showsSettings = true}, 200 + 120},
    };
    for (auto [name, height, content, body] : cases) {
        content.footer = 30;
        const Screen screen{.frame = {0, 0, 1512, height}, .visibleFrame = {0, 0, 1512, height}};
        EXPECT_EQ(PanelHeightPolicy::expandedPanelHeight(content, screen), 86 + body + 40) << name;
    }
}

TEST(PanelHeightPolicy, countsTheStripsThatShow)
{
    EXPECT_EQ(IslandExpandedTopChrome::estimate({}), 0);
    EXPECT_EQ(IslandExpandedTopChrome::estimate({.healthRows = 2, .showsEmailUrgent = true}), 144);
    EXPECT_EQ(IslandExpandedTopChrome::estimate({.healthRows = 9, .showsConfirm = true, .showsSchedule = true}), 242);

    using enum HealthStripItem::Severity;
    QString shown;
    for (const HealthStripItem &item : HealthStripVisibility::visible({{.id = u"A"_s, .severity = Info},
                                                                       {.id = u"B"_s, .severity = Warn},
                                                                       {.id = u"C"_s, .severity = Danger},
                                                                       {.id = u"D"_s, .severity = Warn},
                                                                       {.id = u"E"_s, .severity = Danger}}))
        shown += item.id;
    EXPECT_EQ(shown, u"CEB"_s);
}
