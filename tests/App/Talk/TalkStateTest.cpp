#include "App/Talk/TalkState.h"

#include "App/Companion/CompanionState.h"
#include "App/Companion/Hud/CompanionHudController.h"
#include "App/Island/IslandState.h"
#include "App/OnboardingWiring.h"
#include "App/Presentation/PresentationState.h"
#include "App/Talk/Sessions/LocalPTTVoiceSession.h"
#include "App/Talk/VoiceChoices.h"
#include "App/Turn/CompanionLoop.h"
#include "Errands/Schedule/SpokenScheduleStore.h"
#include "Platform/Facilities/ScreenLock.h"
#include "Platform/KeyFocus.h"
#include "Settings/ToolSettings.h"
#include "Voice/Speaking/AnnouncementSpeaker.h"
#include "Voice/Talk/VoiceThreadStore.h"

#include "TalkStage.h"
#include "TestTutorial.h"

#include <random>

using namespace Qt::StringLiterals;
using namespace std::literals;

struct TalkStateTest : testing::Test, TalkStage
{
    const TestAnswer answers = Brain::says("SPEAK: It is blue.\nCHAT:\nThe sky is blue.");
    const TestAnswer hangs = Brain::begins({}, TestAnswer::Hanging);

    void waitForBrain(qsizetype requests = 1)
    {
        ASSERT_TRUE(until([&] { return std::ranges::count(server->requests(), "POST", &TestRequest::method) >= requests; }));
    }
    void waitForReview() { ASSERT_TRUE(until([this] { return dictation.isAwaitingApproval(); })); }
};

TEST_F(TalkStateTest, aHoldBecomesAQuestionAndASpokenAnswer)
{
    script({answers});
    chat().setChatInputDraft(u"half a typed line"_s);
    hold("Hey Vessa why is the sky blue");
    EXPECT_TRUE(app->island()->isExpanded() && app->island()->talkKeepsIslandOpen());
    talk.endPushToTalk();
    EXPECT_EQ(lines(), u"…|…"_s);
    KeyFocus::shared().beforeOpening(KeyFocus::Opening::ForRequest);
    EXPECT_NE(OpeningMark::askedAt(), OpeningMark::longAgo) << "What he asks for may have the keys";

    expectRest();
    EXPECT_EQ(lines(), u"why is the sky blue|The sky is blue."_s);
    EXPECT_EQ(speech.texts, QStringList{u"It is blue."_s});
    EXPECT_FALSE(speaker.heard.isEmpty());
    EXPECT_EQ(statusLine(), u"Ready — hold Right Super to talk"_s);
    EXPECT_EQ(chat().chatInputDraft(), u"half a typed line"_s);
}

TEST_F(TalkStateTest, whatIsReadOutIsSaidToItsEnd)
{
    const QString opening = u"The garden opens at nine. "_s.repeated(20);
    script({Brain::says({u"SPEAK: %1Entry is free.\nCHAT: There you go."_s.arg(opening)})});
    say("read me the second paragraph");
    expectRest();
    EXPECT_TRUE(speech.texts.contains("Entry is free."_L1));
}

TEST_F(TalkStateTest, aClickRecordsAndTheNextOneSends)
{
    dictation.settings().setConfirmTalkBeforeSend(false);
    const struct { const char *button; bool isRivudero; std::function<void()> click; } cases[] = {
        {"the island's", false, [this] { talk.toggleListening(); }},
        {"the companion's", false, [this] { talk.toggleHudTalkMic(); }},
        {"the island's", true, [this] { talk.toggleListening(); }},
    };
    for (const auto &[button, isRivudero, click] : cases) {
        SCOPED_TRACE(button);
        useRivudero(isRivudero);
        script({answers});
        chat().publishChat({});
        engines->heard[TranscriptionEngine::Viridu] = u"why is the sky blue"_s;
        click();
        ASSERT_TRUE(until([this] { return talk.talkSends(); }));
        EXPECT_EQ(statusLine(), u"Recording… click Send when done"_s);
        microphone.hearTone(0.4);
        click();
        ASSERT_TRUE(until([this] { return talk.talkShowsStop(); }));
        expectRest();
        EXPECT_EQ(lines(), u"why is the sky blue|The sky is blue."_s);
    }
}

TEST_F(TalkStateTest, whatAClickRecordsIsDroppedOnceTheUserNoLongerSeesIt)
{
    app->companion()->applyShowFloatingVessa(true);
    CompanionHudController &hud = *app->companion()->hud();
    hud.attach();
    const struct { const char *where; bool isRivudero; std::function<void()> click, close; } places[] = {
        {"the island", false, [this] { talk.toggleListening(); }, [this] { app->island()->minimizeIsland(); }},
        {"the island", true, [this] { talk.toggleListening(); }, [this] { app->island()->minimizeIsland(); }},
        {"the bubble", false, [this] { talk.toggleHudTalkMic(); }, [&] { hud.collapse(); }},
    };
    const struct { const char *how; std::function<void(const std::function<void()> &)> happen; bool isTyped; } ends[] = {
        {"closed", [](const auto &close) { close(); }, false},
        {"locked", [](const auto &) { ScreenLock::shared().setIsOn(true), ScreenLock::shared().setIsOn(false); }, false},
        {"dictated", [this](const auto &) { dictation.startDictation(); }, true},
    };
    script({answers});
    for (const auto &[where, isRivudero, click, close] : places) {
        for (const auto &[how, happen, isTyped] : ends) {
            SCOPED_TRACE(std::string(where) + ", " + how);
            useRivudero(isRivudero);
            click();
            ASSERT_TRUE(until([this] { return talk.isRecordedByClick(); }));
            EXPECT_TRUE(app->island()->talkKeepsIslandOpen()) << "during a click elsewhere";
            microphone.hearTone(0.4);
            happen(close);
            EXPECT_FALSE(talk.talkSends());
            EXPECT_EQ(dictation.phase() == DictationPhase::Recording, isTyped);
            dictation.cancelDictation();
            expectRest();
        }
    }
    EXPECT_EQ(lines(), QString());

    useRivudero(false);
    hold("why is the sky blue");
    dictation.startDictation();
    EXPECT_EQ(dictation.phase(), DictationPhase::Idle) << "The talk key is held";
    app->island()->minimizeIsland();
    ScreenLock::shared().setIsOn(true);
    expectRest();
    ScreenLock::shared().setIsOn(false);
    EXPECT_EQ(lines(), u"why is the sky blue|The sky is blue."_s);
}

