#include "Sessions/Hosts/HostAppLabelPolicy.h"

#include "TestCards.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using namespace TestCards;
using namespace HostAppLabelPolicy;

TEST(HostAppLabelPolicy, findsATeammatesName)
{
    const struct { QString reply, name; } cases[] = {
        {u"Team note: You are Cleo."_s, u"Cleo"_s}, {u"  You are Bo"_s, u"Bo"_s},  {u"you are Ada"_s, {}},
        {u"You are ADA,"_s, {}},                    {u"You are A."_s, {}},         {u" Hey — Ada here."_s, u"Ada"_s},
        {u"Look here"_s, {}},                       {u"So\nAda here"_s, {}},       {u"Ada herein"_s, {}},
    };
    for (const auto &[reply, name] : cases)
        EXPECT_EQ(teammateName({{.text = reply}}).value_or(QString()), name) << reply.toStdString();
    EXPECT_EQ(teammateName({{.isUser = true, .text = u"Ada here"_s}, {.text = u"Bo here"_s}, {.text = u"You are Cleo"_s}}),
              u"Bo"_s);
}

TEST(HostAppLabelPolicy, titlesAChildUnlessItHasANameOfItsOwn)
{
    const QString shop = u"~/.crewhall/projects/web_shop"_s, prompt = u"You are Ada, Crewhall."_s;
    const struct { AgentSession card; std::optional<ChildTitle> title; } cases[] = {
        {{.cwd = shop, .projectName = u"web_shop"_s}, ChildTitle{u"Web shop"_s}},
        {{.cwd = shop, .projectName = u"Storefront"_s}, {}},
        {{.cwd = shop + u"/src"_s, .subtitle = prompt}, ChildTitle{u"Ada"_s, u"Web shop"_s}},
        {{.cwd = u"/tmp/crewhall-cli-4f"_s}, ChildTitle{u"Crewhall turn"_s}},
        {{.cwd = u"/p/atlas"_s}, {}},
        {{.cwd = u"/p/atlas"_s, .projectName = u" atlas"_s, .subtitle = prompt}, ChildTitle{u"Ada"_s, u"atlas"_s}},
        {{.projectName = u"ada"_s, .subtitle = prompt}, ChildTitle{u"Ada"_s}},
    };
    for (const auto &[card, title] : cases)
        EXPECT_EQ(titledChild(card, home + u"/.crewhall"_s, home), title) << card.cwd.toStdString();
    EXPECT_EQ(prettySlug(u"--"_s), u"--"_s);
}

TEST(HostAppLabelPolicy, listsTeammatesOrElseModels)
{
    QList<AgentSession> children{{.model = u"m1"_s}, {.model = u"M1"_s}, {.model = u"m2"_s}};
    EXPECT_EQ(parentSubtitle(children), u"3 agents · m1, m2"_s);
    for (const QString &name : u"Ada Bo Ada Cleo Dov Eve"_s.split(u' '))
        children << AgentSession{.recentMessages = {{.text = name + u" here"_s}}};
    children[0].status = SessionAgentStatus::Processing;
    EXPECT_EQ(parentSubtitle(children), u"9 agents · 1 live · Ada, Bo, Cleo, Dov +1"_s);
}

TEST(HostAppLabelPolicy, keepsALiveTurnInThePlaceOfTheNewest)
{
    const auto turn = [](const QString &id, const QString &project, std::chrono::seconds age, std::optional<int> pid = {}) {
        return AgentSession{.id = id, .projectName = project, .lastActivity = ago(age), .cliPid = pid};
    };
    EXPECT_EQ(ids(collapseSiblingTurns({turn(u"older"_s, u"Web"_s, 9s, 7), turn(u"live"_s, u"web "_s, 5s, 8),
                                        turn(u"x"_s, {}, 2s), turn(u"y"_s, {}, 2s), turn(u"idle"_s, u"Web"_s, 1s)})),
              u"live x y"_s);
}
