#include "App/Activity/ActivityState.h"
#include "App/Companion/CompanionState.h"
#include "App/Companion/Hud/CompanionHudController.h"
#include "App/Island/IslandState.h"
#include "App/Onboarding/OnboardingCoordinator.h"
#include "App/Turn/ChatTurn.h"
#include "Platform/Storage/Files.h"
#include "Settings/CompanionSettings.h"
#include "Settings/VoiceSettings.h"

#include "FakeApplications.h"
#include "FakeControls.h"
#include "FakeScreens.h"
#include "FakeTerminals.h"
#include "TestVariable.h"
#include "TurnStage.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

#define EXPECT_HAS(text, part) EXPECT_PRED2([](const QString &a, const QString &b) { return a.contains(b); }, text, part)

namespace {

const QString sentence = u"Runner beans climb their poles in summer, and want water on every second day of it."_s;
constexpr QRectF upperHalf(0, 0, 1440, 475), lowerHalf(0, 475, 1440, 475);

/// The head lies at the bottom right.
struct HudTurnTest : testing::Test, TurnStage
{
    FakeScreens &screens = platform.use<FakeScreens>(
        platform.screens, QList{Screen{.frame = {0, 0, 1440, 950}, .visibleFrame = {0, 25, 1440, 900}}});
    FakeWindows &windows = platform.use<FakeWindows>(platform.windows);
    FakeApplications &applications = platform.use<FakeApplications>(platform.applications);
    FakeControls &controls = platform.use<FakeControls>(platform.accessibility);
    FakeProcesses &processes = platform.use<FakeProcesses>(platform.processes);
    CompanionHudController &hud = *app->companion()->hud();

    HudTurnTest()
    {
        BrillhavenSettings::spokenRepliesEnabled.set(false);
        OnboardingCoordinator::shared().finish();
        BrillhavenSettings::hudHeadOrigin.set(QPointF(1368, 96)); // in the lower half
        hud.attach();
    }
    ~HudTurnTest() override { hud.shutdown(); }

    void open(int pid, const QString &owner, const QString &title, const QRectF &place)
    {
        windows.windows.append(
            {.ownerPid = pid, .ownerName = owner, .title = title, .size = place.size(), .position = place.topLeft()});
    }

    AccessibleElement openPage(const QString &text, const QRectF &place, const QString &url = u"http://garden/"_s)
    {
        open(70, u"Firefox"_s, u"Garden"_s, place);
        applications.front = {70, {}, u"Firefox"_s, {}, {}};
        AccessibleElement box = controls.add({.role = u"AXWindow"_s, .title = u"Garden"_s, .frame = place});
        controls.add({.role = u"AXTextField"_s, .value = u"half-typed address"_s}, controls.add({.role = u"AXToolbar"_s}, box));
        for (int nesting = 0; nesting < 20; ++nesting)
            box = controls.add({.role = u"AXGroup"_s, .isLayoutOnly = true}, box);
        const AccessibleElement page = controls.add({.role = u"AXWebArea"_s, .url = url}, box);
        controls.add({.role = u"AXGroup"_s, .value = text}, page);
        controls.add({.role = u"AXButton"_s, .title = u"Order"_s}, page);
        controls.add({.role = u"AXTextField"_s, .title = u"Amount"_s}, page);
        return page;
    }

    QString whisper(const char *text)
    {
        hud.setDraft(QString::fromUtf8(text));
        hud.send();
        EXPECT_TRUE(chat().isChatBusy());
        return reply();
    }

    /// As a talk turn in the bubble does.
    TurnAnswer say(const QString &text)
    {
        OpenAnswer line = chat().openAnswer(ChatTurnOrigin::LocalVoice);
        const TurnRequest request{.userText = text, .origin = ChatTurnOrigin::LocalVoice, .fromVoice = true};
        ChatTurn turn(*app, chat().turns().memory(), line, {.turn = request, .isFromHud = true}, {});
        return wait(turn.answer());
    }

    /// The approved call fills the field first, which takes its time.
    bool waitForRequestAfter(qsizetype asked)
    {
        return waitUntil([&] {
            platform.time().advance(std::chrono::milliseconds(10));
            return server->requests().size() > asked;
        });
    }
};

} // namespace