TEST_F(TalkStateTest, theTalkKeyLosesNothingOfWhatAClickRecords)
{
    script({answers});
    engines->heard[TranscriptionEngine::Viridu] = u"why is the sky blue"_s;
    talk.toggleListening();
    ASSERT_TRUE(until([this] { return talk.isRecordedByClick(); }));
    microphone.hearTone(0.4);
    talk.tapTalkKey();
    talk.beginPushToTalk(TalkSurface::Island);
    talk.endPushToTalk(300ms);
    EXPECT_TRUE(talk.isRecordedByClick());
    talk.beginPushToTalk(TalkSurface::Island);
    talk.endPushToTalk(600ms);
    EXPECT_FALSE(talk.isRecordedByClick());
    expectRest();
    EXPECT_EQ(lines(), u"why is the sky blue|The sky is blue."_s);
    EXPECT_EQ(microphone.openings, 1);
}

TEST_F(TalkStateTest, aMisheardAgentIsAskedAboutUnlessAnAliasNamesIt)
{
    script({answers});
    say("tell rock to wait");
    expectRest();
    EXPECT_TRUE(lines().contains("Did you mean Grok?"_L1)) << lines().toStdString();

    BrillhavenSettings::phraseClarifyEnabled.set(false);
    say("tell crock to wait");
    expectRest();
    EXPECT_FALSE(lines().contains(u"I heard “crock”"));

    BrillhavenSettings::commandAliasesRaw.set(u"rock=grok"_s);
    say("what is rock");
    expectRest();
    EXPECT_TRUE(lines().contains("|what is grok|"_L1)) << lines().toStdString();
}

TEST_F(TalkStateTest, aTurnWithoutAQuestionLeavesNothing)
{
    script({answers});
    const struct { const char *words; double seconds; QString status; } cases[] = {
        {"hello", 0.2, u"Didn't catch that — hold Right Super, speak clearly, release"_s}, // of a slow microphone
        {"", 0.4, u"Didn't catch that — hold Right Super, speak clearly, release"_s},
        {"HEY VESSA", 0.4, u"Ready — hold Right Super to talk"_s},
    };
    for (const auto &[words, seconds, status] : cases) {
        say(words, seconds);
        expectRest();
        EXPECT_EQ(statusLine(), status);
    }
    hold("delete all but the last", 1.2);
    microphone.unplug();
    EXPECT_TRUE(until([this] { return statusLine() == "The microphone was disconnected"_L1; })) << "while the key is down";
    talk.endPushToTalk();
    expectRest();
    EXPECT_EQ(statusLine(), u"The microphone was disconnected"_s);

    hold("hello");
    talk.endPushToTalk(450ms);
    expectRest();
    EXPECT_EQ(statusLine(), u"Ready — hold Right Super to talk"_s) << "after a mere tap";

    hold("thank you", 0);
    microphone.hearTone(0.4, 0);
    talk.endPushToTalk();
    expectRest();
    EXPECT_EQ(statusLine(), u"Mic level too low — check input device / mute"_s) << "words that a recognizer makes up";

    microphone.failure = MicrophoneError{MicrophoneError::Failed};
    say("hello");
    expectRest();
    EXPECT_EQ(statusLine(), u"Mic failed — hold Right Super again"_s);
    EXPECT_EQ(lines(), QString());
}

TEST_F(TalkStateTest, wakePhrasesGoOnlyFromTheFrontAndBeforeABlank)
{
    const std::pair<QString, QString> cases[] = {
        {u" hey vessa , open it"_s, u"open it"_s},
        {u"Hey Vessa, open it"_s, u"Hey Vessa, open it"_s},
        {u"ok vessa hi vessa ok vessa hi vessa go"_s, u"hi vessa go"_s},
        {u"say hey vessa now"_s, u"say hey vessa now"_s},
    };
    for (const auto &[heard, rest] : cases)
        EXPECT_EQ(LocalPTTVoiceSession::stripWakePhrases(heard), rest);
}

TEST_F(TalkStateTest, theDrillOfTheSetupHearsTheGreeting)
{
    const OnboardingWiring setup(*app);
    for (const bool isRivudero : {false, true}) {
        useRivudero(isRivudero);
        showDrill(TutorialDrill::TalkConfirm);
        say("Hey Ilvane, what's up?");
        expectRest();
        EXPECT_EQ(OnboardingCoordinator::shared().tutorialDrill(), TutorialDrill::Sessions);
        EXPECT_EQ(statusLine(), u"Heard in wizard ✓"_s);
        EXPECT_EQ(lines(), QString());
    }
}

TEST_F(TalkStateTest, aSecondTapInTimeCancels)
{
    script({hangs});
    say("why is the sky blue");
    waitForBrain();
    talk.handleProcessingCancelTap();
    EXPECT_EQ(statusLine(), u"Press Right Super again to cancel"_s);
    platform.time().advance(2600ms);
    EXPECT_EQ(statusLine(), u"Thinking…"_s);

    talk.handleProcessingCancelTap();
    EXPECT_TRUE(talk.isPushToTalkTurnInFlight());
    platform.time().advance(2400ms);
    talk.handleProcessingCancelTap();
    expectRest();
    EXPECT_EQ(lines(), u"why is the sky blue"_s);
}

