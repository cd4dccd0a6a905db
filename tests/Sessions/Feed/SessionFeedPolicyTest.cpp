#include "Sessions/Feed/SessionFeedPolicy.h"

#include "Sessions/Feed/StackFolds.h"
#include "Sessions/Grouping/SessionIslandSlotPolicy.h"

#include "Support.h"

using namespace Qt::StringLiterals;
using SessionFeedRows::Kind;

namespace {

const QString home = u"/home/ada"_s;

AgentSession card(const QString &id, int second, const std::optional<QString> &parent = {}, const QString &project = {})
{
    return {.id = id, .source = u"claude"_s, .projectName = project,
            .lastActivity = QDateTime::fromSecsSinceEpoch(second), .parentSessionId = parent};
}

AgentSession working(AgentSession session)
{
    session.status = SessionAgentStatus::Running;
    return session;
}

const QList<AgentSession> mixed{
    card(u"b"_s, 10), card(u"a"_s, 10), card(u"old"_s, 1), card(u"old1"_s, 2, u"old"_s), card(u"old2"_s, 50, u"old"_s),
    card(u"o1"_s, 5, u"gone"_s, u" API "_s), working(card(u"o2"_s, 6, u"gone"_s, u"api"_s)), card(u"x:sub:1"_s, 3),
    {.id = u"tool"_s, .source = u"velmora"_s, .cwd = home + u"/code/shop"_s, .projectName = u"shop"_s,
     .lastActivity = QDateTime::fromSecsSinceEpoch(20)}};

struct SessionFeedPolicyTest : testing::Test
{
    SessionFeedPolicy::Inputs inputs{.home = home, .card = [](const AgentSession &session) { return SessionCard{.session = session}; }};
    QString mode = u"all"_s;

    QList<SessionFeedRow> rows(std::optional<Kind> kind = {})
    {
        inputs.sections = SessionIslandSlotPolicy::feedGroups(inputs.visible, mode);
        QList<SessionFeedRow> all = SessionFeedPolicy::rows(inputs);
        all.removeIf([kind](const SessionFeedRow &row) { return kind && row.kind != kind; });
        return all;
    }

    QStringList texts(Kind kind)
    {
        QStringList found;
        for (const SessionFeedRow &row : rows(kind))
            found << row.content.toString();
        return found;
    }
};

} // namespace

TEST_F(SessionFeedPolicyTest, stacksGoByTheirNewestSessionAndAreAsManyAsThePanelExpects)
{
    QStringList stacks;
    for (const SessionCardStack &stack : sessionCardStacks(mixed, mixed, home)) {
        stacks << (stack.velmoraBotGroup ? u"workspace"_s : stack.id);
        for (const AgentSession &subagent : stack.subagents)
            stacks.last() += u' ' + subagent.id;
    }
    EXPECT_EQ(stacks.join(u'|'), u"old old2 old1|workspace tool|a|b|orphan:api o2 o1|orphan:subs x:sub:1"_s);
    EXPECT_EQ(SessionIslandSlotPolicy::realCardCount(mixed, mode, home), stacks.size());
}

TEST_F(SessionFeedPolicyTest, whoWaitsStandsFirstAndOurOwnNotesLast)
{
    const auto handoff = [](const QString &id, int second) {
        return AgentSession{.id = id, .source = u"vessa"_s, .lastActivity = QDateTime::fromSecsSinceEpoch(second)};
    };
    const QList<AgentSession> cards{handoff(u"done"_s, 9), working(handoff(u"run"_s, 8)), working(handoff(u"vessa:hand:1"_s, 8)), card(u"new"_s, 7), card(u"waits"_s, 1)};
    QStringList stacks;
    for (const SessionCardStack &stack : sessionCardStacks(cards, cards, home, {u"waits"_s}))
        stacks << stack.id;
    EXPECT_EQ(stacks.join(u' '), u"waits run new done vessa:hand:1"_s);
}

TEST_F(SessionFeedPolicyTest, anEmptyListSaysWhy)
{
    EXPECT_TRUE(rows(Kind::Hidden).isEmpty());
    EXPECT_EQ(texts(Kind::EmptyLine), QStringList{u"Start claude or codex in a terminal, and it appears here."_s});
    inputs.prefs.hiddenProjects << u"shop"_s;
    EXPECT_EQ(rows(Kind::Hidden).size(), 1);
    EXPECT_EQ(texts(Kind::EmptyLine), QStringList{u"No visible sessions — some are hidden"_s});
    inputs.showsRun = true;
    EXPECT_TRUE(rows(Kind::EmptyLine).isEmpty());
}