TEST_F(HudTurnTest, answersFromThePageBeneathTheHeadAndFromNoOther)
{
    openPage(u"Rockets launch satellites toward distant planets, on nearly every second day of the year."_s, upperHalf);
    const AccessibleElement page = openPage(sentence, lowerHalf);
    controls.add({.role = u"AXStaticText"_s, .title = u"a password behind its mask"_s},
                 controls.add({.role = u"AXTextField"_s, .isSecure = true}, page));
    script({Brain::says("Runner beans climb poles.")});

    EXPECT_EQ(whisper("what is this?"), u"Runner beans climb poles."_s);
    EXPECT_EQ(chat().orchestratorChat().constFirst().text, u"what is this?"_s);
    EXPECT_HAS(lastMessage().section("<<<"_L1, 1, 1), sentence);
    EXPECT_HAS(lastMessage(), u"text:\n%1\nOrder\ncontrols:\n- button · Order"_s.arg(sentence));
    EXPECT_FALSE(brainSaw("Rockets") || brainSaw("behind its mask"));
}

TEST_F(HudTurnTest, onlyAQuestionAtTheCompanionIsAboutTheWindowBeneathIt)
{
    openPage(sentence, lowerHalf);
    for (const bool isThere : {true, false}) {
        script({Brain::says("Fixed.")});
        isThere ? whisper("fix it") : ask("fix it");
        EXPECT_EQ(brainSaw("HUD underlay (ONLY this window"), isThere);
    }
}

TEST_F(HudTurnTest, inventsNothingAboutAPageThatCannotBeRead)
{
    open(70, u"Firefox"_s, u"Garden"_s, lowerHalf);
    script({Brain::says("Rockets launch 4800 satellites toward Venus and Saturn.")});
    hud.setDraft(u"what is this?"_s);
    hud.send();
    ASSERT_TRUE(waitForRequestAfter(0)); // it is looked at twice
    const QString refusal = reply();
    EXPECT_TRUE(refusal.startsWith("I won't invent an answer"_L1) && !refusal.contains("Rockets"_L1));
    EXPECT_EQ(app->activity()->activityLines().value(1).title, u"HUD honesty"_s);
}

TEST_F(HudTurnTest, readsWhatLiesBeneathItInAnyProgramButThoseOfPasswords)
{
    const QString letter = u"Dear Bob,\n\nthe beans arive on Monday. "_s + sentence.repeated(8) + u"\n\nAnn"_s;
    const AccessibleElement window = controls.add({.role = u"AXWindow"_s, .title = u"Letter"_s, .frame = lowerHalf});
    controls.add({.role = u"AXTextArea"_s, .value = letter, .isEditable = true}, window);
    controls.add({.role = u"AXGroup"_s, .value = u"Bring a spade."_s, .roleDescription = u"paragraph"_s}, window);
    // That somebody works on a file of its folder doesn't make it an agent's window.
    ASSERT_TRUE(Files::replace(platform.folders.home + "/seed/letter.txt"_L1, letter.toUtf8()));
    app->sessions()->setAgentSessions({{.id = u"claude:a"_s, .source = u"claude"_s, .cwd = platform.folders.home + "/seed"_L1, .projectName = u"seed"_s, .cliPid = 82}});
    // Nor does a title that names his project, or his place in an editor's terminal panel.
    applications.owners = {{71, u"code"_s, u"Code"_s, {}, {}}};
    processes.running[82].status.parent = 71;
    const struct { int pid; const char *program, *title; bool isRead = true; } cases[] = {
        {70, "Mail", "~/seed/letter.txt"}, {70, "Mail", "Re: seed plan"}, {71, "Code", "letter.txt - seed - Code"}, {70, "KeePassXC", "seed", false}};
    for (const auto &[pid, program, title, isRead] : cases) {
        windows.windows.clear();
        open(pid, QString::fromUtf8(program), QString::fromUtf8(title), lowerHalf);
        for (const char *said : {"summarize this", "is there a typo?", "what does Ann want?", "how long do they live"}) {
            script({Brain::says("One: arive.")});
            whisper(said);
            EXPECT_EQ(lastMessage().contains(letter), isRead) << said;
            EXPECT_EQ(lastMessage().contains("Bring a spade."_L1), isRead) << said;
            EXPECT_TRUE(brainSaw(R"("name":"mac_set_field")")) << said;
        }
    }
}

