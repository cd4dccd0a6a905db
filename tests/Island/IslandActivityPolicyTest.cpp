#include "Island/IslandActivityPolicy.h"

#include "Support.h"

using namespace Qt::StringLiterals;
using namespace IslandActivityPolicy;

TEST(IslandActivityPolicy, putsTheVoiceBeforeTheStatusAndThatBeforeWork)
{
    using enum ThinkingOrbState;
    const struct { Activity activity; ThinkingOrbState orb; } cases[] = {
        {{.status = AgentStatus::Error, .voiceInputActive = true}, Listening},
        {{.status = AgentStatus::Error, .isWorking = true}, None},
        {{.status = AgentStatus::Tooling, .isWorking = true}, Searching},
        {{.status = AgentStatus::Speaking}, Breathing},
        {{.status = AgentStatus::Offline, .isWorking = true}, Working},
        {{.status = AgentStatus::Done}, None},
    };
    for (const auto &[activity, orb] : cases)
        EXPECT_EQ(activeThinkingOrb(activity), orb) << int(activity.status);
}

TEST(IslandActivityPolicy, countsAgentsInTheHelp)
{
    EXPECT_EQ(orbHelp(ThinkingOrbState::None, 2), u"Activity"_s);
    EXPECT_EQ(orbHelp(ThinkingOrbState::Working, 0), u"Agent working"_s);
    EXPECT_EQ(orbHelp(ThinkingOrbState::Working, 1), u"1 agent · Agent working"_s);
    EXPECT_EQ(orbHelp(ThinkingOrbState::Listening, 3), u"3 agents · Agent listening"_s);
}
