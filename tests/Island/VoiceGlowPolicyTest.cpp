#include "Island/VoiceGlowPolicy.h"

#include "Support.h"

using namespace VoiceGlowPolicy;
using BrillhavenSettings::VoiceMeterStyle;

TEST(VoiceGlowPolicy, colourAndStrengthFollowTheVoices)
{
    const struct { Activity activity; Voice leader; qsizetype strokes; double intensity; } cases[] = {
        {{.userActive = true}, Voice::User, 7, 0.441},
        {{.thinking = true}, Voice::Assistant, 7, 0.4275},
        {{.micLevel = 0.3, .speechLevel = 0.5, .herActive = true}, Voice::Assistant, 8, 0.63},
        {{.micLevel = 0.5, .speechLevel = 0.06}, Voice::User, 7, 0.63},
        {{.micLevel = 3}, Voice::User, 7, 0.855},
    };
    for (const auto &expected : cases) {
        SCOPED_TRACE(&expected - cases);
        EXPECT_FALSE(isPaused(expected.activity));
        const Levels heard = levels(expected.activity, 0);
        const double strength = intensity(VoiceMeterStyle::Waves, expected.activity, heard, 0);
        EXPECT_NEAR(strength, expected.intensity, 1e-9);
        EXPECT_EQ(strokes(heard, strength).first().voice, expected.leader);
        EXPECT_EQ(strokes(heard, strength).size(), expected.strokes);
    }
    EXPECT_TRUE(isPaused({.micLevel = 0.029, .speechLevel = 0.029}));
}

TEST(VoiceGlowPolicy, anActiveSideNeverFadesAway)
{
    const Activity thinking{.thinking = true};
    EXPECT_EQ(intensity(VoiceMeterStyle::Bars, thinking, levels(thinking, 0), -1.57), 0.4);
}
