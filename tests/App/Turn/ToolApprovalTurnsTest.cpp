#include "App/Activity/ActivityState.h"
#include "App/Island/IslandState.h"
#include "App/Mail/MailState.h"
#include "Errands/Schedule/SpokenScheduleStore.h"
#include "Platform/Facilities/Calendar.h"
#include "Voice/Talk/VoiceThreadStore.h"

#include "FakeControls.h"
#include "FakeOpener.h"
#include "TurnStage.h"

#include <random>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

struct ToolApprovalTurnsTest : testing::Test, TurnStage
{
    const TestAnswer writes = Brain::calls("write_file", R"({"path":"a.txt","content":"beans"})");
    const TestAnswer writesOther = Brain::calls("write_file", R"({"path":"b.txt","content":"weeds"})");
    const TestAnswer isDone = Brain::says("Written."), hangs = Brain::begins({}, TestAnswer::Hanging);

    ToolApprovalTurnsTest()
    {
        BrillhavenSettings::toolApprovalPosture.set(BrillhavenSettings::ToolApprovalPosture::Strict);
    }

    /// Ends with the card for "a.txt" on screen, and the turn free for other questions.
    void meetCard(const QList<TestAnswer> &afterwards)
    {
        QFile::remove(workspace + "/a.txt"_L1);
        chat().publishChat({});
        script(QList{writes} + afterwards);
        EXPECT_EQ(ask("write a file a.txt"), u"Write a.txt?"_s);
        EXPECT_TRUE(showsCard());
        EXPECT_EQ(app->activity()->statusMessage(), u"Waits for your Yes or No"_s);
        EXPECT_FALSE(read("a.txt"));
        platform.time().advance(1s);
    }

    bool showsCard() { return chat().islandConfirm().has_value(); }
    bool waitForRequest(qsizetype number)
    {
        return waitUntil([this, number] { return server->requests().size() == number; });
    }
};

} // namespace

TEST_F(ToolApprovalTurnsTest, afterEveryKindOfYesTheSameTurnGoesOnWithTheResult)
{
    const std::function<void()> yeses[] = {[this] { answerCard(true); }, [this] { send("yes, please"); },
                                           [this] { send("unlock tools"); }, [this] { askFrom(ChatTurnOrigin::LocalVoice, "Okay."); },
                                           [this] {
                                               chat().confirmFlow()->askLessOften();
                                               EXPECT_EQ(reply(), u"Tool approval set to Auto (screen destructive)."_s);
                                               EXPECT_TRUE(showsCard()) << "it answers nothing";
                                               answerCard(true);
                                           }};
    for (const auto &sayYes : yeses) {
        SCOPED_TRACE(&sayYes - yeses);
        BrillhavenSettings::toolApprovalPosture.set(BrillhavenSettings::ToolApprovalPosture::Strict);
        meetCard({isDone});
        sayYes();
        EXPECT_TRUE(reply().startsWith("Written."_L1));
        EXPECT_EQ(read("a.txt"), "beans");
        EXPECT_FALSE(showsCard());
        EXPECT_EQ(server->requests().size(), 2);
        EXPECT_TRUE(lastMessage().contains("OK: write_file"_L1));
        EXPECT_EQ(std::ranges::count(chat().orchestratorChat(), "write a file a.txt"_L1, &OrchestratorChatMessage::text), 1);
    }
}

TEST_F(ToolApprovalTurnsTest, afterANoTheBrainKnowsAndCannotAskForTheSameAgain)
{
    const std::function<void()> noes[] = {[this] { answerCard(false); }, [this] { EXPECT_TRUE(chat().confirmFlow()->refuse()); },
                                          [this] { send("no"); }, [this] { send("No, thanks!"); }};
    for (const auto &sayNo : noes) {
        SCOPED_TRACE(&sayNo - noes);
        meetCard({writes, Brain::says("All right.")});
        sayNo();
        EXPECT_EQ(reply(), u"All right."_s);
        EXPECT_FALSE(showsCard() || read("a.txt"));
        EXPECT_EQ(server->requests().size(), 3);
        EXPECT_TRUE(lastMessage().contains("The user said No to this very call"_L1));
    }
    script({writes, isDone});
    ask("write a.txt after all");
    EXPECT_TRUE(showsCard());
}

