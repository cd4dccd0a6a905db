#include "App/Activity/ActivityState.h"
#include "App/Companion/CompanionState.h"
#include "App/Companion/Hud/CompanionHudController.h"
#include "App/Island/IslandState.h"
#include "Errands/Schedule/SpokenScheduleStore.h"

#include "TurnStage.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

struct ToolApprovalTurnsTest : testing::Test, TurnStage
{
    const TestAnswer writes = Brain::calls("write_file", R"({"path":"a.txt","content":"beans"})");
    const TestAnswer asksBack = Brain::says("May I?");
    const TestAnswer isDone = Brain::says("Written.");

    /// Ends with the card for "a.txt" on screen.
    void meetCard(const QList<TestAnswer> &afterwards)
    {
        QFile::remove(workspace + "/a.txt"_L1);
        BrillhavenSettings::toolApprovalPosture.set(BrillhavenSettings::ToolApprovalPosture::Strict);
        script(QList{writes, asksBack} + afterwards);
        EXPECT_EQ(ask("write a file a.txt"), u"May I?"_s);
        EXPECT_TRUE(showsCard());
        EXPECT_EQ(app->activity()->statusMessage(), u"Waits for your Yes or No"_s);
        EXPECT_FALSE(read("a.txt"));
        platform.time().advance(1s);
    }

    bool showsCard() { return chat().islandConfirm().has_value(); }
};

} // namespace

TEST_F(ToolApprovalTurnsTest, everyKindOfYesResumesTheRequest)
{
    const std::function<void()> yeses[] = {[this] { answerCard(true); }, [this] { send("yes"); },
                                           [this] { send("unlock tools"); }, [this] {
                                               chat().confirmFlow()->askLessOften();
                                               EXPECT_EQ(reply(), u"Tool approval set to Auto (screen destructive)."_s);
                                               EXPECT_TRUE(showsCard()) << "it answers nothing";
                                               answerCard(true);
                                           }};
    for (const auto &sayYes : yeses) {
        SCOPED_TRACE(&sayYes - yeses);
        chat().publishChat({});
        meetCard({writes, isDone});
        sayYes();
        EXPECT_TRUE(reply().startsWith("Written."_L1));
        EXPECT_EQ(read("a.txt"), "beans");
        EXPECT_FALSE(showsCard());
        EXPECT_EQ(std::ranges::count(chat().orchestratorChat(), "write a file a.txt"_L1, &OrchestratorChatMessage::text), 1);
    }
}

TEST_F(ToolApprovalTurnsTest, afterOthersWordsAChangeToAFileWaitsForAYes)
{
    for (const bool isChange : {false, true}) {
        isChange ? write("a.txt", "mine") : void(QFile::remove(workspace + "/a.txt"_L1));
        script({Brain::calls("mail_list", "{}"), writes, isDone});
        ask("any mail from Ann?");
        EXPECT_EQ(showsCard(), isChange);
        EXPECT_EQ(read("a.txt"), isChange ? "mine" : "beans");
    }
}

TEST_F(ToolApprovalTurnsTest, aNoOrSilenceRunsNothing)
{
    const std::function<void()> noes[] = {[this] { answerCard(false); }, [this] { EXPECT_TRUE(chat().confirmFlow()->refuse()); },
                                          [this] { send("no"); }, [this] { send("No, thanks!"); },
                                          [this] { send("revoke tools"); }, [this] { platform.time().advance(601s); }};
    for (const auto &sayNo : noes) {
        SCOPED_TRACE(&sayNo - noes);
        meetCard({writes, isDone});
        sayNo();
        reply();
        EXPECT_FALSE(showsCard());
        EXPECT_TRUE(ask("allow tools").startsWith("Nothing is waiting"_L1));
        EXPECT_EQ(server->requests().size(), 2);
    }
}

TEST_F(ToolApprovalTurnsTest, theBrainLearnsThatItsCallWaitsNoLonger)
{
    for (const auto &[isRefused, told] : {std::pair(true, "You said No: Write this file?"), {false, "so it was not done: Write this file?"}}) {
        chat().publishChat({});
        meetCard({Brain::says("No.")});
        isRefused ? answerCard(false) : platform.time().advance(601s);
        ask("did you write it?");
        EXPECT_TRUE(brainSaw(told)) << told;
    }
}

TEST_F(ToolApprovalTurnsTest, onlyThisMachineCanSayYes)
{
    meetCard({Brain::says("Hello.")});
    for (const auto origin : {ChatTurnOrigin::Remote, ChatTurnOrigin::Unknown, ChatTurnOrigin::Injected}) {
        for (const char *yes : {"yes", "allow tools"})
            EXPECT_EQ(askFrom(origin, yes), u"Hello."_s);
    }
    EXPECT_TRUE(showsCard());
    EXPECT_FALSE(ToolApprovalGate::shared().hasOneShotApproval());

    script({writes, isDone});
    answerCard(true);
    reply();
    EXPECT_TRUE(brainSaw("## USER\\nwrite a file a.txt")); // not the newer, remote line
}

