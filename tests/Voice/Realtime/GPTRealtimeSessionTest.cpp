#include "Voice/Realtime/GPTRealtimeSession.h"

#include "Settings/VoiceSettings.h"

#include "FakeMicrophone.h"
#include "FakePermissions.h"
#include "FakeSpeaker.h"
#include "RealtimeServer.h"
#include "TestCredentials.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using State = GPTRealtimeSession::State;
using Mode = GPTRealtimeSession::ConversationMode;

namespace {

struct GPTRealtimeSessionTest : TestCredentials
{
    const TestVariable key{"OPENAI_API_KEY", "sk-test"};
    FakeMicrophone &microphone = platform.use<FakeMicrophone>(platform.microphone);
    FakeSpeaker &speaker = platform.use<FakeSpeaker>(platform.speaker);
    RealtimeServer server;
    GPTRealtimeSession session;
    QStringList lines, answers, tools;
    int levels = 0, transcripts = 0;

    GPTRealtimeSessionTest()
    {
        server.takeOpenAIsPlace();
        microphone.sampleRate = 24000;
        speaker.isHeld = true;
        session.onStatusMessage = [this](const QString &line) { lines << line; };
        session.onAssistantTranscriptFinal = [this](const QString &text) { answers << text; };
        session.onUserTranscriptFinal = [this](const QString &, const QString &) { ++transcripts; };
        session.onMicLevel = [this](float) { ++levels; };
        session.onToolCall = [this](const GPTRealtimeSession::ToolCall &call) {
            tools << call.tool;
            call.onAllowed();
            return work(platform.clock.get(), call.tool == "run_agent_task"_L1 ? 60s : 0s);
        };
    }
    ~GPTRealtimeSessionTest() override { platform.time().advance(1h); }

    static QCoro::Task<QString> work(Clock *clock, std::chrono::seconds time)
    {
        if (time > 0s)
            co_await clock->sleep(time);
        co_return u"OK"_s;
    }

    bool reaches(State state) { return waitUntil([&] { return session.state() == state; }); }

    /// Until both ends have read all that the other has sent.
    void settle()
    {
        for (int round = 0; round < 2; ++round) {
            const auto before = server.received(u"session.update").size();
            session.setVoice(BrillhavenSettings::realtimeVoice());
            ASSERT_TRUE(waitUntil([&] { return server.received(u"session.update").size() > before; }));
            const int marks = transcripts;
            server.transcribe(u"mark"_s);
            ASSERT_TRUE(waitUntil([&] { return transcripts > marks; }));
        }
    }

    /// How much of 200 ms of speech reaches the server.
    qsizetype say()
    {
        settle();
        const qsizetype before = server.buffered.size();
        const int heard = levels;
        microphone.hearTone(0.2);
        microphone.hearTone(0.1, 0); // once this has a level, the tone has met the gate
        EXPECT_TRUE(waitUntil([&] { return levels >= heard + 2; }));
        settle();
        return server.buffered.size() - before;
    }

    void ask()
    {
        session.beginPushToTalk();
        ASSERT_TRUE(reaches(State::Listening));
        EXPECT_GE(say(), 9600);
        session.endPushToTalk();
    }

    void hearOut()
    {
        settle();
        speaker.play();
        EXPECT_TRUE(reaches(State::Listening));
    }
};

} // namespace

TEST_F(GPTRealtimeSessionTest, sendsWhatIsSaidDuringTheHoldAndPlaysTheAnswer)
{
    BrillhavenSettings::realtimeVoice.set(u"nova"_s);
    server.replies = {{u"Hello."_s}};
    session.beginPushToTalk();
    EXPECT_EQ(lines.last(), u"Connecting… keep holding"_s);
    ASSERT_TRUE(reaches(State::Listening));
    EXPECT_EQ(server.session["tools"_L1].toArray().size(), 20);
    EXPECT_TRUE(QJsonValue(server.session)["audio"_L1]["input"_L1]["turn_detection"_L1].isNull());
    EXPECT_GE(say(), 9600);
    session.endPushToTalk();

    EXPECT_EQ(say(), 0);
    EXPECT_EQ(session.state(), State::Speaking);
    hearOut();
    EXPECT_EQ(speaker.heard, server.sound);
    EXPECT_EQ(answers, QStringList{u"Hello."_s});

    session.setVoice(u"Cedar"_s);
    settle();
    EXPECT_EQ(server.refusals, QStringList());
    session.stop();
    EXPECT_FALSE(microphone.isOpen());
    EXPECT_TRUE(waitUntil([this] { return !server.isConnected(); }));
}

