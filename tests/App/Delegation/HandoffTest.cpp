#include "App/Activity/ActivityState.h"
#include "App/Chat/ChatState.h"
#include "App/Chat/IslandConfirmFlow.h"
#include "App/Delegation/DelegationState.h"
#include "App/Talk/TalkState.h"
#include "App/Turn/ChatTurns.h"
#include "Platform/Facilities/Keys.h"
#include "Platform/KeyFocus.h"
#include "Platform/Storage/Files.h"
#include "Sessions/Agents/AgentDriver.h"
#include "Sessions/CardDetails.h"
#include "Sessions/Orders/SessionContinuation.h"
#include "Sessions/Tracks/SessionTrackRegistry.h"
#include "Sessions/Watching/SessionWatchService.h"
#include "Settings/ToolSettings.h"

#include "FakeControls.h"
#include "FakePermissions.h"
#include "ScriptedBrain.h"
#include "TestAgents.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

struct HandoffTest : testing::Test, TestAgents
{
    std::optional<QString> typed; ///< the user's words, which led to the orders

    QString order(const QString &query, const QString &message = u"mend the failing check"_s, const QString &mode = u"paste"_s)
    {
        refresh();
        terminals.sent.clear();
        terminals.opened.clear();
        return answerTo(give(app.delegation(), query, message, mode, typed));
    }

    QString answerTo(QCoro::Task<OrderResult> giving)
    {
        auto answer = std::make_shared<std::optional<QString>>();
        std::move(giving).then([answer](const OrderResult &result) { *answer = textOf(result); });
        finishBackgroundWork(sessions);
        for (int step = 0; !*answer && step < 40; ++step)
            pass(500ms);
        return answer->value_or(u"no answer"_s);
    }

    static QString trackStatus(const QString &code)
    {
        const auto track = SessionTrackRegistry::shared().track(code);
        return track ? Cases::rawValue(track->status()) : QString();
    }

    /// "41", "new lantern" or nothing.
    QString recipients() const
    {
        QStringList all;
        for (const FakeTerminals::Line &line : terminals.sent)
            all << QString::number(line.pid);
        for (const FakeTerminals::NewWindow &window : terminals.opened)
            all << u"new "_s + window.folder.section(u'/', -1);
        return all.join(u' ');
    }
};

#define EXPECT_HAS(text, part) EXPECT_PRED2([](const QString &whole, const QString &piece) { return whole.contains(piece); }, text, part)

} // namespace

TEST_F(HandoffTest, reachesTheAgentThatWasMeantOrNobody)
{
    const MadeUpSession first = add(Tool::ClaudeCode, u"lantern"_s, 41);
    add(Tool::Codex, u"lantern"_s, 42);
    add(Tool::ClaudeCode, u"harbor"_s, 43, Doing::Working);
    add(Tool::ClaudeCode, u"twins"_s, 44);
    const MadeUpSession twin = add(Tool::ClaudeCode, u"twins"_s, 45);
    add(Tool::Codex, u"quay-docs"_s, 46);
    add(Tool::ClaudeCode, u"lantern"_s, 0);
    for (const QString &project : {u"quay"_s, u"buoy.js"_s, u"here"_s, u"-it's $a `b`"_s})
        home.addProject(project);
    GeneratedHome::write(first.folder + u"/src/wick.c"_s, {});
    GeneratedHome::write(platform.folders.home + u"/Documents/GitHub/map-server/go.mod"_s, {});
    GeneratedHome::write(platform.folders.home + u"/Documents/atlas/go.mod"_s, {});
    GeneratedHome::write(platform.folders.home + u"/Documents/atlas/maps/north"_s, {}); // part of a project

    const struct { QString query, message, recipients, answer; } cases[] = {
        {u"the Codex in lantern"_s, u"mend it"_s, u"42"_s, u"HOST_SPEAK_FINAL: Sent that to Codex window on lantern."_s},
        {u"BH-0002"_s, u"and its twin"_s, u"42"_s, u"OK: continue_session — Typed into live Codex window."_s},
        {u"claude lantern"_s, u"copy what harbor does"_s, u"41"_s, u"OK:"_s},
        {u"claude"_s, u"tidy ~/Projects/lantern/src/wick.c"_s, {}, u"MULTI_MATCH"_s},
        {u"harbor"_s, u"hurry"_s, u"43"_s, u"OK:"_s},
        {u"lantern"_s, u"mend it"_s, {}, u"DELEGATION_FAILED multi-match"_s},
        {u"claude twins"_s, u"mend it"_s, {}, u"\", session id claude:%1)"_s.arg(twin.id)},
        {u"claude:"_s + twin.id, u"mend lantern"_s, u"45"_s, u"OK:"_s},
        {u"claude"_s, u"go ahead"_s, {}, u"MULTI_MATCH"_s},
        {u"claude nowhere"_s, u"go ahead with harbor"_s, {}, u"No session matched"_s},
        {u"codex harbor"_s, u"implement it"_s, u"new harbor"_s, u"Sent that to a new Codex window on harbor."_s},
        {u"codex quay"_s, u"mend it"_s, u"new quay"_s, u"OK:"_s},
        {u"codex in buoy.js"_s, u"mend it"_s, u"new buoy.js"_s, u"OK:"_s},
        {u"codex in ~/Projects/-it's $a `b`"_s, u"mend it"_s, u"new -it's $a `b`"_s, u"OK:"_s},
        {u"codex in map server"_s, u"mend it"_s, u"new map-server"_s, u"OK:"_s},
        {u"codex nowhere"_s, u"mend it"_s, {}, u"No session matched"_s},
        {u"codex in maps"_s, u"mend it"_s, {}, u"No session matched"_s},
        {u"claude harbor"_s, u" \n"_s, {}, u"HOST_SPEAK_FINAL: Claude in harbor is in front."_s},
        {u"claude nowhere"_s, {}, {}, u"No session matched"_s},
    };
    for (const auto &[query, message, expected, answer] : cases) {
        SCOPED_TRACE(query.toStdString());
        EXPECT_HAS(order(query, message), answer);
        EXPECT_EQ(recipients(), expected);
    }
}

TEST_F(HandoffTest, aStoppedTurnStartsNoAgentAndTheOrderCanBeGivenAgain)
{
    home.addProject(u"quay"_s);
    refresh();
    KeyFocus::shared();
    KeyEvent letter{.kind = KeyEvent::Kind::KeyDown, .keyCode = 0};
    Q_EMIT platform.keys->keyEvent(letter); // the order waits for a pause
    std::stop_source turn;
    const auto stopped = give(app.delegation(), u"codex quay"_s, u"mend it"_s, {}, {}, turn.get_token());
    finishBackgroundWork(sessions);
    ASSERT_FALSE(stopped.isReady());
    turn.request_stop();
    pass(10s);
    EXPECT_TRUE(stopped.isReady());
    EXPECT_TRUE(terminals.opened.isEmpty());

    EXPECT_HAS(order(u"codex quay"_s, u"mend it"_s), u"OK:"_s);
    EXPECT_EQ(recipients(), u"new quay"_s);
}

