#pragma once

#include "Voice/Speaking/RealtimeAudioPlayer.h"
#include "Voice/Speaking/SpeechClip.h"

#include <coroutine>
#include <deque>

/// Plays clauses one after the other without a gap: the next ones are synthesized while one is heard. When a voice fails,
/// the next in line says that clause again, and the rest.
class SpeechQueue : public QObject
{
public:
    struct Script
    {
        QStringList clauses;
        QList<SpeechVoice> voices;
        std::unique_ptr<SpeechClip> primed = {}; ///< used if it is the first clause in the first voice
        QByteArray earcon = {}; ///< played beside the opening
        std::function<void(float level)> onLevel = {};
        std::function<void(const SpeechClip &)> onSpeaking = {}; ///< whenever a clip has grown or is complete
    };

    /// Ends when all was heard, with a sentence if some of it could not be. A stop silences it at once. The task is
    /// resumed by the event loop, never inside a callback.
    static QCoro::Task<std::optional<QString>> play(Script script, std::stop_token stop);

private:
    explicit SpeechQueue(Script script) : m_script(std::move(script)) {}

    void begin();
    void synthesizeAhead();
    void advance();
    void passOn(const SpeechClip &clip);
    void endOnceHeard();
    void end(std::optional<QString> failure);

    Script m_script;
    std::deque<std::unique_ptr<SpeechClip>> m_clips; ///< for the first of the clauses that are left
    qsizetype m_passedOn = 0; ///< bytes of the first clip that the player has
    RealtimeAudioPlayer m_player;
    RealtimeAudioPlayer m_earconPlayer;
    std::optional<QString> m_failure;
    bool m_isOver = false;
    std::coroutine_handle<> m_waiting;
};
