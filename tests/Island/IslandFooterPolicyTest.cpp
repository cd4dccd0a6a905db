#include "Island/IslandFooterPolicy.h"

#include "Support.h"

using namespace IslandFooterPolicy;
using namespace Qt::StringLiterals;

TEST(IslandFooterPolicy, roundsAndBandsAtTheEdges)
{
    const struct { double fraction; QString label; } cases[] = {
        {0.004, u"0%"_s}, {0.005, u"1%"_s}, {1.7, u"100%"_s}, {-1, u"0%"_s}, {qQNaN(), u"0%"_s}};
    for (const auto &[fraction, label] : cases)
        EXPECT_EQ(progressPercentLabel(fraction), label);

    using enum ResourceReadout::UsageBand;
    EXPECT_FALSE(processor(0.4).isPresent);
    EXPECT_EQ(memory(12, 16, 88), (ResourceReadout{true, u"RAM"_s, u"12/16G"_s, u"88%"_s, 0.88, High}));
    EXPECT_EQ(disk(1, 2, 94.9, false).band, Medium);
}
