#include "Dictation/Talk/TalkTranscriber.h"

#include "Dictation/DictationController.h"
#include "Dictation/DictationSettings.h"
#include "Dictation/Services/RecognitionChain.h"
#include "Dictation/Talk/TalkReview.h"
#include "Platform/Log.h"
#include "Voice/Engines/DictationLanguage.h"
#include "Voice/Hearing/AudioCaptureService.h"

using namespace Qt::StringLiterals;

std::optional<AudioCaptureError> TalkTranscriber::startTalkCapture(Listener listener)
{
    if (m_dictation.phase() == DictationPhase::Recording) {
        m_dictation.review().cancelApproval(); // else `cancelDictation` would only close the review
        m_dictation.cancelDictation();
    }
    AudioCaptureService &audio = m_dictation.audio();
    if (!audio.isIdle())
        audio.cancel();
    audio.onLevel = std::move(listener.onLevel);

    const DictationSettings &settings = m_dictation.settings();
    const auto started = audio.start({.speechLocale = DictationLanguage::speechLocale(settings.language()),
                                      .voiceIsolation = settings.voiceIsolation(),
                                      .onLost = std::move(listener.onLost)});
    return started ? std::nullopt : std::optional(started.error());
}

QCoro::Task<std::optional<QString>> TalkTranscriber::transcribeTalkWAV(QString wavPath, std::stop_token stop)
{
    m_lastTalkSTTError.reset();
    const std::stop_token life = m_life.token();
    const RecognitionChain::Request request{.choice = m_dictation.settings().engineChoice(),
                                            .wavPath = wavPath,
                                            .onFallback = [this, life](const QString &line) {
                                                if (!life.stop_requested())
                                                    m_dictation.setStatusText(line);
                                            }};
    const Transcription heard = co_await RecognitionChain::transcribe(m_dictation.engines(), request, stop);
    if (heard || heard.error().kind == SpeechError::EmptyOutput) { // silence is no failure
        const QString text = heard ? heard->trimmed() : QString();
        co_return text.isEmpty() ? std::nullopt : std::optional(text);
    }
    if (!life.stop_requested())
        m_lastTalkSTTError = heard.error().sentence;
    log(u"[Dictation] Talk STT failed (%1): %2"_s.arg(Cases::rawValue(request.choice.engine), heard.error().sentence));
    co_return std::nullopt;
}