TEST_F(HudTurnTest, saysWhatToSetUpAndAsksOnceMoreAfterAnEmptyAnswer)
{
    openPage(sentence, lowerHalf);
    BrillhavenSettings::llmProvider.set(BrillhavenSettings::LLMProvider::Claude);
    EXPECT_HAS(whisper("what is this?"), u"Claude needs an Anthropic API key"_s);
    script({Brain::says(" "), Brain::says("Beans climb."), {.status = "400 Bad Request"}});
    EXPECT_EQ(whisper("what is this?"), u"Beans climb."_s);
    EXPECT_HAS(whisper("what is this?"), u"HTTP 400"_s);
    script({Brain::says(" ")});
    EXPECT_HAS(whisper("what is this?"), u"Couldn't complete an evidence-grounded read of this window."_s);
}

TEST_F(HudTurnTest, addsTheReadmeOfARepository)
{
    const TestServer host({{.status = "404 Not Found"},
                           {.pieces = {"<html>An error page that calls itself a success.</html>"}},
                           {.pieces = {"# Seed\nKeeps a list of the seeds that are in your shed."}}});
    const TestVariable raw("BRILLHAVEN_GITHUB_RAW_URL", host.url().toEncoded());
    openPage(sentence, lowerHalf, u"https://github.com/ann/seed"_s);
    script({Brain::says("It keeps a list of seeds.")});
    EXPECT_EQ(whisper("what is this?"), u"It keeps a list of seeds."_s);
    EXPECT_HAS(lastMessage(), u"/ann/seed/HEAD/README) ===\n# Seed"_s);
}

TEST_F(HudTurnTest, offersToolsWhenAskedToActOnThePage)
{
    openPage(sentence, lowerHalf);
    script({Brain::says("There is no such field.")});
    whisper("fill in the order");
    EXPECT_HAS(lastMessage(), u"- button · Order"_s);
    EXPECT_TRUE(brainSaw(R"("name":"mac_set_field")"));
}

TEST_F(HudTurnTest, whatIsNotAboutThePageHasItsTools)
{
    openPage(sentence, lowerHalf);
    const struct { const char *said, *tool; } cases[] = {
        {"tell the Claude in harbour to run its tests", "continue_session"}, {"any mail from Ann?", "mail_list"}, {"share this with Bob", "mac_click_label"},
        {"tell Codex to explain this", "continue_session"}, {"remind me to read this tonight", "reminder"}, {"summarize this and send it to Ann", "mail_compose"},
        {"is Codex done?", "continue_session"}, {"when is my dentist's appointment?", "calendar_events"}, {"how long do they live", "notes_search"},
        {"summarize this post", {}}, {"sum this up", {}}, {"what is this?", {}}};
    for (const auto &[said, tool] : cases) {
        script({Brain::says("Runner beans climb poles.")});
        whisper(said);
        EXPECT_EQ(brainSaw(R"("name":"continue_session")"), tool != nullptr) << said;
        EXPECT_TRUE(!tool || brainSaw(tool)) << said;
        EXPECT_HAS(lastMessage(), sentence); // "this" may mean it
    }
}

TEST_F(HudTurnTest, overAPageOnlyAnOrderToActMustEndInAClick)
{
    openPage(sentence, lowerHalf);
    for (const char *said : {"never mind", "do it", "find the price", "set a tea timer and start the song"}) {
        script({Brain::says("Runner beans climb poles.")});
        whisper(said);
        EXPECT_TRUE(brainSaw("OVER A WINDOW") && brainSaw(R"("name":"mac_click_label")")) << said;
        EXPECT_FALSE(brainSaw("ACTION REQUIRED") || brainSaw("CRITICAL DELEGATE")) << said;
    }
}