TEST_F(TalkStateTest, questionsSpokenWhileTheBrainThinksWaitForTheirTurn)
{
    script({hangs});
    say("why is the sky blue");
    waitForBrain();
    hold("and why is grass green", 0.6);
    EXPECT_TRUE(talk.isRecordingHeldTalk());
    talk.endPushToTalk(600ms);
    EXPECT_TRUE(until([this] { return statusLine() == u"Your question waits for its turn"_s; }));
    EXPECT_TRUE(talk.isPushToTalkTurnInFlight()) << "The first question goes on";
    EXPECT_FALSE(lines().contains("grass"_L1));

    hold("and why is grass green", 0.6);
    talk.endPushToTalk(600ms);
    EXPECT_TRUE(until([this] { return !talk.isRecordingHeldTalk(); }));

    script({Brain::says("Chlorophyll."), Brain::says("As I said.")});
    talk.beginPushToTalk(TalkSurface::Island);
    talk.endPushToTalk(200ms);
    EXPECT_EQ(statusLine(), u"Press Right Super again to cancel"_s);
    talk.beginPushToTalk(TalkSurface::Island);
    talk.endPushToTalk(200ms);
    EXPECT_TRUE(until([this] { return lines().endsWith("As I said."_L1); })) << lines().toStdString();
    expectRest();
    EXPECT_EQ(lines(), u"why is the sky blue|and why is grass green|Chlorophyll.|and why is grass green|As I said."_s);
    EXPECT_EQ(engines->asked.size(), 3) << "Each is transcribed once";
}

TEST_F(TalkStateTest, aSpokenStopEndsATypedQuestion)
{
    script({hangs});
    chat().setChatInputDraft(u"why is the sky blue"_s);
    chat().sendOrchestratorChat();
    waitForBrain();
    say("Stop.");
    expectRest();
    EXPECT_EQ(lines(), u"why is the sky blue|Stop."_s);
}

TEST_F(TalkStateTest, aQuestionThatWaitsIsNotAskedAfterAStop)
{
    script({hangs});
    say("why is the sky blue");
    waitForBrain();
    talk.beginPushToTalk(TalkSurface::Island);
    microphone.hearTone(0.6);
    talk.endPushToTalk(600ms);
    ASSERT_TRUE(until([this] { return statusLine() == u"Your question waits for its turn"_s; }));
    talk.stopListening(TalkState::Minimize::No);
    EXPECT_EQ(statusLine(), u"Stopped"_s);
    int turns = 0;
    until([&turns] { return ++turns > 30; });
    EXPECT_EQ(lines(), u"why is the sky blue"_s);
    expectRest();
}

TEST_F(TalkStateTest, streamingLeavesTheCancelHintStanding)
{
    script({hangs});
    say("why is the sky blue");
    waitForBrain();
    talk.handleProcessingCancelTap();
    chat().appendStreamingAssistantDelta(u"Light"_s);
    EXPECT_EQ(statusLine(), u"Press Right Super again to cancel"_s);
}

TEST_F(TalkStateTest, aTimerIsSetByVoiceAndAnnounced)
{
    startCompanionLoop(*app);
    say("Set a timer for 10 seconds.");
    EXPECT_TRUE(until([this] { return !speech.texts.isEmpty(); }));
    expectRest();
    platform.time().advance(10s);
    EXPECT_TRUE(until([this] { return speech.texts.size() == 2; }));
    EXPECT_EQ(speech.texts, (QStringList{u"Timer set for 10 seconds."_s, u"Timer done."_s}));
    expectRest();

    BrillhavenSettings::silentWorkMode.set(true);
    SpokenScheduleStore::shared().apply(SpokenSchedulePolicy::Add{SpokenSchedulePolicy::Kind::Timer, 20s, u"tea"_s});
    platform.time().advance(20s);
    EXPECT_EQ(lines().section(u'|', -2), u"Timer done.|Timer done: tea."_s);
}

TEST_F(TalkStateTest, aLateTranscriptDoesNotTouchTheNextTurn)
{
    script({answers});
    dictation.settings().setConfirmTalkBeforeSend(false);
    for (const bool isRivudero : {false, true}) {
        if (isRivudero)
            useRivudero();
        chat().publishChat({});
        closeGate();
        say("forget this");
        ASSERT_TRUE(until([this] { return !engines->asked.isEmpty(); }));
        talk.hardCancelTalk();
        EXPECT_EQ(lines(), QString());

        hold("why is the sky blue");
        openGate();
        finishBackgroundWork(dictation);
        talk.endPushToTalk();
        expectRest();
        EXPECT_EQ(lines(), u"why is the sky blue|The sky is blue."_s);
    }
}

TEST_F(TalkStateTest, theProgramsEndLeavesNoRecording)
{
    closeGate();
    say("forget this");
    ASSERT_TRUE(until([this] { return !engines->asked.isEmpty(); }));
    talk.stop();
    QThreadPool::globalInstance()->waitForDone(); // the event loop runs no more
    EXPECT_EQ(QDir(platform.folders.temporary).entryList({u"*.wav"_s}), QStringList());
}

TEST_F(TalkStateTest, aPressSilencesTheAnswerAndRecords)
{
    script({answers});
    speaker.isHeld = true;
    say("why is the sky blue");
    ASSERT_TRUE(until([this] { return speaker.isPlaying(); }));
    hold("never mind");
    EXPECT_FALSE(speaker.isPlaying());
    finishBackgroundWork(dictation);
    EXPECT_TRUE(microphone.isOpen());
    app->activity()->tellNews(u"Usage updated · 2 providers"_s);
    EXPECT_EQ(statusLine(), u"Recording… release when done"_s);
    talk.discardPushToTalk();
    expectRest();
}