TEST_F(GPTRealtimeSessionTest, hearsWhoeverAnswersAtOnceAndIsSilentAfterAnEmptyHold)
{
    ask();
    hearOut();
    ask();
    hearOut();

    session.beginPushToTalk();
    session.endPushToTalk();
    settle();
    EXPECT_FALSE(speaker.isPlaying());
    EXPECT_EQ(session.state(), State::Listening);
    EXPECT_EQ(lines.last(), u"Too short — hold longer and speak"_s);
    ask();
    hearOut();
    EXPECT_EQ(speaker.heard.size(), 3 * server.sound.size());
}

TEST_F(GPTRealtimeSessionTest, inFullDuplexNeverHearsItself)
{
    session.start(Mode::FullDuplex);
    ASSERT_TRUE(reaches(State::Listening));
    EXPECT_TRUE(Json::text(server.session).contains(R"("threshold":0.4,)"));
    EXPECT_GT(say(), 0);
    server.beginResponse();
    EXPECT_EQ(say(), 0);
    hearOut();
    platform.time().advance(800ms);
    EXPECT_EQ(say(), 0) << "The room's echo";
    platform.time().advance(130ms);
    EXPECT_GT(say(), 0);

    server.beginResponse();
    settle();
    session.cancelCurrentResponse();
    EXPECT_GT(say(), 0);
}

TEST_F(GPTRealtimeSessionTest, aBargeInDropsTheRestOfTheAnswerAndIsHeardAtOnce)
{
    server.replies = {{.words = u"A long story"_s, .staysOpen = true}, {u"Short."_s}};
    ask();
    ASSERT_TRUE(reaches(State::Speaking));
    session.beginPushToTalk();
    server.call(u"open_app"_s, R"({"name":"Ter)");
    EXPECT_GE(say(), 9600);
    EXPECT_EQ(session.state(), State::Listening);
    EXPECT_FALSE(speaker.isPlaying());
    EXPECT_EQ(lines.last(), u"Listening — release Right Super to send"_s);
    session.endPushToTalk();
    hearOut();
    EXPECT_EQ(answers, (QStringList{u"A long story…"_s, u"Short."_s}));
    EXPECT_EQ(tools, QStringList());
    EXPECT_EQ(server.refusals, QStringList());
}

TEST_F(GPTRealtimeSessionTest, aCancelThatOvertakesTheResponseStillSilencesIt)
{
    ask();
    session.cancelCurrentResponse();
    session.endPushToTalk();
    settle();
    EXPECT_EQ(session.state(), State::Listening);
    EXPECT_FALSE(speaker.isPlaying());
    EXPECT_EQ(server.received(u"response.create").size(), 1);
}

TEST_F(GPTRealtimeSessionTest, answersEveryCallOnceAndThenAsksForOneResponse)
{
    server.replies = {{.calls = {{u"read_desktop"_s, "{}"}, {u"bash"_s, "{}"}}, .staysOpen = true},
                      {.calls = {{u"run_agent_task"_s, R"({"task":"a"})"}, {u"read_desktop"_s, "["}}},
                      {u"Done."_s}};
    ask();
    server.send("response.function_call_arguments.done", "call_id", u"call_9"_s); // no name
    server.send("response.function_call_arguments.done", "call_id", u"call_9"_s);
    settle();
    server.refusals.clear();
    EXPECT_EQ(server.received(u"conversation.item.create").size(), 3);
    server.finishResponse();
    settle();
    EXPECT_EQ(session.state(), State::Thinking);
    EXPECT_EQ(server.received(u"response.create").size(), 2);

    platform.time().advance(60s);
    hearOut();
    EXPECT_EQ(tools, (QStringList{u"read_desktop"_s, u"run_agent_task"_s, u"read_desktop"_s}));
    EXPECT_EQ(answers, QStringList{u"Done."_s});
    EXPECT_EQ(server.refusals, QStringList());
}

