#include "Voice/Speaking/StreamingTTS.h"

#include "Settings/VoiceSettings.h"
#include "Voice/Speaking/AnnouncementSpeaker.h"
#include "Voice/Speaking/Services/ReadAloudProtocol.h"
#include "Voice/Speaking/SpeculativeTTS.h"
#include "Voice/Speaking/SpeechEarcon.h"
#include "Voice/Speaking/VoicePreviewPlayer.h"

#include "BackgroundWork.h"
#include "FakeMicrophone.h"
#include "FakeSpeaker.h"
#include "SpeechServer.h"
#include "TestCredentials.h"

#include <QUrlQuery>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

struct Speaking : TestCredentials
{
    FakeSpeaker &speaker = platform.use<FakeSpeaker>(platform.speaker);
    FakeSystemVoice &systemVoice = platform.use<FakeSystemVoice>(platform.systemVoice);
    SpeechServer edge;
    QStringList statuses;
    float level = 0;
    StopScope turn;

    ~Speaking() override
    {
        turn.stop();
        finishBackgroundWork(QObject());
    }

    QCoro::Task<std::optional<QString>> speak(const QString &text)
    {
        speaker.heard.clear();
        return StreamingTTS::speak({.text = text,
                                    .onLevel = [this](float now) { level = now; },
                                    .onStatus = [this](const QString &line) { statuses << line; }},
                                   turn.renew());
    }
    void chooseOpenAI(const QUrl &server)
    {
        write(".brillhaven/openai.env", "OPENAI_API_KEY=sk-0123456789abcdefghijwxyz\n");
        BrillhavenSettings::openTTSProfile.set(BrillhavenSettings::OpenTTSProfile::OpenAI);
        ProviderAddresses::current().openAI = server.toString() + u"v1"_s;
    }
};

} // namespace

TEST_F(Speaking, saysTheSpokenPartClauseByClauseAndEndsWhenItWasHeard)
{
    speaker.isHeld = true;
    auto speech = speak(u"It's <b> & done. Two failed!"_s);
    ASSERT_TRUE(waitUntil([&] { return speaker.waiting() == 2 * SpeechServer::soundSize; }));
    edge.texts.sort();
    EXPECT_EQ(edge.texts, QStringList({u"It&apos;s &lt;b&gt; &amp; done."_s, u"Two failed!"_s}));
    EXPECT_EQ(edge.voices.first(), u"en-US-EmmaMultilingualNeural"_s);
    EXPECT_EQ(level, 0) << "the lips wait for the sound";

    speaker.play(6000);
    EXPECT_GT(level, 0.2);
    EXPECT_FALSE(speech.isReady());
    speaker.play();
    EXPECT_EQ(wait(std::move(speech)), std::nullopt);
    EXPECT_EQ(level, 0);
    EXPECT_TRUE(statuses.isEmpty() && !speaker.isOpen());
}

TEST_F(Speaking, theSystemVoiceStepsInForAnyFaultAndSaysSoOnce)
{
    using enum SpeechServer::Manner;
    for (const auto manner : {SendsNoise, SendsNothing, BreaksOff}) {
        edge.manner = manner;
        const QString text = u"Fault number %1 it is."_s.arg(manner);
        EXPECT_EQ(wait(speak(text)), std::nullopt);
        EXPECT_TRUE(speaker.heard.endsWith(FakeSystemVoice::soundOf(text))) << manner;
    }
    EXPECT_EQ(statuses, QStringList(u"Edge TTS isn't answering — speaking with the system voice"_s));

    edge.manner = Answers;
    wait(speak(u"Back again."_s));
    EXPECT_EQ(speaker.heard.size(), SpeechServer::soundSize);
    ProviderAddresses::current().readAloud = u"http://127.0.0.1:1"_s;
    wait(speak(u"One. Two. Three. Four. Five."_s));
    EXPECT_EQ(speaker.heard, FakeSystemVoice::soundOf(u"One.Two.Three.Four.Five."_s));
    EXPECT_EQ(statuses.size(), 2);

    platform.systemVoice = std::make_unique<SystemVoice>();
    EXPECT_EQ(wait(speak(u"Nobody."_s)), u"Couldn't speak — no voice is available"_s);
    EXPECT_EQ(statuses.size(), 3);
}