TEST_F(TalkStateTest, mutingEndsTheReplyThatIsBeingSpoken)
{
    script({answers});
    speaker.isHeld = true;
    say("why is the sky blue");
    ASSERT_TRUE(until([this] { return speaker.isPlaying(); }));
    app->presentation()->toggleSpokenReplies();
    EXPECT_FALSE(speaker.isPlaying());
    expectRest();
}

TEST_F(TalkStateTest, aReplyIsNotSpokenIfMutedWhileTheBrainThought)
{
    TestAnswer slow = answers;
    slow.isHeld = true;
    for (const bool isRivudero : {false, true}) {
        useRivudero(isRivudero);
        dictation.settings().setConfirmTalkBeforeSend(false);
        script({slow});
        say("why is the sky blue");
        waitForBrain();
        app->presentation()->toggleSpokenReplies();
        server->release();
        expectRest();
        EXPECT_TRUE(lines().endsWith("The sky is blue."_L1));
        EXPECT_EQ(speech.texts, QStringList());
        app->presentation()->toggleSpokenReplies();
    }
}

TEST_F(TalkStateTest, nothingIsSpokenAtALockedScreen)
{
    script({answers});
    speaker.isHeld = true;
    say("why is the sky blue");
    ASSERT_TRUE(until([this] { return speaker.isPlaying(); }));
    ScreenLock::shared().setIsOn(true);
    EXPECT_FALSE(speaker.isPlaying());
    expectRest();

    speech.texts.clear();
    talk.speakAnnouncement(u"Your timer is over."_s);
    expectRest();
    EXPECT_EQ(speech.texts, QStringList());
    EXPECT_TRUE(lines().endsWith("Your timer is over."_L1)) << lines().toStdString();
}

TEST_F(TalkStateTest, saysWhyTheAnswerWasNotHeard)
{
    script({answers});
    speaker.isAbsent = true;
    say("why is the sky blue");
    expectRest();
    EXPECT_TRUE(statusLine().contains("speaker"_L1, Qt::CaseInsensitive)) << statusLine().toStdString();

    BrillhavenSettings::spokenRepliesEnabled.set(false);
    say("why is the sky blue");
    expectRest();
    EXPECT_EQ(statusLine(), u"Ready — replies muted"_s);
}

TEST_F(TalkStateTest, keepsWhatWasReadOfAnAnswerThatBreaksOff)
{
    script({Brain::begins({u"Light is scattered"_s}, TestAnswer::Broken)});
    say("why is the sky blue");
    expectRest();
    EXPECT_TRUE(lines().endsWith("|Light is scattered\n\nThe answer failed: The reply broke off before it was complete."_L1)) << lines().toStdString();
    ASSERT_EQ(speech.texts.size(), 1);
    EXPECT_FALSE(speech.texts[0].contains("Light is scattered"_L1));
}

TEST_F(TalkStateTest, answersAboutThisMachineAndSleepsWithoutTheBrain)
{
    say("how much RAM do I have");
    expectRest();
    EXPECT_TRUE(lines().contains("Host profile cached locally"_L1));

    for (const char *words : {"Stop.", "Stop."}) { // the second one as soon as he likes
        say(words);
        expectRest();
        EXPECT_EQ(statusLine(), u"Goodnight"_s);
        EXPECT_FALSE(talk.isVoiceSessionLive() || app->island()->isExpanded());
    }
}

TEST_F(TalkStateTest, aCardIsAnsweredByVoice)
{
    BrillhavenSettings::toolApprovalPosture.set(BrillhavenSettings::ToolApprovalPosture::Strict);
    const TestAnswer writes = Brain::calls("write_file", R"({"path":"a.txt","content":"beans"})");
    const auto answerCard = [&](const char *words) {
        script({writes, Brain::says("That is it.")});
        say("write a file a.txt");
        expectRest();
        ASSERT_TRUE(chat().islandConfirm());
        EXPECT_TRUE(speech.texts.contains("Write a.txt?"_L1));
        platform.time().advance(std::chrono::seconds(1));
        say(words); // as short as a tap
        expectRest();
        EXPECT_FALSE(chat().islandConfirm());
    };
    answerCard("Cancel."); // also a sleep phrase
    EXPECT_FALSE(read("a.txt"));
    answerCard("Um, yes.");
    EXPECT_EQ(read("a.txt"), "beans");
    EXPECT_TRUE(speech.texts.contains("That is it."_L1)) << speech.texts.join(u'|').toStdString();
    EXPECT_EQ(lines().count("That is it."_L1), 2) << "once for each answer";

    script({writes, Brain::says("Sunlight does it."), Brain::says("Fine.")});
    QFile::remove(workspace + "/a.txt"_L1);
    for (const char *words : {"write a file a.txt", "why are leeks green", "Yes."}) {
        say(words);
        expectRest();
        platform.time().advance(std::chrono::seconds(1));
    }
    EXPECT_TRUE(lines().endsWith("Yes.|Fine."_L1)) << lines().toStdString();
    EXPECT_FALSE(read("a.txt")) << "he has asked for something else since";
}

TEST_F(TalkStateTest, anOkayThatWasSaidBeforeTheCardCameIsNotForIt)
{
    BrillhavenSettings::toolApprovalPosture.set(BrillhavenSettings::ToolApprovalPosture::Strict);
    dictation.settings().setConfirmTalkBeforeSend(false);
    TestAnswer writes = Brain::calls("write_file", R"({"path":"a.txt","content":"beans"})");
    writes.isHeld = true;
    script({writes, Brain::says("Fine.")});
    send("write a file a.txt");
    waitForBrain();
    say("Okay.");
    EXPECT_TRUE(until([this] { return lines().contains("Okay."_L1); }));
    platform.time().advance(std::chrono::seconds(1));
    server->release();
    expectRest();
    EXPECT_TRUE(chat().islandConfirm());
}

