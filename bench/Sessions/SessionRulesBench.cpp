/*
 * Times the rules that turn scan results into the cards on screen, without a scan or a window.
 * Sixty made-up cards serve as the result of a lookup, and the first 32 of them as the live ones.
 * Both lists are folded and merged, then parents are rolled up, and the resulting cards feed two
 * last steps: the decision what to continue and the count of cards.
 */
#include "Sessions/Continue/ContinueStackPolicy.h"
#include "Sessions/Grouping/SessionIslandSlotPolicy.h"
#include "Sessions/Hosts/SessionHostAppPolicy.h"
#include "Sessions/Stores/SessionHistoryPolicy.h"

#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;

/// Every tenth is a teammate of Crewhall.
static QList<AgentSession> sixtyCards(const QDateTime &now, const QString &home)
{
    QList<AgentSession> cards;
    // Card 0 is the newest and each next one a minute older. The remainder is zero for 0, 10, 20,
    // 30, 40 and 50, so six cards lie under `.crewhall`.
    for (int i = 0; i < 60; ++i) {
        const QString project = u"project-%1"_s.arg(i);
        cards << AgentSession{.id = u"claude:%1"_s.arg(QUuid::createUuid().toString()),
                              .source = u"claude"_s,
                              .cwd = home + (i % 10 ? "/Projects/"_L1 : "/.crewhall/projects/"_L1) + project,
                              .projectName = project,
                              .recentMessages = QList<SessionChatMessage>(6, {.text = u"Some words. "_s.repeated(30)}),
                              .lastActivity = now.addSecs(-60 * i),
                              .transcriptPath = home + "/.claude/projects/"_L1 + project + "/session.jsonl"_L1};
    }
    return cards;
}

/// The rules between a scan and the list on screen, with every card shown.
static void sessionRulesForSixtyCards(benchmark::State &state)
{
    const QString home = u"/home/ann"_s;
    const QDateTime now = QDateTime::currentDateTimeUtc();
    const SessionHostAppPolicy::House house{home, home + "/.crewhall"_L1};
    // `live` is taken from `lookup`, which must therefore be declared first. Its 32 cards are the
    // newest, and they appear in both lists with the same ids, so the merge has duplicates to deal
    // with.
    const QList<AgentSession> lookup = sixtyCards(now, home), live = lookup.first(32);
    // Nothing in the loop changes the input, and `now` stays fixed, so the cards have the same age
    // in each turn.
    for (auto _ : state) {
        const auto merged = SessionHistoryPolicy::merge(SessionHostAppPolicy::fold(live, house),
                                                        SessionHostAppPolicy::fold(lookup, house), 60, now, home);
        const auto cards = SessionHostAppPolicy::rollupParents(merged.cards, home);
        const auto candidates = ContinueStackPolicy::candidates(cards, {}, merged.liveIDs);
        benchmark::DoNotOptimize(ContinueStackPolicy::heuristicDecision(candidates, now, home));
        benchmark::DoNotOptimize(SessionIslandSlotPolicy::realCardCount(cards, u"all"_s, home));
    }
}
BENCHMARK(sessionRulesForSixtyCards)->Unit(benchmark::kMicrosecond);
