#include "Island/Chat/IslandChatMetrics.h"

#include "Agent/OrchestratorChatMessage.h"
#include "Support.h"

using namespace Qt::StringLiterals;
using namespace IslandChatMetrics;

TEST(IslandChatMetrics, addsUpBubblesImagesAndGaps)
{
    const OrchestratorChatMessage dots{.text = u" … "_s};
    const OrchestratorChatMessage pictures{.imagePaths = QStringList(5, u"a.png"_s)};
    EXPECT_EQ(estimatedChatFeedHeight({}, 500, true), 360);
    EXPECT_EQ(estimatedChatFeedHeight({}, 500, false), 86);
    EXPECT_EQ(estimatedChatFeedHeight({dots}, 500, false), 76);
    EXPECT_EQ(estimatedChatFeedHeight({dots, pictures}, 500, false), 76 + 6 + 46 + 372);

    const OrchestratorChatMessage prose{.text = u"many words "_s.repeated(60)};
    EXPECT_EQ(estimatedChatFeedHeight({prose}, 300, false), 30 + estimatedBubbleHeight(prose.text, 200));
    EXPECT_EQ(estimatedChatFeedHeight({prose}, 500, false), 30 + estimatedBubbleHeight(prose.text, 292));
    EXPECT_GT(estimatedBubbleHeight(prose.text, 200), estimatedBubbleHeight(prose.text, 292));
}

TEST(IslandChatMetrics, tellsListsAndHeadingsFromProse)
{
    const double line = estimatedBubbleHeight(u"word"_s, 400) - 28;
    const struct { QString text; double body; } cases[] = {
        {u"# Title"_s, 18},
        {u"a\r\n- c\n- d"_s, line + 7 + line + 5 + line},
        {u"- a\n\n- b\n# c"_s, line + 5 + line + 7 + 18},
        {u"3.5 is more. Than three"_s, line},
        {u"a | b\nc | d\ne | f"_s, 3 * line + 5},
    };
    for (const auto &[text, body] : cases)
        EXPECT_EQ(estimatedBubbleHeight(text, 400), body + 28) << text.toStdString();
}