TEST_F(HandoffTest, everydaySentencesReachTheRunningAgentWordForWord)
{
    add(Tool::ClaudeCode, u"lantern"_s, 41);
    home.addProject(u"docs"_s);
    GeneratedHome::write(platform.folders.home + u"/Documents/Notes/a.txt"_s, {});
    const QString sentences[] = {
        u"Implement the plan: the runner must set the working directory to build before it calls make"_s,
        u"Find out why the session list stays empty when I open the project page"_s,
        u"Write the release notes"_s,
        u"Can you just rerun the tests that just failed, please?"_s,
        u"Hey Vessa, quickly bump the version to 2.4.1 for me"_s,
        u"Why does `git status` say \"nothing to commit\"? Don't change anything yet."_s,
        u"Open a pull request for the current branch and link issue #482"_s,
        u"Rename the folder src/util to src/support, and fix the imports"_s,
        u"Switch the workspace loader to async and add a test"_s,
        u"Switch the workspace to pnpm"_s,
        u"Revert the last commit; keep $HOME/.cache && print \"$(id)\" nowhere"_s,
        u"Das Menü schließt sich, wenn ich ein neues Projekt öffne. Finde heraus, warum."_s,
        u"The search must ignore case in the project settings, in the docs and in the README"_s,
        u"Change cwd handling: resolve symlinks first"_s,
        u"Set the working directory in the Dockerfile to /app"_s,
        u"Go ahead with option 2, but without the migration"_s,
        u"Add a retry with backoff to the upload client, 3 attempts at most"_s,
        u"Remove the dead code in parser.c but keep the tests"_s,
        u"What does the function resolve_path do, and who calls it?"_s,
        u"The login page is broken on mobile; fix the layout only"_s,
        u"Never commit anything from the folder secrets/"_s,
        u"!ls -la is what the README should say, not !dir"_s,
        u"/clear the cache before each run"_s,
        u"#482 is back: the cursor jumps to the end"_s,
        u"Check whether we still need lodash"_s,
        u"Undo that, it broke the nightly build"_s,
        u"Use tabs in Makefiles & spaces elsewhere"_s,
        u"Explain the last diff in two sentences"_s,
        u"Do these in order:\n- update the lockfile\n- run the linter\nDo not touch the payment module."_s,
        u"1. Reproduce the crash\n2. Write a failing test\n3. Fix it"_s,
        u"Look at "_s + QString(u"the parser, then the printer, then "_s).repeated(12)
            + u"the tests:\n- first unit\n- then journeys\nDo not touch the payment module"_s,
    };
    for (const QString &sentence : sentences) {
        SCOPED_TRACE(sentence.toStdString());
        EXPECT_HAS(order(u"claude"_s, sentence), u"OK: continue_session — Typed"_s);
        ASSERT_EQ(recipients(), u"41"_s);
        EXPECT_HAS(terminals.sent[0].text, sentence);
    }

    typed = u"Ask Claude to tidy up, and remind me to push"_s;
    order(u"claude"_s, u"## Goal\nTidy up\n## Task\nTidy up the code."_s);
    EXPECT_FALSE(terminals.sent[0].text.contains(u"push"_s)) << "nobody said yes to that";
}

TEST_F(HandoffTest, theUsersOwnWordsMustNotNameAnotherProject)
{
    add(Tool::Codex, u"lantern"_s, 41);
    add(Tool::Codex, u"harbor"_s, 0);
    add(Tool::ClaudeCode, u"lantern-docs"_s, 42);
    home.addProject(u"quay"_s);
    GeneratedHome::write(platform.folders.home + u"/Documents/thesis/docs/a.txt"_s, {});
    const struct { QString said, query, recipients; } cases[] = {
        {u"mend the wick"_s, u"codex"_s, u"41"_s},
        {u"mend the wick in lantern"_s, u"codex"_s, u"41"_s},
        {u"do in lantern what Codex did in harbor"_s, u"codex lantern"_s, u"41"_s},
        {u"mend the gate in harbor"_s, u"codex"_s, {}},
        {u"mend the gate in harbor"_s, u"codex main"_s, {}},
        {u"push the lantern docs"_s, u"codex lantern"_s, {}},
        {u"push the lantern docs"_s, u"codex lantern main"_s, {}},
        {u"push the lantern docs"_s, u"claude"_s, u"42"_s},
        // Two orders, of which this is one.
        {u"have the docs one use cents, and the one in harbor add a target"_s, u"lantern-docs"_s, u"42"_s},
        {u"have the docs one use euros, and the one in harbor add a target"_s, u"the docs agent"_s, u"42"_s},
        {u"have a new Codex in quay use cents, and the one in harbor add a target"_s, u"new codex in quay"_s, u"new quay"_s},
    };
    QString choices;
    for (const auto &[said, query, expected] : cases) {
        typed = said;
        choices = order(query, said + u" now"_s);
        EXPECT_EQ(recipients(), expected) << said.toStdString();
        EXPECT_EQ(choices.contains(u"MULTI_MATCH"_s), expected.isEmpty()) << choices.toStdString();
    }

    typed = u"mend the gate in harbor"_s;
    choices = order(u"codex"_s, u"mend the gate"_s);
    EXPECT_HAS(choices, u"\n- lantern (Codex, branch main, last asked \""_s);
    static const QRegularExpression ofAgent(u"session id ([^)]+)"_s);
    order(ofAgent.match(choices).captured(1), u"mend the gate"_s);
    EXPECT_EQ(recipients(), u"41"_s) << "the brain knows better, and is asked once";

    GeneratedHome::write(platform.folders.home + u"/Desktop/lantern-docs/a.txt"_s, {});
    typed = u"have Codex push the lantern docs"_s;
    order(u"codex in lantern-docs"_s, u"push the docs"_s);
    EXPECT_EQ(recipients(), u"new lantern-docs"_s) << "where Claude works, not in a mere folder of that name";
}

TEST_F(HandoffTest, anOrderThatTheUserGivesAgainGoesOutAgain)
{
    add(Tool::ClaudeCode, u"lantern"_s, 41);
    order(u"lantern"_s, u"run the tests"_s);
    EXPECT_HAS(order(u"lantern"_s, u"run the tests"_s), u"DUPLICATE_SUPPRESSED"_s);
    app.chat()->publishChat({{.role = OrchestratorChatMessage::Role::User, .text = u"again"_s, .at = platform.clock->now().addSecs(1)}});
    EXPECT_HAS(order(u"lantern"_s, u"run the tests"_s), u"OK:"_s);
    EXPECT_EQ(recipients(), u"41"_s);
}

