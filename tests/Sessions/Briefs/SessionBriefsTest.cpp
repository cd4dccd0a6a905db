#include "Sessions/Briefs/SessionBriefs.h"

#include "Platform/Storage/Files.h"
#include "Sessions/Stores/SessionIslandPrefs.h"

#include "Support.h"
#include "TestCards.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using namespace SessionVoiceControl;

struct SessionBriefsTest : testing::Test
{
    TestPlatform platform;
    QList<AgentSession> cards;

    AgentSession &add(const QString &source, const QString &project, const QByteArray &transcript = {})
    {
        const QString path = u"%1/%2/%3.jsonl"_s.arg(platform.folders.home, project, source);
        EXPECT_TRUE(Files::replace(path, transcript));
        return cards.emplace_back(AgentSession{.id = source + u':' + project, .source = source, .projectName = project,
                                               .lastActivity = platform.clock->now(), .transcriptPath = path});
    }
};

TEST_F(SessionBriefsTest, readsWhatWasSaidFromEveryAgentsTranscript)
{
    const struct { QString source; QByteArray transcript; } cases[] = {
        {u"claude"_s, R"({"type":"user","message":{"role":"user","content":"fix it"}}
{"type":"user","isMeta":true,"message":{"role":"user","content":"added by the tool"}}
{"type":"api-request-blob","message":{"role":"user","content":"fix it"}}
{"type":"user","message":{"role":"user","content":[{"type":"tool_result","content":"output"}]}}
{"type":"assistant","message":{"role":"assistant","content":[{"type":"text","text":"Fixed."}]}})"},
        {u"claude"_s, R"({"type":"attachment","attachment":{"type":"queued_command","prompt":"<pasted_content id=\"1\">\nfix it\n</pasted_content id=\"1\">"}}
{"type":"assistant","message":{"role":"assistant","content":[{"type":"text","text":"Fixed."}]}})"},
        {u"codex"_s, R"({"payload":{"type":"message","role":"user","content":[{"type":"input_text","text":"<environment_context>x</environment_context>"}]}}
{"payload":{"type":"message","role":"user","content":[{"type":"input_text","text":"fix it"}]}}
{"payload":{"type":"message","role":"assistant","content":[{"type":"output_text","text":"Fixed."}]}})"},
        {u"cursor"_s, R"({"role":"user","message":{"content":[{"type":"text","text":"<user_query>fix it</user_query>"}]}}
{"role":"assistant","message":{"content":[{"type":"text","text":"Fixed."}]}})"},
        {u"grok"_s, R"({"type":"user","content":"fix it"}
{"type":"assistant","content":"Fixed."})"},
    };
    add(u"pi"_s, u"harbor"_s);
    for (const auto &[source, transcript] : cases) {
        add(source, u"lantern"_s, transcript);
        const QString brief = historyBrief(u"what did %1 say about the lantern bug?"_s.arg(source), cards, 36);
        EXPECT_TRUE(brief.startsWith(u"Session: lantern · "_s + cards.last().sourceLabel())) << brief.toStdString();
        EXPECT_TRUE(brief.endsWith(":\nagent: Fixed.\nuser: fix it"_L1)) << brief.toStdString();
    }
    EXPECT_TRUE(historyBrief(u"meadow"_s, cards, 36).startsWith("The query names none"_L1));

    using namespace std::chrono_literals;
    cards = {{.id = u"pi:1"_s, .source = u"pi"_s, .projectName = u"mill"_s, .lastActivity = TestCards::ago(1s)},
             {.id = u"pi:2"_s, .source = u"pi"_s, .projectName = u"mill"_s, .recentMessages = {{.text = u"Ground."_s}}, .lastActivity = TestCards::ago(9s)}};
    EXPECT_TRUE(historyBrief(u"pi in mill"_s, cards, 36).endsWith(":\nagent: Ground."_L1)) << "the other was only opened";
    cards.last().recentMessages[0].text = u"Ground. "_s.repeated(999) + u"The stone is worn."_s;
    EXPECT_TRUE(historyBrief(u"pi in mill"_s, cards, 36).endsWith("The stone is worn."_L1)) << "what matters is said last";
}

