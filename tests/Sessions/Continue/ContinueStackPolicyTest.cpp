#include "Sessions/Continue/ContinueStackPolicy.h"

#include "TestCards.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using namespace TestCards;
using namespace ContinueStackPolicy;

TEST(ContinueStackPolicy, scoresStatusChangesAgeAndFolder)
{
    using enum SessionAgentStatus;
    const QString project = u"/p/Downloads"_s;
    const struct { AgentSession card; int score; } cases[] = {
        {{.id = u"dirty"_s, .cwd = project, .status = Running, .lastActivity = ago(60s)}, 120},
        {{.cwd = project, .status = Processing, .lastActivity = ago(300s)}, 77},
        {{.id = u"live"_s, .cwd = project, .lastActivity = ago(1h)}, 31},
        {{.cwd = project, .lastActivity = ago(48h), .cliPid = 7}, 25},
        {{.cwd = u"~/Downloads/"_s, .lastActivity = ago(-1h), .cliPid = 0}, -20},
        {{.cwd = home}, -40},
    };
    for (const auto &[card, score] : cases)
        EXPECT_EQ(heuristicScore(candidates({card}, {u"dirty"_s}, {u"live"_s}).first(), now, home), score);
}

TEST(ContinueStackPolicy, followsOnlyAConfidentValidVerdict)
{
    const auto all = candidates({{.id = u"d"_s, .lastActivity = ago(2s)}, {.id = u"c"_s, .lastActivity = ago(2s)},
                                 {.id = u"b"_s, .lastActivity = ago(1s)}, {.id = u"a"_s}, {.id = u"x:sub:1"_s},
                                 {.id = u"me"_s, .source = u"vessa"_s}},
                                {u"a"_s}, {});
    const QString own = u"a b c d"_s;
    const struct { const char *name; std::optional<DravoVerdict> verdict; QString order; } cases[] = {
        {"no verdict", {}, own},
        {"an error", DravoVerdict{.bestSessionID = u"c"_s, .bestConfidence = 1, .error = u"http_500"_s}, own},
        {"none of them", DravoVerdict{.bestSessionID = u"c"_s, .bestConfidence = 1, .choseNone = true}, own},
        {"unsure", DravoVerdict{.bestSessionID = u"c"_s, .bestConfidence = 0.49}, own},
        {"unsure of the stack", DravoVerdict{.bestSessionID = u"c"_s, .bestConfidence = 1, .stackConfidence = 0.49}, own},
        {"no candidate", DravoVerdict{.bestSessionID = u"me"_s, .bestConfidence = 1}, own},
        {"sure", DravoVerdict{.bestSessionID = u"c"_s, .bestConfidence = 0.5, .probabilities = {{u"d"_s, 0.9}}}, u"c d b a"_s},
    };
    for (const auto &[name, verdict, order] : cases)
        EXPECT_EQ(aggregate(all, verdict, now, home), (Decision{order.split(u' '), order.first(1)})) << name;
    EXPECT_FALSE(heuristicDecision({}, now, home).continueID);
}

TEST(ContinueStackPolicy, picksOnlyForAVagueRequest)
{
    const QList<AgentSession> cards{{.id = u"x:sub:1"_s, .lastActivity = now}, {.id = u"a"_s}, {.id = u"b"_s},
                                    {.id = u"newest"_s, .lastActivity = ago(1s)}};
    const Decision both{{u"a"_s}, u"b"_s};
    const struct { QString query; Decision decision; QString id; } cases[] = {
        {u" Please  continue "_s, both, u"b"_s},
        {u"keep going with"_s, {{u"a"_s}, u"x:sub:1"_s}, u"a"_s},
        {u"continue the session"_s, {{u"gone"_s, u"a"_s}}, u"newest"_s},
        {u""_s, {}, u"newest"_s},
        {u"continue the api work"_s, both, {}},
        {u"resume billing"_s, both, {}},
    };
    for (const auto &[query, decision, id] : cases)
        EXPECT_EQ(pick(cards, query, decision).value_or(AgentSession()).id, id) << query.toStdString();
}