TEST_F(HandoffTest, whoIsToGoOnRunsAndIsTheOneThatIsNamed)
{
    add(Tool::ClaudeCode, u"lantern"_s, 0, Doing::Working);
    add(Tool::Codex, u"harbor"_s, 42);
    EXPECT_HAS(order(u"it"_s, u"go ahead with it"_s), u"Sent that to Codex window on harbor."_s);
    add(Tool::ClaudeCode, u"quay"_s, 43, Doing::Working);
    EXPECT_HAS(order(u"codex"_s, u"go on"_s), u"Sent that to Codex window on harbor."_s);
    EXPECT_HAS(order(u"continue"_s, u"carry on"_s), u"Sent that to Claude window on quay."_s);
    EXPECT_HAS(order(u"it"_s, u"mend the failing check"_s), u"MULTI_MATCH"_s);
}

TEST_F(HandoffTest, whatIsAskedBeforeTheYesIsNoPartOfTheOrder)
{
    BrillhavenSettings::verificationAutoTrigger.set(false);
    add(Tool::ClaudeCode, u"lantern"_s, 41);
    add(Tool::ClaudeCode, u"harbor"_s, 42);
    refresh();
    const TestAnswer orders = Brain::calls("continue_session", R"({"query":"claude lantern","message":"mend the wick"})");
    const TestServer server({orders, Brain::says("It rests."), Brain::says("Done.")});
    Brain::choose(server);
    ChatTurns &turns = app.chat()->turns();
    const auto settle = [&] {
        EXPECT_TRUE(waitUntil([&] { return pass(500ms), !app.chat()->isChatBusy() && !turns.isAtWork(); }));
    };
    for (const char *said : {"tell the Claude in lantern to mend the wick", "what does the Claude in harbor do?"}) {
        turns.runOrchestratorChatTurn({.turn = {.userText = QString::fromUtf8(said), .origin = ChatTurnOrigin::LocalTyping}});
        settle();
    }
    pass(1s);
    app.chat()->confirmFlow()->resolve(true, u"strip"_s, app.chat()->islandConfirm().value_or(IslandConfirm()).id);
    settle();
    ASSERT_EQ(recipients(), u"41"_s);
    EXPECT_TRUE(terminals.sent[0].text.startsWith(u"mend the wick\n")) << terminals.sent[0].text.toStdString();
}

TEST_F(HandoffTest, whoWasClosedAMomentAgoNeedsNoQuestion)
{
    add(Tool::ClaudeCode, u"lantern"_s, 41);
    add(Tool::ClaudeCode, u"harbor"_s, 42);
    // The list does not know yet that the agent has ended.
    QObject::connect(&sessions, &SessionsState::agentSessionsChanged, &sessions, [this] { processes.running.remove(41); });
    EXPECT_HAS(textOf(wait(give(app.delegation(), u"claude"_s, u"mend it"_s))), u"Sent that to Claude window on harbor."_s);
}

TEST_F(HandoffTest, whoWasOpenedAMomentAgoGetsTheOrderOnceHeIsReady)
{
    const QString folder = home.addProject(u"sage"_s);
    refresh(); // the list doesn't know him yet
    run({.tool = Tool::Pi, .folder = folder}, 41, platform.clock->now());
    const auto sent = give(app.delegation(), u"pi in sage"_s, u"write the tests"_s);
    pass(5s);
    EXPECT_EQ(recipients(), QString());
    pass(5s);
    EXPECT_EQ(recipients(), u"41"_s);
}

TEST_F(HandoffTest, anEndedConversationIsTakenUpAgain)
{
    add(Tool::Codex, u"harbor"_s, 42);
    const MadeUpSession lantern = add(Tool::Codex, u"lantern"_s, 0);
    EXPECT_HAS(order(u"codex lantern"_s, u"continue where you left off"_s), u"Resumed Codex in "_s + lantern.folder);
    ASSERT_EQ(recipients(), u"new lantern"_s);
    EXPECT_HAS(terminals.opened[0].line, u"codex resume '%1'"_s.arg(lantern.id));

    // An agent that no longer knows the conversation ends at once.
    const MadeUpSession quay = add(Tool::Codex, u"quay"_s, 0);
    terminals.onOpened = [this](const FakeTerminals::NewWindow &window) {
        if (!window.line.contains(u"resume"_s))
            startWith(window);
    };
    EXPECT_HAS(order(u"codex quay"_s, u"continue where you left off"_s), u"on quay. It knows nothing of the last conversation"_s);
    EXPECT_EQ(recipients(), u"new quay new quay"_s);
}

TEST_F(HandoffTest, aResumedOpenCodeGetsItsOrderTypedForItWouldLeaveItOut)
{
    const QString program = platform.folders.home + u"/bin/opencode"_s;
    GeneratedHome::write(program, "#!/bin/sh\n");
    QFile::setPermissions(program, QFile::ReadOwner | QFile::ExeOwner);
    const MadeUpSession lantern = add(Tool::OpenCode, u"lantern"_s, 0);
    terminals.onOpened = [&](const FakeTerminals::NewWindow &) { run(lantern, 950, platform.clock->now()); };
    terminals.onSent = [](const FakeTerminals::Line &) {};
    terminals.front.tabTitle = u"OC | Fine"_s;
    order(u"opencode lantern"_s, u"continue where you left off"_s); // OpenCode takes longer to start than the order waits
    pass(30s);
    ASSERT_EQ(terminals.opened.size(), 1);
    EXPECT_FALSE(terminals.opened[0].line.contains(u"continue where"_s));
    ASSERT_EQ(terminals.sent.size(), 1);
    EXPECT_HAS(terminals.sent[0].text, u"continue where you left off"_s);
}

