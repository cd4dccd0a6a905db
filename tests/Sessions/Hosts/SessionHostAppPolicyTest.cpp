#include "Sessions/Hosts/SessionHostAppPolicy.h"

#include "TestCards.h"

#include <QDir>
#include <QTemporaryDir>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using namespace TestCards;
using namespace SessionHostAppPolicy;

static House house()
{
    return {home, home + u"/.crewhall"_s, {u"atlas"_s}};
}

TEST(SessionHostAppPolicy, tellsTheHostOfACard)
{
    using enum SessionHostApp;
    const struct { AgentSession card; std::optional<SessionHostApp> host; } cases[] = {
        {{.cwd = u"~/.crewhall"_s}, Crewhall},
        {{.cwd = u"~/.crewhallx"_s}, {}},
        {{.cwd = u"/tmp/Crewhall-CLI-12"_s}, Crewhall},
        {{.transcriptPath = u"/tmp/crewhall-cli-9/b"_s}, Crewhall},
        {{.projectName = u" Atlas "_s}, Crewhall},
        {{.source = u"velmora"_s, .cwd = u"~/.crewhall"_s}, {}},
        {{.id = u"herdr:12"_s, .cwd = u"~/.crewhall"_s}, Herdr},
        {{.id = u"herdr:12"_s, .parentSessionId = u"app:crewhall"_s}, Crewhall},
        {{.source = u"Herdr"_s}, {}},
    };
    for (const auto &row : cases)
        EXPECT_EQ(hostApp(row.card, house()), row.host) << &row - cases;

    EXPECT_EQ(focusURL({.id = u"app:crewhall"_s, .source = u"claude"_s}), QUrl(u"http://127.0.0.1:5188"_s));
    EXPECT_FALSE(focusURL({.id = u"app:crewhall"_s, .source = u"herdr"_s}));
}

TEST(SessionHostAppPolicy, readsTheProjectsOfTheHouse)
{
    const QTemporaryDir place;
    EXPECT_TRUE(readHouse(place.path()).projectSlugs.isEmpty());
    for (const QString &name : {u"Atlas"_s, u".hidden"_s})
        QDir(place.path()).mkpath(u".crewhall/projects/"_s + name);
    EXPECT_EQ(readHouse(place.path()).projectSlugs, QSet{u"atlas"_s});
}

TEST(SessionHostAppPolicy, foldsAgentsUnderTheirHosts)
{
    const QString inside = home + u"/.crewhall/projects/web_shop"_s;
    const QList<SessionChatMessage> ada{{.isUser = true, .text = u"You are Ada, the reviewer."_s}};
    const auto folded = fold({{.id = u"herdr:3"_s, .source = u"claude"_s},
                              {.id = u"newer"_s, .cwd = inside, .recentMessages = ada, .lastActivity = now},
                              {.id = u"busy"_s, .cwd = inside, .status = SessionAgentStatus::Running,
                               .recentMessages = ada, .lastActivity = ago(9s), .transcriptPath = u"/t"_s},
                              {.id = u"plain"_s},
                              {.id = u"me"_s, .source = u"vessa"_s, .cwd = inside},
                              {.id = u"sub"_s, .cwd = inside, .parentSessionId = u"claude:abc"_s}},
                             house());
    ASSERT_EQ(ids(folded), u"plain me sub app:crewhall busy app:herdr herdr:3"_s);
    EXPECT_EQ(folded[3], (AgentSession{.id = u"app:crewhall"_s, .source = u"crewhall"_s, .cwd = house().folder,
                                       .projectName = u"Crewhall"_s, .status = SessionAgentStatus::Running,
                                       .recentMessages = ada, .lastActivity = ago(9s), .transcriptPath = u"/t"_s,
                                       .subtitle = u"1 agent · 1 live · Ada"_s}));
    EXPECT_EQ(folded[4].projectName + u'/' + folded[4].subtitleText(), u"Ada/Web shop"_s);
    EXPECT_EQ(folded[5].cwd, u"/home/ann/.config/herdr"_s);
    EXPECT_EQ(folded[6].parentSessionId, u"app:herdr"_s);
}

TEST(SessionHostAppPolicy, keepsOnlyCrewhallsCardWithoutChildren)
{
    const AgentSession latest{.id = u"app:crewhall"_s, .lastActivity = now};
    EXPECT_EQ(fold({latest, {.id = u"app:crewhall"_s}, {.id = u"app:herdr"_s}}, house()), QList{latest});
}

TEST(SessionHostAppPolicy, rollsChildrenUpIntoTheirHost)
{
    const auto cards = rollupParents(
        {{.id = u"app:herdr"_s, .cwd = u"/own"_s, .status = SessionAgentStatus::Running, .lastActivity = now},
         {.id = u"pane"_s, .parentSessionId = u"app:herdr"_s},
         {.id = u"a"_s, .status = SessionAgentStatus::Processing, .parentSessionId = u"app:crewhall"_s},
         {.id = u"b"_s},
         {.id = u"b"_s, .parentSessionId = u"app:other"_s}},
        home);
    ASSERT_EQ(ids(cards), u"app:herdr pane a b app:crewhall"_s);
    EXPECT_EQ(cards[0], (AgentSession{.id = u"app:herdr"_s, .source = u"herdr"_s, .cwd = u"/own"_s,
                                      .projectName = u"Herdr"_s, .lastActivity = now, .subtitle = u"1 agent"_s}));
    EXPECT_TRUE(cards[3].parentSessionId);
    EXPECT_EQ(cards[4].cwd, house().folder);
    EXPECT_EQ(cards[4].status, SessionAgentStatus::Processing);
}