TEST_F(TalkStateTest, aSpokenQuestionWaitsForATypedOne)
{
    TestAnswer slow = Brain::says("Typed answer.");
    slow.isHeld = true;
    dictation.settings().setConfirmTalkBeforeSend(false);
    for (const bool isRivudero : {false, true}) {
        useRivudero(isRivudero);
        chat().publishChat({});
        script({slow, answers});
        send("why is grass green");
        waitForBrain();
        hold("dropped");
        talk.discardPushToTalk();
        EXPECT_TRUE(chat().isChatBusy());

        say("why is the sky blue");
        EXPECT_TRUE(until([this] { return lines().contains("why is the sky blue"_L1); }));
        server->release();
        expectRest();
        EXPECT_EQ(lines(), u"why is grass green|Typed answer.|why is the sky blue|The sky is blue."_s);
        ASSERT_EQ(messages().size(), 4);
        EXPECT_EQ(messages()[2]["content"_L1].toString(), u"Typed answer."_s);
    }
}

TEST_F(TalkStateTest, anotherTurnLeavesThoseWhoSpeakInTheStatus)
{
    script({answers});
    speaker.isHeld = true;
    say("why is the sky blue");
    ASSERT_TRUE(until([this] { return speaker.isPlaying(); }));
    askFrom(ChatTurnOrigin::Remote, "what is new?");
    EXPECT_EQ(talk.status(), AgentStatus::Speaking);

    hold("why is grass green");
    askFrom(ChatTurnOrigin::Remote, "what is new?");
    EXPECT_EQ(talk.status(), AgentStatus::Listening);

    script({hangs});
    send("why is grass green");
    waitForBrain();
    talk.discardPushToTalk();
    EXPECT_EQ(talk.status(), AgentStatus::Thinking) << "of the typed turn";
    talk.announceIfAllowed(u"An agent waits."_s);
    ASSERT_TRUE(until([this] { return speaker.isPlaying(); }));
    EXPECT_EQ(talk.status(), AgentStatus::Speaking);
    speaker.isHeld = false;
    speaker.play();
    EXPECT_TRUE(until([this] { return talk.status() == AgentStatus::Thinking; }));
}

TEST_F(TalkStateTest, aTypedAnswerIsSaidAfterASpokenOne)
{
    script({answers, Brain::says("SPEAK: It is green.\nCHAT:\nGrass is green."),
            Brain::says("SPEAK: It still is.\nCHAT:\nIt is green all summer.")});
    speaker.isHeld = true;
    say("why is the sky blue");
    ASSERT_TRUE(until([this] { return speaker.isPlaying(); }));
    chat().sendOrchestratorChatFromHud(u"why is grass green"_s, ChatTurnOrigin::LocalTyping);
    EXPECT_EQ(reply(), u"Grass is green."_s);
    EXPECT_EQ(speech.texts.size(), 1);
    speaker.isHeld = false;
    speaker.play();
    EXPECT_TRUE(until([this] { return speech.texts.size() == 2; }));
    expectRest();

    chat().sendOrchestratorChatFromHud(u"is it still green"_s, ChatTurnOrigin::LocalTyping);
    EXPECT_TRUE(until([this] { return speech.texts.size() == 3; }));
    expectRest();
    EXPECT_TRUE(lines().endsWith("|It is green all summer."_L1)) << lines().toStdString();
}

TEST_F(TalkStateTest, newsWaitsForTheAnswerThatIsBeingSaid)
{
    script({answers, answers, answers});
    speaker.isHeld = true;
    app->island()->open(IslandState::Opening::Click);
    chat().sendOrchestratorChatFromHud(u"why is the sky blue"_s, ChatTurnOrigin::LocalTyping);
    ASSERT_TRUE(until([this] { return speaker.isPlaying(); }));
    talk.announceIfAllowed(u"Timer done: tea."_s);
    talk.announceIfAllowed(u"Timer done: eggs."_s);
    EXPECT_TRUE(speaker.isPlaying());
    EXPECT_EQ(speech.texts.size(), 1);
    speaker.isHeld = false;
    speaker.play();
    EXPECT_TRUE(until([this] { return speech.texts.size() == 3; }));
    expectRest();
    EXPECT_TRUE(lines().endsWith("|Timer done: tea.|Timer done: eggs."_L1)) << lines().toStdString();

    speaker.isHeld = true;
    say("why is the sky blue");
    ASSERT_TRUE(until([this] { return speaker.isPlaying(); }));
    talk.announceIfAllowed(u"Timer done: rice."_s);
    EXPECT_FALSE(lines().contains("rice"_L1));
    speaker.isHeld = false;
    speaker.play();
    EXPECT_TRUE(until([this] { return lines().endsWith("|Timer done: rice."_L1); })) << lines().toStdString();
    expectRest();

    const auto newsWhileSpeaking = [this](const QString &line) {
        speaker.isHeld = true;
        talk.announceIfAllowed(u"Mail: lunch at noon."_s);
        ASSERT_TRUE(until([this] { return speaker.isPlaying(); }));
        talk.announceIfAllowed(line);
    };
    newsWhileSpeaking(u"Timer done: peas."_s);
    speaker.isHeld = false;
    say("why is the sky blue"); // cuts the mail off
    EXPECT_TRUE(until([this] { return lines().endsWith("|Timer done: peas."_L1); })) << lines().toStdString();
    expectRest();

    newsWhileSpeaking(u"Timer done: corn."_s);
    dictation.startDictation();
    speaker.isHeld = false;
    dictation.cancelDictation();
    EXPECT_TRUE(until([this] { return lines().endsWith("|Timer done: corn."_L1); })) << lines().toStdString();
    expectRest();

    newsWhileSpeaking(u"Timer done: figs."_s);
    talk.silence();
    speaker.isHeld = false;
    expectRest();
    EXPECT_FALSE(speech.texts.contains(u"Timer done: figs."_s)) << "the user wants to hear nothing";
    EXPECT_TRUE(lines().endsWith("|Timer done: figs."_L1)) << lines().toStdString();
}