TEST_F(HandoffTest, anotherAgentIsANewOne)
{
    add(Tool::Codex, u"lantern"_s, 41);
    const MadeUpSession claude = add(Tool::ClaudeCode, u"mill"_s, 42);
    const TestVariable key("ANTHROPIC_API_KEY", "made-up");
    const QString program = platform.folders.home + u"/bin/claude"_s;
    GeneratedHome::write(program, "#!/bin/sh\n");
    QFile::setPermissions(program, QFile::ReadOwner | QFile::ExeOwner);
    const struct { QString query, recipients; } cases[] = {
        {u"new codex"_s, u"new lantern"_s},
        {u"another Claude in mill"_s, u"new mill"_s},
        {u"a second claude"_s, u"new mill"_s},
        {u"new claude:"_s + claude.id, u"new mill"_s},
        {u"claude in mill"_s, u"42"_s},
        {u"new-site"_s, u"43"_s},
    };
    add(Tool::Pi, u"new-site"_s, 43);
    for (const auto &[query, expected] : cases) {
        order(query, u"mend the gate for "_s + query);
        EXPECT_EQ(recipients(), expected) << query.toStdString();
        processes.running.removeIf([](const auto &process) { return process.key() > 900; });
    }
    EXPECT_HAS(order(u"new codex in lantern"_s, {}), u"Opened Codex in lantern."_s);
    ASSERT_EQ(recipients(), u"new lantern"_s);
    EXPECT_FALSE(terminals.opened[0].line.contains(u"#"_s));
}

TEST_F(HandoffTest, anAgentStopsByItsOwnKey)
{
    MadeUpSession claude = add(Tool::ClaudeCode, u"harbour"_s, 41, Doing::Working);
    add(Tool::ClaudeCode, u"lantern"_s, 42);
    const auto stop = [&](const QString &query) { return order(query, u"Stop."_s); };
    terminals.states[41] = Listening::Suspended;
    EXPECT_HAS(stop(u"claude harbour"_s), u"could not be stopped: it is suspended"_s);
    terminals.states.clear();
    EXPECT_HAS(stop(u"claude harbour"_s), u"FAILED: continue_session — Claude in harbour got the key that stops it, but works on."_s);

    terminals.pressed.clear();
    terminals.onPressed = [&](int) {
        claude.doing = Doing::Resting;
        home.listAsLive(claude, 41, 9, claude.lastActive);
    };
    EXPECT_HAS(stop(u"claude"_s), u"HOST_SPEAK_FINAL: Claude in harbour has stopped."_s) << "the only Claude at work";
    EXPECT_EQ(terminals.pressed, (QList{std::pair(41, TerminalKey::Escape)}));
    EXPECT_HAS(order(u"claude harbour"_s, u"no more of that"_s, u"stop"_s), u"was not working"_s);

    EXPECT_EQ(recipients(), QString());

    run({.tool = Tool::Codex, .folder = home.addProject(u"seed"_s)}, 43, platform.clock->now().addSecs(-99));
    terminals.pressed.clear();
    EXPECT_HAS(stop(u"codex seed"_s), u"got the key that stops it; it can't be seen"_s) << "nothing tells what it does";
    EXPECT_EQ(terminals.pressed, (QList{std::pair(43, TerminalKey::Escape)}));
    order(u"claude harbour"_s, u"stop the server"_s);
    EXPECT_EQ(recipients(), u"41"_s);
}

TEST_F(HandoffTest, whoRunsInAFolderIsFoundThere)
{
    add(Tool::ClaudeCode, u"lantern"_s, 41);
    add(Tool::Codex, u"harbour"_s, 42);
    add(Tool::Pi, u"~"_s, 43);
    home.addProject(u"theatre"_s);
    const struct { QString query, message, recipients; } cases[] = {
        {u"the one in harbour"_s, u"run the tests"_s, u"42"_s},
        {u"the one in harbor"_s, u"run the linter"_s, u"42"_s},
        {u"the agent in harbor"_s, u"tidy up"_s, u"42"_s},
        {u"the Harbor one"_s, u"what next"_s, u"42"_s},
        {u"the one in &"_s, u"mend the gate"_s, {}},
        {u"codex in theater"_s, u"paint the wings"_s, u"new theatre"_s},
    };
    for (const auto &[query, message, expected] : cases) {
        order(query, message);
        EXPECT_EQ(recipients(), expected) << query.toStdString() << ": " << message.toStdString();
    }
}

TEST_F(HandoffTest, sentMeansThatTheAgentHasIt)
{
    add(Tool::ClaudeCode, u"lantern"_s, 41);
    terminals.onSent = [](const FakeTerminals::Line &) {};
    EXPECT_HAS(order(u"claude"_s), u"OK: continue_session — Typed into Claude in lantern; it can't be seen from here whether it has begun."_s);
    EXPECT_HAS(order(u"claude"_s), u"DUPLICATE_SUPPRESSED"_s);

    home.addProject(u"seed"_s);
    terminals.onOpened = [](const FakeTerminals::NewWindow &) {};
    EXPECT_HAS(order(u"codex in seed"_s), u"FAILED: continue_session — Could not start Codex in"_s);
}

TEST_F(HandoffTest, anOrderTellsWhichAgentOfAFolderHasTheConversation)
{
    const QString folder = home.addProject(u"lantern"_s);
    for (const int pid : {41, 42})
        run({.tool = Tool::Pi, .folder = folder}, pid, platform.clock->now().addSecs(-300));
    EXPECT_HAS(order(u"pi:002a-42"_s, u"trim the wick"_s), u"OK:"_s);
    refresh();
    EXPECT_EQ(CardDetails::lastPrompt(card(u"pi:002a-42"_s)), u"trim the wick"_s);
    EXPECT_TRUE(card(u"pi:0029-41"_s).recentMessages.isEmpty());
}

TEST_F(HandoffTest, whoIsClosedBeforeHeTakesUpTheOrderDidNotGetIt)
{
    add(Tool::ClaudeCode, u"lantern"_s, 41);
    terminals.onSent = [this](const FakeTerminals::Line &) { processes.running.remove(41); };
    EXPECT_HAS(order(u"claude"_s), u"it was closed before it took up the order. Nothing was sent."_s);
}

TEST_F(HandoffTest, spokenWordsCountOnlyForTheirOwnRequest)
{
    add(Tool::ClaudeCode, u"lantern"_s, 41);
    add(Tool::Codex, u"harbor"_s, 42);
    app.talk()->setLastTranscript(u"tell Codex in harbor to mend it"_s);
    EXPECT_HAS(order(u"claude"_s), u"MULTI_MATCH"_s);
    typed = u"something else"_s;
    order(u"claude"_s, u"something else"_s);
    EXPECT_EQ(recipients(), u"41"_s);
}

