/*
 * Speaks a script's clauses through one player while up to three clips are held ahead. play()
 * keeps the queue in its coroutine frame and sleeps until end() has run. After begin(), advance()
 * runs whenever a clip changes: it passes on new sound, drops finished clauses and moves to the
 * next voice on an error. Clips match the leading clauses in the first voice left, so a script
 * with clauses needs at least one voice.
 */
#include "Voice/Speaking/SpeechQueue.h"

#include "Platform/Facilities/ScreenLock.h"
#include "Voice/Speaking/SpeechVoices.h"

#include <QCoreApplication>

using namespace Qt::StringLiterals;

static constexpr qsizetype clipsAtOnce = 3;

QCoro::Task<std::optional<QString>> SpeechQueue::play(Script script, std::stop_token stop)
{
    struct End
    {
        SpeechQueue &queue;
        // begin() may already have ended the queue, for instance when the player can't start.
        // Nothing would wake a coroutine that went to sleep after that.
        bool await_ready() const { return queue.m_isOver; }
        void await_suspend(std::coroutine_handle<> waiting) const { queue.m_waiting = waiting; }
        void await_resume() const {}
    };

    if (stop.stop_requested() || ScreenLock::shared().isOn())
        co_return std::nullopt;
    SpeechQueue queue(std::move(script));
    const std::stop_callback cancel(stop, [&queue] {
        // Cleared before end() stops the player, so that no level is reported after a stop.
        queue.m_player.onAudioLevel = nullptr;
        queue.end(std::nullopt);
    });
    queue.begin();
    co_await End{queue};
    co_return stop.stop_requested() ? std::nullopt : queue.m_failure;
}

void SpeechQueue::begin()
{
    if (const auto error = m_player.start())
        return end(error->sentence);
    m_player.onAudioLevel = m_script.onLevel;
    m_player.onFailure = [this](const QString &sentence) { end(sentence); };
    m_player.beginPlaybackTurn();
    if (!m_script.earcon.isEmpty() && !m_earconPlayer.start()) {
        m_earconPlayer.onPlaybackIdle = [this] { endOnceHeard(); };
        m_earconPlayer.appendPCM16(m_script.earcon);
        m_earconPlayer.drainCoalesce(Force::Yes);
    }
    advance();
}

void SpeechQueue::synthesizeAhead()
{
    // With five clauses left and two clips held, only the third clause gets a new clip. The primed
    // clip is moved out in the first round, so it can serve only the very first clause.
    while (std::ssize(m_clips) < std::min(m_script.clauses.size(), clipsAtOnce)) {
        const SpeechVoice &voice = m_script.voices.constFirst();
        const QString &text = m_script.clauses.at(std::ssize(m_clips));
        std::unique_ptr<SpeechClip> clip = std::move(m_script.primed);
        if (!clip || clip->voice != voice || clip->text != text)
            clip = std::make_unique<SpeechClip>(voice, text);
        // Queued, because advance() may delete the very clip that reports the change.
        connect(clip.get(), &SpeechClip::changed, this, &SpeechQueue::advance, Qt::QueuedConnection);
        m_clips.push_back(std::move(clip));
    }
}

void SpeechQueue::advance()
{
    if (m_isOver || m_script.clauses.isEmpty())
        return;
    while (!m_script.clauses.isEmpty()) {
        synthesizeAhead();
        const SpeechClip &clip = *m_clips.front();
        if (clip.error()) {
            // Must come before the clear, which deletes the clip that is referred to here.
            SpeechVoices::noteFailure(clip);
            m_clips.clear();
            m_script.voices.removeFirst();
            if (m_script.voices.isEmpty()) {
                m_failure = u"Couldn't speak — no voice is available"_s;
                m_script.clauses.clear();
            }
        } else {
            passOn(clip);
            // onSpeaking may have stopped the queue and so deleted the clip: m_isOver has to be
            // tested first.
            if (m_isOver || !clip.isComplete())
                return;
            m_clips.pop_front();
            m_script.clauses.removeFirst();
        }
        // After an error this makes the next voice say the clause from its start.
        m_passedOn = 0;
        m_player.drainCoalesce(Force::Yes);
    }
    // Set only after the last clause, since running dry while a clip still loads is not the end.
    m_player.onPlaybackIdle = [this] { endOnceHeard(); };
    m_player.endPlaybackTurn();
}

void SpeechQueue::passOn(const SpeechClip &clip)
{
    // Passes on whole samples only: half a sample at the end of a clip would turn all later sound into noise.
    const qsizetype size = clip.pcm().size() & ~1;
    if (size == 0)
        return;
    // If 4800 bytes were passed on and the clip now has 9601, bytes 4800 to 9599 follow and the
    // odd one waits.
    m_player.appendPCM16(clip.pcm().sliced(m_passedOn, size - m_passedOn));
    m_passedOn = size;
    if (m_script.onSpeaking)
        m_script.onSpeaking(clip);
}

void SpeechQueue::endOnceHeard()
{
    if (!m_player.hasPendingPlayback() && !m_earconPlayer.hasPendingPlayback())
        end(m_failure);
}

void SpeechQueue::end(std::optional<QString> failure)
{
    // The first call decides the result, and later ones change nothing.
    if (std::exchange(m_isOver, true))
        return;
    m_failure = std::move(failure);
    m_player.stop();
    m_earconPlayer.stop();
    m_clips.clear();
    // Resumed later: the player or the stop that has called this is still at work.
    if (m_waiting)
        QMetaObject::invokeMethod(
            QCoreApplication::instance(), [waiting = m_waiting] { waiting.resume(); }, Qt::QueuedConnection);
}