TEST_F(TalkStateTest, aSpokenTurnCountsInTheConversation)
{
    const QString blue = u"The sky is blue."_s + u" So it is."_s.repeated(400);
    script({Brain::says("Grass is green."), Brain::says({u"SPEAK: It is blue.\nCHAT:\n"_s + blue})});
    ask("why is grass green");
    say("why is the sky blue");
    expectRest();
    EXPECT_EQ(ask("show full details"), blue);
    say("Show full details.");
    expectRest();
    EXPECT_TRUE(lines().endsWith("Show full details.|"_L1 + blue)) << lines().toStdString();
    EXPECT_FALSE(brainSaw("Show full details"));

    QStringList thread;
    for (const VoiceThreadPolicy::Turn &turn : VoiceThreadStore::shared().currentThread().turns)
        thread << turn.text;
    EXPECT_TRUE(thread.join(u'|').startsWith("why is grass green|Grass is green.|why is the sky blue|The sky is blue."_L1));
}

TEST_F(TalkStateTest, nothingIsSaidIntoADictation)
{
    TestAnswer slow = Brain::says("SPEAK: It is green.\nCHAT:\nGrass is green.");
    slow.isHeld = true;
    script({answers, slow});
    speaker.isHeld = true;
    say("why is the sky blue");
    ASSERT_TRUE(until([this] { return speaker.isPlaying(); }));
    dictation.startDictation();
    EXPECT_FALSE(speaker.isPlaying());
    talk.announceIfAllowed(u"An agent waits."_s);
    EXPECT_FALSE(speaker.isPlaying());
    EXPECT_TRUE(microphone.isOpen());
    speaker.isHeld = false;
    dictation.cancelDictation();
    EXPECT_TRUE(until([this] { return speech.texts.size() == 2; }));
    expectRest();

    say("why is grass green");
    waitForBrain(2);
    dictation.startDictation();
    server->release();
    ASSERT_TRUE(until([this] { return lines().endsWith("Grass is green."_L1); }));
    EXPECT_EQ(speech.texts.size(), 2);
    dictation.cancelDictation();
    EXPECT_TRUE(until([this] { return speech.texts.size() == 3; }));
    expectRest();
}

TEST_F(TalkStateTest, aHudTurnEndsItselfAndSparesADictation)
{
    script({answers});
    speaker.isHeld = true;
    talk.talkSurface = TalkSurface::Hud;
    say("why is the sky blue");
    ASSERT_TRUE(until([this] { return speaker.isPlaying(); }));
    dictation.startDictation();
    speaker.isHeld = false;
    speaker.play();
    ASSERT_TRUE(until([this] { return !talk.isVoiceSessionLive(); }));
    EXPECT_EQ(talk.talkSurface, TalkSurface::Island);
    EXPECT_TRUE(microphone.isOpen());
}

TEST_F(TalkStateTest, theCompanionsBubbleSaysWhyNothingCameOfATalk)
{
    script({answers});
    app->companion()->setShowFloatingVessa(true);
    const auto sayToCompanion = [this](const char *words) {
        chat().publishChat({});
        talk.talkSurface = TalkSurface::Hud;
        say(words);
        expectRest();
    };
    sayToCompanion("");
    EXPECT_EQ(lines(), u"Didn't catch that — hold Scroll Lock + Left Ctrl, speak clearly, release"_s);
    microphone.failure = MicrophoneError{MicrophoneError::NoDevice};
    sayToCompanion("why is the sky blue");
    EXPECT_EQ(lines(), u"No microphone found. Connect one, then hold Scroll Lock + Left Ctrl again."_s);
}

TEST_F(TalkStateTest, aTapSilencesTheVoiceAndSaysNothingMore)
{
    script({answers});
    const std::function<void()> presses[] = {
        [this] { talk.tapTalkKey(); },
        [this] { hold("", 0.3), talk.endPushToTalk(450ms); },
    };
    for (const auto &press : presses) {
        speaker.isHeld = true;
        say("why is the sky blue");
        ASSERT_TRUE(until([this] { return speaker.isPlaying(); }));
        press();
        EXPECT_FALSE(speaker.isPlaying());
        speaker.isHeld = false;
        expectRest();
        EXPECT_EQ(statusLine(), u"Ready — hold Right Super to talk"_s);
        EXPECT_TRUE(lines().endsWith("why is the sky blue|The sky is blue."_L1)) << lines().toStdString();
    }

    script({hangs});
    say("why is the sky blue");
    waitForBrain();
    talk.tapTalkKey();
    EXPECT_EQ(statusLine(), u"Press Right Super again to cancel"_s);
    talk.tapTalkKey();
    expectRest();
}

