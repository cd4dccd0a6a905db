#pragma once

#include "Dictation/Models/EngineChoice.h"
#include "Dictation/Take/DictatedText.h"
#include "Dictation/Take/DictationDelivery.h"
#include "Voice/Hearing/AudioCaptureError.h"

/// One dictation, from the key's press to the text in its place. To end this object cancels it: the microphone closes,
/// the recording goes, and nothing more is typed or shown.
class DictationTake
{
public:
    explicit DictationTake(DictationController &dictation) : m_dictation(dictation) {}
    ~DictationTake();
    DictationTake(const DictationTake &) = delete;
    DictationTake &operator=(const DictationTake &) = delete;

    QCoro::Task<> press(std::optional<double> pressedAt);
    void release();
    /// The key is still down.
    bool isHeld() const { return m_stage != Stage::Released; }

    // From the microphone, which also serves spoken turns.
    void noteCaptureReady();
    void notePartial(const QString &text);
    void noteInterruption(const AudioCaptureError &error);

private:
    enum class Stage { Pressed, Recording, Released };

    std::optional<PressToTypeLocalInsert> resolvePressToTypeDestination() const;
    QCoro::Task<> lookUpTarget();
    void record(std::optional<double> pressedAt);
    void reportProblem(const QString &status, const QString &message);
    void refuse(const QString &status, const QString &message);

    QCoro::Task<> runPipeline(EngineChoice choice, DictatedText::Treatment treatment, WantPaste wantPaste);
    QString articulated(const QString &text);
    void fail(const QString &status, const QString &description, Clock::Duration linger);

    DictationController &m_dictation;
    Stage m_stage = Stage::Pressed;
    DictationDelivery::Destination m_destination;
    std::optional<QCoro::Task<>> m_targetLookup; ///< until somebody has waited for it
    QString m_rewriteSourceText;
    QString m_wavPath;
    bool m_isInterrupted = false;
    StopScope m_life;
};
