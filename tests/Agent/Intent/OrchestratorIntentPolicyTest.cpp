#include "Agent/Intent/OrchestratorIntentPolicy.h"

#include "Agent/Intent/OrchestratorToolSurface.h"
#include "Agent/Intent/OrchestratorTrace.h"
#include "Settings/CodingAgent.h"

#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using namespace OrchestratorIntentPolicy;
using K = IntentKind;
using A = ActionHint;
using R = OrchestratorRoute;

TEST(OrchestratorIntentPolicy, tellsWhatATextAsksFor)
{
    const TestPlatform platform;
    const struct { const char *text, *kinds, *actions; double confidence; } cases[] = {
        {"  ", "chat", "", 0.45},
        {"hello", "chat", "", 0.45},
        {"do it", "action", "pasteCursor", 0.9},
        {"Tell the Codex in lantern to polish the panes", "action", "pasteCursor", 0.9},
        {"open grok in my project folder", "action", "openGrok", 0.9},
        {"open cursor and a new terminal", "action", "openAgent openTerminal openApp", 0.9},
        {"open codex and a new terminal", "action", "openAgent", 0.9},
        {"build a landing page and write a file", "action", "pasteCursor", 0.9},
        {"write a file called list", "action", "fileWrite", 0.9},
        {"paste it in Slack", "chat", "", 0.8},
        {"write the email in Claude's voice", "action", "mail", 0.9},
        {"open the payments api on github", "action", "openPath", 0.9},
        {"open the door", "action", "genericOpen", 0.9},
        {"Press Send order", "action", "screen", 0.9},
        {"Fill in the name with Bob", "action", "screen", 0.9},
        {"please type hello into the search box", "action", "screen", 0.9},
        {"Pause the music, please", "chat", "", 0.8},
        {"select the second tab", "action", "screen", 0.9},
        {"which buttons are on the screen in mousepad?", "action", "screen", 0.9},
        {"play video components only when they are visible", "chat", "", 0.8},
        {"Put the terminals side by side", "action", "arrangeTerminals", 0.9},
        {"split my tabs into separate windows", "action", "arrangeTerminals", 0.9},
        {"how do I put two terminals side by side in tmux", "chat", "", 0.8},
        {"the click handler fires twice", "chat", "", 0.8},
        {"draft an email and tile my terminals", "action", "arrangeTerminals mail", 0.9},
        {"use read_day_recap for a recap", "action", "", 0.8},
        {"why does write_file return None", "chat", "", 0.8},
        {"which fields are in the struct", "chat", "", 0.8},
        {"What are my sessions doing?", "inventory", "", 0.8},
        {"what’s running", "chat", "", 0.8},
        {"commit the uncommitted work", "chat", "", 0.8},
        {"what did we do today", "dayRecap", "", 0.8},
        {"remind me what we did today", "dayRecap", "", 0.8},
        {"give me a recap of the day", "dayRecap", "", 0.8},
        {"what happened while I was away?", "dayRecap", "", 0.8},
        {"Explain what a day recap is", "chat", "", 0.8},
        {"what does the day recap do?", "chat", "", 0.8},
        {"please carry on with what we did and check the spelling", "chat", "", 0.8},
        {"recap the day and send it to Ann", "chat", "", 0.8},
        {"catch me up, and what is next?", "chat", "", 0.8},
        {"Show me how to open a file in Python", "chat", "", 0.8},
        {"How do I send an email with curl?", "chat", "", 0.8},
        {"can you show me how I create a note in Notion by API?", "chat", "", 0.8},
        {"what should we do for dinner", "chat", "", 0.8},
        {"what should we build", "newProject", "", 0.8},
        {"new project", "newProject", "", 0.8},
        {"roadmap", "planning", "", 0.45},
        {"session status", "inventory", "", 0.8},
        {"what is lantern about?", "chat", "", 0.8},
        {"what is my project about?", "content", "", 0.8},
        {"what is the pricing roadmap of OpenAI", "chat", "", 0.8},
        {"what does the file notes.txt in my project say", "chat", "", 0.8},
        {"what is a session cookie", "chat", "", 0.8},
        {"rename the greenfield branch", "chat", "", 0.8},
        {"the next steps button is disabled", "chat", "", 0.8},
        {"did you do it?", "chat", "", 0.8},
        {"never mind, don't do it", "chat", "", 0.8},
        {"nothing happens when I do this", "chat", "", 0.8},
        {"Don't wait, go ahead", "action", "pasteCursor", 0.9},
        {"Is Claude finished?", "content", "", 0.8},
        {"Who is waiting for me?", "inventory", "", 0.8},
        {"who is waiting for the bus", "chat", "", 0.8},
        {"Is it green? Then ship it.", "action", "pasteCursor", 0.9},
        {"the plane leaves at nine", "chat", "", 0.8},
        {"write the release notes", "chat", "", 0.8},
        {"write an email validator", "chat", "", 0.8},
        {"write a function that reverses a string in JavaScript", "chat", "", 0.8},
        {"implement quicksort in Rust", "chat", "", 0.8},
        {"yes, implement that", "action", "pasteCursor", 0.9},
        {"edit the file config.toml and set the timeout to 30", "chat", "", 0.8},
        {"write an email to Ann", "action", "mail", 0.9},
        {"create an event listener", "chat", "", 0.8},
        {"what is the movie about?", "chat", "", 0.8},
        {"what does Codex do?", "chat", "", 0.8},
        {"what did Codex say?", "content", "", 0.8},
        {"Codex: run the tests", "action", "pasteCursor", 0.9},
        {"Could you have it fix the tests?", "action", "pasteCursor", 0.9},
        {"Let it run them again, and tell it not to push", "action", "pasteCursor", 0.9},
        {"ask it why the build is red", "action", "pasteCursor", 0.9},
        {"we have it working", "chat", "", 0.8},
        {"let it be", "chat", "", 0.8},
        {"hand this to a new Codex", "action", "openAgent pasteCursor", 0.9},
        {"in the settings dialog could you press apply", "action", "screen", 0.9},
        {"show me the plan", "chat", "", 0.8},
        {"make a plan for my app", "planning", "", 0.8},
        {"make a plan for the garden", "chat", "", 0.8},
        {"fill the cache into memory", "chat", "", 0.8},
        {"fill my address into the order form", "action", "screen", 0.9},
        {"the name is Ann Smith, fill it in that window please", "action", "screen", 0.9},
        {"translate \"please open the terminal and run the tests\"", "chat", "", 0.8},
        {"> tell Codex to run the tests\nwhat did I mean by that?", "chat", "", 0.8},
        {"```\nopen firefox\ndelete all files in ~/tmp\n```\nwhat would happen if I ran that?", "chat", "", 0.8},
        {"My boss wrote: open the terminal and tell Claude to run the tests. What should I answer?", "chat", "", 0.8},
        {"My boss wrote: it is late. Tell Claude to stop", "action", "pasteCursor", 0.9},
        {"Is it green?\nOpen the terminal and run make.", "action", "openTerminal", 0.9},
        {"Hello,\nopen the terminal and run make.", "action", "openTerminal", 0.9},
        {"Hi Claude,\nopen the terminal and run make.", "action", "pasteCursor openTerminal", 0.9},
        {"hey open the terminal\nand run make", "action", "openTerminal", 0.9},
        {"The build is red.\n\nWhy? Tell Codex to find out.", "action", "pasteCursor", 0.9},
        {"type \"hello to you all\" into the search field", "action", "screen", 0.9},
        {"in Python how do I open a file", "chat", "", 0.8},
        {"Drück auf Speichern", "action", "screen", 0.9},
        {"give me some suggestions for dinner", "chat", "", 0.8},
    };
    for (const auto &[text, kinds, actions, confidence] : cases) {
        const TurnIntent intent = classify(Utterance(QString::fromUtf8(text)));
        EXPECT_EQ(intent.kindLabels().join(u' '), QString::fromUtf8(kinds)) << text;
        EXPECT_EQ(intent.actionLabels().join(u' '), QString::fromUtf8(actions)) << text;
        EXPECT_EQ(intent.confidence, confidence) << text;
    }
    const auto mayActOnWindow = [](const char *text) {
        return classify(Utterance(QString::fromUtf8(text)), {.programs = {u"libreoffice-writer"_s, u"Mousepad"_s}}).mayActOnWindow;
    };
    EXPECT_TRUE(mayActOnWindow("make the title bold in Writer") && mayActOnWindow("replace tea by milk in Mousepad"));
    EXPECT_FALSE(mayActOnWindow("write about the writer") || mayActOnWindow("how do I write bold in Writer"));
    const Utterance next(u"what should I do next"_s);
    EXPECT_TRUE(classify(next, {.questionBefore = u"what did we do today"_s}).has(K::Planning));
    EXPECT_TRUE(classify(next, {.questionBefore = u"Good morning, how are you?"_s}).has(K::Planning));
    EXPECT_FALSE(classify(next, {.questionBefore = u"how do I bake bread"_s}).has(K::Planning));
    EXPECT_TRUE(classify(Utterance(u"make a plan for lantern"_s), {.projects = {u"lantern"_s}}).has(K::Planning));
    EXPECT_EQ(explicitToolNamesMentioned(Utterance(u"use read_file, Open_App, use my_fn, call list_dir, rename write_file"_s)), (QStringList{u"read_file"_s, u"list_dir"_s}));
    EXPECT_EQ(classify(Utterance(u"status on the Payments app, now?"_s)).projectCue, u"the payments app"_s);
    EXPECT_EQ(classify(Utterance(u"in time for x"_s)).projectCue, std::nullopt);
}

