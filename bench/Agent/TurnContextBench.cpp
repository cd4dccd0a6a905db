/*
 * Times three pieces of text work: classifying a question, drawing briefs from sixty sessions, and
 * digesting a long reply. The inputs are made before the measuring loops, so only the calls under
 * test count. A TestPlatform stands for the length of each benchmark, and the briefs take their
 * time from its clock. Results pass through DoNotOptimize, since nothing else reads them and the
 * compiler could drop the work.
 */
#include "Agent/Digest/LongOutputDigest.h"
#include "Agent/HotBrief/IslandHotBriefBuilder.h"
#include "Agent/Intent/OrchestratorIntentPolicy.h"
#include "Sessions/Briefs/SessionBriefs.h"

#include "TestPlatform.h"

#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;

static const QString question = u"What is the Codex in project-42 working on, and what should we do next?"_s;

// Card i was last active i minutes before `now`, so the list runs from the newest to one that is
// 59 minutes old.
static QList<AgentSession> sixtyCards(const QDateTime &now)
{
    QList<AgentSession> cards;
    for (int i = 0; i < 60; ++i) {
        const QString project = u"project-%1"_s.arg(i);
        // A message is 12 characters times 100, and a card has four of them: 4,800 characters a
        // card, 288,000 in all.
        cards << AgentSession{.id = "codex:"_L1 + QUuid::createUuid().toString(),
                              .source = u"codex"_s,
                              .cwd = "/home/ann/"_L1 + project,
                              .projectName = project,
                              .recentMessages = QList<SessionChatMessage>(4, {.text = u"Some words. "_s.repeated(100)}),
                              .lastActivity = now.addSecs(-60 * i)};
    }
    return cards;
}

static void classifyAQuestion(benchmark::State &state)
{
    const TestPlatform platform;
    for (auto _ : state)
        benchmark::DoNotOptimize(OrchestratorIntentPolicy::classify(Utterance(question)).policyAddendum());
}
BENCHMARK(classifyAQuestion)->Unit(benchmark::kMicrosecond);

/// All that one turn may want to know of them, but for the transcripts.
static void briefsOfSixtySessions(benchmark::State &state)
{
    const TestPlatform platform;
    const QDateTime now = platform.clock->now();
    const QList<AgentSession> cards = sixtyCards(now);
    // Both lookups come back empty at once, so the time holds the builder's own work on the cards.
    const IslandHotBriefBuilder::Lookups lookups{[](const AgentSession &) { return std::nullopt; },
                                                 [](const AgentSession &) { return QString(); }};
    for (auto _ : state) {
        benchmark::DoNotOptimize(IslandHotBriefBuilder::build(cards, {}, {}, lookups, now).renderForLLM(4200, now));
        // The question names project-42, which is among the cards, so there is a target to be
        // found.
        benchmark::DoNotOptimize(SessionVoiceControl::resolvePlanningTarget(question, cards, {}, {}));
        benchmark::DoNotOptimize(SessionVoiceControl::updatesBrief({}, cards));
        benchmark::DoNotOptimize(SessionVoiceControl::historyBrief(question, cards, 36));
    }
}
BENCHMARK(briefsOfSixtySessions)->Unit(benchmark::kMicrosecond);

static void digestOfALongReply(benchmark::State &state)
{
    const TestPlatform platform;
    // The line has 80 characters with its line break, so the reply has 16,000, well above both
    // numbers given to build.
    const QString reply =
        u"- The index is rebuilt every night at three. Nobody waits for it while it runs.\n"_s.repeated(200);
    for (auto _ : state)
        benchmark::DoNotOptimize(LongOutputDigest::build(reply, 650, 4000));
}
BENCHMARK(digestOfALongReply)->Unit(benchmark::kMicrosecond);
