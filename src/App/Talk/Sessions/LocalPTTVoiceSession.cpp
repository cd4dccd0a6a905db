#include "App/Talk/Sessions/LocalPTTVoiceSession.h"

#include "Agent/Inspector/BrainInspectorLog.h"
#include "Dictation/DictationController.h"
#include "Dictation/Talk/TalkTranscriber.h"
#include "Settings/VoiceSettings.h"
#include "Settings/WakePhraseUtil.h"
#include "Voice/Hearing/AudioCaptureService.h"

using namespace Qt::StringLiterals;

constexpr double shortestHoldSeconds = 0.25;
constexpr qsizetype fewestSamples = 4000;
constexpr double recognizerRate = 16000;
constexpr int mostWakePhrases = 3;

static AudioCaptureService &audio()
{
    return DictationController::shared().audio();
}

LocalPTTVoiceSession::LocalPTTVoiceSession()
    : HeldTalkSession({.name = u"LocalPTT",
                       .recording = u"Recording… release when done",
                       .nothingHeard = u"Didn't catch that — hold {talk}, speak clearly, release"})
{
}

LocalPTTVoiceSession::~LocalPTTVoiceSession()
{
    if (pttHolding())
        dropRecording();
}

void LocalPTTVoiceSession::openRecorder()
{
    const auto failure = DictationController::shared().talk().startTalkCapture(
        {.onLevel = [this](float level) { onMicLevel(level); },
         .onLost = onStatusMessage}); // what was said until then is seen to at the release
    if (!failure)
        return log(u"PTT begin autoEnd=false capture=type-audio"_s);
    log("PTT begin capture fail "_L1 + failure->errorDescription());
    const bool hasMicrophone = failure->kind != AudioCaptureError::NoInputDevice;
    abortHold(hasMicrophone ? u"Mic failed — hold {talk} again"_s
                            : u"No microphone found. Connect one, then hold {talk} again."_s);
}

QCoro::Task<HeldTalkSession::Take> LocalPTTVoiceSession::closeRecorder(std::stop_token stop)
{
    audio().onLevel = {};
    const TalkCaptureExport take = (co_await audio().stopForTalk()).value_or(TalkCaptureExport());
    if (stop.stop_requested())
        co_return Take{take.url};

    log(u"PTT end samples=%1 sec=%2 peak=%3 autoEnd=false"_s.arg(take.nativeSampleCount)
            .arg(take.seconds, 0, 'f', 2)
            .arg(take.peak, 0, 'f', 4));
    QString problem = take.interruption;
    if (problem.isEmpty() && take.seconds < shortestHoldSeconds) { // a slow microphone begins late
        problem = nothingHeard();
    } else if (problem.isEmpty() && take.isSilent()) {
        problem = AudioCaptureError{AudioCaptureError::Silent}.errorDescription();
    } else if (problem.isEmpty() && take.sampleCount16k < fewestSamples) {
        const double seconds = double(take.sampleCount16k) / recognizerRate;
        log(u"short utterance %1s — skip STT"_s.arg(seconds, 0, 'f', 3));
        BrainInspectorLog::shared().noteSuppressed(u"Short utterance %1s — not sent to STT"_s.arg(seconds, 0, 'f', 2));
        problem = u"Didn't catch that — hold a bit longer"_s;
    }
    if (problem.isEmpty())
        co_return Take{take.url};
    AudioCaptureService::removeRecording(take.url);
    co_return Take{{}, problem};
}

void LocalPTTVoiceSession::dropRecording()
{
    audio().onLevel = {};
    audio().cancel();
}

QString LocalPTTVoiceSession::understood(const QString &heard) const
{
    return HeldTalkSession::understood(stripWakePhrases(heard));
}

QString LocalPTTVoiceSession::stripWakePhrases(const QString &text)
{
    const QStringList phrases = WakePhraseUtil::expandedPhrases(BrillhavenSettings::wakePhrases());
    QString rest = text.trimmed();
    for (int pass = 0; pass < mostWakePhrases; ++pass) {
        const QString padded = rest + u' ';
        const auto found = std::ranges::find_if(phrases, [&padded](const QString &phrase) {
            return padded.startsWith(phrase + u' ', Qt::CaseInsensitive);
        });
        if (found == phrases.end())
            break;
        rest = rest.mid(found->size()).trimmed();
        while (!rest.isEmpty() && QStringView(u".,!?:;").contains(rest.front()))
            rest = rest.mid(1).trimmed();
    }
    return rest;
}
