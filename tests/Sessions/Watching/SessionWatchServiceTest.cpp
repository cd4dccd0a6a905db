#include "Sessions/Watching/SessionWatchService.h"

#include "Sessions/Agents/Claude/ClaudeTranscriptQuestions.h"
#include "Sessions/Discovery/Transcripts.h"
#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using namespace SessionWatchService;

namespace {

const QDateTime now({2026, 1, 5}, {9, 0}, Qt::UTC);
constexpr Watches allWatches{.agentWaits = true, .ci = true, .stuckRunning = true};
const QString question = u"Should I run the migration now?"_s;

AgentSession saying(const QString &text, int secondsAgo = 300, SessionAgentStatus status = SessionAgentStatus::Idle)
{
    return {.id = u"claude:1"_s, .source = u"claude"_s, .projectName = u"lantern · main"_s, .status = status,
            .recentMessages = {{.text = text}}, .lastActivity = now.addSecs(-secondsAgo), .cliPid = 7};
}

} // namespace

TEST(SessionWatchService, hearsAQuestionInTheAgentsWords)
{
    const struct { QString text; bool waits; } cases[] = {
        {question, true},
        {u"Pick one."_s, false}, // too short
        {u"The big files are downloading properly now. Which one?"_s, true},
        {u"The error message now says which file is missing."_s, false},
        {u"Shall I rename it everywhere? Until you say so I'll keep the old one."_s, true},
        {u"Two ways.\nWhich approach do you prefer?\r\n\n1. Keep the cache\u20282) Drop the cache"_s, true},
        {u"Which approach do you prefer?\n1. Keep the cache\nThanks"_s, false},
        {u"The build is still in progress. **Which approach do you prefer?**"_s, true},
        {u"It is ready. Commit and push?"_s, true},
        {u"What did you ask? It is done."_s, false},
        {u"Want me to go ahead? 1. yes 2. no"_s, true},
        {u"Want me to go ahead? It is safe.\n- yes"_s, false},
        {u"Why did it fail?\n- the cache\n- the lock"_s, false},
        {u"Are you waiting for these?\n- a\n- b"_s, false},
    };
    for (const auto &[text, waits] : cases)
        EXPECT_EQ(isWaitingForUser(saying(text), now), waits) << text.toStdString();
}

TEST(SessionWatchService, onlyARestingMainSessionWaitsAndNotForEver)
{
    EXPECT_TRUE(isWaitingForUser(saying(question, 599), now));
    EXPECT_FALSE(isWaitingForUser(saying(question, 600), now));
    EXPECT_FALSE(isWaitingForUser(saying(question, 1, SessionAgentStatus::Processing), now));
    AgentSession interrupted = saying(question);
    interrupted.recentMessages << SessionChatMessage{.isUser = true, .text = u"Yes"_s};
    EXPECT_FALSE(isWaitingForUser(interrupted, now));
    AgentSession closed = saying(question);
    closed.recentMessages.last().pendingBlockingTool = true;
    Transcripts::withdrawQuestions(closed);
    EXPECT_FALSE(isWaitingForUser(closed, now));

    closed = saying(question, 1);
    closed.cliPid.reset();
    EXPECT_FALSE(isWaitingForUser(closed, now));

    AgentSession card = saying(u"Done."_s);
    card.recentMessages.last().isFailure = true;
    EXPECT_TRUE(isWaitingForUser(card, now)) << "it would be thought to be at work";
    card = saying(u"Done."_s);
    EXPECT_EQ(handoffTrackStatus(card, now).detail, u"session idle (5m)"_s);
    card.recentMessages.last().pendingBlockingTool = true;
    EXPECT_EQ(handoffTrackStatus(card, now).status, SessionTrackRegistry::TrackStatus::Waiting);
    card.lastActivity = now.addSecs(-3600);
    EXPECT_TRUE(isWaitingForUser(card, now));
    card.parentSessionId = u"claude:0"_s;
    EXPECT_TRUE(scan({card}, allWatches, now).isEmpty());
}

TEST(SessionWatchService, findsNewsOfTestsAndOfStuckAgents)
{
    const TestPlatform platform;
    const QList<AgentSession> cards{saying(u"✅ all tests passed"_s), saying(u"Build passed, then build failed"_s, 1199),
                                    saying(u"Fixed the failing tests."_s), saying(u"The build failed on a header. It compiles now."_s),
                                    saying(u"Build failed"_s, 1200), saying({}, 1500, SessionAgentStatus::Running),
                                    saying({}, 26 * 60, SessionAgentStatus::Running), saying(question)};
    const QList<Event> events = scan(cards, allWatches, now);
    ASSERT_EQ(events.size(), 4);
    EXPECT_EQ(events[0].summary, u"CI/tests look green — ✅ all tests passed"_s);
    EXPECT_EQ(events[2].summary, u"Still running with no activity for 26m"_s);
    EXPECT_EQ(spokenLine(mostUrgent(events).value()), u"CI failed on lantern."_s);
    EXPECT_EQ(spokenLine(mostUrgent(events.mid(2)).value()), u"lantern is waiting for you."_s);
    EXPECT_FALSE(mostUrgent(events.first(1)));
    EXPECT_TRUE(scan(cards, {}, now).isEmpty());
    EXPECT_EQ(scan({saying(u"The build failed on a header. All tests passed then. I committed it."_s)}, allWatches, now).value(0).kind, Kind::CIPassed);
}

TEST(SessionWatchService, tellsNothingTwiceThatStillHolds)
{
    const TestPlatform platform;
    SeenEvents seen;
    for (int round = 0; round < 300; ++round) {
        const auto events = scan({saying(question), saying(question + QString::number(round))}, allWatches, now);
        ASSERT_EQ(seen.keepNew(events).size(), round == 0 ? 2 : 1) << round;
    }
    seen.forgetWait(saying(question).id);
    EXPECT_EQ(seen.keepNew(scan({saying(question)}, allWatches, now)).size(), 1) << "it waits a second time";
}

TEST(SessionWatchService, eachTurnThatEndsInAQuestionIsAnotherQuestion)
{
    const TestPlatform platform;
    const auto asking = [](const QByteArray &uuid) {
        AgentSession card = saying({});
        card.recentMessages = ClaudeTranscriptQuestions::parse(
            R"({"type":"assistant","uuid":")" + uuid + R"(","message":{"role":"assistant","content":"Which port do you want?"}})").messages;
        return card;
    };
    EXPECT_TRUE(isWaitingForUser(asking("a"), now));
    EXPECT_EQ(currentAsk(asking("a")), currentAsk(asking("a")));
    EXPECT_NE(currentAsk(asking("a")), currentAsk(asking("b")));
}
