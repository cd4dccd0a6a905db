#include "Sessions/Questions/SessionVoiceControlMatching.h"

#include "TestCards.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using namespace SessionVoiceControl;

static QList<AgentSession> island()
{
    QList<AgentSession> cards;
    const auto add = [&cards](const QString &id, const QString &project) -> AgentSession & {
        return cards.emplace_back(AgentSession{.id = id, .source = id.section(u':', 0, 0), .cwd = "/home/ann/code/"_L1 + project,
                                               .projectName = project, .lastActivity = TestCards::ago(1min * cards.size()), .cliPid = 7});
    };
    add(u"claude:ended"_s, u"lantern"_s).cliPid.reset();
    add(u"claude:3fa9c2d1-77aa"_s, u"lantern"_s).gitBranch = u"fix-login"_s;
    add(u"codex:l"_s, u"lantern"_s);
    add(u"pi:api"_s, u"lantern-api"_s);
    add(u"codex:seed"_s, u"seed-list"_s);
    add(u"grok:t"_s, u"tests"_s);
    add(u"opengrok:c"_s, u"chat"_s);
    return cards;
}

TEST(SessionVoiceControl, matchesOnlyCardsThatFitAllTheQueryNames)
{
    const struct { const char *query, *ids; } cases[] = {
        {"the Codex in lantern", "codex:l"},
        {"lantern", "claude:3fa9c2d1-77aa codex:l claude:ended"},
        {"the lantern session on fix-login", "claude:3fa9c2d1-77aa"},
        {"Lantern API", "pi:api"},
        {"pi in lantern", ""},
        {"codex lantern-api", ""},
        {"codex in harbor", ""},
        {"codex in lantern docs", ""},
        {"codex", "codex:l codex:seed"},
        {"grok", "grok:t"},
        {"seedlist", "codex:seed"},
        {"the seed session", "codex:seed"},
        {"lant", ""},
        {"Night Shift", "codex:seed"},
        {"claude in night shift", ""},
        {"tell Codex in lantern to check what Claude wrote", "codex:l"},
        {"run the tests in seed list", "codex:seed"},
        {"run the tests in harbor", ""},
        {"work on tests in harbor", ""},
        {"the chat", ""},
        {"opengrok in chat", "opengrok:c"},
        {"it", ""},
        {"", ""},
        {"claude:ended", "claude:ended"},
        {"3FA9C2D1", "claude:3fa9c2d1-77aa"},
        {"codex:gone", ""},
        {"codex in ~/code/lantern/", "codex:l"},
        {"/srv/lantern", ""},
    };
    for (const auto &[query, ids] : cases)
        EXPECT_EQ(TestCards::ids(match(QString::fromUtf8(query), island(), {{u"codex:seed"_s, u"Night shift"_s}})), QString::fromUtf8(ids)) << query;
}

TEST(SessionVoiceControl, ranksSubagentsOutUnlessThereIsNothingElse)
{
    const AgentSession child{.id = u"cursor:a:sub:1"_s, .lastActivity = TestCards::now}, parent{.id = u"cursor:a"_s};
    EXPECT_EQ(TestCards::ids(rankMatches({child, parent}, u"x"_s)), u"cursor:a"_s);
    EXPECT_EQ(TestCards::ids(rankMatches({child}, u"x"_s)), child.id);
}
