#include "App/Talk/Sessions/LocalPTTVoiceSession.h"

#include "Dictation/DictationController.h"
#include "Dictation/Talk/TalkTranscriber.h"
#include "Perf/PerfJourney.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Platform/Storage/TraceFile.h"
#include "Voice/Hearing/AudioCaptureService.h"

using namespace Qt::StringLiterals;

static AudioCaptureService &audio()
{
    return DictationController::shared().audio();
}

LocalPTTVoiceSession::LocalPTTVoiceSession() = default;

LocalPTTVoiceSession::~LocalPTTVoiceSession()
{
    dropCapture();
}

void LocalPTTVoiceSession::enter(State state, QStringView statusLine)
{
    m_state = state;
    onStateChange(state);
    onStatusMessage(statusLine.toString());
}

void LocalPTTVoiceSession::start()
{
    m_isActive = true;
    enter(State::Listening, u"Ready — hold Right ⌘, speak, release");
    warmTalkSTT();
}

void LocalPTTVoiceSession::beginPushToTalk()
{
    if (!m_isActive)
        start();
    cancelTurn(u"new-ptt", {});
    dropCapture();
    m_pttHolding = true;
    enter(State::Recording, u"Recording… release when done");

    const auto failure =
        DictationController::shared().talk().startTalkCapture([this](float level) { onMicLevel(level); });
    PerfJourney::end(PerfJourney::ID::TalkArm);
    if (failure) {
        dropCapture();
        enter(State::Listening, u"Mic failed — hold Right ⌘ again");
        return log("PTT begin capture fail "_L1 + failure->errorDescription());
    }
    log(u"PTT begin autoEnd=false capture=type-audio"_s);
    warmConnections();
}

void LocalPTTVoiceSession::endPushToTalk()
{
    if (!std::exchange(m_pttHolding, false))
        return;
    audio().onLevel = {};
    Export exported = audio().stopForTalk();
    const std::stop_token stop = m_turn.renew();
    onMicLevel(0);
    onPTTRelease();
    enter(State::Processing, u"Transcribing…");
    processCapturedWAV(std::move(exported), stop);
}

void LocalPTTVoiceSession::discardPushToTalk()
{
    if (!m_pttHolding)
        return cancelTurn(u"discard", {.notifyComplete = true, .returnToListening = true});
    dropCapture();
    m_turn.stop();
    enter(State::Listening, u"Cancelled — hold Right ⌘ to talk · Esc cancels");
    onUserTranscript({});
    log(u"PTT discard"_s);
}

void LocalPTTVoiceSession::stop()
{
    if (!std::exchange(m_isActive, false))
        return;
    dropCapture();
    cancelTurn(u"stop", {});
    enter(State::Idle, u"Stopped");
    onMicLevel(0);
    log(u"stop"_s);
}

/// Only this session's own: the user may be dictating while a reply is spoken.
void LocalPTTVoiceSession::dropCapture()
{
    if (!std::exchange(m_pttHolding, false))
        return;
    audio().onLevel = {};
    audio().cancel();
}

void LocalPTTVoiceSession::cancelTurn(QStringView reason, AfterCancel after)
{
    m_turn.stop();
    onAudioLevel(0);
    onDismissReview();
    log("cancelTurn reason="_L1 + reason.toString());
    if (after.returnToListening && m_isActive)
        enter(State::Listening, cancelledLine);
    if (after.notifyComplete)
        onTurnComplete();
}

void LocalPTTVoiceSession::log(const QString &message)
{
    const Platform &platform = Platform::current();
    if (!m_logFile)
        m_logFile = std::make_unique<TraceFile>(platform.folders.temporary + "/brillhaven-ptt.log"_L1,
                                                TraceFile::Keeps::Recent);
    m_logFile->append(platform.clock->now().toUTC().toString(Qt::ISODate) + u' ' + message);
    ::log("[LocalPTT] "_L1 + message);
}