TEST_F(SessionFeedPolicyTest, sectionsByStatusAreCounted)
{
    mode = u"status"_s;
    inputs.visible = {card(u"a"_s, 3), working(card(u"b"_s, 2)), card(u"c"_s, 1)};
    EXPECT_EQ(texts(Kind::Heading), QStringList({u"Running (1)"_s, u"Idle (2)"_s}));
}

TEST_F(SessionFeedPolicyTest, aStackIsAsLiveAsItsLiveliestMember)
{
    inputs.visible = {card(u"p"_s, 9), card(u"s1"_s, 8, u"p"_s), card(u"s2"_s, 7, u"p"_s), card(u"live"_s, 2), card(u"dead"_s, 1)};
    inputs.live = {u"s1"_s, u"live"_s};
    inputs.primary = {u"p"_s, u"dead"_s};
    inputs.expandedStacks = {u"p"_s};
    QList<std::pair<double, bool>> looks;
    for (const SessionFeedRow &row : rows(Kind::Card))
        looks << std::pair(row.opacity, row.content.value<SessionCard>().stale);
    EXPECT_EQ(looks, decltype(looks)({{1, false}, {1, false}, {1, true}, {0.97, false}, {0.94, true}}));
}

TEST_F(SessionFeedPolicyTest, foldedStacksSayWhatIsInThem)
{
    inputs.visible = mixed;
    for (int more = 0; more < 4; ++more)
        inputs.visible << working(card(u"more%1"_s.arg(more), 1, u"old"_s));
    const QList<SessionFeedRow> chips = rows(Kind::Chip);
    const auto first = chips.at(0).content.value<SubagentsChip>();
    EXPECT_EQ(first.summary, u"6 subagents · 4 live"_s);
    EXPECT_EQ(first.pips.size(), 5);
    EXPECT_EQ(first.beyondPips, 1);
    EXPECT_EQ(chips.at(1).content.value<SubagentsChip>().summary, u"api · 2 subs · 1 live"_s);
    EXPECT_TRUE(chips.at(2).content.value<SubagentsChip>().summary.endsWith(u" · 1 subagent"));

    const auto workspace = rows(Kind::Workspace).at(0).content.value<WorkspaceHeader>();
    EXPECT_EQ(workspace.counts, u"1 activity · 0 working"_s);
    EXPECT_EQ(workspace.help, u"Show 1 Velmora Bot activities · ~/code/shop"_s);
    inputs.expandedStacks << workspace.stackId;
    EXPECT_EQ(texts(Kind::WorkspaceHeading), QStringList{u"Local tools (1) · 0 working"_s});
}

TEST(SessionListTools, hiddenCardsAreListedUpToEight)
{
    const auto shown = HiddenSessions::of(mixed, {.customTitles = {{u"b"_s, u"Mine"_s}}});
    EXPECT_EQ(std::tuple(shown.count, shown.listed.size(), shown.unlisted), std::tuple(9, 8, 1));
    EXPECT_EQ(shown.listed.first().title, u"Mine"_s);
    EXPECT_EQ(HiddenSessions::of({}, {.hiddenIds = {u"x"_s, u"y"_s}}).count, 2);
}

TEST(SessionListTools, eachHiddenProjectHasARowOfItsOwn)
{
    const SessionIslandPrefs::Snapshot prefs{.hiddenProjects = {u"shop"_s, u"/h/hub/acme/api"_s, u"/h/lab/acme/api"_s, u"/h/mill"_s, u"/h/a/web"_s}};
    const auto shown = HiddenSessions::of({}, prefs, {{.projectFolder = u"/h/b/web"_s}});
    QStringList titles;
    for (const HiddenSession &row : shown.listed)
        titles << row.title;
    EXPECT_EQ(titles.join(u' '), u"api (hub) api (lab) mill shop web (a)"_s);
    EXPECT_EQ(shown.listed.first().id, u"/h/hub/acme/api"_s);
    EXPECT_EQ(shown.count, 5);
}
