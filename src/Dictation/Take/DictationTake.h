#pragma once

#include "Dictation/Models/DictationPhase.h"
#include "Dictation/Models/EngineChoice.h"
#include "Dictation/Take/DictatedText.h"
#include "Dictation/Take/DictationDelivery.h"
#include "Dictation/Take/TakeStrip.h"
#include "Platform/DelayedWork.h"
#include "Platform/Pending.h"
#include "Voice/Engines/SpeechError.h"
#include "Voice/Hearing/AudioCaptureError.h"

/// One dictation, from the key's press to the text in its place. Several may be under way: each is recognized after the
/// one spoken before it, and typed after it. To end this object cancels it: the microphone closes, the recording goes,
/// and nothing more is typed or shown.
class DictationTake
{
public:
    /// `former` is the one spoken before, if there is any.
    DictationTake(DictationController &dictation, const DictationTake *former);
    ~DictationTake();
    DictationTake(const DictationTake &) = delete;
    DictationTake &operator=(const DictationTake &) = delete;

    QCoro::Task<> press(std::optional<double> pressedAt);
    void release();
    /// The recognizer takes far too long.
    bool isHanging() const;
    /// Cancels it if it hangs, but keeps its recording.
    void stopWaiting();
    /// The user has pressed Return there: it comes behind the text.
    void sendChat() { m_mustSendChat = true; }
    /// The user types or clicks.
    void noteTyping() { m_hasUserTyped = !isHeld(); }
    bool hasUserTyped() const { return m_hasUserTyped; }
    /// He types in the island's chat, and will send that himself, also if he turns to another window now.
    void noteTypingInChat() { m_isChatHis = !isHeld(); }
    bool isForChat() const { return m_destination.localInsert == PressToTypeLocalInsert::IslandChat; }
    bool isForOtherProgram() const { return !m_destination.localInsert; }
    /// The key is still down.
    bool isHeld() const { return m_stage == Stage::Pressed || m_stage == Stage::Recording; }
    bool isOver() const { return m_stage == Stage::Over; }
    DictationPhase phase() const;
    const TakeStrip &strip() const { return m_strip; }

    // From the microphone, which also serves spoken turns.
    void noteCaptureReady();
    void notePartial(const QString &text);
    void noteInterruption(const AudioCaptureError &error);

private:
    enum class Stage { Pressed, Recording, Working, Over };

    std::optional<PressToTypeLocalInsert> resolvePressToTypeDestination() const;
    QCoro::Task<> lookUpPlace();
    QCoro::Task<> confirmPlace();
    QCoro::Task<> knowPlace();
    void refuse(const QString &status, const QString &message);
    void record(std::optional<double> pressedAt);

    bool isChatGoingOn() const;
    QCoro::Task<> runPipeline(EngineChoice choice, DictatedText::Treatment treatment, WantPaste wantPaste);
    QCoro::Task<std::optional<QString>> hear(EngineChoice choice, DictationMode mode, std::stop_token stop);
    QCoro::Task<std::optional<DictatedText::Prepared>> write(QString heard, DictatedText::Treatment treatment,
                                                             std::stop_token stop);
    QCoro::Task<> endWithoutWords(std::stop_token stop);
    void failToHear(const SpeechError &error);
    QString articulated(const QString &text);
    /// The last step of every take.
    void finish();
    void fail(const TakeStrip::Problem &problem);

    DictationController &m_dictation;
    TakeStrip m_strip;
    DelayedWork m_showing;
    Stage m_stage = Stage::Pressed;
    bool m_isArticulating = false;
    DictationDelivery::Destination m_destination;
    std::optional<QCoro::Task<>> m_placeLookup; ///< until somebody has waited for it
    QString m_rewriteSourceText;
    QString m_wavPath;
    bool m_isOnlyCopied = false; ///< spoken so long ago that the tap may have meant something else
    bool m_isInterrupted = false;
    bool m_mustSendChat = false;
    bool m_hasUserTyped = false; ///< since the key came up
    bool m_isChatHis = false;
    Clock::Duration m_pressedAt{}, m_releasedAt{};
    const Pending<bool> m_isHeard, m_isFinished; ///< the next take waits for these
    std::optional<Pending<bool>> m_formerHeard, m_formerFinished;
    StopScope m_life;
};