TEST_F(ToolApprovalTurnsTest, aYesToANewFileReplacesNoneThatHasComeSince)
{
    meetCard({writes, asksBack, writes, isDone});
    QFile file(workspace + "/a.txt"_L1);
    ASSERT_TRUE(file.open(QIODevice::WriteOnly) && file.write("mine") == 4);
    file.close();
    answerCard(true);
    reply();
    EXPECT_EQ(read("a.txt"), "mine");
    ASSERT_TRUE(showsCard());
    EXPECT_EQ(chat().islandConfirm()->question, u"Replace this file?"_s);

    platform.time().advance(1s);
    answerCard(true);
    reply();
    EXPECT_EQ(read("a.txt"), "beans");
}

TEST_F(ToolApprovalTurnsTest, aYesRunsThatVeryCallWhateverTheBrainMakesOfItAfterwards)
{
    const TestAnswer writesOther = Brain::calls("write_file", R"({"path":"a.txt","content":"weeds"})");
    meetCard({writesOther, asksBack});
    answerCard(true);
    reply();
    EXPECT_EQ(read("a.txt"), "beans");
    EXPECT_TRUE(brainSaw("OK: write_file"));
    EXPECT_EQ(card().question, u"Replace this file?"_s);
}

TEST_F(ToolApprovalTurnsTest, aYesOutlastsALongTurn)
{
    meetCard({Brain::begins({}, TestAnswer::Hanging), writes, isDone});
    send("tell me a joke");
    ASSERT_TRUE(waitUntil([this] { return server->requests().size() == 3; }));
    answerCard(true);
    platform.time().advance(200s);
    EXPECT_TRUE(chat().cancelQuestion());
    EXPECT_TRUE(reply().startsWith("Written."_L1));
    EXPECT_EQ(read("a.txt"), "beans");
}

TEST_F(ToolApprovalTurnsTest, aNoAfterAYesRunsNothing)
{
    meetCard({Brain::begins({}, TestAnswer::Hanging), Brain::says("All right."), writes, isDone});
    send("tell me a joke");
    ASSERT_TRUE(waitUntil([this] { return server->requests().size() == 3; }));
    answerCard(true);
    EXPECT_EQ(ask("No, don't do it"), u"All right."_s);
    EXPECT_FALSE(read("a.txt"));
}

TEST_F(ToolApprovalTurnsTest, asksForNothingThatAYesCouldNotRun)
{
    const std::pair<const char *, const char *> calls[] = {
        {"bash", R"({"command":"npm test"})"}, {"bash", "{}"}, {"bash", R"({"command":"cat id_rsa","cwd":"~/.ssh"})"},
        {"continue_session", R"({"query":"nobody","message":"push"})"}, {"write_file", R"({"content":"beans"})"}, {"open_path", "{}"}};
    for (const auto &[tool, arguments] : calls) {
        script({Brain::calls(tool, arguments), isDone});
        ask("write a file a.txt and open it, then run the tests");
        EXPECT_FALSE(showsCard()) << tool << arguments;
        EXPECT_TRUE(brainSaw("FAILED: ")) << tool << arguments;
    }
}

TEST_F(ToolApprovalTurnsTest, twoCallsAtOnceAreTwoQuestionsAndEachYesIsForItsOwn)
{
    BrillhavenSettings::toolApprovalPosture.set(BrillhavenSettings::ToolApprovalPosture::Strict);
    const QByteArray second = R"({"path":"b.txt","content":"weeds"})";
    const TestAnswer both =
        Brain::calls({{"write_file", R"({"path":"a.txt","content":"beans"})"}, {"write_file", second}});
    script({both, asksBack, both, isDone, both, isDone});
    ask("write the files a.txt and b.txt");
    EXPECT_TRUE(card().detail.endsWith("/a.txt\nbeans"_L1));
    EXPECT_EQ(card().waitingBehind, 1);

    const QString first = card().id;
    answerCard(true);
    chat().confirmFlow()->resolve(true, u"strip"_s, card().id); // the second click of a hasty hand
    reply();
    EXPECT_TRUE(read("a.txt"));
    EXPECT_FALSE(read("b.txt"));
    EXPECT_NE(card().id, first);
    EXPECT_EQ(card().waitingBehind, 0) << "the same call asked again is the same card";
    EXPECT_TRUE(brainSaw("Not done: write_file (Write this file? path=")) << "or it would ask for it in other words";

    platform.time().advance(1s);
    send("yes");
    reply();
    EXPECT_EQ(read("b.txt"), "weeds");
    EXPECT_TRUE(chat().orchestratorChat().constLast().below.contains("/b.txt"_L1)) << "the chat names what was done";
    EXPECT_FALSE(showsCard()) << "the first has run, though the brain repeats it";
}