TEST_F(SessionBriefsTest, overviewPutsFirstWhoNeedsTheUser)
{
    add(u"pi"_s, u"meadow"_s);
    add(u"codex"_s, u"harbor"_s).status = SessionAgentStatus::Running;
    add(u"claude"_s, u"lantern"_s).recentMessages = {{.text = u"Which\nport?"_s, .pendingBlockingTool = true}};
    cards.last().cliPid = 7;
    add(u"cursor-subagent"_s, u"meadow"_s);
    SessionIslandPrefs::shared().setCustomTitle(u"codex:harbor"_s, u"Night shift"_s);
    const QString lead = u"You have 3 sessions open: lantern needs you, Night shift is working."_s;
    const TurnAnswer overview = spokenOverview(cards, 2);
    EXPECT_EQ(overview.spoken, lead);
    EXPECT_EQ(overview.display, u"%1\n• lantern (Claude, needs you, <1m ago) — Which port?\n• Night shift (Codex, working)\n• …and 1 more"_s.arg(lead));
    EXPECT_FALSE(updatesBrief(u"night shift"_s, cards).contains("lantern"_L1));
    EXPECT_TRUE(updatesBrief({}, cards).contains(u"lantern · Claude · waiting for the user"));

    for (const QString &source : {u"claude"_s, u"codex"_s}) {
        add(source, u"mill"_s).recentMessages = {{.isUser = true, .text = u"Grind"_s}, {.text = u"Finely?"_s, .pendingBlockingTool = true}};
        cards.last().cliPid = 7;
    }
    const TurnAnswer all = spokenOverview(cards, 6);
    EXPECT_TRUE(all.spoken.contains("lantern, Claude in mill and Codex in mill need you"_L1)) << all.spoken.toStdString();
    EXPECT_TRUE(all.display.contains(u"(Codex, needs you, <1m ago) — Finely?"_s));
    cards.resize(4);

    cards[2].recentMessages = {{.text = u"Done.\nShall I push it?\n1. Now\n2. Later\n\nOtherwise I wait."_s}};
    cards[2].lastActivity = platform.clock->now().addSecs(-3 * 3600);
    EXPECT_TRUE(spokenOverview(cards, 6).display.contains(u"• lantern (Claude, needs you, 3h ago) — Shall I push it?"_s));
    EXPECT_TRUE(updatesBrief({}, cards).contains(u"lantern · Claude · waiting for the user · 3h ago"_s));
    EXPECT_TRUE(updatesBrief({}, cards).contains("agent: Shall I push it?"_L1));
    EXPECT_TRUE(historyBrief(u"lantern"_s, cards, 36).contains("Needs the user: Shall I push it?\n"_L1));
    cards[2].cliPid.reset();
    EXPECT_TRUE(spokenOverview(cards, 6).spoken.endsWith("open: Night shift is working."_L1)) << "it has ended";
    cards[2].source = u"cursor"_s;
    EXPECT_FALSE(updatesBrief({}, cards).contains("waiting for the user"_L1)) << "its editor may be closed";
    cards[2].source = u"claude"_s;

    cards[2].recentMessages = {{.isUser = true, .text = u"oil it"_s}, {.text = u"Oiled."_s}};
    EXPECT_TRUE(updatesBrief({}, cards).contains(u"agent: Oiled."));
    cards[2].recentMessages << SessionChatMessage{.isUser = true, .text = u"paint it"_s};
    EXPECT_FALSE(updatesBrief({}, cards).contains(u"Oiled.")) << "the answer to an earlier prompt";
}

TEST_F(SessionBriefsTest, plansForTheProjectOfTheWordsThenTheHintThenTheChat)
{
    add(u"claude"_s, u"lantern"_s);
    add(u"codex"_s, u"harbor"_s);
    const auto target = [this](const QString &text, const QString &chat, const QString &hint) {
        return resolvePlanningTarget(text, cards, chat, hint).value_or(QString());
    };
    EXPECT_EQ(target(u"what's next for harbor?"_s, u"lantern"_s, u"lantern"_s), u"harbor"_s);
    EXPECT_EQ(target(u"what's next?"_s, u"harbor"_s, u"lantern"_s), u"lantern"_s);
    EXPECT_EQ(target(u"what's next?"_s, u"lantern is done\nnow harbor fails\nok"_s, {}), u"harbor"_s);
    EXPECT_EQ(target(u"what's next?"_s, u"harbor is done\nlantern-web fails"_s, {}), u"harbor"_s);
    EXPECT_EQ(target(u"what's next?"_s, {}, {}), QString());
    EXPECT_FALSE(planningBrief(u"harbor"_s, cards, 40, 2).contains("lantern"_L1));
}

TEST_F(SessionBriefsTest, recapKeepsToItsDays)
{
    const auto said = [this](const char *text, int daysAgo) {
        return R"({"type":"user","content":")"_ba + text + R"(","timestamp":)" + QByteArray::number(platform.clock->now().addDays(-daysAgo).toSecsSinceEpoch()) + "}\n";
    };
    add(u"claude"_s, u"lantern"_s, said("last month", 30) + said("on monday", 3) + said("just now", 0)
        + R"({"type":"assistant","message":{"content":[{"type":"tool_use","input":{"timestamp":1500000000}}]}})");
    add(u"grok"_s, u"harbor"_s, R"({"type":"user","content":"long ago"})");
    ASSERT_TRUE(Files::replace(platform.folders.home + "/harbor/updates.jsonl"_L1, said("long ago", 30)));

    const QString today = platform.clock->now().toLocalTime().toString(u"\nddd HH:mm 'user: just now'"_s);
    const QString monday = platform.clock->now().addDays(-3).toLocalTime().toString(u"\nddd HH:mm 'user: on monday'"_s);
    const QString day = dayRecapBrief(cards, {{u"Sent"_s, u"an order"_s}}, {});
    EXPECT_TRUE(day.endsWith(today + "\n\n## Brillhaven activity\n- Sent: an order"_L1)) << day.toStdString();
    EXPECT_FALSE(day.contains("harbor"_L1));
    EXPECT_TRUE(dayRecapBrief(cards, {}, {.daysAgo = 6, .days = 7}).endsWith(today + monday));
    EXPECT_TRUE(dayRecapBrief(cards, {{u"Sent"_s, u"an order"_s}}, {.daysAgo = 3}).endsWith(" ago"_L1 + monday)) << "though the session went on since";
    EXPECT_TRUE(dayRecapBrief(cards, {}, {.maxSessions = 0}).contains("## 2 older sessions, without their conversations\n- "_L1));

    add(u"cursor"_s, u"quay"_s, R"({"role":"user","message":{"content":"paint it"}}
{"role":"assistant","message":{"content":"Painted."}})");
    EXPECT_TRUE(dayRecapBrief(cards, {}, {}).contains("\nagent: Painted.\nuser: paint it"_L1)) << "the agent records no times";

    AgentSession &resting = add(u"codex"_s, u"pier"_s);
    resting.cliPid = 1;
    resting.lastActivity = platform.clock->now().addDays(-20);
    const QString knownSince = platform.clock->now().toLocalTime().date().toString(Qt::ISODate);
    EXPECT_TRUE(dayRecapBrief(cards, {}, {}).contains(u"ended before "_s + knownSince));
}
