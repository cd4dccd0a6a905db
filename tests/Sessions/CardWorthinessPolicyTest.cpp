#include "Sessions/CardWorthinessPolicy.h"

#include "Support.h"

using namespace Qt::StringLiterals;

TEST(CardWorthinessPolicy, showsWhatTellsSomething)
{
    const QList<SessionChatMessage> said{{.text = u"Hello"_s}};
    const QString name = u"shop"_s;
    const struct { AgentSession card; bool isWorthy; } cases[] = {
        {{.id = u"app:x"_s, .source = u"claude"_s, .cwd = u"~/.brillhaven/claude-usage-probe/"_s, .recentMessages = said}, false},
        {{.source = u"herdr"_s}, true},
        {{.id = u"cursor:sub:a:b"_s}, true},
        {{.id = u"cursor:sub:a:b"_s, .cwd = u"/srv/.Codex/x"_s, .recentMessages = said}, false},
        {{.cwd = u"~/.claude"_s, .transcriptPath = u"/t"_s}, true},
        {{.cwd = u"~/.claude"_s, .projectName = name, .transcriptPath = u" "_s}, false},
        {{.source = u"codex"_s, .cwd = u"/tmp/tmpab_123"_s, .projectName = name}, false},
        {{.source = u"codex"_s, .cwd = u"/tmp/tmpab_123"_s, .recentMessages = said}, true},
        {{.source = u"codex"_s, .cwd = u"/tmp/tmpab-123"_s, .projectName = name}, true},
        {{.cwd = u"~/codex-tools"_s, .projectName = name, .cliPid = 7}, true},
        {{.cwd = u"/srv/a"_s, .projectName = u"Desktop"_s}, false},
        {{.cwd = u"/srv/a"_s, .projectName = u"Codex · .cache"_s}, false},
        {{.cwd = u"/srv/a"_s, .projectName = u".PI"_s}, false},
        {{.cwd = u"~"_s, .projectName = name, .cliPid = 7}, false},
        {{.cwd = u"~"_s, .projectName = name}, true},
    };
    for (const auto &row : cases)
        EXPECT_EQ(CardWorthinessPolicy::isIslandCardWorthy(row.card, u"/home/wren"_s), row.isWorthy) << &row - cases;
}