TEST_F(HandoffTest, theSameOrderGoesOutOnce)
{
    add(Tool::ClaudeCode, u"paste_failed"_s, 41);
    terminals.states[41] = Listening::Suspended;
    EXPECT_HAS(order(u"claude"_s), u"it is suspended or in the background. Nothing was sent."_s);
    terminals.states.clear();

    auto first = give(app.delegation(), u"claude"_s, u"mend the failing check"_s);
    auto second = give(app.delegation(), u"claude"_s, u"mend the  failing check"_s);
    const QString answers = textOf(wait(std::move(first))) + textOf(wait(std::move(second)));
    EXPECT_HAS(answers, u"DUPLICATE_SUPPRESSED"_s);
    EXPECT_EQ(recipients(), u"41"_s);

    EXPECT_HAS(order(u"claude"_s), u"DUPLICATE_SUPPRESSED: continue_session — Same handoff was already submitted"_s);
    const auto asked = wait(app.delegation()->prepareOrder(u"claude"_s, u"mend the failing check"_s, {}));
    EXPECT_TRUE(!asked && textOf(asked.error()).contains("DUPLICATE_SUPPRESSED"_L1)) << "a yes would be in vain";
    EXPECT_TRUE(wait(app.delegation()->prepareOrder(u"claude"_s, u"mend the failing check"_s, u"force"_s)));
    order(u"claude"_s, u"mend the failing check"_s, u"Force"_s);
    EXPECT_EQ(recipients(), u"41"_s);

    terminals.delivery.outcome = TerminalDelivery::Unconfirmed;
    EXPECT_HAS(order(u"claude"_s, u"another"_s), u"It may have arrived"_s);
    EXPECT_HAS(order(u"claude"_s, u"another"_s), u"DUPLICATE_SUPPRESSED"_s);
}

TEST_F(HandoffTest, anOrderThatArrivesLateIsSentFromThenOn)
{
    add(Tool::ClaudeCode, u"lantern"_s, 41);
    terminals.onSent = [](const FakeTerminals::Line &) {};
    EXPECT_HAS(order(u"claude"_s), u"can't be seen from here whether it has begun"_s);
    pass(10s);
    EXPECT_FALSE(status().startsWith(u"Sent"));
    takeUp(41, terminals.sent.value(0).text);
    pass(6s);
    EXPECT_EQ(status(), u"Sent lantern (running)"_s);
}

TEST_F(HandoffTest, anAgentThatWantsASignInIsNotSaidToWork)
{
    MadeUpSession claude = add(Tool::ClaudeCode, u"lantern"_s, 41);
    claude.answer = u"Not logged in · Please run /login"_s;
    run(claude, 41, claude.lastActive.addSecs(-600));
    EXPECT_HAS(order(u"claude"_s), u"it answered \"Not logged in · Please run /login\""_s);
    pass(10s);
    EXPECT_FALSE(status().startsWith(u"Sent"));
}

TEST_F(HandoffTest, neverAnswersADialog)
{
    MadeUpSession claude = add(Tool::ClaudeCode, u"lantern"_s, 41);
    refresh();
    claude.doing = Doing::Waiting; // the list does not know yet that the agent asks
    run(claude, 41, claude.lastActive);
    EXPECT_HAS(textOf(wait(give(app.delegation(), u"lantern"_s, u"mend it"_s))), u"PASTE_FAILED into Claude · lantern"_s);
    EXPECT_EQ(terminals.fronted, QList{41});
    const auto refused = wait(app.delegation()->prepareOrder(u"lantern"_s, u"mend it"_s, {}));
    ASSERT_FALSE(refused) << "the user would say yes for nothing";
    EXPECT_HAS(textOf(refused.error()), u"PASTE_FAILED into Claude · lantern"_s);
    pass(1s);
    EXPECT_EQ(trackStatus(u"0001"_s), u"error"_s);
    EXPECT_EQ(recipients(), QString());
    EXPECT_HAS(order(u"lantern"_s, {}), u"Claude in lantern is in front."_s);

    const QString seed = home.addProject(u"seed"_s), codexHome = platform.folders.home + u"/.codex"_s,
                  thread = u"01a2b31c-8dbf-7f42-bf48-4b8d7608cb8b"_s;
    run({.tool = Tool::Codex, .id = thread, .folder = seed}, 42, platform.clock->now());
    run({.tool = Tool::Pi, .folder = seed}, 43, platform.clock->now());
    EXPECT_HAS(order(u"pi seed"_s), u"OK:"_s);
    EXPECT_EQ(terminals.sent.constLast().end, TerminalKey::AltReturn) << "a menu that nobody can see would take a Return";
    GeneratedHome::write(codexHome + u"/thread-writer-locks/old.lock"_s, {}, claude.lastActive);
    GeneratedHome::write(codexHome + u"/config.toml"_s, "[projects.\"" + seed.toUtf8() + "\"]\ntrust_level = \"trusted\"\n");
    EXPECT_HAS(order(u"codex seed"_s), u"it may still show an opening question"_s);
    GeneratedHome::write(codexHome + u"/thread-writer-locks/%1.lock"_s.arg(thread), {}, platform.clock->now());
    terminals.front.tabTitle = u"[ ! ] Action Required | seed"_s;
    EXPECT_HAS(order(u"codex seed"_s), u"it is waiting for an approval"_s);
    terminals.front.tabTitle.clear();
    const QByteArray trust = Files::read(codexHome + u"/config.toml"_s).value_or(QByteArray());
    GeneratedHome::write(codexHome + u"/config.toml"_s, {});
    EXPECT_HAS(order(u"codex seed"_s), u"it may still show an opening question"_s);
    GeneratedHome::write(codexHome + u"/config.toml"_s, trust);
    pass(5s);
    EXPECT_HAS(order(u"codex seed"_s), u"OK:"_s);
}

TEST_F(HandoffTest, aSingleQuestionOfClaudesTakesTheOrderAsItsAnswer)
{
    add(Tool::ClaudeCode, u"lantern"_s, 41, Doing::Waiting);
    refresh();
    const QString transcript = sessions.agentSessions().value(0).transcriptPathText(), list = platform.folders.home + u"/.claude/sessions/41.json"_s;
    const QByteArray entry = Files::read(list).value_or(QByteArray());
    const auto ask = [&](const QByteArray &waitingFor, const QByteArray &questions) {
        GeneratedHome::write(list, QByteArray(entry).replace("permission prompt", waitingFor));
        GeneratedHome::write(transcript, R"({"type":"assistant","message":{"content":[{"type":"tool_use","id":"t","name":"AskUserQuestion","input":{"questions":[)" + questions + "]}}]}}");
    };
    const struct { QByteArray waitingFor, questions; QString recipients; } cases[] = {
        {"permission prompt", R"({"question":"Red?"})", {}},
        {"input needed", R"({"question":"Red?"},{"question":"Blue?"})", {}},
        {"input needed", R"({"question":"Red?","multiSelect":true})", {}},
        {"input needed", R"({"question":"Red?"})", u"41"_s},
    };
    for (const auto &[waitingFor, questions, expected] : cases) {
        ask(waitingFor, questions);
        order(u"claude lantern"_s, u"the second one"_s);
        EXPECT_EQ(recipients(), expected) << waitingFor.constData() << questions.constData();
    }
    const std::pair draftKey(41, TerminalKey::ControlS);
    EXPECT_EQ(terminals.pressed, (QList{draftKey, draftKey})) << "a draft below the question is put aside, and comes back";
    ask("input needed", R"({"question":"Red?"})");
    windows.activeWindow = 1;
    KeyFocus::shared().unsentText().note(1, platform.clock->now());
    terminals.delivery = {.reason = u"it has no such key"_s};
    EXPECT_HAS(order(u"claude lantern"_s, u"the first one"_s), u"which you give in its window"_s);
    ask("input needed", R"({"question":"Red?"})");
    refresh();
    const auto shown = wait(app.delegation()->prepareOrder(u"claude lantern"_s, u"update the README"_s, {}));
    EXPECT_EQ(shown ? shown->request : QString(), u"update the README\n\nThis answers its question: Red?"_s);
}

