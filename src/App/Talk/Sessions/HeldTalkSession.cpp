#include "App/Talk/Sessions/HeldTalkSession.h"

#include "Dictation/DictationController.h"
#include "Dictation/DictationSettings.h"
#include "Dictation/Services/EngineReadiness.h"
#include "Dictation/Services/SpeechEngines.h"
#include "Perf/PerfJourney.h"
#include "Platform/Log.h"
#include "Platform/Network/Http.h"
#include "Platform/Platform.h"
#include "Platform/Storage/TraceFile.h"
#include "Settings/HotkeySettings.h"
#include "Settings/ProviderAddresses.h"
#include "Voice/Brains/ChatCompletionsClient.h"
#include "Voice/Credentials/APIKeyStore.h"
#include "Voice/Speaking/Services/EdgeTTSClient.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

static TranscriptionEngine engine()
{
    return DictationController::shared().settings().transcriptionEngine();
}

static void warmOpenAITTSConnection()
{
    if (const auto key = APIKeyStore::openAIAPIKey()) {
        std::ignore = Http::send({.url = QUrl(ProviderAddresses::current().openAI + "/models"_L1),
                                  .headers = {{"Authorization", "Bearer " + key->toUtf8()}},
                                  .limit = 2s},
                                 {});
    }
}

HeldTalkSession::HeldTalkSession(const Lines &lines) : m_lines(lines) {}

HeldTalkSession::~HeldTalkSession() = default;

void HeldTalkSession::enter(State state, QStringView statusLine)
{
    m_state = state;
    onStateChange(state);
    if (!statusLine.isEmpty())
        onStatusMessage(BrillhavenSettings::withHotkeys(statusLine));
}

void HeldTalkSession::start()
{
    m_isActive = true;
    enter(State::Listening, u"Ready — hold {talk}, speak, release");
    warmTalkSTT();
}

void HeldTalkSession::beginPushToTalk()
{
    if (!m_isActive)
        start();
    cancelTurn(u"new-ptt", NotifyComplete::No);
    dropHold();
    enter(State::Recording, m_lines.recording);
    openRecorder();
    PerfJourney::end(PerfJourney::ID::TalkArm);
    if (pttHolding())
        warmConnections();
}

void HeldTalkSession::endPushToTalk()
{
    if (!pttHolding())
        return;
    const std::stop_token stop = m_turn.renew();
    QCoro::Task<Take> recording = closeRecorder(stop);
    onMicLevel(0);
    onPTTRelease();
    enter(State::Processing, u"Transcribing…");
    hear(std::move(recording), stop);
}

QCoro::Task<HeldTalkSession::Take> HeldTalkSession::finished(Take take)
{
    co_return take;
}

void HeldTalkSession::hearRecording(const QString &wavPath)
{
    if (!m_isActive)
        start();
    dropHold();
    const std::stop_token stop = m_turn.renew();
    onPTTRelease();
    enter(State::Processing, u"Transcribing…");
    hear(finished({wavPath}), stop);
}

void HeldTalkSession::discardPushToTalk(QStringView statusLine)
{
    if (!pttHolding())
        return cancelTurn(u"discard", NotifyComplete::Yes);
    dropHold();
    enter(State::Listening, statusLine);
    onUserTranscript({});
    log(u"PTT discard"_s);
}

void HeldTalkSession::abortHold(const QString &problem)
{
    if (!pttHolding())
        return;
    dropHold();
    log("PTT ended: "_L1 + problem);
    onError(problem);
    onUnheard(problem);
    enter(State::Listening, problem); // the key is still down, so whoever waits for its release goes on to do so
}

/// Only this session's own recording: the user may be dictating while a reply is spoken.
void HeldTalkSession::dropHold()
{
    if (pttHolding())
        dropRecording();
    m_turn.stop();
}

void HeldTalkSession::cancelTurn(QStringView reason, NotifyComplete notify)
{
    m_turn.stop();
    m_isReviewing = false;
    onAudioLevel(0);
    onDismissReview();
    log("cancelTurn reason="_L1 + reason.toString());
    if (notify == NotifyComplete::No)
        return;
    if (m_isActive && !pttHolding())
        enter(State::Listening, cancelledLine);
    onTurnComplete();
}

void HeldTalkSession::stop()
{
    if (!std::exchange(m_isActive, false))
        return;
    dropHold();
    cancelTurn(u"stop", NotifyComplete::No);
    enter(State::Idle, u"Stopped");
    onMicLevel(0);
}

QString HeldTalkSession::engineName()
{
    return Cases::rawValue(engine());
}

void HeldTalkSession::warmTalkSTT()
{
    const DictationController &dictation = DictationController::shared();
    if (engine() == TranscriptionEngine::Whisper)
        dictation.readiness().warmWhisper();
    else
        dictation.engines()->warm(dictation.settings().engineChoice());
}

void HeldTalkSession::warmConnections()
{
    ChatCompletionsClient::warmConnection();
    EdgeTTSClient::warm();
    warmOpenAITTSConnection();
}

void HeldTalkSession::log(const QString &message)
{
    const Platform &platform = Platform::current();
    if (!m_logFile)
        m_logFile = std::make_unique<TraceFile>(platform.folders.temporary + "/brillhaven-ptt.log"_L1);
    m_logFile->append(platform.clock->now().toUTC().toString(Qt::ISODate) + u' ' + message);
    ::log(u"[%1] %2"_s.arg(m_lines.name, message));
}
