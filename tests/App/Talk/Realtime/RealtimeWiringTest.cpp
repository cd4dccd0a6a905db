#include "App/Chat/IslandConfirmFlow.h"
#include "App/Turn/TurnTexts.h"
#include "Platform/KeyFocus.h"
#include "Voice/Realtime/GPTRealtimeSession.h"
#include "Voice/Realtime/RealtimeConfiguration.h"
#include "Voice/Speaking/Lips/SpeechLevelsStore.h"

#include "FakeControls.h"
#include "FakeOpener.h"
#include "RealtimeServer.h"
#include "TalkStage.h"
#include "TestVariable.h"

#include <random>
#include <span>

using namespace Qt::StringLiterals;
using namespace std::string_view_literals;
using State = GPTRealtimeSession::State;

namespace {

struct RealtimeWiringTest : testing::Test, TalkStage
{
    const TestVariable key{"OPENAI_API_KEY", "sk-test"};
    FakeOpener &opener = platform.use<FakeOpener>(platform.opener);
    RealtimeServer realtime;
    const RealtimeServer::Reply opensPage{.calls = {{u"open_path"_s, R"({"target":"https://example.org/a"})"}}};

    RealtimeWiringTest()
    {
        realtime.takeOpenAIsPlace();
        BrillhavenSettings::toolApprovalPosture.set(BrillhavenSettings::ToolApprovalPosture::Strict);
        BrillhavenSettings::liveStore().set(u"brillhaven.rivuderoEngine", u"realtime_s2s"_s);
        talk.setRealtimeReady(true);
    }

    bool reaches(State state) { return until([&] { return talk.realtime().state() == state; }); }
    bool shows(const QString &chat) { return until([&] { return lines() == chat; }); }

    void connect()
    {
        talk.realtime().start(GPTRealtimeSession::ConversationMode::PushToTalk);
        ASSERT_TRUE(reaches(State::Listening));
    }

    void ask()
    {
        platform.time().advance(std::chrono::seconds(1));
        if (!talk.realtime().isLive())
            connect();
        talk.beginPushToTalk(TalkSurface::Island);
        ASSERT_TRUE(reaches(State::Listening));
        microphone.hearTone(0.3);
        ASSERT_TRUE(until([this] { return !realtime.buffered.isEmpty(); }));
        platform.time().advance(std::chrono::seconds(1));
        talk.endPushToTalk();
        ASSERT_TRUE(until([this] { return realtime.buffered.isEmpty(); }));
    }

    void askForThePage()
    {
        BrillhavenSettings::toolApprovalPosture.set(BrillhavenSettings::ToolApprovalPosture::Strict);
        realtime.replies = {opensPage, {u"May I?"_s}};
        ask();
        ASSERT_TRUE(shows(u"May I?"_s) && reaches(State::Listening) && chat().islandConfirm());
    }
};

} // namespace

TEST_F(RealtimeWiringTest, theQuestionStandsBeforeItsAnswerWheneverItIsTranscribed)
{
    realtime.replies = {{.words = u"One."_s, .staysOpen = true}, {u"Two."_s}};
    ask();
    ASSERT_TRUE(reaches(State::Speaking));
    realtime.transcribe(u"First?"_s);
    EXPECT_TRUE(shows(u"First?|…"_s));
    EXPECT_EQ(talk.status(), AgentStatus::Speaking);
    realtime.finishResponse();
    EXPECT_TRUE(shows(u"First?|One."_s) && reaches(State::Listening));

    ask();
    EXPECT_TRUE(shows(u"First?|One.|Two."_s));
    realtime.transcribe(u"Second?"_s);
    EXPECT_TRUE(shows(u"First?|One.|Second?|Two."_s));
    EXPECT_FALSE(chat().isChatBusy() || dictation.talkPreviewActive());
    EXPECT_EQ(chat().chatInputDraft(), QString());
}

TEST_F(RealtimeWiringTest, aHoldEndsTheAnswerThatStillArrivesAndListens)
{
    realtime.replies = {{.words = u"Well, beans"_s, .staysOpen = true}, {u"Two."_s}};
    ask();
    realtime.transcribe(u"First?"_s);
    ASSERT_TRUE(shows(u"First?|…"_s) && reaches(State::Speaking));
    ask();
    realtime.transcribe(u"Second?"_s);
    EXPECT_TRUE(shows(u"First?|Well, beans…|Second?|Two."_s)) << lines().toStdString();
    EXPECT_EQ(realtime.committed.size(), 2);
}

TEST_F(RealtimeWiringTest, wordsThatAreTranscribedAfterLaterOnesStandBeforeThem)
{
    realtime.replies = {{.words = u"Beans"_s, .staysOpen = true}, {u"Two."_s}};
    ask();
    ASSERT_TRUE(reaches(State::Speaking));
    ask();
    ASSERT_TRUE(shows(u"Beans…|Two."_s)) << lines().toStdString();
    realtime.transcribe(u"Second?"_s);
    realtime.transcribe(u"First?"_s, 1);
    EXPECT_TRUE(shows(u"First?|Beans…|Second?|Two."_s)) << lines().toStdString();
}

TEST_F(RealtimeWiringTest, aNewConnectionKnowsWhatWasSaidToThisModel)
{
    realtime.replies = {{u"One."_s}};
    ask();
    realtime.transcribe(u"First?"_s);
    ASSERT_TRUE(shows(u"First?|One."_s) && reaches(State::Listening));
    realtime.drop();
    ASSERT_TRUE(reaches(State::Idle)) << "nobody was talking";
    EXPECT_EQ(talk.status(), AgentStatus::Idle);
    chat().appendOrchestratorChat(OrchestratorChatMessage::Role::User, u"Only for the brain here."_s, {}, ChatTurnOrigin::LocalVoice);
    connect();
    ASSERT_TRUE(until([this] { return realtime.received(u"conversation.item.create").size() == 2; }));
    const QList<QJsonObject> items = realtime.received(u"conversation.item.create");
    EXPECT_EQ(QJsonValue(items[0])["item"_L1]["content"_L1][0]["text"_L1], u"First?"_s);
    EXPECT_EQ(QJsonValue(items[1])["item"_L1]["role"_L1], u"assistant"_s);
}

static QCoro::Task<QString> slowWork(Clock *clock)
{
    co_await clock->sleep(std::chrono::seconds(10));
    co_return u"OK"_s;
}

TEST_F(RealtimeWiringTest, wordsSpokenWhileAToolIsAtWorkStandBelowThoseBefore)
{
    talk.realtime().onToolCall = [this](const auto &) { return slowWork(platform.clock.get()); };
    talk.realtime().start(GPTRealtimeSession::ConversationMode::FullDuplex);
    ASSERT_TRUE(reaches(State::Listening));
    realtime.replies = {opensPage, {u"Both."_s}};
    const auto say = [this](const QString &words) {
        realtime.send("input_audio_buffer.speech_started");
        realtime.send("input_audio_buffer.speech_stopped");
        realtime.committed << QByteArray();
        realtime.send("input_audio_buffer.committed", "item_id", QString::number(realtime.committed.size()));
        if (realtime.committed.size() == 1)
            realtime.beginResponse();
        realtime.transcribe(words);
    };
    say(u"First?"_s);
    ASSERT_TRUE(shows(u"First?|…"_s)) << lines().toStdString();
    platform.time().advance(std::chrono::seconds(1));
    say(u"Second?"_s);
    EXPECT_TRUE(shows(u"First?|Second?|…"_s)) << lines().toStdString();
    platform.time().advance(std::chrono::seconds(10));
    EXPECT_TRUE(shows(u"First?|Second?|Both."_s)) << lines().toStdString();
}

TEST_F(RealtimeWiringTest, whatIsAskedForInAnOpenConversationMayHaveTheKeys)
{
    talk.realtime().start(GPTRealtimeSession::ConversationMode::FullDuplex);
    ASSERT_TRUE(reaches(State::Listening));
    const auto isWanted = [] {
        KeyFocus::shared().beforeOpening(KeyFocus::Opening::ForRequest);
        return OpeningMark::askedAt() != OpeningMark::longAgo;
    };
    EXPECT_FALSE(isWanted());
    realtime.send("input_audio_buffer.committed", "item_id", u"1"_s);
    EXPECT_TRUE(until(isWanted));
}

TEST_F(RealtimeWiringTest, aQuestionSpokenWhileTheModelThinksIsTheNextOne)
{
    realtime.replies = {{.staysOpen = true}, {u"And that too."_s}};
    ask();
    ASSERT_TRUE(until([this] { return talk.isPushToTalkTurnInFlight(); }));
    talk.beginPushToTalk(TalkSurface::Island);
    ASSERT_TRUE(until([this] { return realtime.isResponding(); }));
    realtime.sendSound();
    ASSERT_TRUE(reaches(State::Speaking));
    microphone.hearTone(0.6);
    EXPECT_FALSE(speaker.isOpen() && (speaker.isPlaying() || !speaker.heard.isEmpty())) << "The model talks into the question";
    talk.endPushToTalk(std::chrono::milliseconds(600));
    EXPECT_TRUE(until([this] { return speaker.heard == realtime.sound; }));
    EXPECT_TRUE(until([this] { return statusLine() == u"Your question waits for its turn"_s; }));
    EXPECT_TRUE(realtime.isResponding());
    realtime.finishResponse();
    EXPECT_TRUE(shows(u"And that too."_s)) << lines().toStdString();
    EXPECT_EQ(realtime.committed.size(), 2);
}

TEST_F(RealtimeWiringTest, aQuestionThatIsSpokenWhileTheModelConnectsIsAskedWholeOrSaysWhyNot)
{
    const auto speak = [this] {
        talk.beginPushToTalk(TalkSurface::Island);
        microphone.hearTone(0.6);
        talk.endPushToTalk(std::chrono::milliseconds(600));
    };
    const TestServer refusing("401 Unauthorized", "{}");
    const QString address = std::exchange(ProviderAddresses::current().openAI, refusing.url().toString());
    speak();
    EXPECT_TRUE(until([this] { return statusLine() == u"OpenAI refused the key — check it in Settings → Brain"_s; })) << statusLine().toStdString();

    ProviderAddresses::current().openAI = address;
    realtime.replies = {{u"Yes."_s}};
    speak();
    EXPECT_TRUE(shows(u"Yes."_s)) << lines().toStdString();
    ASSERT_EQ(realtime.committed.size(), 1);
    EXPECT_GE(realtime.committed[0].size(), 24'000);
}

TEST_F(RealtimeWiringTest, newsWaitsForTheEndOfWhatIsSaidInAnOpenConversation)
{
    talk.realtime().start(GPTRealtimeSession::ConversationMode::FullDuplex);
    ASSERT_TRUE(reaches(State::Listening));
    realtime.send("input_audio_buffer.speech_started");
    ASSERT_TRUE(until([this] { return talk.realtime().isUserSpeaking(); }));
    talk.announceIfAllowed(u"Timer done: tea."_s);
    EXPECT_EQ(lines(), QString());
    realtime.send("input_audio_buffer.speech_stopped");
    realtime.beginResponse();
    EXPECT_TRUE(shows(u"Okay.|Timer done: tea."_s)) << lines().toStdString();
}

TEST_F(RealtimeWiringTest, aTurnWithoutAnAnswerFreesTheChat)
{
    const std::pair<std::function<void()>, QString> ends[] = {
        {[this] { realtime.finishResponse(R"({"status":"failed"})"); }, u"Realtime: Realtime error"_s},
        {[this] { talk.hardCancelTalk(); }, {}},
        {[this] { realtime.drop(); }, {}},
    };
    for (const auto &[end, left] : ends) {
        chat().publishChat({});
        realtime.replies = {{.staysOpen = true}};
        ask();
        ASSERT_TRUE(until([this] { return realtime.replies.isEmpty(); }) && chat().isChatBusy());
        end();
        EXPECT_TRUE(shows(left));
        EXPECT_FALSE(chat().isChatBusy());
    }
    EXPECT_EQ(talk.status(), AgentStatus::Error);
}

TEST_F(RealtimeWiringTest, everyToolOfTheCatalogHasARowInTheTable)
{
    BrillhavenSettings::toolApprovalPosture.set(BrillhavenSettings::ToolApprovalPosture::Off);
    RealtimeServer::Reply all;
    for (const QJsonValue &tool : RealtimeConfiguration::tools())
        all.calls.emplaceBack(tool["name"_L1].toString(), "{}");
    realtime.replies = {all};
    ask();
    EXPECT_TRUE(waitUntil([this] {
        platform.time().advance(std::chrono::milliseconds(100));
        return lines() == "Okay."_L1;
    }));
    const QList<QJsonObject> outputs = realtime.received(u"conversation.item.create");
    EXPECT_EQ(outputs.size(), all.calls.size());
    for (const QJsonObject &output : outputs)
        EXPECT_FALSE(Json::text(output).contains(TurnTexts::sidecarToolRefusal.toUtf8())) << Json::text(output).data();
    EXPECT_EQ(realtime.refusals, QStringList());
}

TEST_F(RealtimeWiringTest, aHeldCallRunsOnceAfterAYesOnTheCardOrBySpeech)
{
    askForThePage();
    EXPECT_EQ(opener.opened.size(), 0);
    realtime.replies = {{u"It is open."_s}};
    answerCard(true);
    EXPECT_TRUE(until([this] { return lines().endsWith("It is open."_L1); }) && reaches(State::Listening));
    EXPECT_EQ(opener.opened.size(), 1);

    chat().publishChat({});
    askForThePage();
    realtime.replies = {{.staysOpen = true}, {u"Open again."_s}};
    ask();
    realtime.transcribe(u"Allow tools."_s);
    EXPECT_TRUE(until([this] { return lines().endsWith("Open again."_L1); }));
    EXPECT_EQ(opener.opened.size(), 2);
    EXPECT_FALSE(chat().isChatBusy() || chat().islandConfirm());

    chat().publishChat({});
    askForThePage();
    realtime.replies = {opensPage, {u"It waits."_s}, {u"Open once more."_s}};
    ask();
    ASSERT_TRUE(until([this] { return lines().endsWith("It waits."_L1); })) << "the model has heard the yes, and calls again";
    realtime.transcribe(u"Yes."_s);
    EXPECT_TRUE(until([this] { return lines().endsWith("Open once more."_L1); }));
    EXPECT_EQ(opener.opened.size(), 3);
    EXPECT_EQ(realtime.refusals, QStringList());
}

TEST_F(RealtimeWiringTest, aFormIsOneCardAndItsButtonIsPressedLast)
{
    BrillhavenSettings::toolApprovalPosture.set(BrillhavenSettings::ToolApprovalPosture::Auto);
    FakeControls &controls = platform.use<FakeControls>(platform.accessibility);
    FakeApplications &applications = platform.use<FakeApplications>(platform.applications);
    applications.front = {ControlledDesk::pid, {}, u"Seats"_s, {}, {}};
    applications.applications = {*applications.front};
    platform.use<FakeProcesses>(platform.processes).running[ControlledDesk::pid] = {};
    FakeWindows &windows = platform.use<FakeWindows>(platform.windows);
    windows.windows = {{7, ControlledDesk::pid, {}, u"Seats"_s, {}}};
    windows.activeWindow = 7;
    const AccessibleElement window = controls.add({.role = u"AXWindow"_s, .title = u"Seats"_s, .frame = QRectF(0, 0, 800, 600)});
    const AccessibleElement name = controls.add({.role = u"AXTextField"_s, .title = u"Name"_s, .isEditable = true}, window),
                            row = controls.add({.role = u"AXTextField"_s, .title = u"Row"_s, .isEditable = true}, window);
    QStringList booked;
    controls.at(controls.add({.role = u"AXButton"_s, .title = u"Book"_s}, window)).onPress = [&] {
        booked << controls.at(name).details.value + u' ' + controls.at(row).details.value;
        return true;
    };
    const auto form = [](const QString &last) {
        return RealtimeServer::Reply{.calls = {{u"mac_set_field"_s, R"({"field":"Name","value":"Ann"})"},
                                               {u"mac_set_field"_s, uR"({"field":"%1","value":"7"})"_s.arg(last).toUtf8()},
                                               {u"mac_click_label"_s, R"({"label":"Book"})"}}};
    };
    const auto showsWhileTimePasses = [this](const QString &end) {
        return waitUntil([&] {
            platform.time().advance(std::chrono::milliseconds(20));
            return lines().endsWith(end);
        });
    };
    realtime.replies = {form(u"Row"_s), {u"May I?"_s}, {u"Booked."_s}};
    ask();
    ASSERT_TRUE(showsWhileTimePasses(u"May I?"_s));
    EXPECT_EQ(card().question, u"Fill in 2 fields and press “Book”?"_s);
    EXPECT_EQ(card().waitingBehind, 0);
    answerCard(true);
    ASSERT_TRUE(showsWhileTimePasses(u"Booked."_s));
    EXPECT_EQ(booked, QStringList{u"Ann 7"_s});

    BrillhavenSettings::toolApprovalPosture.set(BrillhavenSettings::ToolApprovalPosture::Off);
    realtime.replies = {form(u"Phone"_s), {u"There is no such field."_s}};
    ask();
    ASSERT_TRUE(showsWhileTimePasses(u"There is no such field."_s));
    EXPECT_EQ(booked.size(), 1);
}

TEST_F(RealtimeWiringTest, aSiteThatTheUserNamesOpensAtOnceAlsoIfItIsTranscribedLate)
{
    BrillhavenSettings::toolApprovalPosture.set(BrillhavenSettings::ToolApprovalPosture::Auto);
    realtime.replies = {opensPage, {u"It is open."_s}, opensPage, {u"May I?"_s}};
    ask();
    realtime.transcribe(u"Go to example.org/a."_s);
    EXPECT_TRUE(shows(u"Go to example.org/a.|It is open."_s));
    EXPECT_EQ(opener.opened.size(), 1);
    ask();
    realtime.transcribe(u"What does Ann write?"_s);
    EXPECT_TRUE(until([this] { return lines().endsWith("May I?"_L1) && chat().islandConfirm(); }));
    EXPECT_EQ(opener.opened.size(), 1);
}

TEST_F(RealtimeWiringTest, aYesIsForTheCardThatWasThereAndNotForACallThatCameAfterIt)
{
    askForThePage();
    realtime.replies = {{.calls = {{u"open_path"_s, R"({"target":"https://example.org/other"})"}}}, {u"This too."_s}, {u"It is open."_s}};
    ask();
    ASSERT_TRUE(shows(u"May I?|This too."_s));
    realtime.transcribe(u"Yes."_s);
    EXPECT_TRUE(until([this] { return lines().endsWith("It is open."_L1); }));
    EXPECT_EQ(opener.opened.size(), 1);
    EXPECT_TRUE(card().detail.endsWith("/other"_L1));
}

TEST_F(RealtimeWiringTest, aRequestPassesOverTheOlderCardAndNotTheOneThatItBrings)
{
    askForThePage();
    realtime.replies = {{.calls = {{u"open_path"_s, R"({"target":"https://example.org/other"})"}}}, {u"This too."_s}};
    ask();
    ASSERT_TRUE(shows(u"May I?|This too."_s));
    realtime.transcribe(u"Open the other one."_s);
    EXPECT_TRUE(until([this] { return card().detail.endsWith("/other"_L1); }));
    EXPECT_TRUE(card().takesWords());
    realtime.replies = {{.staysOpen = true}, {u"It is open."_s}};
    ask();
    realtime.transcribe(u"Yes."_s);
    EXPECT_TRUE(until([this] { return lines().endsWith("It is open."_L1); }));
    EXPECT_FALSE(card().detail.endsWith("/other"_L1) || card().takesWords());
}

TEST_F(RealtimeWiringTest, aYesCountsAlsoIfMoreWordsFollowAfterAPause)
{
    askForThePage();
    talk.realtime().start(GPTRealtimeSession::ConversationMode::FullDuplex);
    const auto say = [this](const QString &words) {
        platform.time().advance(std::chrono::seconds(1));
        realtime.send("input_audio_buffer.speech_stopped");
        realtime.committed << QByteArray();
        realtime.send("input_audio_buffer.committed", "item_id", QString::number(realtime.committed.size()));
        realtime.beginResponse();
        if (realtime.isResponding()) {
            realtime.send("input_audio_buffer.speech_started");
            realtime.finishResponse(R"({"status":"cancelled"})");
        }
        realtime.transcribe(words);
    };
    platform.time().advance(std::chrono::seconds(1)); // the end of the answer's echo
    realtime.replies = {{.staysOpen = true}, {u"It is open."_s}};
    realtime.send("input_audio_buffer.speech_started");
    say(u"Yes."_s);
    ASSERT_TRUE(until([this] { return opener.opened.size() == 1; }));
    say(u"And tell me when."_s);
    EXPECT_TRUE(shows(u"May I?|Yes.|And tell me when.|It is open."_s)) << lines().toStdString();
    EXPECT_FALSE(chat().isChatBusy());
}

TEST_F(RealtimeWiringTest, aYesThatIsTranscribedAfterLaterWordsWasStillSaidFirst)
{
    askForThePage();
    talk.realtime().start(GPTRealtimeSession::ConversationMode::FullDuplex);
    platform.time().advance(std::chrono::seconds(1));
    const auto hear = [this] {
        realtime.send("input_audio_buffer.speech_started");
        realtime.send("input_audio_buffer.speech_stopped");
        realtime.committed << QByteArray();
        realtime.send("input_audio_buffer.committed", "item_id", QString::number(realtime.committed.size()));
    };
    for (int words = 0; words < 3; ++words)
        hear();
    realtime.transcribe(u"And tell me when."_s);
    realtime.transcribe({}, 2); // a cough
    realtime.transcribe(u"Yes."_s, 1);
    EXPECT_TRUE(until([this] { return opener.opened.size() == 1; })) << lines().toStdString();
}

TEST_F(RealtimeWiringTest, aYesThatWasCancelledApprovesNothing)
{
    askForThePage();
    realtime.replies = {{.staysOpen = true}};
    ask();
    talk.hardCancelTalk();
    realtime.transcribe(u"Allow tools."_s);
    EXPECT_TRUE(until([this] { return lines().contains("Allow tools."_L1); }));
    EXPECT_TRUE(chat().islandConfirm());
    EXPECT_EQ(opener.opened.size(), 0);
}

TEST_F(RealtimeWiringTest, announcementsAndDictationsAreNotForTheModel)
{
    const auto level = [] { return SpeechLevelsStore::shared().micLevel(); };
    talk.realtime().start(GPTRealtimeSession::ConversationMode::FullDuplex);
    ASSERT_TRUE(reaches(State::Listening));
    speaker.isHeld = true;
    const auto hear = [&] {
        microphone.hearTone(0.3);
        ASSERT_TRUE(until([&] { return level() > 0; }));
        microphone.hearTone(0.2, 0);
        microphone.hearTone(0.2, 0); // once this has a level, the tone has met the gate
        ASSERT_TRUE(until([&] { return level() == 0; }));
    };
    talk.announceIfAllowed(u"An agent waits."_s);
    ASSERT_TRUE(until([this] { return speaker.isPlaying(); }));
    hear();
    speaker.isHeld = false;
    speaker.play();
    ASSERT_TRUE(until([this] { return talk.status() == AgentStatus::Listening; }));

    dictation.startDictation();
    platform.time().advance(std::chrono::seconds(1));
    hear();
    dictation.cancelDictation();
    platform.time().advance(std::chrono::seconds(1));
    microphone.hearTone(0.2);
    ASSERT_TRUE(until([this] { return !realtime.buffered.isEmpty(); }));
    // Silence may still have been on its way when the dictation ended.
    const std::span samples(reinterpret_cast<const qint16 *>(realtime.buffered.constData()), realtime.buffered.size() / 2);
    EXPECT_LT(std::ranges::count_if(samples, [](qint16 sample) { return std::abs(sample) > 100; }), 6000);
}

TEST_F(RealtimeWiringTest, aDictationInterruptsTheModel)
{
    realtime.replies = {{.words = u"Beans climb."_s, .staysOpen = true}};
    speaker.isHeld = true;
    ask();
    ASSERT_TRUE(until([this] { return speaker.isPlaying(); }));
    dictation.startDictation();
    EXPECT_FALSE(speaker.isPlaying());
    EXPECT_TRUE(microphone.isOpen());
    EXPECT_TRUE(until([this] { return !chat().isChatBusy(); }));
    EXPECT_EQ(talk.realtime().state(), State::Listening);
}

TEST_F(RealtimeWiringTest, anyOrderOfEventsComesToRest)
{
    const auto press = [this] {
        talk.beginPushToTalk(TalkSurface::Island);
        until([this] { return talk.realtime().state() != State::Connecting; });
        if (microphone.isOpen())
            microphone.hearTone(0.3);
    };
    const auto pass = [this](unsigned turns) { until([&] { return turns == 0 || speaker.isPlaying() || --turns == 0; }); };
    const std::pair<const char *, std::function<void()>> events[] = {
        {"press", press},
        {"ask", [&] { press(), talk.endPushToTalk(); }},
        {"tap", [this] { talk.beginPushToTalk(TalkSurface::Island), talk.endPushToTalk(); }},
        {"release", [this] { talk.endPushToTalk(); }},
        {"discard", [this] { talk.discardPushToTalk(); }},
        {"escape", [this] { talk.hardCancelTalk(); }},
        {"regret", [&] { press(), talk.endPushToTalk(), pass(40), talk.hardCancelTalk(); }},
        {"words", [this] { realtime.send("conversation.item.input_audio_transcription.delta", "delta", u"Why"_s); }},
        {"transcript", [this] { realtime.transcribe(u"Why not?"_s); }},
        {"done", [this] { realtime.isResponding() ? realtime.finishResponse() : void(); }},
        {"failed", [this] { realtime.isResponding() ? realtime.finishResponse(R"({"status":"failed"})") : void(); }},
        {"drop", [this] { realtime.isConnected() ? realtime.drop() : void(); }},
        {"time", [this] { platform.time().advance(std::chrono::seconds(1)); }},
        {"slow mouth", [this] { speaker.isHeld = true; }},
        {"speaker lost", [this] { speaker.unplug(); }},
    };
    const RealtimeServer::Reply replies[] = {
        {u"Yes."_s}, {.words = u"Well"_s, .staysOpen = true}, {.staysOpen = true}, {u"Wait."_s, {{u"read_notch_state"_s, "{}"}}}};
    for (unsigned seed = 0; seed < 16 && !HasFailure(); ++seed) {
        std::mt19937 random(seed);
        std::string story = "seed " + std::to_string(seed);
        speaker.isHeld = seed % 2;
        for (int step = 0; step < 16; ++step) {
            const auto &[name, happen] = events[random() % std::size(events)];
            story.append(", ").append(name);
            realtime.replies = {replies[random() % std::size(replies)]};
            happen();
            const bool isCancelled = name == "escape"sv || name == "regret"sv;
            EXPECT_FALSE(isCancelled && speaker.isPlaying()) << story;
            pass(random() % 8);
            EXPECT_FALSE(isCancelled && speaker.isPlaying()) << story;
        }
        SCOPED_TRACE(story);

        // No last Escape: what is under way must end by itself.
        realtime.replies = {};
        speaker.isHeld = false;
        talk.endPushToTalk();
        EXPECT_TRUE(until([this] {
            speaker.play();
            if (realtime.isResponding())
                realtime.finishResponse();
            return talk.status() != AgentStatus::Thinking && !talk.talkTurnBusy() && !chat().isChatBusy()
                && !speaker.isPlaying() && talk.realtime().state() != State::Connecting;
        })) << statusLine().toStdString();
        EXPECT_FALSE(lines().split(u'|').contains(OrchestratorChatMessage::placeholder)) << lines().toStdString();

        seed % 2 ? talk.hardCancelTalk() : realtime.isConnected() ? realtime.drop() : talk.realtime().stop();
        EXPECT_TRUE(until([this] { return !talk.realtime().isLive(); }));
        EXPECT_FALSE(microphone.isOpen() || speaker.isOpen() || dictation.talkPreviewActive());
        EXPECT_EQ(chat().chatInputDraft(), QString());
        chat().publishChat({});
    }
}

TEST_F(RealtimeWiringTest, aLostConnectionTakesBackAHalfTranscript)
{
    ask();
    ASSERT_TRUE(shows(u"Okay."_s));
    realtime.send("conversation.item.input_audio_transcription.delta", "delta", u"Why"_s);
    ASSERT_TRUE(until([this] { return dictation.talkPreviewActive(); }));
    realtime.drop();
    ASSERT_TRUE(reaches(State::Idle));
    EXPECT_FALSE(dictation.talkPreviewActive());
    EXPECT_EQ(chat().chatInputDraft(), QString());
}