TEST_F(HandoffTest, anOrderAnswersTheQuestionOnItsCardAndNoOther)
{
    MadeUpSession claude = add(Tool::ClaudeCode, u"lantern"_s, 41);
    const QString list = platform.folders.home + u"/.claude/sessions/41.json"_s;
    const auto turnTo = [&](const QByteArray &question) {
        claude.doing = question.isEmpty() ? Doing::Resting : Doing::Waiting;
        const QString transcript = home.add(claude);
        home.listAsLive(claude, 41, 9, claude.lastActive);
        if (question.isEmpty())
            return;
        GeneratedHome::write(list, Files::read(list)->replace("permission prompt", "input needed"));
        GeneratedHome::write(transcript, R"({"type":"assistant","message":{"content":[{"type":"tool_use","id":"t","name":"AskUserQuestion","input":{"questions":[{"question":")"
                                             + question + R"("}]}}]}})");
    };
    const struct { QByteArray shown, now; QString recipients, answer; } cases[] = {
        {"Red?", "Red?", u"41"_s, u"OK:"_s},
        {"Red?", "Blue?", {}, u"it asks something that this was not meant to answer. Nothing was sent."_s},
        {"", "Blue?", {}, u"it asks something that this was not meant to answer. Nothing was sent."_s},
        {"Red?", "", {}, u"its question has been answered meanwhile. Nothing was sent."_s},
    };
    for (const auto &[shown, now, expected, answer] : cases) {
        turnTo(shown);
        const auto order = wait(app.delegation()->prepareOrder(u"claude"_s, u"take the one before "_s + QString::fromUtf8(shown + now), {}));
        ASSERT_TRUE(order);
        turnTo(now);
        terminals.sent.clear();
        EXPECT_HAS(answerTo(app.delegation()->sendOrder(*order)), answer);
        EXPECT_EQ(recipients(), expected);
    }
    turnTo("Red?");
    refresh();
    EXPECT_HAS(answerTo(app.delegation()->pasteIntoAgent(u"a mail"_s, sessions.agentSessions().value(0))), u"Nothing was sent."_s);
}

TEST_F(HandoffTest, whoIsOpenedWhileAnOrderWaitsGetsItOnlyIfItMeansHim)
{
    home.addProject(u"seed"_s);
    const MadeUpSession ended = add(Tool::Codex, u"harbor"_s, 0);
    add(Tool::Codex, u"quay"_s, 0);
    const QString codexHome = platform.folders.home + u"/.codex"_s;
    GeneratedHome::write(codexHome + u"/config.toml"_s, "[projects.\"" + ended.folder.toUtf8() + "\"]\ntrust_level = \"trusted\"\n");
    const struct { QString query; bool isSameAgain; QString recipients; } cases[] = {
        {u"pi in seed"_s, false, u"950"_s},
        {u"new pi in seed"_s, false, u"new seed"_s},
        {u"codex in harbor"_s, true, u"950"_s},
        {u"codex in quay"_s, false, u"new quay"_s},
    };
    for (const auto &[query, isSameAgain, expected] : cases) {
        processes.running.removeIf([](const auto &process) { return process.key() > 900; });
        refresh();
        const auto order = wait(app.delegation()->prepareOrder(query, u"mend it for "_s + query + expected, {}));
        ASSERT_TRUE(order);
        const Tool tool = order->work.agentKind == LiveAgentKind::Pi ? Tool::Pi : Tool::Codex;
        run(isSameAgain ? ended : MadeUpSession{.tool = tool, .folder = *order->work.desiredCwd}, 950, platform.clock->now());
        if (isSameAgain) {
            processes.running[950].arguments = {u"codex"_s, u"resume"_s, ended.id};
            GeneratedHome::write(codexHome + u"/thread-writer-locks/%1.lock"_s.arg(ended.id), {}, platform.clock->now());
        }
        pass(10s);
        terminals.sent.clear();
        terminals.opened.clear();
        const QString answer = answerTo(app.delegation()->sendOrder(*order));
        EXPECT_EQ(recipients(), expected) << query.toStdString() << ": " << answer.toStdString();
    }
}

TEST_F(HandoffTest, whoTakesNoKeysIsPassedOverAndRefusedAtOnce)
{
    add(Tool::ClaudeCode, u"lantern"_s, 41);
    terminals.states[41] = Listening::NotReady; // "claude -p"
    const auto refused = wait(app.delegation()->prepareOrder(u"claude"_s, u"mend it"_s, {}));
    ASSERT_FALSE(refused);
    EXPECT_HAS(textOf(refused.error()), u"it is not taking input. Nothing was sent."_s);
    add(Tool::ClaudeCode, u"lantern"_s, 42);
    order(u"claude in lantern"_s);
    EXPECT_EQ(recipients(), u"42"_s);
}

TEST_F(HandoffTest, aCodexThatAskedSomethingAsideTakesOrders)
{
    const MadeUpSession codex = add(Tool::Codex, u"lantern"_s, 41);
    QFile transcript(home.add(codex));
    ASSERT_TRUE(transcript.open(QIODevice::Append));
    transcript.write(R"({"payload":{"type":"function_call","call_id":"c","name":"request_user_input_async","arguments":"{\"questions\":[{\"title\":\"Pick the deployment target\"}]}"}})"
                     "\n" R"({"payload":{"type":"function_call_output","call_id":"c"}})" "\n");
    transcript.close();
    refresh();
    EXPECT_TRUE(SessionWatchService::isWaitingForUser(sessions.agentSessions().value(0), platform.clock->now()));
    EXPECT_HAS(order(u"codex"_s), u"OK:"_s);
    EXPECT_EQ(recipients(), u"41"_s);
}