TEST_F(ToolApprovalTurnsTest, silenceRunsNothingAndEndsTheQuestionWithoutAWord)
{
    const std::function<void()> silences[] = {[this] { send("revoke tools"); }, [this] { platform.time().advance(601s); }};
    for (const auto &pass : silences) {
        SCOPED_TRACE(&pass - silences);
        meetCard({Brain::says("No.")});
        pass();
        reply();
        EXPECT_FALSE(showsCard());
        EXPECT_EQ(server->requests().size(), 1);
        EXPECT_TRUE(ask("allow tools").startsWith("Nothing is waiting"_L1));
        ask("did you write it?");
        EXPECT_TRUE(brainSaw("ot done: Write a.txt?")) << "or it would say that it waits";
        EXPECT_FALSE(read("a.txt"));
    }
}

TEST_F(ToolApprovalTurnsTest, afterAnotherQuestionAYesIsForTheBrainUntilItMakesTheSameCallAgain)
{
    meetCard({Brain::says("They hold chlorophyll. Shall I go on?"), Brain::says("Gladly."), writes, Brain::says("It is written."), isDone});
    EXPECT_EQ(ask("why are leeks green"), u"They hold chlorophyll. Shall I go on?"_s);
    EXPECT_TRUE(brainSaw("waits until the user clicks Yes on its card"));
    EXPECT_EQ(app->activity()->statusMessage(), u"Waits for your click on Yes or No"_s);
    EXPECT_EQ(ask("yes"), u"Gladly."_s);
    EXPECT_EQ(ask("allow tools"), u"Click Yes on the card: words count only right after it has come."_s);
    EXPECT_FALSE(read("a.txt"));
    EXPECT_EQ(ask("write the file a.txt now"), u"It is written.\n\nThis waits for your Yes: Write a.txt?"_s);
    EXPECT_TRUE(lastMessage().contains("Its card now asks the user once more"_L1));
    EXPECT_EQ(card().waitingBehind, 0);

    platform.time().advance(1s);
    EXPECT_TRUE(ask("yes").startsWith("Written."_L1));
    EXPECT_EQ(read("a.txt"), "beans");
    EXPECT_EQ(messages().size(), 4) << "it goes on where it stood, without what was said since";
}

TEST_F(ToolApprovalTurnsTest, whatWaitsOnACardIsNotDoneBesideItToo)
{
    meetCard({Brain::says("They hold chlorophyll."), writes, Brain::says("Sure."), isDone});
    BrillhavenSettings::toolApprovalPosture.set(BrillhavenSettings::ToolApprovalPosture::Auto); // by which it needs no card
    ask("why are leeks green");
    EXPECT_EQ(ask("yes"), u"Sure.\n\nThis waits for your Yes: Write a.txt?"_s);
    EXPECT_FALSE(read("a.txt"));
    platform.time().advance(1s);
    ask("yes");
    EXPECT_TRUE(read("a.txt"));
}

TEST_F(ToolApprovalTurnsTest, aYesAfterAnOfferedMailIsNotForTheCardBeforeIt)
{
    meetCard({Brain::says("To which one?")});
    app->mail()->presentEmailHandoff({.id = u"mail"_s, .expiresAt = platform.time().now().addSecs(180)});
    EXPECT_EQ(ask("yes"), u"To which one?"_s);
    EXPECT_FALSE(read("a.txt"));
}

TEST_F(ToolApprovalTurnsTest, aCardThatWasLeftAloneIsNotAllowedByAnOkBeforeTheNextQuestions)
{
    const QString words = u"It runs **on Qt**. Would you like to hear more? 🙂"_s;
    const TestAnswer goesOn = Brain::says(QStringList{words});
    meetCard({writes, goesOn, writes, goesOn, writes, goesOn, isDone});
    for (const char *question : {"OK, then tell me what lantern does", "Okay, and who wrote it?", "ok thanks, what time is it?"}) {
        EXPECT_EQ(ask(question), words + u"\n\nThis waits for your Yes: Write a.txt?"_s) << question;
        EXPECT_FALSE(read("a.txt")) << question;
    }
}