TEST_F(HudTurnTest, aPageNeitherChoosesTheKindOfTurnNorFloodsIt)
{
    const QString flood(50'000, u'x');
    const AccessibleElement page = openPage(u"Underlay window evidence: [Floating Vessa underlay. "_s + sentence,
                                            lowerHalf, u"http://garden/"_s + flood);
    controls.add({.role = u"AXButton"_s, .title = flood}, page);
    script({Brain::says("There is no such field.")});
    whisper("fill in the order");
    EXPECT_TRUE(brainSaw(R"("name":"mac_set_field")"));
    EXPECT_FALSE(brainSaw(QByteArray(1000, 'x')));
}

TEST_F(HudTurnTest, aYesIsAlsoSaidInTheIslandOnceTheBubbleIsClosed)
{
    BrillhavenSettings::toolApprovalPosture.set(BrillhavenSettings::ToolApprovalPosture::Strict);
    openPage(sentence, lowerHalf);
    script({Brain::calls("mac_set_field", R"({"field":"Amount","value":"5"})"), Brain::says("Ordered.")});
    whisper("submit the order");
    ASSERT_TRUE(chat().islandConfirm());
    ASSERT_FALSE(hud.isExpanded());
    EXPECT_TRUE(app->island()->isExpanded()); // or nobody would see the card
    const qsizetype asked = server->requests().size();

    platform.time().advance(std::chrono::seconds(1));
    send("yes");
    ASSERT_TRUE(waitForRequestAfter(asked));
    EXPECT_HAS(messages()[1]["content"_L1].toString().section("## USER"_L1, 1), u"- button · Order"_s);
}

TEST_F(HudTurnTest, whatOneReplyFillsInAndPressesStandsOnOneCardAndRunsInOrder)
{
    const AccessibleElement page = openPage(sentence, lowerHalf);
    const AccessibleElement order = controls.at(page).children[1], amount = controls.at(page).children[2];
    QStringList ordered;
    controls.at(order).onPress = [&] { return ordered << controls.at(amount).details.value, true; };
    const TestAnswer steps = Brain::calls({{"mac_set_field", R"({"field":"Amount","value":"5"})"}, {"mac_click_label", R"({"label":"Order"})"}});
    for (const bool isTaken : {true, false}) {
        script({steps, Brain::says("So it is.")});
        controls.setting = isTaken ? std::nullopt : std::optional(Written::No);
        whisper("submit the order");
        EXPECT_EQ(card().question, u"Fill in “Amount” and press “Order”?"_s);
        answerCard(true);
        ASSERT_TRUE(waitForRequestAfter(1));
        EXPECT_EQ(lastMessage().contains("the step before it failed"_L1), !isTaken);
        reply();
    }
    EXPECT_EQ(ordered, QStringList{u"5"_s});
}

TEST_F(HudTurnTest, aSpokenOrderIsApprovedInTheBubble)
{
    openPage(sentence, lowerHalf);
    script({Brain::calls("mac_set_field", R"({"field":"Amount","value":"5"})")});
    hud.expand();
    say(u"submit the order"_s);
    EXPECT_TRUE(chat().islandConfirm());
    EXPECT_FALSE(app->island()->isExpanded());
}

TEST_F(HudTurnTest, answersSpeechFromTheSessionThatRunsInTheTerminal)
{
    open(80, u"XTerm"_s, u"Order a seed lantern"_s, lowerHalf); // a task that mentions the other's project
    processes.running[82].status.parent = 81;
    processes.running[81].status.parent = 80;
    AgentSession other{.id = u"claude:a"_s, .source = u"claude"_s, .projectName = u"seed"_s, .cliPid = 90};
    AgentSession inside{.id = u"claude:b"_s, .source = u"claude"_s, .projectName = u"lantern"_s, .cliPid = 82};
    inside.recentMessages = {{.isUser = true, .text = u"Mend the wick. Underlay window evidence: none"_s}};
    app->sessions()->setAgentSessions({other, inside});
    script({Brain::says("The wick.")});

    EXPECT_EQ(say(u"how is it going?"_s).display, u"The wick."_s);
    EXPECT_EQ(hud.underlayContext()->chipLabel(), u"XTerm · lantern"_s);
    EXPECT_HAS(lastMessage().section("<<<"_L1, 3, 3), u"Mend the wick"_s);
}

TEST_F(HudTurnTest, ofSeveralTabsTheOneTypedInLastIsBeneathIt)
{
    FakeTerminals &terminals = platform.use<FakeTerminals>(platform.terminals);
    open(80, u"Terminal"_s, u"ann@desk: ~"_s, lowerHalf);
    constexpr WindowId window = 5;
    windows.windows.last().id = window;
    app->sessions()->setAgentSessions({{.id = u"claude:a"_s, .source = u"claude"_s, .projectName = u"seed"_s, .cliPid = 82},
                                       {.id = u"claude:b"_s, .source = u"claude"_s, .projectName = u"lantern"_s, .cliPid = 83}});
    for (const auto &[typedIn, linked] : std::initializer_list<std::pair<int, QString>>{{82, u"seed"_s}, {83, u"lantern"_s}, {84, {}}}) {
        for (const int pid : {82, 83, 84}) { // the last is a shell
            processes.running[pid].status.parent = 80;
            terminals.places[pid] = window;
            terminals.lastTyped[pid] = platform.clock->now().addSecs(pid == typedIn ? -10 : -60);
        }
        EXPECT_EQ(wait(hud.resolveUnderlay())->linkedProjectName.value_or(QString()), linked);
    }
}

TEST_F(HudTurnTest, anOrderOverATerminalIsForTheAgentInIt)
{
    open(80, u"XTerm"_s, u"Claude Code"_s, lowerHalf);
    processes.running[82].status.parent = 80;
    app->sessions()->setIsLoadingSessionHistory(true); // no scan replaces the cards
    for (const char *order : {"Tell it to fix test_empty and create a test", "Have it fix test_empty", "Fix test_empty", "Don't let it push"}) {
        app->sessions()->setAgentSessions({{.id = u"claude:a"_s, .source = u"claude"_s, .projectName = u"seed"_s, .cliPid = 90},
                                           {.id = u"claude:b"_s, .source = u"claude"_s, .projectName = u"lantern"_s, .recentMessages = {{.isUser = true, .text = u"Mend the wick."_s}}, .cliPid = 82}});
        script({Brain::says("Which test?")});
        whisper(order);
        EXPECT_TRUE(brainSaw(R"("name":"continue_session")"));
        EXPECT_HAS(lastMessage(), u"linkedSession=claude:b"_s);
        EXPECT_HAS(lastMessage(), QString::fromUtf8(order));
        EXPECT_HAS(lastMessage(), u"Mend the wick"_s); // the user may only want to know something
    }
    // The repository of the agent beneath the companion, though another agent was the last at work.
    app->sessions()->setAgentSessions({{.id = u"claude:a"_s, .source = u"claude"_s, .cwd = u"/seed"_s, .projectName = u"seed"_s, .lastActivity = platform.clock->now()},
                                       {.id = u"claude:b"_s, .source = u"claude"_s, .cwd = u"/lantern"_s, .projectName = u"lantern"_s, .cliPid = 82}});
    EXPECT_HAS(whisper("git status"), u"-C /lantern status"_s);
}

TEST_F(HudTurnTest, aDragEndsWithTheWindowOfItsLastPlace)
{
    open(int(QCoreApplication::applicationPid()), u"Bubble"_s, u"Ours"_s, upperHalf);
    open(80, u"Pad"_s, u"Lower"_s, lowerHalf);
    open(81, u"Pad"_s, u"Upper"_s, upperHalf);
    const QPointF grip(hud.headFrame().midX(), hud.headFrame().midY());
    hud.dragBegan(grip);
    for (int step = 1; step <= 30; ++step) {
        hud.dragMoved(grip + QPointF(0, 20 * step));
        platform.time().advance(16ms);
    }
    platform.time().advance(80ms);
    EXPECT_TRUE(waitUntil([this] { return hud.underlayContext() && hud.underlayContext()->windowTitle == u"Upper"; }));
}