TEST_F(HandoffTest, aRefusedOrderLeavesTheUsersKeysWhereTheyWere)
{
    struct RealTerminals : FakeTerminals
    {
        FakeWindows *windows = nullptr;
        QCoro::Task<TerminalFront> bringToFront(TerminalProcess process, Reach reach) override
        {
            windows->activeWindow = front.window;
            return FakeTerminals::bringToFront(process, reach);
        }
    };
    add(Tool::ClaudeCode, u"lantern"_s, 41, Doing::Waiting);
    platform.use<RealTerminals>(platform.terminals).windows = &windows;
    windows.activeWindow = 7;
    EXPECT_HAS(textOf(wait(give(app.delegation(), u"lantern"_s, u"mend it"_s))), u"Nothing was sent."_s);
    EXPECT_EQ(windows.activeWindow, 7U);
    EXPECT_EQ(windows.raised, QList<WindowId>{1}) << "it shows what it asks";
    wait(SessionVoiceControl::awaitPrompt(app.sessions()->agentSessions().value(0), {}));
}

TEST_F(HandoffTest, anAgentThatStartsSlowlyComesForwardOnce)
{
    run({.tool = Tool::OpenCode, .folder = home.addProject(u"seed"_s)}, 41, platform.clock->now());
    refresh();
    terminals.front.window = 9;
    terminals.fronted.clear();
    const auto prompt = SessionVoiceControl::awaitPrompt(app.sessions()->agentSessions().value(0), {});
    for (int second = 0; second < 20; ++second)
        pass(1s);
    EXPECT_FALSE(prompt.isReady());
    EXPECT_EQ(terminals.fronted, QList{41});
    windows.windows = {{.id = 9, .title = u"OpenCode"_s}};
    for (int second = 0; second < 5; ++second)
        pass(1s);
    EXPECT_TRUE(prompt.isReady());
}

TEST_F(HandoffTest, aSlowOpenCodeGetsItsOrderOnceItHasSetItsTitle)
{
    run({.tool = Tool::OpenCode, .folder = home.addProject(u"seed"_s)}, 41, platform.clock->now().addSecs(-15));
    refresh();
    const auto sent = give(app.delegation(), u"opencode seed"_s, u"mend it"_s);
    pass(5s);
    EXPECT_EQ(recipients(), QString());
    terminals.front.tabTitle = u"OpenCode"_s;
    windows.windows = {{.id = terminals.front.window, .title = terminals.front.tabTitle}};
    pass(5s);
    EXPECT_EQ(recipients(), u"41"_s);
}

TEST_F(HandoffTest, whatWasTypedAtAnUnseenPromptIsNotSentAlong)
{
    add(Tool::Pi, u"lantern"_s, 41);
    windows.activeWindow = 1; // where the agent runs
    KeyFocus::shared().unsentText().note(2, platform.clock->now());
    EXPECT_HAS(order(u"pi lantern"_s, u"mend the gate"_s), u"OK:"_s);
    KeyFocus::shared().unsentText().note(1, platform.clock->now());
    EXPECT_HAS(order(u"pi lantern"_s, u"oil the wheel"_s), u"may still stand at its prompt"_s);
    EXPECT_EQ(recipients(), QString());
    terminals.lastTyped[41] = platform.clock->now().addSecs(-300); // what was typed since went to another tab
    terminals.onSent = [this](const FakeTerminals::Line &line) {
        terminals.lastTyped[line.pid] = platform.clock->now();
        takeUp(line.pid, line.text);
    };
    EXPECT_HAS(order(u"pi lantern"_s, u"oil the door"_s), u"OK:"_s);
    terminals.delivery.outcome = TerminalDelivery::NotSubmitted;
    order(u"pi lantern"_s, u"paint the fence"_s);
    terminals.delivery.outcome = TerminalDelivery::Sent;
    EXPECT_HAS(order(u"pi lantern"_s, u"paint the gate"_s), u"may still stand at its prompt"_s) << "The fence would be painted too";

    add(Tool::ClaudeCode, u"harbor"_s, 42);
    terminals.delivery = {.reason = u"it has no such key"_s};
    EXPECT_HAS(order(u"claude harbor"_s), u"may still stand at its prompt"_s) << "Ctrl+S did not put it aside";
}

TEST_F(HandoffTest, noCodexOfAFolderGetsAnOrderWhileOneOfThemAsks)
{
    for (const int pid : {41, 42}) {
        add(Tool::Codex, u"lantern"_s, pid, pid == 41 ? Doing::Resting : Doing::Waiting);
        terminals.lastTyped[pid] = platform.clock->now().addSecs(-57);
        platform.time().advance(1min);
    }
    add(Tool::Codex, u"harbor"_s, 43);
    for (const QString &id : {u"codex:0029-41"_s, u"codex:002a-42"_s}) {
        EXPECT_HAS(order(id), u"waiting for an approval"_s);
        EXPECT_EQ(recipients(), QString());
    }
    order(u"codex harbor"_s);
    EXPECT_EQ(recipients(), u"43"_s);
}

TEST_F(HandoffTest, noOpenCodeOfAFolderGetsAnOrderWhileOneOfThemAsks)
{
    for (const int pid : {41, 42})
        add(Tool::OpenCode, u"lantern"_s, pid, pid == 41 ? Doing::Resting : Doing::Waiting);
    EXPECT_HAS(order(u"opencode:0029-41"_s), u"waiting for an approval"_s);
    EXPECT_EQ(recipients(), QString());
}

TEST_F(HandoffTest, holdsBackReturnWhenADialogOpensMeanwhile)
{
    struct SlowTerminals : FakeTerminals
    {
        std::function<void()> meanwhile;
        QCoro::Task<TerminalDelivery> sendLine(TerminalProcess process, QString text, MayPressReturn may, std::stop_token stop, TerminalKey end) override
        {
            meanwhile();
            return FakeTerminals::sendLine(process, text, may, stop, end);
        }
    };
    MadeUpSession claude = add(Tool::ClaudeCode, u"lantern"_s, 41, Doing::Working);
    claude.doing = Doing::Waiting;
    auto &slow = platform.use<SlowTerminals>(platform.terminals);
    slow.meanwhile = [&] { home.listAsLive(claude, 41, 9, claude.lastActive); };
    EXPECT_HAS(textOf(wait(give(app.delegation(), u"lantern"_s, u"mend it"_s))), u"The order was not submitted"_s);
    EXPECT_TRUE(slow.sent.isEmpty());
}

