#include "Companion/Avatars/MascotMotion.h"

#include "Support.h"

#include <cmath>

TEST(MascotMotion, settlesOnItsTargetAndBearsJumpsOfTime)
{
    MascotMotion motion;
    motion.advance(100, {3, 4}, true);
    EXPECT_EQ(motion.eyes, QPointF());
    for (int frame = 1; frame <= 90; ++frame)
        motion.advance(100 + frame / 30.0, {3, 4}, true);
    EXPECT_NEAR(motion.eyes.x(), 8.485, 0.01);
    EXPECT_NEAR(motion.body.y(), 4.950, 0.01);

    motion.advance(500, {NAN, 0}, true);
    EXPECT_NEAR(motion.clock, 3.064, 1e-6);
    EXPECT_TRUE(motion.eyes.x() > 0 && motion.eyes.x() < 8);
    motion.advance(499, {}, true);
    EXPECT_TRUE(motion == MascotMotion());
}

TEST(MascotMotion, isNotCalmInABlinkOrATilt)
{
    const struct { double clock, blink, tilt; bool isCalm; } cases[] = {
        {3.4, 1, 0, true}, {3.59, 0.08, 0, false}, {3.75, 1, 0, true},  {5.2, 1, 6, false},
        {6.5, 1, 0, true}, {8.29, 0.08, 0, false}, {12.2, 1, 6, false},
    };
    for (const auto &[clock, blink, tilt, isCalm] : cases) {
        const MascotMotion motion{.clock = clock};
        EXPECT_EQ(std::tuple(motion.blinkScale(), motion.idleTilt(), motion.isCalm()), std::tuple(blink, tilt, isCalm)) << clock;
    }
}
