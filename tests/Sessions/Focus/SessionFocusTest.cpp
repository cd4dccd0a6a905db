#include "Sessions/Focus/SessionFocus.h"

#include "FakeControls.h"

using namespace Qt::StringLiterals;
using enum Terminals::Reach;

TEST(SessionFocus, anOrderTakesNobodyToTheEditorsWorkspace)
{
    const struct { Terminals::Reach reach; bool isOnScreen, comes; } cases[] = {
        {Screen, false, false},
        {Screen, true, true},
        {Anywhere, false, true},
    };
    for (const auto &[reach, isOnScreen, comes] : cases) {
        ControlledDesk desk;
        desk.windows.windows.first().isOnScreen = isOnScreen;
        desk.windows.activeWindow = 9;
        const AgentSession card{.source = u"cursor"_s, .cwd = u"/home/ann/lantern"_s, .cliPid = desk.pid};
        EXPECT_EQ(desk.finish(SessionVoiceControl::focusOnScreen(card, reach)).isShown, comes);
        EXPECT_EQ(desk.windows.activeWindow, comes ? 7U : 9U);

        desk.applications.applications.first().bundleIdentifier = u"com.t3tools.t3code"_s;
        desk.windows.activeWindow = 9;
        desk.finish(SessionVoiceControl::focusOnScreen({.id = u"t3:a"_s, .source = u"t3"_s}, reach));
        EXPECT_EQ(desk.windows.activeWindow, comes ? 7U : 9U);
    }
}