TEST_F(Speaking, aServiceThatStallsIsWaitedForOnlyOnce)
{
    edge.manner = SpeechServer::Stalls;
    auto speech = speak(u"Slow."_s);
    ASSERT_TRUE(waitUntil([&] { return edge.texts.size() == 1; }));
    platform.time().advance(4s);
    wait(std::move(speech));
    wait(speak(u"Quick."_s));
    EXPECT_EQ(systemVoice.texts(), QStringList({u"Slow."_s, u"Quick."_s}));

    edge.manner = SpeechServer::Answers;
    platform.systemVoice = std::make_unique<SystemVoice>(); // knows English only
    wait(speak(u"你好。"_s));
    wait(speak(u"Later."_s));
    EXPECT_EQ(edge.texts, QStringList({u"Slow."_s, u"你好。"_s, u"Later."_s}));
}

TEST_F(Speaking, aRefusedTokenIsMadeAnewWithTheServersTime)
{
    const TestServer server({{.status = "403 Forbidden", .headers = "Date: Fri, 15 Jan 2027 07:59:59 GMT\r\n"}});
    ProviderAddresses::current().readAloud = server.url().toString().chopped(1);
    wait(speak(u"Hello."_s));
    ASSERT_EQ(server.requests().size(), 3);
    const TestRequest again = server.requests().last();
    EXPECT_EQ(QUrlQuery(QUrl::fromEncoded(again.path)).queryItemValue(u"Sec-MS-GEC"_s),
              u"8DD724B1AF1AEBDA-7EAB32704E1EBDC4C7D8109CC130E2B31826441D7C07CA6E8118FBCE8902837E"_s);
    EXPECT_EQ(again.headers["origin"], ReadAloudProtocol::origin.toLatin1());
    EXPECT_EQ(systemVoice.texts(), QStringList(u"Hello."_s));
}

TEST_F(Speaking, aStopSilencesAtOnceAndHangsUp)
{
    speaker.isHeld = true;
    auto speech = speak(u"A long story."_s);
    ASSERT_TRUE(waitUntil([&] { return speaker.isPlaying(); }));
    turn.stop();
    EXPECT_FALSE(speaker.isOpen());
    EXPECT_EQ(wait(std::move(speech)), std::nullopt);

    edge.manner = SpeechServer::Stalls;
    speech = speak(u"Another."_s);
    ASSERT_TRUE(waitUntil([&] { return edge.texts.size() == 2; }));
    turn.stop();
    EXPECT_TRUE(waitUntil([&] { return edge.connections() == 0; }));
    EXPECT_TRUE(statuses.isEmpty() && systemVoice.texts().isEmpty());
}

TEST_F(Speaking, aSpeakerThatIsMissingOrLostIsReported)
{
    speaker.isAbsent = true;
    EXPECT_EQ(wait(speak(u"Hello."_s)), SpeakerError().sentence);
    EXPECT_TRUE(edge.texts.isEmpty());

    speaker.isAbsent = false;
    speaker.isHeld = true;
    auto speech = speak(u"Hello."_s);
    ASSERT_TRUE(waitUntil([&] { return speaker.isPlaying(); }));
    speaker.play(3000);
    speaker.unplug();
    EXPECT_EQ(wait(std::move(speech)), u"The speaker was disconnected"_s);
    EXPECT_EQ(statuses.size(), 2);
    EXPECT_EQ(level, 0);
}

