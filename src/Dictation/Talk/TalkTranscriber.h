#pragma once

#include "Platform/StopScope.h"
#include "Voice/Hearing/AudioCaptureError.h"

#include <QCoroTask>

#include <functional>
#include <optional>

class DictationController;

/// Lends dictation's microphone and engines to spoken turns: no phase, no overlay, no history.
class TalkTranscriber
{
public:
    explicit TalkTranscriber(DictationController &dictation) : m_dictation(dictation) {}

    struct Listener
    {
        std::function<void(float)> onLevel;
        std::function<void(const QString &)> onLost; ///< the microphone went away
    };

    /// In place of whatever is being recorded; answers with the failure, if there is one. The caller ends the capture.
    [[nodiscard]] std::optional<AudioCaptureError> startTalkCapture(Listener listener);
    /// None if nothing was recognised. The file stays the caller's.
    [[nodiscard]] QCoro::Task<std::optional<QString>> transcribeTalkWAV(QString wavPath, std::stop_token stop);

    /// Why the last transcription failed.
    const std::optional<QString> &lastTalkSTTError() const { return m_lastTalkSTTError; }

private:
    DictationController &m_dictation;
    std::optional<QString> m_lastTalkSTTError;
    StopScope m_life;
};
