#include "Sessions/Watching/AgentWaitNotificationPolicy.h"

#include "Support.h"

using namespace Qt::StringLiterals;
using namespace AgentWaitNotificationPolicy;

TEST(AgentWaitNotificationPolicy, postsOnceForEachEpisode)
{
    // One evaluation every 20 s. w: waits, r: rests, -: absent, n: waits with another question, s: waits on screen, o: waits with notifications off.
    // Below it, the episode that is posted then.
    const struct { QString polls, posts; } cases[] = {
        {u"wwwwrww"_s, u"1....2."_s},   {u"wrww"_s, u"1..2"_s},           {u"wrwrr"_s, u"1...."_s},
        {u"oow"_s, u"..1"_s},           {u"ssww"_s, u"..1."_s},           {u"srw"_s, u"..2"_s},
        {u"wnnrnn"_s, u"12..3."_s},     {u"w-----w-w"_s, u"1........"_s}, {u"w------w"_s, u"1......1"_s},
    };
    for (const auto &[polls, expected] : cases) {
        State state;
        QDateTime now({2026, 1, 5}, {9, 0}, Qt::UTC);
        QString posted;
        for (const QChar poll : polls) {
            QList<Snapshot> sessions;
            if (poll != u'-')
                sessions << Snapshot{u"a"_s, u"Claude"_s, u"lantern"_s, poll != u'r', poll == u'n' ? u"2"_s : u"1"_s};
            const auto posts = evaluate(sessions, poll != u'o', state, {poll == u's' ? u"a"_s : u"b"_s}, now);
            posted += posts.isEmpty() ? u"."_s : posts.first().episodeKey.section(u'#', 1);
            now = now.addSecs(20);
        }
        EXPECT_EQ(posted, expected) << polls.toStdString();
    }
}