TEST_F(Speaking, theFirstSentenceOfAStreamIsSynthesizedEarlyAndOnce)
{
    SpeculativeTTS::beginTurn();
    SpeculativeTTS::abandon();
    SpeculativeTTS::feed(u"Let me look. "_s);

    SpeculativeTTS::beginTurn();
    for (const QString &piece : {u"SPEAK: All **te"_s, u"sts** pass. Sh"_s, u"ip it. "_s})
        SpeculativeTTS::feed(piece);
    ASSERT_TRUE(waitUntil([&] { return edge.texts.size() == 1; }));
    wait(speak(u"All tests pass. Ship it."_s));
    EXPECT_EQ(edge.texts, QStringList({u"All tests pass."_s, u"Ship it."_s}));
    EXPECT_EQ(speaker.heard.size(), 2 * SpeechServer::soundSize);
}

TEST_F(Speaking, openAIStreamsItsSamplesAndEdgeStepsInForIt)
{
    const TestServer server({{.pieces = {"abc", "defgh", "i"}},
                             {.headers = "Content-Type: text/html\r\n", .pieces = {"<html>"}},
                             {.status = "401 Unauthorized", .pieces = {"{}"}}});
    chooseOpenAI(server.url());
    wait(speak(u"Hello."_s));
    EXPECT_EQ(speaker.heard, SpeechEarcon::pcm() + "abcdefgh");
    const TestRequest request = server.requests().first();
    EXPECT_EQ(request.path, "/v1/audio/speech");
    EXPECT_EQ(request.headers["authorization"], "Bearer sk-0123456789abcdefghijwxyz");
    EXPECT_EQ(request.body, R"({"input":"Hello.","model":"gpt-4o-mini-tts","response_format":"pcm","voice":"nova"})");

    for (const QString &text : {u"A page."_s, u"A wrong key."_s}) {
        wait(speak(text));
        EXPECT_EQ(speaker.heard.size(), SpeechEarcon::pcm().size() + SpeechServer::soundSize);
    }
    EXPECT_EQ(statuses, QStringList(u"OpenAI TTS isn't answering — speaking with Edge TTS"_s));

    const qsizetype asked = server.requests().size();
    wait(speak(u"Refused a moment ago."_s));
    EXPECT_EQ(server.requests().size(), asked);
    write(".brillhaven/openai.env", "OPENAI_API_KEY=sk-anotherkey0123456789abc\n");
    wait(speak(u"Another key."_s));
    EXPECT_GT(server.requests().size(), asked);
}

TEST_F(Speaking, openAIGoesOverRealtimeOnceItsSpeechModelIsGone)
{
    TestServer http({{.status = "404 Not Found", .pieces = {R"({"error":{"code":"model_not_found"}})"}}});
    chooseOpenAI(http.url());
    wait(speak(u"First."_s));
    ASSERT_EQ(http.requests().size(), 2);
    EXPECT_EQ(http.requests().last().path, "/v1/realtime?model=gpt-realtime-2.1-mini");

    QWebSocketServer realtime({}, QWebSocketServer::NonSecureMode);
    ASSERT_TRUE(realtime.listen(QHostAddress::LocalHost));
    ProviderAddresses::current().openAI = u"http://127.0.0.1:%1/v1"_s.arg(realtime.serverPort());
    QJsonValue asked;
    QObject::connect(&realtime, &QWebSocketServer::newConnection, [&] {
        QWebSocket *socket = realtime.nextPendingConnection();
        socket->setParent(&realtime);
        socket->sendTextMessage(uR"({"type":"session.created"})"_s);
        QObject::connect(socket, &QWebSocket::textMessageReceived, [&asked, socket](const QString &event) {
            asked = Json::parse(event.toUtf8())["response"_L1];
            socket->sendTextMessage(uR"({"type":"response.output_audio.delta","delta":"YWJjZA=="})"_s);
            socket->sendTextMessage(uR"({"type":"response.done","response":{"status":"completed"}})"_s);
        });
    });
    platform.time().advance(1min); // until then a service that refused is spared
    wait(speak(u"Second."_s));
    EXPECT_EQ(speaker.heard, SpeechEarcon::pcm() + "abcd");
    EXPECT_EQ(asked["audio"_L1]["output"_L1]["voice"_L1].toString(), u"marin"_s);
    EXPECT_EQ(asked["input"_L1][0]["content"_L1][0]["text"_L1].toString(), u"Second."_s);
}

