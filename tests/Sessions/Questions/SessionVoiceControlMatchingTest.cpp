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

TEST(SessionVoiceControl, aQueryFindsWhateverACardShows)
{
    const QString acme = u"/home/ann/code/acme"_s;
    QList<AgentSession> cards{
        {.id = u"claude:root"_s, .source = u"claude"_s, .cwd = acme, .projectName = u"acme"_s, .gitBranch = u"main"_s, .projectFolder = acme},
        {.id = u"claude:api"_s, .source = u"claude"_s, .cwd = acme + u"/packages/api"_s, .projectName = u"acme"_s, .gitBranch = u"main"_s, .projectFolder = acme},
        {.id = u"claude:mill"_s, .source = u"claude"_s, .cwd = u"/home/ann/code/mill"_s, .projectName = u"mill"_s, .gitBranch = u"login-fix"_s, .subtitle = u"Fix the login test"_s},
        {.id = u"codex:mill"_s, .source = u"codex"_s, .cwd = u"/srv/old/mill"_s, .projectName = u"mill"_s, .gitBranch = u"main"_s}};
    const struct { const char *said, *inQuery, *inUsersWords; } cases[] = {
        {"packages/api", "claude:api", "claude:api"},
        {"acme api", "claude:api", "claude:api"},
        {"acme · packages/api", "claude:api", "claude:api"},
        {"code/mill", "claude:mill", "claude:mill"},
        {"login-fix", "claude:mill", ""},
        {"Claude on login-fix", "claude:mill", "claude:root claude:api claude:mill"},
        {"Fix the login test", "claude:mill", ""},
        {"codex main", "codex:mill", "codex:mill"},
        {"harbour on main", "", ""},
    };
    for (const auto &[said, inQuery, inUsersWords] : cases) {
        EXPECT_EQ(TestCards::ids(match(QString::fromUtf8(said), cards, {})), QString::fromUtf8(inQuery)) << said;
        EXPECT_EQ(TestCards::ids(mentionedIn(QString::fromUtf8(said), cards, {})), QString::fromUtf8(inUsersWords)) << said;
    }
}

TEST(SessionVoiceControl, ranksSubagentsOutUnlessThereIsNothingElse)
{
    const AgentSession child{.id = u"cursor:a:sub:1"_s, .lastActivity = TestCards::now}, parent{.id = u"cursor:a"_s};
    EXPECT_EQ(TestCards::ids(rankMatches({child, parent}, u"x"_s)), u"cursor:a"_s);
    EXPECT_EQ(TestCards::ids(rankMatches({child}, u"x"_s)), child.id);
}