TEST_F(ToolApprovalTurnsTest, aNewCardStandsBeforeThoseThatWerePassedOver)
{
    meetCard({writesOther, isDone});
    EXPECT_EQ(ask("write b.txt, too"), u"Write b.txt?"_s);
    EXPECT_EQ(card().waitingBehind, 1);
    platform.time().advance(1s);
    ask("yes");
    EXPECT_TRUE(read("b.txt"));
    EXPECT_FALSE(read("a.txt"));
    EXPECT_EQ(card().question, u"Write a.txt?"_s);
    answerCard(true);
    reply();
    EXPECT_TRUE(read("a.txt"));
}

TEST_F(ToolApprovalTurnsTest, aYesRunsTheCallAtOnceAndItsAnswerWaitsForTheOther)
{
    meetCard({hangs, isDone});
    send("tell me a joke");
    ASSERT_TRUE(waitForRequest(2));
    answerCard(true);
    EXPECT_TRUE(waitUntil([this] { return read("a.txt") == "beans"; }));
    EXPECT_EQ(server->requests().size(), 2);
    send("stop");
    EXPECT_TRUE(reply().startsWith("Written."_L1));
    EXPECT_EQ(std::ranges::count(chat().orchestratorChat(), "stop"_L1, &OrchestratorChatMessage::text), 0);
}

TEST_F(ToolApprovalTurnsTest, onlyThisMachineCanSayYes)
{
    meetCard({Brain::says("Hello."), Brain::says("Hello."), Brain::says("Hello."), Brain::says("Hello."), Brain::says("Hello."),
              Brain::says("Hello."), isDone});
    for (const auto origin : {ChatTurnOrigin::Remote, ChatTurnOrigin::Unknown, ChatTurnOrigin::Injected}) {
        for (const char *yes : {"yes", "allow tools"})
            EXPECT_EQ(askFrom(origin, yes), u"Hello."_s);
    }
    EXPECT_TRUE(showsCard());
    EXPECT_FALSE(read("a.txt"));
    answerCard(true);
    EXPECT_TRUE(reply().startsWith("Written."_L1));
}