TEST_F(Speaking, anAnnouncementReplacesTheOneBeforeUnlessItIsBlockedOrMuted)
{
    using State = AnnouncementSpeaker::State;
    AnnouncementSpeaker announcer;
    bool isBlocked = true;
    QList<State> states;
    QStringList shown;
    announcer.isBlocked = [&] { return isBlocked; };
    announcer.onStateChange = [&](State state) { states << state; };
    announcer.onAssistantTranscript = [&](const QString &text) { shown << text; };

    announcer.speakAnnouncement(u"Blocked."_s);
    isBlocked = false;
    announcer.speakAnnouncement(u"Old."_s);
    announcer.speakAnnouncement(u"**New**."_s);
    ASSERT_TRUE(waitUntil([&] { return announcer.state() == State::Idle; }));
    EXPECT_EQ(speaker.heard.size(), SpeechServer::soundSize);
    EXPECT_EQ(states, QList({State::Speaking, State::Idle}));

    announcer.speakAnnouncement(u"Cancelled."_s);
    announcer.cancel();
    BrillhavenSettings::spokenRepliesEnabled.set(false);
    announcer.speakAnnouncement(u"Muted."_s);
    EXPECT_TRUE(announcer.state() == State::Idle && !speaker.isOpen());
    EXPECT_EQ(shown, QStringList({u"Old."_s, u"**New**."_s, u"Cancelled."_s}));
}

TEST_F(Speaking, whatNobodyAskedForAloudIsOnlyShownDuringACall)
{
    platform.use<FakeMicrophone>(platform.microphone).isInCall = true;
    AnnouncementSpeaker announcer;
    QStringList shown;
    announcer.onAssistantTranscript = [&](const QString &text) { shown << text; };
    announcer.speakNext(u"Reminder: call the lawyer."_s);
    announcer.speakNext(u"Timer done."_s);
    EXPECT_EQ(shown.size(), 2);
    EXPECT_EQ(announcer.state(), AnnouncementSpeaker::State::Idle);
    EXPECT_TRUE(speaker.heard.isEmpty() && !speaker.isOpen());
    announcer.speakAnnouncement(u"It is five."_s, AnnouncementSpeaker::AskedAloud::Yes);
    ASSERT_TRUE(waitUntil([&] { return announcer.state() == AnnouncementSpeaker::State::Idle; }));
    EXPECT_EQ(speaker.heard.size(), SpeechServer::soundSize);
}

TEST_F(Speaking, aPreviewTogglesAndNoOtherVoiceStepsInForIt)
{
    VoicePreviewPlayer &previews = VoicePreviewPlayer::shared();
    QStringList states;
    previews.onStateChange = [&](const std::optional<QString> &voice) { states << voice.value_or(u"-"_s); };
    QStringList reasons;
    previews.onFailure = [&](const QString &reason) { reasons << reason; };
    const QString ava = u"en-US-AvaNeural"_s;

    previews.playEdge(ava);
    ASSERT_TRUE(waitUntil([&] { return states.size() == 2; }));
    EXPECT_EQ(edge.texts, QStringList(u"Hi, I&apos;m Ava (en-US). This is Edge TTS in Brillhaven."_s));
    previews.playEdge(ava);
    previews.playEdge(ava);
    EXPECT_FALSE(speaker.isOpen());
    previews.play(u"nova"_s);
    EXPECT_EQ(reasons, QStringList(u"No sample of Nova: OpenAI's voices need a Platform key"_s));

    edge.manner = SpeechServer::SendsNothing;
    previews.playEdge(u"xx"_s);
    ASSERT_TRUE(waitUntil([&] { return states.size() == 6; }));
    EXPECT_EQ(states.join(u' '), u"%1 - %1 - xx -"_s.arg(ava));
    EXPECT_EQ(reasons.size(), 2);
    EXPECT_TRUE(systemVoice.texts().isEmpty());
}