TEST_F(TalkStateTest, theIslandClosesAfterAnAnswerThatWasSaidWhole)
{
    const struct { const char *reply; QString draft; bool closes; } cases[] = {
        {"SPEAK: It is blue.\nCHAT:\nThe sky is blue.", {}, true},
        {"SPEAK: It is blue.\nCHAT:\nThe sky is blue.", u"and"_s, false},
        {"SPEAK: It is blue.\nCHAT:\nThe sky is blue. At dusk it is red.", {}, false},
        {"SPEAK: Run that.\nCHAT:\nRun `ls`.", {}, false},
    };
    for (const auto &[reply, draft, closes] : cases) {
        script({Brain::says(reply)});
        say("why is the sky blue");
        expectRest();
        chat().setChatInputDraft(draft);
        platform.time().advance(4s);
        EXPECT_TRUE(app->island()->isExpanded()) << reply;
        platform.time().advance(2s);
        EXPECT_EQ(app->island()->isExpanded(), !closes) << reply;
        chat().setChatInputDraft({});
    }

    BrillhavenSettings::spokenRepliesEnabled.set(false);
    script({Brain::says("The sky is blue.")});
    say("why is the sky blue");
    expectRest();
    platform.time().advance(19s);
    EXPECT_TRUE(app->island()->isExpanded()) << "it is still being read";
    platform.time().advance(2s);
    EXPECT_FALSE(app->island()->isExpanded());
}

TEST_F(TalkStateTest, theIslandClosesAfterAnAnswerThatWasInterrupted)
{
    const struct { const char *how; std::function<void()> interrupt; std::chrono::seconds closesAfter; } cases[] = {
        {"dictation", [this] { dictation.startDictation(); dictation.cancelDictation(); }, 5s},
        {"Escape", [this] { talk.silence(); }, 20s},
        {"the talk key", [this] { talk.beginPushToTalk(TalkSurface::Island); talk.endPushToTalk(200ms); }, 20s},
    };
    for (const auto &[how, interrupt, closesAfter] : cases) {
        script({answers});
        speaker.isHeld = true;
        say("why is the sky blue");
        ASSERT_TRUE(until([this] { return speaker.isPlaying(); })) << how;
        interrupt();
        speaker.isHeld = false;
        expectRest();
        platform.time().advance(closesAfter - 1s);
        EXPECT_TRUE(app->island()->isExpanded()) << how;
        platform.time().advance(2s);
        EXPECT_FALSE(app->island()->isExpanded()) << how;
    }

    app->island()->open(IslandState::Opening::Doing);
    dictation.startDictation();
    dictation.cancelDictation();
    platform.time().advance(30s);
    EXPECT_TRUE(app->island()->isExpanded()) << "nothing was being said";
}

TEST_F(TalkStateTest, theIslandClosesAfterAQuestionWithoutAnAnswer)
{
    const struct { const char *why; std::function<void()> ask; } cases[] = {
        {"nothing was heard", [this] { say(""); }},
        {"Escape", [this] { say("why is the sky blue"), waitForBrain(), talk.hardCancelTalk(); }},
        {"Escape in a long question", [this] { hold(""), platform.time().advance(12s), talk.hardCancelTalk(); }},
    };
    for (const auto &[why, ask] : cases) {
        script({hangs});
        ask();
        expectRest();
        EXPECT_TRUE(app->island()->isExpanded()) << why;
        platform.time().advance(6s);
        EXPECT_FALSE(app->island()->isExpanded()) << why;
    }
}

TEST_F(TalkStateTest, aPressThatAsksNothingLeavesTheIslandAsItWas)
{
    const std::function<void()> ends[] = {[this] { talk.endPushToTalk(300ms); }, [this] { talk.discardPushToTalk(); }};
    for (const bool wasOpen : {false, true}) {
        for (const auto &end : ends) {
            if (wasOpen)
                app->island()->open(IslandState::Opening::Doing);
            hold("");
            end();
            expectRest();
            platform.time().advance(6s);
            EXPECT_EQ(app->island()->isExpanded(), wasOpen);
        }
    }
}

TEST_F(TalkStateTest, saysWhyNoRecognizerCouldReadAQuestion)
{
    engines->heard.clear();
    talk.beginPushToTalk(TalkSurface::Island);
    microphone.hearTone(0.6);
    talk.endPushToTalk(600ms);
    expectRest();
    EXPECT_EQ(statusLine(), u"viridu missed"_s);
    EXPECT_EQ(lines(), QString());
}

TEST_F(TalkStateTest, aConversationWithoutItsKeySaysSoWhereItIsSeen)
{
    BrillhavenSettings::voiceBackend.set(BrillhavenSettings::VoiceBackend::OpenaiRealtime);
    talk.beginPushToTalk(TalkSurface::Island);
    EXPECT_TRUE(until([this] { return statusLine().startsWith("OpenAI Platform key required"_L1); }));
    EXPECT_TRUE(app->island()->isExpanded());
}

TEST_F(TalkStateTest, aQuestionIsSeenAlsoWithTheSettingsOpen)
{
    app->island()->openSettings();
    hold("why is the sky blue");
    EXPECT_FALSE(app->island()->showSettings());
    talk.discardPushToTalk();
}

TEST_F(TalkStateTest, onlyWhatTheReviewLetsThroughReachesTheBrain)
{
    script({answers});
    useRivudero();
    say("my secret");
    waitForReview();
    dictation.review().cancelApproval();
    expectRest();

    say("why is the sky glue");
    waitForReview();
    dictation.setApprovalDraft(u"why is the sky blue"_s);
    dictation.confirmApproval();
    expectRest();
    EXPECT_EQ(lines(), u"why is the sky blue|The sky is blue."_s);
    EXPECT_FALSE(brainSaw("my secret") || brainSaw("sky glue"));
}