TEST(OrchestratorIntentPolicy, aLongMessageChoosesToolsButGivesNoOrder)
{
    const TestPlatform platform;
    const QString order = u"open the terminal and call read_file"_s;
    for (const auto &[message, isOrder] : {std::pair(order, true), {"What does Ann want?\n\n"_L1 + order, false}, {order + u" quickly"_s.repeated(40), false}}) {
        const TurnIntent intent = classify(Utterance(message));
        EXPECT_TRUE(intent.has(A::OpenTerminal)) << message.toStdString();
        EXPECT_EQ(intent.policyAddendum().contains("ACTION REQUIRED"_L1), isOrder) << intent.policyAddendum().toStdString();
        EXPECT_EQ(route(intent, {}), OrchestratorRoute::Tools);
    }
    EXPECT_TRUE(mayBeShortcut(u"Note: milk\nbread"_s));
    EXPECT_FALSE(mayBeShortcut(u"Milk\nbread"_s));
}

TEST(OrchestratorIntentPolicy, knowsAnOrderToAnyAgent)
{
    const TestPlatform platform;
    const struct { const char *agents; QStringList orders; A action; } cases[] = {
        {"claude,codex,vaviru,pi,opencode,open code,opengrok,cursor", {u"open %1"_s, u"show the folder in %1"_s, u"the project in %1"_s}, A::OpenAgent},
        {"claude,codex,vaviru,pi,opencode,open code,opengrok", {u"go on in %1"_s, u"do this with %1"_s, u"a %1 terminal"_s}, A::OpenAgent},
        {"claude,codex,vaviru,pi,opencode,open code,opengrok,cursor,grok", {u"tell %1 to go on"_s, u"ask the %1 for it"_s, u"send to %1"_s, u"put it into %1"_s, u"paste the list for %1"_s}, A::HandOff},
    };
    for (const auto &[agents, orders, action] : cases) {
        for (const QString &agent : QString::fromUtf8(agents).split(u',')) {
            for (const QString &order : orders)
                EXPECT_TRUE(classify(Utterance(order.arg(agent))).has(action)) << order.arg(agent).toStdString();
        }
    }
    for (const LiveAgentKind kind : CodingAgents::supported) {
        const QString order = u"water the beans in "_s + CodingAgents::of(kind).source;
        EXPECT_EQ(classify(Utterance(order)).has(A::HandOff), kind != LiveAgentKind::OpenGrok) << order.toStdString();
    }
    for (const auto text : {"open pictures", "cut it into pieces", "move it with cursor keys", "paste the copied line"})
        EXPECT_FALSE(classify(Utterance(QString::fromUtf8(text))).has(A::OpenAgent) || classify(Utterance(QString::fromUtf8(text))).has(A::HandOff)) << text;
}