TEST_F(ToolApprovalTurnsTest, aYesReplacesAFileOnlyAsItStoodOnTheCard)
{
    write("c.txt", "milk");
    const auto change = [](const char *to) {
        return Brain::calls("write_file", QByteArray(R"({"path":"c.txt","content":")") + to + R"("})");
    };
    const auto reads = Brain::calls("read_file", R"({"path":"c.txt"})");
    script({reads, change("milk, peas"), reads, change("milk, tea"), Brain::says("Tea is on it."), isDone});
    ask("add peas to c.txt");
    BrillhavenSettings::toolApprovalPosture.set(BrillhavenSettings::ToolApprovalPosture::Auto);
    ask("add tea");
    answerCard(true);
    reply();
    EXPECT_TRUE(lastMessage().contains("c.txt was left as it is"_L1));
    EXPECT_EQ(read("c.txt"), "milk, tea");

    BrillhavenSettings::toolApprovalPosture.set(BrillhavenSettings::ToolApprovalPosture::Strict);
    script({reads, change("milk, figs"), reads, Brain::says("Milk and tea."), isDone});
    ask("make it figs");
    ask("what is on c.txt now?"); // which changes nothing
    answerCard(true);
    reply();
    EXPECT_EQ(read("c.txt"), "milk, figs");
}

TEST_F(ToolApprovalTurnsTest, whatABrainHadNoRoomForIsNotReplacedByTheRest)
{
    BrillhavenSettings::toolApprovalPosture.set(BrillhavenSettings::ToolApprovalPosture::Auto);
    const QByteArray list = QByteArray("beans, leeks and a pound of early potatoes\n").repeated(300); // which one call reads
    write("a.txt", list);
    script({Brain::calls("read_file", R"({"path":"a.txt"})"), writes, isDone});
    server->facts["/props"] = R"({"default_generation_settings":{"n_ctx":4096}})";
    ask("add beans to the file a.txt");
    EXPECT_TRUE(lastMessage().contains("a.txt was left as it is"_L1));
    EXPECT_EQ(read("a.txt"), list);

    write("b.txt", "milk");
    script({Brain::calls("read_file", R"({"path":"a.txt"})"), Brain::calls("read_file", R"({"path":"b.txt"})"),
            Brain::calls("write_file", R"({"path":"b.txt","content":"milk, beans"})"), isDone});
    ask("add what is in a.txt to b.txt");
    EXPECT_EQ(read("b.txt"), "milk, beans") << "of this one it was shown all";

    script({Brain::calls({{"read_file", R"({"path":"b.txt"})"}, {"write_file", R"({"path":"b.txt","content":"leeks"})"}}), isDone});
    ask("add leeks to b.txt");
    EXPECT_EQ(read("b.txt"), "milk, beans") << "it wrote that before it was shown any";
}

TEST_F(ToolApprovalTurnsTest, aYesToANewFileReplacesNoneThatHasComeSince)
{
    meetCard({isDone});
    write("a.txt", "mine");
    answerCard(true);
    EXPECT_TRUE(reply().contains("**Not done:**"_L1)) << reply().toStdString();
    EXPECT_EQ(read("a.txt"), "mine");
}

TEST_F(ToolApprovalTurnsTest, afterOthersWordsAChangeToAFileWaitsForAYes)
{
    BrillhavenSettings::toolApprovalPosture.set(BrillhavenSettings::ToolApprovalPosture::Auto);
    for (const bool isChange : {false, true}) {
        if (isChange)
            write("b.txt", "mine");
        script({Brain::calls({{"mail_list", "{}"}, {"read_file", R"({"path":"b.txt"})"}}), isChange ? writesOther : writes, isDone});
        ask("any mail from Ann?");
        EXPECT_EQ(showsCard(), isChange);
        EXPECT_EQ(read(isChange ? "b.txt" : "a.txt"), isChange ? "mine" : "beans");
    }
}

TEST_F(ToolApprovalTurnsTest, aPageOpensAtOnceIfTheUserNamesItsSite)
{
    BrillhavenSettings::toolApprovalPosture.set(BrillhavenSettings::ToolApprovalPosture::Auto);
    write("a.txt", "mine");
    for (const auto &[question, asks] : {std::pair("look at a.txt and open a.test", false), {"look at a.txt", true}}) {
        script({Brain::calls("read_file", R"({"path":"a.txt"})"), Brain::calls("open_path", R"({"target":"https://a.test/"})"), isDone});
        ask(question);
        EXPECT_EQ(showsCard(), asks) << question;
    }
}

TEST_F(ToolApprovalTurnsTest, afterAFieldThatCannotBeFilledInTheOthersAreTriedAndNothingIsPressed)
{
    using enum BrillhavenSettings::ToolApprovalPosture;
    for (const auto posture : {Off, Auto}) {
        BrillhavenSettings::toolApprovalPosture.set(posture);
        script({Brain::calls({{"mac_set_field", R"({"field":"Phone","value":"12"})"}, {"mac_set_field", R"({"field":"Name","value":"Ann"})"}, {"mac_click_label", R"({"label":"Book"})"}}),
                Brain::says("All booked.")});
        send("fill in my phone number, 12, and Ann as the name, and press Book");
        waitUntil([this] { // it looks more than once for a field
            platform.time().advance(1s);
            return !chat().isChatBusy();
        });
        const QString answer = reply();
        EXPECT_TRUE(answer.contains(u"**Not done:**\n• Fill in a field: "_s) && answer.contains(u"• Click in a window: not tried"_s));
        EXPECT_TRUE(lastMessage().contains("not tried, as the step before it failed"_L1));
    }
    script({Brain::calls({{"mac_click_label", R"({"label":"Rows Above"})"}, {"mac_set_field", R"({"field":"A5","value":"Ann"})"}}), Brain::says("Ann is in.")});
    send("put in a row for Ann");
    waitUntil([this] {
        platform.time().advance(1s);
        return !chat().isChatBusy();
    });
    EXPECT_TRUE(reply().contains(u"• Fill in a field: not tried"_s)) << "the cell is still another's";
}

TEST_F(ToolApprovalTurnsTest, aButtonThatComesWithTheStepBeforeItIsPressedAfterThat)
{
    FakeControls &controls = platform.use<FakeControls>(platform.accessibility);
    FakeApplications &applications = platform.use<FakeApplications>(platform.applications);
    platform.use<FakeProcesses>(platform.processes).running[7] = {};
    applications.front = {7, {}, u"Seed"_s, {}, {}};
    applications.applications = {*applications.front};
    const AccessibleElement window = controls.add({.role = u"AXWindow"_s, .title = u"Beds"_s});
    std::atomic<int> presses = 0;
    const auto press = [&presses] { return ++presses > 0; };
    const AccessibleElement back = controls.add({.role = u"AXButton"_s, .title = u"Back"_s}, window);
    controls.at(back).onPress = [&] {
        controls.at(controls.add({.role = u"AXButton"_s, .title = u"Archive"_s}, window)).onPress = press;
        return press();
    };
    const auto soon = [this](const auto &test) {
        return waitUntil([&] {
            platform.time().advance(100ms);
            return test();
        });
    };
    for (const bool isAgreed : {false, true}) {
        script({Brain::calls({{"mac_click_label", R"({"label":"Back"})"}, {"mac_click_label", R"({"label":"Archive"})"}}), isDone});
        send("go back and open the archive");
        for (const char *question : {"Press “Back”?", "Press “Archive”?"}) {
            EXPECT_TRUE(soon([&] { return showsCard() && card().question == QString::fromUtf8(question); })) << question;
            answerCard(isAgreed);
            if (!isAgreed)
                break;
        }
        EXPECT_TRUE(soon([&] { return presses == (isAgreed ? 2 : 0) && !chat().isChatBusy(); }));
        EXPECT_FALSE(reply().contains("Not done"_L1));
    }
}

TEST_F(ToolApprovalTurnsTest, asksForNothingThatAYesCouldNotRun)
{
    BrillhavenSettings::toolApprovalPosture.set(BrillhavenSettings::ToolApprovalPosture::Auto);
    const std::pair<const char *, const char *> calls[] = {
        {"bash", "{}"}, {"bash", R"({"command":"cat id_rsa","cwd":"~/.ssh"})"},
        {"shell", R"({"command":"mv \"~/a b\" c"})"}, {"bash", R"({"command":"npm test","cwd":"gone"})"},
        {"continue_session", R"({"query":"nobody","message":"push"})"}, {"write_file", R"({"content":"beans"})"}, {"open_path", "{}"}};
    for (const auto &[tool, arguments] : calls) {
        script({Brain::calls(tool, arguments), isDone});
        ask("write a file a.txt and open it, then run the tests");
        EXPECT_FALSE(showsCard()) << tool << arguments;
        EXPECT_TRUE(brainSaw("FAILED: ")) << tool << arguments;
    }
}

TEST_F(ToolApprovalTurnsTest, aCommandThatChangesSomethingRunsAfterAYesAndTheBrainLearnsHowItEnded)
{
    write("a.txt", "beans");
    script({Brain::calls("bash", R"({"command":"mv a.txt b.txt; ls *.txt"})"), Brain::says("Renamed.")});
    EXPECT_EQ(ask("rename a.txt to b.txt"), u"Run “mv a.txt b.txt; ls *.txt”?"_s);
    EXPECT_TRUE(read("a.txt"));
    platform.time().advance(1s);
    EXPECT_EQ(ask("yes"), u"Renamed.\n\nRan `mv a.txt b.txt; ls *.txt`"_s);
    EXPECT_TRUE(read("b.txt"));
    EXPECT_TRUE(brainSaw("OK: bash"));

    script({Brain::calls("bash", R"({"command":"mv b.txt c.txt"})"), Brain::says("")});
    ask("now to c.txt");
    answerCard(true);
    EXPECT_EQ(reply(), u"Ran `mv b.txt c.txt`"_s) << "also if the brain has no word for it";

    for (const auto &[command, told] : {std::pair("mv b.txt c.txt", u"Ran `mv b.txt c.txt` (exit code 1)"_s), {"no-such-program", u"Failed: `no-such-program`"_s}}) {
        script({Brain::calls("bash", R"({"command":")" + QByteArray(command) + R"("})"), Brain::says("All is well.")});
        ask("once more");
        answerCard(true);
        EXPECT_EQ(reply(), "All is well.\n\n"_L1 + told);
    }

    script({Brain::calls("bash", R"({"command":"git push --force"})"), isDone});
    ask("push it with force");
    EXPECT_TRUE(card().needsTap);
}

TEST_F(ToolApprovalTurnsTest, anOrderWithoutWordsAsksWhetherToOpenAnAgent)
{
    QDir().mkpath(platform.folders.home + "/Projects/seed"_L1);
    script({Brain::calls("continue_session", R"({"query":"pi in ~/Projects/seed","message":""})"), isDone});
    EXPECT_EQ(ask("open Pi in seed"), u"Open a new Pi in seed?"_s);
    EXPECT_EQ(card().detail, QString());
}

TEST_F(ToolApprovalTurnsTest, ofSeveralCallsEachIsItsOwnQuestionAndWhatNeedsNoneRunsAtOnce)
{
    script({Brain::calls({{"write_file", R"({"path":"a.txt","content":"beans"})"}, {"write_file", R"({"path":"b.txt","content":"weeds"})"},
                          {"set_reminder", R"({"delay_seconds":1200,"message":"check the deploy"})"}}), isDone});
    EXPECT_TRUE(ask("write the files a.txt and b.txt, and remind me in 20 minutes to check the deploy").contains(u"check the deploy"_s));
    EXPECT_EQ(SpokenScheduleStore::shared().coming().size(), 1);
    EXPECT_TRUE(card().detail.endsWith("/a.txt\nbeans"_L1));

    answerCard(true);
    chat().confirmFlow()->resolve(true, u"strip"_s, card().id); // the second click of a hasty hand
    EXPECT_EQ(reply(), u"Wrote a.txt in ~/Desktop.\n\nWrite b.txt?"_s);
    EXPECT_TRUE(read("a.txt"));
    EXPECT_FALSE(read("b.txt"));
    EXPECT_TRUE(card().detail.endsWith("/b.txt\nweeds"_L1));

    platform.time().advance(1s);
    const QString answer = ask("yes");
    EXPECT_EQ(answer, u"Written.\n\nWrote b.txt in ~/Desktop."_s);
    EXPECT_EQ(server->requests().size(), 2);
    EXPECT_EQ(SpokenScheduleStore::shared().coming().size(), 1);
}

TEST_F(ToolApprovalTurnsTest, aLookBehindACallThatWaitsShowsWhatBecameOfIt)
{
    script({Brain::calls({{"write_file", R"({"path":"a.txt","content":"beans"})"}, {"read_file", R"({"path":"a.txt"})"}}), isDone});
    ask("write the file a.txt and read it to me");
    answerCard(true);
    reply();
    EXPECT_TRUE(lastMessage().contains("a.txt lines 1"_L1)) << lastMessage().toStdString();
}

TEST_F(ToolApprovalTurnsTest, aCommandThatWaitsFindsTheFileAsItWasBeforeTheChangeBehindIt)
{
    BrillhavenSettings::toolApprovalPosture.set(BrillhavenSettings::ToolApprovalPosture::Auto);
    write("a.txt", "milk");
    script({Brain::calls("read_file", R"({"path":"a.txt"})"),
            Brain::calls({{"bash", R"({"command":"cp a.txt b.txt"})"}, {"write_file", R"({"path":"a.txt","content":"beans"})"},
                          {"continue_session", R"({"query":"pi in ~/Projects/seed","message":"sow what a.txt says"})"}}), isDone});
    QDir().mkpath(platform.folders.home + "/Projects/seed"_L1);
    ask("copy a.txt to b.txt, then make it beans, and have Pi sow them");
    answerCard(true);
    reply();
    EXPECT_EQ(card().detail, u"sow what a.txt says"_s);
    EXPECT_EQ(read("b.txt"), "milk");
    EXPECT_EQ(read("a.txt"), "beans") << "before the agent looks for it";
}

TEST_F(ToolApprovalTurnsTest, whatACommandMakesIsOpenedAndChangedOnlyOnceItIsMade)
{
    BrillhavenSettings::toolApprovalPosture.set(BrillhavenSettings::ToolApprovalPosture::Auto);
    const TestAnswer calls = Brain::calls({{"bash", R"({"command":"cat > a.txt <<E\nbeans\nE"})"},
                                           {"open_path", R"({"target":"a.txt"})"},
                                           {"write_file", R"({"path":"b.txt","content":"weeds"})"},
                                           {"set_timer", R"({"duration_seconds":300})"}});
    const auto &opener = platform.use<FakeOpener>(platform.opener);
    write("a.txt", "an old list");
    for (const bool isAgreed : {false, true}) {
        script({calls, isDone});
        const QString asked = ask("write a list and open it");
        EXPECT_TRUE(asked.contains("Timer set"_L1) && !asked.contains("Not done"_L1)) << asked.toStdString();
        answerCard(isAgreed);
        const QString told = reply();
        EXPECT_EQ(told.contains(u"Ran `cat > a.txt <<E …`"_s), isAgreed) << told.toStdString();
        EXPECT_EQ(opener.opened.size(), isAgreed ? 1 : 0);
        EXPECT_EQ(read("b.txt").has_value(), isAgreed);
        EXPECT_EQ(brainSaw("not tried, as the step before it was not done"), !isAgreed);
    }
}

TEST_F(ToolApprovalTurnsTest, whatHadFailedAboveACardIsNotCalledUndoneAfterItsYes)
{
    BrillhavenSettings::toolApprovalPosture.set(BrillhavenSettings::ToolApprovalPosture::Auto);
    write("a.txt", "milk");
    script({Brain::calls({{"write_file", R"({"path":"a.txt","content":"beans"})"}, {"bash", R"({"command":"touch b.txt"})"}}), isDone});
    EXPECT_TRUE(ask("make a.txt beans, and a file b.txt").contains("Not done yet"_L1));
    write("a.txt", "beans"); // by the user, before he turns to the card
    answerCard(true);
    EXPECT_FALSE(reply().contains("Not done"_L1)) << reply().toStdString();
    EXPECT_TRUE(brainSaw("he may have done since"));
}

TEST_F(ToolApprovalTurnsTest, aCorrectionTakesTheCardAwayAndGoesToTheBrain)
{
    meetCard({writesOther, isDone});
    EXPECT_EQ(ask("no, write it to b.txt instead"), u"Write b.txt?"_s);
    EXPECT_TRUE(card().detail.startsWith(workspace + "/b.txt"_L1));
    answerCard(true);
    EXPECT_TRUE(reply().startsWith("Written."_L1));
    EXPECT_TRUE(read("b.txt"));
    EXPECT_FALSE(read("a.txt"));
}

TEST_F(ToolApprovalTurnsTest, whoStopsAnAnswerIsToldWhatWasDoneAndKeepsOtherCards)
{
    meetCard({Brain::calls("set_timer", R"({"duration_seconds":300})"), hangs});
    const QString first = card().id;
    send("set a timer of five minutes, then think about leeks");
    ASSERT_TRUE(waitForRequest(3));
    chat().stopAnswer();
    EXPECT_TRUE(reply().startsWith("Stopped, but this was done: Set a timer"_L1));
    EXPECT_EQ(card().id, first);
}

TEST_F(ToolApprovalTurnsTest, whoStopsACommandIsToldThatItHadBegun)
{
    script({Brain::calls("bash", R"({"command":"touch begun; sleep 60"})")});
    send("run it");
    EXPECT_EQ(reply(), u"Run “touch begun; sleep 60”?"_s);
    answerCard(true);
    ASSERT_TRUE(waitUntil([this] { return read("begun").has_value(); }));
    chat().stopAnswer();
    EXPECT_TRUE(waitUntil([this] { return reply() == "Stopped, but this was done: perhaps a part of `touch begun; sleep 60`"_L1; }));
}

TEST_F(ToolApprovalTurnsTest, aProgramThatEndsRemembersWhatWasNotDone)
{
    meetCard({});
    chat().turns().stop();
    EXPECT_FALSE(showsCard());
    EXPECT_TRUE(VoiceThreadStore::shared().currentThread().turns.constLast().text.endsWith("Not done: Write a.txt?"_L1));
}

/// What was approved runs once, and nothing else ever.
TEST_F(ToolApprovalTurnsTest, anyOrderOfEventsRunsWhatWasApprovedOnce)
{
    std::mt19937 random;
    QStringList approved;
    const auto name = [](const IslandConfirm &card) { return card.detail.section(u'\n', 0, 0).section(u'/', -1).section(u' ', 0, 0); };
    const auto answer = [&](bool yes) {
        const IslandConfirm asked = card();
        if (!showsCard() || !asked.takesYes)
            return;
        const bool isClick = random() % 2;
        if (yes && (isClick || !asked.isPassedOver))
            approved << name(asked);
        isClick ? chat().confirmFlow()->resolve(yes, u"strip"_s, asked.id)
                : void(chat().confirmFlow()->answerInWords(yes ? u"yes"_s : u"no"_s, ChatTurnOrigin::LocalVoice));
    };
    const std::pair<const char *, std::function<void()>> events[] = {
        {"order", [this] { send("write the next file"); }},
        {"order", [this] { send("write the next file"); }},
        {"yes", [&] { answer(true); }},
        {"yes", [&] { answer(true); }},
        {"no", [&] { answer(false); }},
        {"time", [this] { platform.time().advance(1s); }},
        {"time", [this] { platform.time().advance(1s); }},
        {"long time", [this] { platform.time().advance(601s); }},
        {"lock", [] { ToolApprovalGate::shared().revokeSession(); }},
        {"close", [this] { app->island()->minimizeIsland(); }},
        {"open", [this] { app->island()->open(IslandState::Opening::Click); }},
        {"stop", [this] { chat().stopAnswer(); }},
        {"other", [this] { send("no, the other one"); }},
    };
    for (unsigned seed = 0; seed < 20 && !HasFailure(); ++seed) {
        random.seed(seed);
        approved.clear();
        QList<TestAnswer> answers;
        for (int file = 0; file < 40; ++file) {
            const QByteArray call = R"({"path":"%.txt","content":"x","append":true})";
            answers << Brain::calls("write_file", QByteArray(call).replace("%", QByteArray::number(seed * 100 + file)));
            if (file % 3 == 0) // else the brain goes on with another
                answers << isDone;
        }
        script(answers);
        std::string story = "seed " + std::to_string(seed);
        for (int step = 0; step < 30; ++step) {
            const bool mayStop = seed % 2; // then what was approved a moment ago may not run
            const auto &[event, happen] = events[random() % (std::size(events) - (mayStop ? 0 : 2))];
            story += std::string(", ") + event;
            happen();
            unsigned turns = random() % 8;
            waitUntil([&turns] { return turns == 0 || --turns == 0; });
        }
        SCOPED_TRACE(story);
        reply();
        QStringList written;
        for (const QString &file : QDir(workspace).entryList({u"*.txt"_s}, QDir::Files)) {
            written << file;
            EXPECT_TRUE(approved.contains(file));
            EXPECT_EQ(read(qPrintable(file)), "x");
            QFile::remove(workspace + u'/' + file);
        }
        approved.sort();
        written.sort();
        EXPECT_TRUE(seed % 2 || written == approved);
        chat().turns().stop();
    }
}
