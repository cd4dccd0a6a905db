/*
 * Gathers pieces of sound into buffers for the speaker and keeps a copy of what was written until
 * it is reported as heard. That copy yields the present level and tells when playback has drained.
 * A turn runs from `beginPlaybackTurn` over `appendPCM16` to `endPlaybackTurn`, and it is idle
 * once it is closed and no sound waits.
 */
#include "Voice/Speaking/RealtimeAudioPlayer.h"

#include "Platform/Log.h"
#include "Platform/Platform.h"

#include <QtEndian>

#include <cmath>

using namespace Qt::StringLiterals;

// In bytes, for 100, 200 and 25 ms of sound.
static constexpr qsizetype smallestBuffer = Speaker::bytesPerSecond / 10;
static constexpr qsizetype largestBuffer = Speaker::bytesPerSecond / 5;
static constexpr qsizetype levelWindow = Speaker::bytesPerSecond / 40;

// Four times the root mean square of the first 25 ms: samples of 4096 are 0.125 of the full swing
// and give 0.5.
static float levelOf(const QByteArray &pcm)
{
    const qsizetype samples = std::min(pcm.size(), levelWindow) / 2;
    double energy = 0;
    for (qsizetype i = 0; i < samples; ++i)
        energy += std::pow(qFromLittleEndian<qint16>(pcm.constData() + 2 * i) / 32768.0, 2);
    // Loud speech has a quarter of the full swing.
    return samples ? float(std::min(4 * std::sqrt(energy / double(samples)), 1.0)) : 0;
}

std::optional<SpeakerError> RealtimeAudioPlayer::start()
{
    if (isRunning())
        return std::nullopt;
    auto opened = Platform::current().speaker->open({.onHeard = [this](qsizetype bytes) { heard(bytes); },
                                                     .onLost = [this](const SpeakerError &error) { lost(error); }});
    if (!opened)
        return opened.error();
    m_output = *std::move(opened);
    return std::nullopt;
}

void RealtimeAudioPlayer::stop()
{
    if (!isRunning())
        return;
    m_output.reset();
    m_isTurnOpen = m_hasTurnFailed = false;
    // Cleared before `dropSound`, which calls out to `onAudioLevel`. Stopping doesn't count as
    // having been heard to the end.
    onPlaybackIdle = nullptr;
    dropSound();
}

void RealtimeAudioPlayer::flush()
{
    if (!isRunning())
        return;
    // Unlike `stop`, this keeps the output open and `onPlaybackIdle` set, without calling it.
    m_output->flush();
    m_isTurnOpen = m_hasTurnFailed = false;
    dropSound();
}

void RealtimeAudioPlayer::setIsHeldBack(bool isHeldBack)
{
    if (std::exchange(m_isHeldBack, isHeldBack) && !isHeldBack)
        drainCoalesce(Force::Yes);
}

void RealtimeAudioPlayer::dropSound()
{
    m_coalesced.clear();
    m_unheard.clear();
    reportLevel(0);
}

void RealtimeAudioPlayer::beginPlaybackTurn()
{
    m_isTurnOpen = true;
    m_hasTurnFailed = false;
    m_turnBuffers = m_turnBytes = 0;
    // A failure isn't reported here; the pieces that follow are then logged and dropped.
    std::ignore = start();
}

void RealtimeAudioPlayer::appendPCM16(const QByteArray &pcm)
{
    if (!isRunning())
        return log(u"[AudioPlayer] drop PCM — player not running");
    // Counted even after a failure, so that the log at the end doesn't call the reply silent.
    m_turnBytes += pcm.size();
    if (m_hasTurnFailed)
        return;
    m_coalesced += pcm;
    if (m_coalesced.size() >= smallestBuffer)
        drainCoalesce(Force::Yes);
}

void RealtimeAudioPlayer::drainCoalesce(Force force)
{
    while (!m_isHeldBack && isRunning() && m_coalesced.size() >= (force == Force::Yes ? 2 : smallestBuffer)) {
        // Only whole samples are written: of 10001 bytes 9600 go first, then 400, and the odd byte
        // waits for its other half.
        const QByteArray buffer = m_coalesced.first(std::min(m_coalesced.size(), largestBuffer) & ~1);
        m_coalesced.remove(0, buffer.size());
        m_unheard += buffer;
        ++m_turnBuffers;
        m_output->write(buffer);
    }
}

void RealtimeAudioPlayer::endPlaybackTurn()
{
    // Nothing may stay behind, or the turn would be pending for ever; half a sample can't be played.
    drainCoalesce(Force::Yes);
    m_coalesced.chop(m_coalesced.size() % 2);
    m_isTurnOpen = m_hasTurnFailed = false;
    if (m_turnBuffers == 0 && m_turnBytes == 0) {
        log(u"[AudioPlayer] end turn with ZERO audio scheduled — silent reply");
    } else {
        const qsizetype pending = (m_unheard.size() + largestBuffer - 1) / largestBuffer;
        log(u"[AudioPlayer] end turn buffers=%1 bytes=%2 pending=%3"_s.arg(m_turnBuffers)
                .arg(m_turnBytes)
                .arg(pending));
    }
    notifyIdleIfReady();
}

bool RealtimeAudioPlayer::hasPendingPlayback() const
{
    // Sound that is held back counts too, so a turn that ended meanwhile becomes idle only after
    // its release.
    return m_isTurnOpen || !m_unheard.isEmpty() || !m_coalesced.isEmpty();
}

void RealtimeAudioPlayer::notifyIdleIfReady()
{
    if (hasPendingPlayback())
        return;
    reportLevel(0);
    // Taken out before the call, so that the callback can set another one for the next turn.
    if (const auto idle = std::exchange(onPlaybackIdle, nullptr)) {
        log(u"[AudioPlayer] playback idle (drained)");
        idle();
    }
}

void RealtimeAudioPlayer::heard(qsizetype bytes)
{
    // What remains at the front is heard next, and gives the level.
    m_unheard.remove(0, bytes);
    reportLevel(levelOf(m_unheard));
    notifyIdleIfReady();
}

void RealtimeAudioPlayer::lost(const SpeakerError &error)
{
    log(u"[AudioPlayer] "_s + error.sentence);
    // The rest of an open turn is dropped as it arrives. If the turn has ended already, the next
    // one isn't affected.
    m_hasTurnFailed = m_isTurnOpen;
    dropSound();
    if (const auto failed = onFailure)
        failed(error.sentence);
    notifyIdleIfReady();
}

void RealtimeAudioPlayer::reportLevel(float level)
{
    // Silence is reported once, not again and again.
    if (std::exchange(m_level, level) == 0 && level == 0)
        return;
    if (const auto report = onAudioLevel)
        report(level);
}