TEST_F(HandoffTest, anOrderIsNeverACommandOfTheAgent)
{
    add(Tool::ClaudeCode, u"lantern"_s, 41);
    for (const QString &beginning : {u"!rm -rf ."_s, u"/clear"_s, u"⏎ \x1b !rm"_s}) {
        order(u"claude"_s, beginning + u" in lantern\n## Goal\n## Task"_s);
        ASSERT_EQ(terminals.sent.size(), 1);
        EXPECT_TRUE(terminals.sent[0].text.startsWith(u"Task: ")) << terminals.sent[0].text.toStdString();
        EXPECT_HAS(terminals.sent[0].text, u"\n## Goal\n## Task\n"_s);
    }
    order(u"claude"_s, u"/compact"_s);
    ASSERT_EQ(recipients(), u"41"_s);
    EXPECT_TRUE(terminals.sent[0].text.startsWith(u"Task: /compact\n"));
    EXPECT_EQ(wait(app.delegation()->prepareOrder(u"claude"_s, u"/exit"_s, {}))->request, u"Task: /exit"_s);
}

TEST_F(HandoffTest, whoIsNotThereIsSaidToBeAbsent)
{
    add(Tool::ClaudeCode, u"lantern"_s, 41);
    add(Tool::Codex, u"harbor"_s, 0);
    const QString absent = u"No such agent is running there"_s;
    EXPECT_HAS(order(u"cursor in lantern"_s), absent);
    EXPECT_HAS(order(u"codex"_s, u"stop"_s), absent);
    EXPECT_HAS(order(u"codex in lantern"_s, {}, u"stop"_s), absent);
    EXPECT_EQ(recipients(), QString());
}

TEST_F(HandoffTest, anAgentInItsConversationGetsWhatTheCardShowsAndNoMore)
{
    add(Tool::ClaudeCode, u"lantern"_s, 41);
    refresh();
    const auto shown = wait(app.delegation()->prepareOrder(u"lantern"_s, u"look at:\n  @README"_s, {}));
    ASSERT_TRUE(shown);
    EXPECT_EQ(shown->addressee, u"Claude in lantern"_s);
    EXPECT_EQ(shown->request, u"look at:\n  @README"_s);
    EXPECT_EQ(shown->text, shown->request + u"\n\n"_s + shown->mark) << "behind a file's name, Return would choose from a list";
    EXPECT_HAS(textOf(wait(app.delegation()->sendOrder(*shown))), u"OK:"_s);
    ASSERT_EQ(recipients(), u"41"_s);
    EXPECT_EQ(terminals.sent[0].text, shown->text);

    const MadeUpSession twin = add(Tool::ClaudeCode, u"lantern"_s, 42);
    refresh();
    const auto toTwin = wait(app.delegation()->prepareOrder(twin.id, u"mend it"_s, {}));
    ASSERT_TRUE(toTwin);
    EXPECT_EQ(toTwin->addressee, u"Claude in lantern (“%1”)"_s.arg(twin.prompt)) << "the card tells which of the two";
}

TEST_F(HandoffTest, aFreshAgentGetsItsOrderOnceAsAnArgument)
{
    add(Tool::Codex, u"harbor"_s, 42);
    const QString seed = home.addProject(u"seed"_s);
    terminals.openFailure = TerminalNotOpened::DidNotStart;
    EXPECT_HAS(order(u"codex in seed"_s, u"mend it in seed"_s), u"FAILED: continue_session — Could not start Codex in "_s + seed);
    EXPECT_EQ(recipients(), QString());

    terminals.openFailure.reset();
    EXPECT_HAS(order(u"codex in seed"_s, u"mend it in seed"_s), u"OK: continue_session — Opened Codex CLI at "_s + seed);
    ASSERT_EQ(recipients(), u"new seed"_s);
    EXPECT_HAS(terminals.opened[0].line, u"## Goal\nmend it in seed\n"_s);
    EXPECT_HAS(order(u"codex in seed"_s, u"mend it in seed"_s), u"DUPLICATE_SUPPRESSED"_s);
    EXPECT_HAS(order(u"codex seed"_s, u"mend it in seed"_s), u"DUPLICATE_SUPPRESSED"_s);

    EXPECT_HAS(order(u"pi in ~/Projects/seed"_s, {}), u"HOST_SPEAK_FINAL: Opened Pi in seed."_s);
    ASSERT_EQ(recipients(), u"new seed"_s);
    EXPECT_FALSE(terminals.opened[0].line.contains(u"Goal"));
}

TEST_F(HandoffTest, itsTrackFollowsTheAgentUntilThatRests)
{
    MadeUpSession claude = add(Tool::ClaudeCode, u"lantern"_s, 41, Doing::Working);
    order(u"lantern"_s);
    EXPECT_EQ(status(), u"Sent lantern (running)"_s);
    EXPECT_EQ(card(u"vessa:hand:0001"_s).id, QString()) << "the agent's own card tells it all";
    for (const ActivityLine &line : app.activity()->activityLines())
        EXPECT_FALSE(line.detail.value_or(QString()).contains(u"inject="_s)) << "the road of the text is told only to brains";

    const auto turnTo = [&](Doing doing, std::chrono::seconds time) {
        claude.doing = doing;
        home.listAsLive(claude, 41, 9, claude.lastActive);
        refresh();
        pass(time);
    };
    turnTo(Doing::Waiting, 4s);
    EXPECT_EQ(status(), u"Waiting on lantern (needs you)"_s);
    turnTo(Doing::Working, 25s);
    EXPECT_EQ(trackStatus(u"0001"_s), u"running"_s);
    turnTo(Doing::Resting, 13s);
    EXPECT_EQ(trackStatus(u"0001"_s), u"idle"_s);

    order(u"lantern"_s, u"one more"_s);
    terminals.states[41] = Listening::Suspended;
    order(u"lantern"_s, u"and a last one"_s);
    pass(30s);
    EXPECT_EQ(trackStatus(u"0002"_s), u"error"_s) << "the watch of the order before has ended";

    const auto handoffs = [&] { return std::ranges::count_if(sessions.agentSessions(), std::mem_fn(&AgentSession::isPersonaCard)); };
    add(Tool::Codex, u"harbor"_s, 42);
    order(u"codex harbor"_s);
    processes.running.remove(42);
    pass(30s);
    EXPECT_EQ(handoffs(), 0) << "who has been closed leaves no card";
}

TEST_F(HandoffTest, otherRoadsSayThatTheyAreClosed)
{
    add(Tool::ClaudeCode, u"lantern"_s, 41);
    EXPECT_HAS(order(u"lantern"_s, u"mend it"_s, u"sidecar"_s), u"No brain cannot run on the sidecar"_s);
    platform.use<FakePermissions>(platform.permissions).missing << Permission::Accessibility;
    EXPECT_HAS(order(u"lantern"_s), u"\nDELEGATION_FAILED ax-blocked\n"_s);
    EXPECT_EQ(recipients(), QString());
}