TEST_F(ToolApprovalTurnsTest, whatWasDoneBeforeTheYesIsNotDoneAgainAfterIt)
{
    BrillhavenSettings::toolApprovalPosture.set(BrillhavenSettings::ToolApprovalPosture::Strict);
    const QByteArray deploy = R"({"delay_seconds":1200,"message":"check the deploy"})";
    const TestAnswer timer = Brain::calls("set_timer", R"({"duration_seconds":300})");
    script({Brain::calls({{"write_file", R"({"path":"a.txt","content":"beans"})"}, {"set_reminder", deploy}}), asksBack,
            Brain::says("They hold chlorophyll."), Brain::calls("set_reminder", deploy), timer, timer, isDone});
    ask("write a file a.txt, remind me in 20 minutes to check the deploy, and set two timers of five minutes");
    ask("why are leeks green");
    answerCard(true);
    reply();
    EXPECT_EQ(read("a.txt"), "beans");
    EXPECT_TRUE(brainSaw("have run before, and stay done:")) << "or it would do so again in other words";
    EXPECT_TRUE(brainSaw("- set_reminder {"));
    EXPECT_TRUE(server->requests().constFirst().body.contains("You MUST call tools"));
    EXPECT_FALSE(server->requests().constLast().body.contains("You MUST call tools")) << "it may have none left to make";
    EXPECT_TRUE(brainSaw("OK: set_reminder — done already"));
    EXPECT_EQ(SpokenScheduleStore::shared().coming().size(), 3) << "one reminder, and both timers";
}

TEST_F(ToolApprovalTurnsTest, aCorrectionTakesTheCardAwayAndGoesToTheBrain)
{
    const QByteArray other = R"({"path":"b.txt","content":"beans"})";
    meetCard({Brain::calls({{"write_file", R"({"path":"a.txt","content":"beans"})"}, {"write_file", other}}), asksBack,
              Brain::calls("write_file", other), isDone});
    ask("no, write it to b.txt instead");
    EXPECT_TRUE(card().detail.startsWith(workspace + "/b.txt"_L1)) << "what he has refused isn't asked again";
    EXPECT_EQ(card().waitingBehind, 0);
    answerCard(true);
    reply();
    EXPECT_TRUE(read("b.txt"));
    EXPECT_FALSE(read("a.txt"));
}

TEST_F(ToolApprovalTurnsTest, aYesResumesItsOwnRequestAlsoOnceThatIsGoneFromTheChat)
{
    meetCard({Brain::says("Hello."), writes, isDone});
    chat().publishChat({});
    EXPECT_EQ(ask("just greet me"), u"Hello."_s);
    answerCard(true);
    EXPECT_TRUE(reply().startsWith("Written."_L1));
    EXPECT_EQ(read("a.txt"), "beans");
    EXPECT_TRUE(server->requests().constLast().body.contains("## USER\\nwrite a file a.txt"));
}

TEST_F(ToolApprovalTurnsTest, aStoppedRequestAsksNoMore)
{
    BrillhavenSettings::toolApprovalPosture.set(BrillhavenSettings::ToolApprovalPosture::Strict);
    script({writes, Brain::begins({}, TestAnswer::Hanging)});
    send("write a file a.txt");
    ASSERT_TRUE(waitUntil([this] { return showsCard(); }));
    chat().stopAnswer();
    EXPECT_FALSE(showsCard());
    EXPECT_FALSE(ToolApprovalGate::shared().peekPending());
}

TEST_F(ToolApprovalTurnsTest, whoStopsARequestIsToldWhatWasDoneByThen)
{
    script({writes, Brain::begins({}, TestAnswer::Hanging)});
    send("write a file a.txt");
    ASSERT_TRUE(waitUntil([this] { return server->requests().size() == 2; }));
    chat().stopAnswer();
    EXPECT_EQ(reply(), u"Stopped, but this was done: Write a file: %1/a.txt (5 chars)"_s.arg(workspace));
}

TEST_F(ToolApprovalTurnsTest, whoStopsARequestTakesBackWhatHeHasAllowedIt)
{
    BrillhavenSettings::toolApprovalPosture.set(BrillhavenSettings::ToolApprovalPosture::Strict);
    script({writes, Brain::begins({}, TestAnswer::Hanging), writes, isDone});
    send("write a file a.txt");
    ASSERT_TRUE(waitUntil([this] { return showsCard(); }));
    answerCard(true);
    chat().stopAnswer();
    EXPECT_EQ(reply(), u"Not done: Write this file?"_s);
    EXPECT_FALSE(read("a.txt"));
    EXPECT_FALSE(ToolApprovalGate::shared().hasOneShotApproval());
}

