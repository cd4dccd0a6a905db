#include "Island/Orb/ThinkingOrbEngine.h"

#include "Island/Orb/ThinkingOrbState.h"

#include "Support.h"

using namespace Qt::StringLiterals;

TEST(ThinkingOrbEngine, anIdentifierHasItsOwnOrbit)
{
    EXPECT_DOUBLE_EQ(ThinkingOrbEngine::agentHash01({}), 0.5603);

    const auto dot = ThinkingOrbEngine::agentDots({u"first"_s, u"größe"_s}, 28, 800'000'000.25, 1.4).at(1);
    EXPECT_NEAR(dot.x, 4.7689, 0.001);
    EXPECT_NEAR(dot.y, 1.4302, 0.001);
    EXPECT_NEAR(dot.r, 3.3600, 0.001);
    EXPECT_NEAR(dot.depth, 0.8643, 0.001);
}

TEST(ThinkingOrbState, labelCountsTheAgents)
{
    EXPECT_EQ(accessibilityLabel(ThinkingOrbState::Breathing, 0), u"Agent speaking"_s);
    EXPECT_EQ(accessibilityLabel(ThinkingOrbState::Breathing, 1), u"1 agent active — Agent speaking"_s);
    EXPECT_EQ(accessibilityLabel(ThinkingOrbState::Working, 2), u"2 agents active — Agent working"_s);
}
