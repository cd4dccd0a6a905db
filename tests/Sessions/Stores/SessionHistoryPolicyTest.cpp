#include "Sessions/Stores/SessionHistoryPolicy.h"

#include "TestCards.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using namespace TestCards;

/// The card's project is its id up to a ".".
static AgentSession card(const QString &id, std::chrono::seconds age)
{
    return {.id = id, .source = u"codex"_s, .projectName = id.section(u'.', 0, 0), .lastActivity = ago(age)};
}

TEST(SessionHistoryPolicy, showsLiveAndRecentCardsAndPagesTheRest)
{
    const QList three{card(u"a"_s, 1s), card(u"b"_s, 2s), card(u"c"_s, 3s)};
    QList<AgentSession> ten;
    for (int i = 0; i < 10; ++i)
        ten << card(QString::number(i), 1h + i * 1s);
    const QList edges{card(u"young"_s, 1200s), card(u"first"_s, 1201s), card(u"last"_s, 48h), card(u"old"_s, 48h + 1s)};
    const QList stale{card(u"a.2"_s, 1h), card(u"d.2"_s, 3h), card(u"d"_s, 2h)};
    const struct { QList<AgentSession> live, lookup; int extra; QString visible; int shownExtra; bool hasMore; } cases[] = {
        {three, edges, 0, u"a b c first last"_s, 0, true},
        {three, edges, 5, u"a b c young first last old"_s, 2, false},
        {three.first(2), {edges[3], edges[0]}, -1, u"a b young"_s, 0, true},
        {{}, ten, 0, u"0 1 2 3 4 5 6 7"_s, 0, true},
        {three, stale, 0, u"a b c d"_s, 0, true},
        {three, stale, 1, u"a b c a.2 d"_s, 1, true},
        {three, stale, 2, u"a b c a.2 d d.2"_s, 2, false},
        {{}, {}, 0, u""_s, 0, false},
    };
    for (const auto &[live, lookup, extra, visible, shownExtra, hasMore] : cases) {
        const auto snapshot = SessionHistoryPolicy::merge(live, lookup, extra, now, home);
        EXPECT_EQ(ids(snapshot.visible), visible);
        EXPECT_EQ(std::tuple(snapshot.shownExtraCount, snapshot.hasMore, snapshot.expanded),
                  std::tuple(shownExtra, hasMore, extra > 0))
            << visible.toStdString();
    }
}

TEST(SessionHistoryPolicy, handsOverLiveCopiesWithTheirChildren)
{
    const auto child = [](const QString &id, const QString &parent, const QString &mark) {
        return AgentSession{.id = id, .lastActivity = now, .parentSessionId = parent, .subtitle = mark};
    };
    const QList<AgentSession> live{card(u"a"_s, 50s), card(u"b"_s, 20s), card(u"c"_s, 30s),
                                   child(u"a1"_s, u"a"_s, u"live"_s), {.id = u"me"_s, .source = u"vessa"_s}};
    const QList<AgentSession> lookup{card(u"a"_s, 5s), card(u"d"_s, 10s), child(u"a1"_s, u"a"_s, u"lookup"_s),
                                     child(u"d1"_s, u"d"_s, {}), {.id = u"was"_s, .source = u"vessa"_s}};
    const auto snapshot = SessionHistoryPolicy::merge(live, lookup, 0, now, home);
    EXPECT_EQ(ids(snapshot.visible), u"a b c"_s);
    EXPECT_EQ(snapshot.cards, (QList{live[0], live[1], live[2], lookup[2], live[4]}));
    EXPECT_EQ(snapshot.primaryIDs, (QSet{u"a"_s, u"d"_s, u"b"_s}));
    EXPECT_EQ(snapshot.liveIDs, (QSet{u"a"_s, u"b"_s, u"c"_s, u"a1"_s, u"me"_s}));
}

TEST(SessionHistoryPolicy, knowsAProjectByNameThenFolder)
{
    const struct { AgentSession card; QString key; } cases[] = {
        {{.id = u"A"_s, .source = u"velmora"_s, .projectName = u"x"_s}, u"velmora-session:A"_s},
        {{.source = u"Pi"_s, .cwd = u"/p/x"_s, .projectName = u" Web "_s}, u"pi|p:web"_s},
        {{.source = u"pi"_s, .cwd = u"/p/Api/x/.."_s}, u"pi|c:api"_s},
        {{.source = u"pi"_s, .cwd = u"/"_s}, u"pi|c:/"_s},
        {{.id = u"A"_s, .source = u"pi"_s}, u"pi|id:A"_s},
    };
    for (const auto &[card, key] : cases)
        EXPECT_EQ(SessionHistoryPolicy::projectDedupeKey(card, home), key);
}
