#include "Sessions/Grouping/VelmoraBotGroupingPolicy.h"

#include "TestCards.h"

using namespace Qt::StringLiterals;
using namespace TestCards;
using namespace VelmoraBotGroupingPolicy;

TEST(VelmoraBotGroupingPolicy, namesTheWorkspace)
{
    const QString unknown = u"Workspace not identified"_s, other = u"Other local activity"_s;
    const struct { QString cwd; Workspace expected; } cases[] = {
        {u" ~/code/../Api/ "_s, {u"path:/home/ann/Api"_s, u"Api"_s, u"~/Api"_s}},
        {u"~"_s, {u"path:/home/ann"_s, unknown, u"~"_s}},
        {u"/workspace"_s, {u"path:/workspace"_s, unknown, u"/workspace"_s}},
        {u"code"_s, {u"unidentified:a"_s, unknown, {}}},
        {u"/a\0b"_s, {u"unidentified:a"_s, unknown, {}}},
        {u"~/.velmora"_s, {u"path:/home/ann/.velmora"_s, other, u"~/.velmora"_s}},
        {u"/.cursor/sand/x"_s, {u"path:/.cursor/sand/x"_s, other, u"/.cursor/sand/x"_s}},
        {u"/.cursor/sandy"_s, {u"path:/.cursor/sandy"_s, u"sandy"_s, u"/.cursor/sandy"_s}},
    };
    for (const auto &[cwd, expected] : cases)
        EXPECT_EQ(workspace({.id = u"a"_s, .cwd = cwd}, home), expected) << cwd.toStdString();
}

TEST(VelmoraBotGroupingPolicy, putsSubagentsInTheWorkspaceOfTheirTopmostOwnedParent)
{
    const auto owned = [](const QString &id, std::optional<QString> parent = {}) {
        return AgentSession{.id = id, .cwd = u'/' + id, .parentSessionId = parent, .hostAppBundleID = u"com.zuredadev.sand"_s};
    };
    QList<AgentSession> cards{owned(u"c"_s, u"b"_s), owned(u"b"_s, u"root"_s), owned(u"d"_s, u"foreign"_s),
                              owned(u"e"_s, u"f"_s), owned(u"f"_s, u"e"_s),
                              {.id = u"foreign"_s, .hostAppBundleID = u"com.zuredadev.sandy"_s}};
    cards[2].lastActivity = now;
    cards[1].source = u"velmora"_s;
    cards[0].status = SessionAgentStatus::Processing;

    QStringList found;
    for (const Group &group : grouped(cards, cards + QList{owned(u"root"_s)}, home))
        found << u"%1=%2 (%3)"_s.arg(group.workspace.label, ids(group.sessions)).arg(group.liveCount());
    EXPECT_EQ(found.join(u", "_s), u"d=d (0), root=b c (1), f=e (0), e=f (0)"_s);

    EXPECT_EQ(sections(cards.first(3)),
              (QList<Section>{{Category::AgentSessions, {cards[2], cards[0]}}, {Category::LocalTools, {cards[1]}}}));
    EXPECT_EQ(sections(cards.first(1)).size(), 1);
}