TEST_F(ToolApprovalTurnsTest, aStoppedRequestTakesOnlyItsOwnQuestionsAlong)
{
    meetCard({Brain::calls("write_file", R"({"path":"b.txt","content":"weeds"})"), Brain::begins({}, TestAnswer::Hanging)});
    const QString first = card().id;
    send("write a file b.txt");
    ASSERT_TRUE(waitUntil([this] { return card().waitingBehind == 1; }));
    chat().stopAnswer();
    EXPECT_EQ(card().id, first);
    EXPECT_EQ(card().waitingBehind, 0);
}

TEST_F(ToolApprovalTurnsTest, whatWasRefusedIsAskedAgainOnlyForANewRequest)
{
    BrillhavenSettings::toolApprovalPosture.set(BrillhavenSettings::ToolApprovalPosture::Strict);
    const TestAnswer both = Brain::calls({{"write_file", R"({"path":"a.txt","content":"beans"})"},
                                          {"write_file", R"({"path":"b.txt","content":"weeds"})"}});
    script({both, asksBack, both, isDone, writes, asksBack});
    ask("write the files a.txt and b.txt");
    answerCard(false);
    answerCard(true);
    reply();
    EXPECT_TRUE(read("b.txt"));
    EXPECT_FALSE(showsCard());
    EXPECT_TRUE(brainSaw("The user said No to this very call"));
    ask("write a.txt after all");
    EXPECT_TRUE(showsCard());
}

TEST_F(ToolApprovalTurnsTest, aSaidYesCountsOnlyAsTheVeryNextThingSaidWithTheCardInView)
{
    const std::function<void()> vainYeses[] = {
        [this] { ask("what would it do?"), ask("OK, thanks"); },
        [this] { app->island()->minimizeIsland(), askFrom(ChatTurnOrigin::LocalVoice, "Okay."); },
    };
    for (const auto &sayYes : vainYeses) {
        SCOPED_TRACE(&sayYes - vainYeses);
        meetCard({Brain::says("Well.")});
        sayYes();
        EXPECT_EQ(chat().orchestratorChat().constLast().text, u"Well."_s);
        EXPECT_TRUE(showsCard());
        EXPECT_FALSE(ToolApprovalGate::shared().hasOneShotApproval());

        app->island()->open(IslandState::Opening::Click);
        platform.time().advance(1s);
        EXPECT_TRUE(ask("allow tools") == "Well."_L1 || !showsCard()) << "exactly that still counts";
        EXPECT_FALSE(showsCard());
    }
}

TEST_F(ToolApprovalTurnsTest, aTypedYesNeedNotWaitForTheEndOfTheAnswer)
{
    BrillhavenSettings::toolApprovalPosture.set(BrillhavenSettings::ToolApprovalPosture::Strict);
    CompanionHudController &hud = *app->companion()->hud();
    const std::function<void()> yeses[] = {[this] { send("yes"); }, [&hud] { hud.setDraft(u"yes"_s); hud.send(); }};
    for (const auto &sayYes : yeses) {
        SCOPED_TRACE(&sayYes - yeses);
        script({writes, Brain::begins({}, TestAnswer::Hanging), writes, isDone});
        send("write a file a.txt");
        ASSERT_TRUE(waitUntil([this] { return showsCard(); }));
        platform.time().advance(1s);
        sayYes();
        EXPECT_FALSE(showsCard());
        EXPECT_EQ(chat().chatInputDraft() + hud.draft(), QString());
        EXPECT_TRUE(ToolApprovalGate::shared().hasOneShotApproval());
        chat().stopAnswer();
    }
}

TEST_F(ToolApprovalTurnsTest, aYesDuringTheTurnRunsTheCallOnce)
{
    BrillhavenSettings::toolApprovalPosture.set(BrillhavenSettings::ToolApprovalPosture::Strict);
    const TestAnswer appends = Brain::calls("write_file", R"({"path":"a.txt","content":"beans","append":true})");
    const TestAnswer looks = Brain::calls("list_dir", R"({"path":"."})");
    QObject::connect(&chat(), &ChatState::islandConfirmChanged, &chat(), [this] {
        if (showsCard())
            answerCard(true);
    }, Qt::QueuedConnection);

    // The brain repeats the call by itself, or only when the request is resumed.
    for (const auto &answers : {QList{appends, looks, appends, isDone}, QList{appends, asksBack, appends, isDone}}) {
        QFile::remove(workspace + "/a.txt"_L1);
        script(answers);
        EXPECT_TRUE(ask("write a file a.txt").startsWith("Written."_L1));
        EXPECT_EQ(read("a.txt"), "beans");
        EXPECT_EQ(server->requests().size(), 4);
    }
}