TEST_F(GPTRealtimeSessionTest, whoSpeaksWhenAToolIsDoneIsHeardToTheEnd)
{
    server.replies = {{.calls = {{u"run_agent_task"_s, R"({"task":"a"})"}}}, {u"Both."_s}};
    session.start(Mode::FullDuplex);
    ASSERT_TRUE(reaches(State::Listening));
    server.beginResponse();
    EXPECT_GT(say(), 0);
    server.send("input_audio_buffer.speech_started");
    for (int quarter = 0; quarter < 4; ++quarter) {
        settle();
        platform.time().advance(15s);
    }
    EXPECT_GT(say(), 0);
    EXPECT_EQ(server.received(u"conversation.item.create").size(), 1);
    server.send("input_audio_buffer.speech_stopped");
    server.beginResponse();
    hearOut();
    EXPECT_EQ(answers, QStringList{u"Both."_s});
    EXPECT_EQ(server.received(u"response.create").size(), 0);
}

TEST_F(GPTRealtimeSessionTest, aNoiseBeforeTheAnswerDoesNotHideTheNextOne)
{
    server.replies = {{.calls = {{u"read_notch_state"_s, "{}"}}}, {.words = u"Both."_s, .staysOpen = true}};
    session.start(Mode::FullDuplex);
    ASSERT_TRUE(reaches(State::Listening));
    server.beginResponse();
    server.send("input_audio_buffer.speech_started");
    server.send("input_audio_buffer.speech_stopped");
    server.beginResponse(); // before the server has read the request for it
    settle();
    server.finishResponse();
    hearOut();
    EXPECT_EQ(answers, QStringList{u"Both."_s});
}

TEST_F(GPTRealtimeSessionTest, whoPausesInASentenceIsHeardToItsEnd)
{
    session.start(Mode::FullDuplex);
    ASSERT_TRUE(reaches(State::Listening));
    for (const QString &begun : {QString(), u"Your garden"_s}) {
        server.replies = {{.words = begun, .staysOpen = true}, {u"In summer, water."_s}};
        server.send("input_audio_buffer.speech_started");
        server.send("input_audio_buffer.speech_stopped");
        server.beginResponse();
        EXPECT_EQ(say() > 0, begun.isEmpty());
        server.send("input_audio_buffer.speech_started"); // may have been sent before the answer began
        server.finishResponse(R"({"status":"cancelled"})");
        EXPECT_GT(say(), 0);
        EXPECT_FALSE(speaker.isPlaying());
        server.send("input_audio_buffer.speech_stopped");
        server.beginResponse();
        hearOut();
        EXPECT_EQ(answers.last(), u"In summer, water."_s);
        platform.time().advance(1s);
    }
    EXPECT_EQ(speaker.heard.size(), 2 * server.sound.size());
    EXPECT_EQ(server.received(u"response.cancel").size(), 0) << "It could hit the next answer";
}

TEST_F(GPTRealtimeSessionTest, aCancelledToolEndsInSilence)
{
    server.replies = {{.calls = {{u"run_agent_task"_s, R"({"task":"a"})"}}}};
    ask();
    settle();
    EXPECT_EQ(session.state(), State::Thinking);
    session.cancelCurrentResponse();
    platform.time().advance(60s);
    settle();
    EXPECT_EQ(server.received(u"conversation.item.create").size(), 1);
    EXPECT_EQ(server.received(u"response.create").size(), 1);
    ask();
    hearOut();
}

TEST_F(GPTRealtimeSessionTest, aFailedReplyStaysOnTheStatusLine)
{
    server.replies = {{.staysOpen = true}};
    ask();
    settle();
    server.finishResponse(R"({"status":"failed","status_details":{"error":{"code":"insufficient_quota"}}})");
    ASSERT_TRUE(reaches(State::Listening));
    platform.time().advance(1s);
    EXPECT_EQ(lines.last(), u"Realtime: insufficient_quota"_s);

    ask();
    settle();
    speaker.unplug();
    ASSERT_TRUE(reaches(State::Listening));
    platform.time().advance(1s);
    EXPECT_EQ(lines.last(), u"The speaker was disconnected"_s);

    ask();
    server.isCutOff = true;
    server.sendError("rate_limit_exceeded", "Slow down.");
    ASSERT_TRUE(reaches(State::Listening));
    EXPECT_EQ(lines.count(u"Realtime: Slow down."_s), 1);
}

