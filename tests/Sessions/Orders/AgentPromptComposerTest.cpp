#include "Sessions/Orders/AgentPromptComposer.h"

#include "Sessions/Tracks/SessionTrackRegistry.h"
#include "Sessions/WorkOrder.h"

#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using namespace AgentPromptComposer;

struct AgentPromptComposerTest : testing::Test
{
    TestPlatform platform;
    AgentSession session{.id = u"claude:0123456789"_s, .source = u"claude"_s, .cwd = u"/code/lantern"_s, .projectName = u"lantern"_s};

    QString order(const QString &request) const { return forLiveAgent(request, session); }
};

TEST_F(AgentPromptComposerTest, writesWhatIsKnownOfTheSession)
{
    session.gitBranch = u"main"_s;
    session.recentMessages = {{.isUser = true, .text = u"Why?"_s}, {.text = u"A race."_s}};
    SessionTrackRegistry::shared().registerHandoff({.linkedSessionId = session.id});
    EXPECT_EQ(order(u"Fix the Brillhaven login, and quickly"_s).section(u"\n\n## Constraints\n"_s, 0, 0),
              u"Fix the Brillhaven login, and quickly\n\nYou are the coding agent in a live Claude window. Execute the work order below. The user is watching this session.\n\n"
              "## Goal\nFix the Brillhaven login, and quickly\n\n## Project context\n- Tooling: Claude (live — stay in this window)\n"
              "- Project: lantern\n- Working directory: /code/lantern\n- Branch: main\n- Session id: 01234567\n"
              "- Brillhaven track: BH-0001 (running)\n\n## Recent conversation (for continuity — do not re-litigate)\n"
              "- User: Why?\n- Agent: A race.\n\n## Task\n"
              "- Read the relevant code in lantern before editing.\n- Fix the Brillhaven login, and quickly\n"
              "- Reproduce or locate the failure, then apply a minimal fix with a verification path.\n"
              "- When done, summarize changes and how to verify."_s);

    EXPECT_TRUE(order(u"do these\r\n- a\r\n• b"_s).contains(u"## Task\n- a\n- b\n\n"));
    const QString indented = u"ci.yml:\n  steps:\n    - run: make\n    - run: make test"_s;
    EXPECT_TRUE(order(indented).contains(indented));
    EXPECT_EQ(order(u" \n"_s), QString());
    EXPECT_TRUE(forSidecarAgent(u"please tidy up"_s, {}).startsWith(u"## Goal\nplease tidy up\n\n## Task\n- please tidy up\n\n## Constraints\n"));
}

TEST_F(AgentPromptComposerTest, asksForNoChangeThatNobodyWants)
{
    const std::pair<QString, QString> cases[] = {
        {u"fix the build"_s, u"minimal fix"_s}, {u"read the log, then fix it"_s, u"minimal fix"_s},
        {u"review the parser for bugs"_s, u"no drive-by edits"_s}, {u"please add a prefix"_s, u"smallest vertical slice"_s},
        {u"explain why the build is broken"_s, {}}, {u"tell me which address is used"_s, {}},
        {u"run the build and don't fix anything"_s, {}}};
    for (const auto &[request, step] : cases) {
        const QString task = order(request).section(u"## Task\n"_s, 1).section(u"\n\n"_s, 0, 0);
        EXPECT_EQ(task.count(u"\n- "_s), step.isEmpty() ? 2 : 3) << task.toStdString();
        EXPECT_TRUE(task.contains(step)) << task.toStdString();
    }
}

TEST_F(AgentPromptComposerTest, pathsAndCommandsKeepEveryWord)
{
    for (const QString &request : {u"delete ~/code/brillhaven"_s, u"read brillhaven.conf and just-in-time.md"_s,
                                   u"run `make && just test`"_s, u"print \"it is just fine\" or 'not just yet'"_s})
        EXPECT_TRUE(order(request).contains(u"## Goal\n%1\n"_s.arg(request))) << request.toStdString();
}

TEST_F(AgentPromptComposerTest, aCardTellsTheGoalOfAnOrder)
{
    const QString given = order(u"fill ## Usage for the panes"_s);
    QString typed = given;
    typed.replace(u'\n', u" ⏎ "_s);
    session.subtitle = given.simplified();
    session.recentMessages = {{.isUser = true, .text = given},
                              {.isUser = true, .text = typed.first(280)},
                              {.isUser = true, .text = typed.first(typed.indexOf(u"the panes"_s) + 6)},
                              {.isUser = true, .text = u"## Goal"_s},
                              {.text = given},
                              {.isUser = true, .text = u"Steps: ``` for the wick\n\n[Project: lantern · /code/lantern]\n\n(Brillhaven #0a1b2c)"_s}};
    WorkOrder::shorten(session);
    QStringList texts{*session.subtitle};
    for (const SessionChatMessage &message : session.recentMessages)
        texts << message.text;
    EXPECT_EQ(texts, (QStringList{u"fill ## Usage for the panes"_s, u"fill ## Usage for the panes"_s, u"fill ## Usage for the panes"_s, u"fill ## Usage for the pa"_s,
                                  u"## Goal"_s, given, u"Steps: ``` for the wick"_s}));

    session.recentMessages = {{.isUser = true, .text = u"Task: #0a1b2c [Project: lantern · /code/lantern] ⏎  ⏎ 1. a ⏎ 2. b ⏎  ⏎ ## User said ⏎ both"_s}};
    WorkOrder::shorten(session);
    EXPECT_EQ(session.recentMessages[0].text, u"1. a ⏎ 2. b"_s);

    for (const auto &[title, shown] : {std::pair(u"Why is the total wrong? You are the coding agent in a live…"_s, u"Why is the total wrong?"_s),
                                       std::pair(u"Ask the user what You see…"_s, u"Ask the user what You see…"_s)}) {
        session.subtitle = title;
        WorkOrder::shorten(session);
        EXPECT_EQ(*session.subtitle, shown);
    }

    // Orders as earlier versions wrote them.
    const QString former = typed.sliced(typed.indexOf(u"You are"_s));
    session.recentMessages = {{.isUser = true, .text = "Task: #0a1b2c "_L1 + former}};
    session.subtitle = "Task: #0a1b2c "_L1 + former.first(48) + u'…';
    WorkOrder::shorten(session);
    EXPECT_EQ(session.recentMessages[0].text, u"fill ## Usage for the panes"_s);
    EXPECT_EQ(session.subtitle, std::nullopt) << "the beginning of every order is no title";
}

TEST_F(AgentPromptComposerTest, aFinishedWorkOrderPassesThrough)
{
    const QString steps = u"1. a\n2) b\n3. "_s;
    const std::pair<QString, bool> cases[] = {
        {u"## Goal\nx\n## Constraints"_s, true},     {u"## Goal\nx"_s, false},
        {QString(498, u'x') + u"\nx"_s, true},       {QString(600, u'x'), false},
        {steps.leftJustified(200, u'x'), true},      {steps.leftJustified(199, u'x'), false},
        {u"Steps: ``` for the lanterns"_s, true},
    };
    for (const auto &[request, passes] : cases)
        EXPECT_EQ(order(request) == request + u"\n\n[Project: lantern · /code/lantern]"_s, passes) << request.toStdString();
    EXPECT_EQ(order(u"Steps: ``` in Lantern"_s), u"Steps: ``` in Lantern"_s);
}
