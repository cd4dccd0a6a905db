#include "Agent/HotBrief/IslandHotBriefBuilder.h"

#include "TestCards.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Role = OrchestratorChatMessage::Role;

static IslandHotBrief briefAfter(const QString &said, const std::optional<QString> &hint = {})
{
    const QList<AgentSession> cards{
        {.id = u"a"_s, .source = u"codex"_s, .projectName = u"seed list"_s,
         .recentMessages = {{.isUser = true, .text = u"sort\nthe beds"_s}, {.text = u"Sorted."_s}, {.isUser = true, .text = u"Thanks"_s}}, .lastActivity = TestCards::ago(1min)},
        {.id = u"b"_s, .source = u"claude"_s, .projectName = u"lantern"_s, .status = SessionAgentStatus::Running, .lastActivity = TestCards::ago(240h), .cliPid = 1},
        {.id = u"a:sub:1"_s, .lastActivity = TestCards::now}};
    const IslandHotBriefBuilder::Lookups lookups{
        .about = [](const AgentSession &card) { return card.id == u"b" ? std::optional(u"A lamp."_s) : std::nullopt; },
        .trackedTask = [](const AgentSession &) { return QString(); }};
    return IslandHotBriefBuilder::build(cards, {{.role = Role::Assistant, .text = u"Hello"_s}, {.role = Role::User, .text = said},
                                                {.role = Role::Assistant, .text = u"…"_s}}, hint, lookups, TestCards::now);
}

TEST(IslandHotBrief, tellsTheHottestSessionsAndTheChat)
{
    const QString text = briefAfter(u"open seed-list"_s).renderForLLM(4200, TestCards::now.addMSecs(2900));
    EXPECT_EQ(text.section("\n\n## RULES FOR YOU (Vessa)\n"_L1, 0, 0), uR"(ISLAND HOT BRIEF
age_s: 2
sessions: 2 · active: seed list

## NOW (current workstream — NOT the whole product description)
- focus: seed list · sort the beds
- user_last: open seed-list
- vessa_last: Hello

## SESSIONS
# about = whole app/repo purpose · focus = what we're hacking on this session
1. lantern · Claude · running · 240h
   about: A lamp.
   focus: active · no clear focus yet
2. seed list · Codex · ended · 1m
   about: (unknown — do not invent)
   focus: sort the beds
   u: sort the beds
   a: Sorted.)"_s);
    EXPECT_EQ(briefAfter(u"hi"_s).renderForLLM(7, TestCards::now), u"ISLAND…"_s);
}

TEST(IslandHotBrief, knowsItsProjectAndWhatItCannotAnswer)
{
    EXPECT_EQ(briefAfter(u"lantern"_s, u"SEED"_s).activeProject, u"seed list"_s);
    EXPECT_EQ(briefAfter(u"hi"_s, u"harbor"_s).activeProject, u"lantern"_s);
    EXPECT_EQ(briefAfter(u"about Brill Haven"_s).activeProject, std::nullopt);

    const IslandHotBrief brief = briefAfter(u"hi"_s);
    EXPECT_TRUE(brief.isThin(u"What is seed list?"_s));
    EXPECT_FALSE(brief.isThin(u"how goes seed list?"_s));
    EXPECT_FALSE(brief.isThin(u"what is lantern?"_s));
    EXPECT_TRUE(IslandHotBrief().isThin(u"hi"_s));
}

TEST(IslandHotBrief, missesNobodyWhoWaitsAmongManyThatWork)
{
    QList<AgentSession> cards(8, {.source = u"codex"_s, .status = SessionAgentStatus::Running, .lastActivity = TestCards::now});
    cards << AgentSession{.id = u"asks"_s, .source = u"claude"_s, .recentMessages = {{.text = u"Which port?"_s, .pendingBlockingTool = true}}, .lastActivity = TestCards::ago(5min), .cliPid = 7};
    EXPECT_EQ(IslandHotBriefBuilder::hottest(cards).first().id, u"asks"_s);
}