TEST_F(TalkStateTest, anUnansweredReviewKeepsNobodyOut)
{
    script({answers, Brain::says("I keep it.")});
    useRivudero();
    say("my secret");
    waitForReview();
    chat().turns().runOrchestratorChatTurn({.turn = {.userText = u"why?"_s, .origin = ChatTurnOrigin::Remote}});
    ASSERT_TRUE(until([this] { return !chat().isChatBusy(); }));
    EXPECT_EQ(lines(), u"…|why?|The sky is blue."_s);
    EXPECT_FALSE(brainSaw("my secret"));

    dictation.confirmApproval();
    expectRest();
    EXPECT_EQ(lines(), u"why?|The sky is blue.|my secret|I keep it."_s);
}

TEST_F(TalkStateTest, anyOrderOfEventsComesToRest)
{
    using BrillhavenSettings::VoiceBackend;
    const TestAnswer refuses{.status = "400 Bad Request"};
    bool isRivudero = false;
    std::mt19937 random;
    const auto pass = [this](unsigned turns) { until([&turns] { return turns == 0 || --turns == 0; }); };
    const std::pair<const char *, std::function<void()>> events[] = {
        {"press", [this] { hold("why is the sky blue"); }},
        {"ask", [this] { say("why is the sky blue"); }},
        {"silence", [this] { say(""); }},
        {"short", [this] { say("why", 0.1); }},
        {"release", [this] { talk.endPushToTalk(); }},
        {"discard", [this] { talk.discardPushToTalk(); }},
        {"tap", [this] { talk.handleProcessingCancelTap(); }},
        {"escape", [this] { talk.hardCancelTalk(); }},
        {"regret", [&] { say("why is grass green"), pass(random() % 20), talk.hardCancelTalk(); }},
        {"toggle", [this] { talk.toggleListening(); }},
        {"hud", [this] { talk.toggleHudTalkMic(); }},
        {"confirm", [this] { dictation.confirmApproval(); }},
        {"type", [this] { send("why is grass green"); }},
        {"announce", [this] { talk.announceIfAllowed(u"An agent waits."_s); }},
        {"switch", [this] { talk.voice().applyVoiceBackend(VoiceBackend::Rivudero); }},
        {"engine", [&isRivudero] { useRivudero(isRivudero = !isRivudero); }},
        {"slow ear", [this] { closeGate(); }},
        {"heard", [this] { openGate(); }},
        {"no mic", [this] { microphone.failure = microphone.failure ? std::nullopt : std::optional(MicrophoneError{}); }},
        {"mic lost", [this] { microphone.isOpen() ? microphone.unplug() : void(); }},
        {"slow mouth", [this] { speaker.isHeld = true; }},
        {"speaker lost", [this] { speaker.unplug(); }},
    };
    for (unsigned seed = 0; seed < 24 && !HasFailure(); ++seed) {
        random.seed(seed);
        script({answers, refuses, Brain::begins({u"Half"_s}, TestAnswer::Broken), answers});
        speech.manner = seed % 3 ? SpeechServer::Answers : SpeechServer::BreaksOff;
        std::string story = "seed " + std::to_string(seed);
        for (int step = 0; step < 25; ++step) {
            const auto &[name, happen] = events[random() % std::size(events)];
            story += ", "s + name;
            happen();
            const bool isQuiet = !chat().isChatBusy() && chat().chatInputDraft().isEmpty() && talk.announcer().state() == AnnouncementSpeaker::State::Idle;
            const QString chatBefore = lines();
            pass(random() % 12);
            if (isQuiet && (name == "escape"sv || name == "regret"sv)) { // what was cancelled touches nothing any more
                EXPECT_EQ(lines(), chatBefore) << story;
                EXPECT_FALSE(speaker.isPlaying()) << story;
            }
        }
        SCOPED_TRACE(story);

        // No last Escape: what is under way must end by itself.
        microphone.failure.reset();
        speaker.isHeld = false;
        speaker.play();
        openGate();
        finishBackgroundWork(dictation);
        talk.endPushToTalk();
        expectRest([this] { // a question that has waited may come only now
            dictation.confirmApproval();
            platform.time().advance(100ms); // the pauses between a brain's attempts
        });
    }
    EXPECT_GT(microphone.openings, 24);
    EXPECT_FALSE(speaker.heard.isEmpty());
}

TEST_F(TalkStateTest, theVoiceToolStopsAtARemovedBackend)
{
    using namespace BrillhavenSettings;
    EXPECT_EQ(talk.voice().configureZuveZurez(u"Platform voice"_s, {}, u"Qwen"_s, u"ref"_s).status, MacActionResult::Status::Failed);
    EXPECT_EQ(openTTSProfile(), OpenTTSProfile::OpenAI);
    EXPECT_EQ(animeVoiceRef(), QString());

    hold("hello");
    talk.voice().configureZuveZurez({}, {}, u"GPT Realtime"_s, {});
    EXPECT_EQ(voiceBackend(), VoiceBackend::OpenaiRealtime);
    expectRest();
}

TEST_F(TalkStateTest, aScreenshotGoesWithTheNextQuestion)
{
    chat().ingestRegionScreenshot(workspace + "/shot.png"_L1);
    EXPECT_EQ(statusLine(), u"Screenshot missing on disk"_s);
    EXPECT_EQ(lines(), QString());

    app->island()->setShowSettings(true);
    for (const char *name : {"a.png", "b.png", "a.png"}) {
        write(name, "png");
        chat().ingestRegionScreenshot(workspace + u'/' + QLatin1String(name));
    }
    EXPECT_EQ(app->island()->dropBag().items.size(), 2);
    EXPECT_FALSE(app->island()->showSettings());
    EXPECT_TRUE(chat().showChatComposer() && app->island()->isExpanded());

    script({answers});
    say("what is this");
    expectRest();
    EXPECT_EQ(chat().orchestratorChat().at(chat().orchestratorChat().size() - 2).imagePaths.size(), 2);
    EXPECT_TRUE(app->island()->dropBag().items.isEmpty());
}