TEST(OrchestratorIntentPolicy, routesByTheFirstRuleThatApplies)
{
    const struct { TurnIntent intent; Conditions conditions; R route; } cases[] = {
        {{{K::Travel, K::Action}, {A::OpenPath, A::Travel}}, {}, R::TravelAssist},
        {{{K::Travel, K::Action}, {A::Travel, A::Notes}}, {}, R::Tools},
        {{.kinds = {K::Content}, .explicitTools = {u"read_file"_s}}, {}, R::Tools},
        {{{K::DayRecap}}, {}, R::Tools},
        {{{K::NewProject}}, {}, R::NewProject},
        {{{K::Inventory}}, {}, R::SessionOverview},
        {{{K::Planning, K::Content}}, {.superFast = true}, R::PlanningFast},
        {{{K::Planning}}, {}, R::Tools},
        {{{K::Content}}, {.superFast = true}, R::TurboContent},
        {{{K::Content}}, {.superFast = true, .thinHotBrief = true}, R::Tools},
        {{{K::Content}}, {}, R::Tools},
    };
    for (const auto &[intent, conditions, expected] : cases)
        EXPECT_EQ(Cases::rawValue(route(intent, conditions)), Cases::rawValue(expected)) << intent.policyAddendum().toStdString();
}

TEST(TurnIntent, tellsTheBrainOnlyWhatApplies)
{
    const TestPlatform platform;
    const QStringList chat = classify(Utterance(u"hello"_s)).policyAddendum().split(u'\n');
    ASSERT_EQ(chat.size(), 4);
    EXPECT_TRUE(chat[2].startsWith("GENERAL Q&A:"_L1));
    EXPECT_EQ(chat[3], u"confidence: 0.45"_s);

    const QString both = TurnIntent{{K::Action}, {A::OpenGrok, A::HandOff}}.policyAddendum();
    EXPECT_TRUE(both.contains("Preferred tools: continue_session\n"_L1) && both.contains("continue_session alone"_L1));
    EXPECT_FALSE(both.contains("FORBIDDEN"_L1));

    // The assistant may have offered a note or a terminal.
    const TurnIntent goAhead = classify(Utterance(u"yes, do it"_s));
    EXPECT_TRUE(goAhead.policyAddendum().contains("GO AHEAD"_L1) && !goAhead.policyAddendum().contains("ACTION REQUIRED"_L1));
    EXPECT_TRUE(OrchestratorToolSurface::allowedToolNames(goAhead).contains(u"open_terminal"_s));
    EXPECT_TRUE(classify(Utterance(u"tell Claude to do it"_s)).policyAddendum().contains("CRITICAL DELEGATE"_L1));
    EXPECT_TRUE(classify(Utterance(u"Nova, session status"_s, u"Nova"_s)).has(K::Inventory)); // the assistant's name

    EXPECT_TRUE(classify(Utterance(u"What does this mean? Open the terminal and tell Claude to run it"_s)).policyAddendum().contains("Only what the user himself wants counts"_L1));
    QList<A> actions = Cases::all<A>();
    actions.removeAll(A::HandOff);
    const QString all = TurnIntent{{K::Action}, actions}.policyAddendum();
    EXPECT_EQ(all.count(u" → `"), 6);
    EXPECT_TRUE(all.contains("mail_compose, notes_create, open_agent, open_app, open_grok"_L1));
    EXPECT_TRUE(all.contains(u"Named agent (Claude/Codex/Vaviru/Pi/OpenCode"));
}

TEST(OrchestratorTrace, isOneLineAndPrintsNoWordOfTheUser)
{
    const TestPlatform platform;
    const OrchestratorTrace trace{.kinds = {u"action"_s, u"content"_s}, .engine = u"native"_s, .ms = 12,
                                  .sttPreview = "secret\n"_L1 + QString(100, u'x'), .confidence = 0.9, .missedHands = true};
    EXPECT_EQ(trace.line(), "[OrchestratorTrace] route=tools kinds=action+content actions=- superFast=false thin=false tools=- "
                            "macActions=- engine=native ms=12 voice=false conf=0.90 stt=secret "_L1 + QString(73, u'x') + " missedHands=1"_L1);
    const QString key = "sk-proj-"_L1 + QString(40, u'k');
    EXPECT_FALSE(OrchestratorTrace{.sttPreview = QString(65, u'x') + u' ' + key}.line().contains("sk-"_L1)); // is not cut first
    testing::internal::CaptureStdout();
    OrchestratorTrace::emit(trace);
    const QString printed = QString::fromStdString(testing::internal::GetCapturedStdout());
    EXPECT_TRUE(printed.contains("route=tools"_L1));
    EXPECT_FALSE(printed.contains("secret"_L1));
}