TEST_F(GPTRealtimeSessionTest, anOpenConversationEndsWhenItsConnectionIsDead)
{
    session.start(Mode::FullDuplex);
    ASSERT_TRUE(reaches(State::Listening));
    for (int answered = 0; answered < 3; ++answered) {
        platform.time().advance(15s);
        settle();
    }
    EXPECT_EQ(session.state(), State::Listening);
    EXPECT_EQ(lines.last(), u"GPT Realtime listening — speak anytime"_s);
    platform.time().advance(10s);
    EXPECT_EQ(lines.last(), u"OpenAI doesn't answer — check the network"_s);
    EXPECT_EQ(session.state(), State::Listening);
    platform.time().advance(10s);
    EXPECT_EQ(session.state(), State::Error);
    EXPECT_EQ(lines.last(), u"OpenAI doesn't answer — check the network"_s);
}

TEST_F(GPTRealtimeSessionTest, anOpenConversationEndsWhenACallBegins)
{
    for (const bool isInCallBefore : {true, false}) {
        session.start(Mode::FullDuplex);
        ASSERT_TRUE(reaches(State::Listening));
        for (const std::optional<bool> isInCall : {std::optional(isInCallBefore), {}, std::optional(true)}) {
            settle();
            microphone.isInCall = isInCall;
            platform.time().advance(5s);
        }
        EXPECT_EQ(session.isLive(), isInCallBefore);
        session.stop();
    }
}

TEST_F(GPTRealtimeSessionTest, everyFailureClosesAllAndSaysWhy)
{
    QTcpServer mute;
    mute.listen(QHostAddress::LocalHost);
    auto &permissions = platform.use<FakePermissions>(platform.permissions);
    const auto connected = [this] { ASSERT_TRUE(reaches(State::Listening)); };
    const struct { QString line; std::function<void()> before, after; } cases[] = {
        {u"OpenAI Platform key required"_s, [&] { key.set({}); }, [&] { key.set("sk-test"); }},
        {u"No microphone found"_s, [&] { permissions.missing = {Permission::Microphone}; }, [] {}},
        {u"No microphone found"_s, [&] { microphone.failure = {MicrophoneError::NoDevice}; }, [] {}},
        {u"No speaker found"_s, [&] { speaker.isAbsent = true; }, [] {}},
        {u"Realtime: Incorrect API key provided."_s, [&] { server.key = "sk-other"; }, [] {}},
        {u"The connection to OpenAI was lost"_s, [] {}, [&] { connected(), server.drop(); }},
        {u"The microphone was disconnected"_s, [] {}, [&] { connected(), microphone.unplug(); }},
        {u"Realtime: The hour is over."_s,
         [] {},
         [&] {
             connected(), server.sendError("session_expired", "The hour is over.");
             waitUntil([&] { return lines.last() == u"Realtime: The hour is over."_s; }), server.drop();
         }},
        {u"Unauthorized"_s, [] {}, [&] { connected(), server.sendError("", "Unauthorized"); }},
        {u"OpenAI Realtime: Connection refused"_s, [] { ProviderAddresses::current().openAI = u"http://127.0.0.1:1/v1"_s; }, [] {}},
        {u"GPT Realtime handshake timed out"_s,
         [&] { ProviderAddresses::current().openAI = u"http://127.0.0.1:%1/v1"_s.arg(mute.serverPort()); },
         [&] { waitUntil([&] { return mute.hasPendingConnections(); }), platform.time().advance(15s); }},
    };
    for (const auto &[line, before, after] : cases) {
        before();
        session.beginPushToTalk();
        after();
        ASSERT_TRUE(reaches(State::Error)) << line.toStdString();
        EXPECT_EQ(lines.last().left(line.size()), line);
        EXPECT_FALSE(microphone.isOpen() || speaker.isOpen() || session.pttHolding());
        permissions.missing = {};
        microphone.failure.reset();
        speaker.isAbsent = false;
        server.key = "sk-test";
        server.takeOpenAIsPlace();
    }
    ask();
    hearOut();
}
