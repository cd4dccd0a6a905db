#include "Sessions/Orders/AgentInterruption.h"

#include <gtest/gtest.h>

TEST(AgentInterruption, isNotAskedForBySomethingElseToStop)
{
    const std::pair<QStringView, bool> cases[] = {
        {u"Claude, stop", true},
        {u"Claude in harbour, stop what you're doing", true},
        {u"Codex, cancel that job right away", true},
        {u"pause for a moment", true},
        {u"Codex, hör sofort auf damit", true},
        {u"Claude, stop the server", false},
        {u"Codex, cancel the subscription at the end of the month", false},
    };
    for (const auto &[text, isAskedFor] : cases)
        EXPECT_EQ(AgentInterruption::isAskedFor(text.toString()), isAskedFor) << text.toString().toStdString();
}
