/*
 * Sorts sound into windows of 10 ms and shortens the silent ones. Of a pause behind speech the
 * first 150 ms pass at once, and of what follows only the latest 50 ms are held, to be played if
 * speech resumes. A pause of 1 s thus becomes 0.2 s.
 */
#include "Voice/Speaking/PauseLimiter.h"

#include "Platform/Facilities/Speaker.h"

#include <QtEndian>

static constexpr qsizetype millisecond = Speaker::bytesPerSecond / 1000;
static constexpr qsizetype windowSize = 10 * millisecond;
static constexpr qsizetype pauseBehind = 150 * millisecond; ///< together with `pauseBefore` of the next text 0.2 s
static constexpr qsizetype pauseBefore = 50 * millisecond; ///< also the rest of a pause within the text
static constexpr int quiet = 200; ///< of 32768

static bool isSilent(const QByteArray &pcm)
{
    for (qsizetype at = 0; at + 1 < pcm.size(); at += 2) {
        if (std::abs(int(qFromLittleEndian<qint16>(pcm.constData() + at))) > quiet)
            return false;
    }
    return true;
}

QByteArray PauseLimiter::feed(const QByteArray &pcm)
{
    m_window += pcm;
    QByteArray playable;
    qsizetype at = 0;
    for (; m_window.size() - at >= windowSize; at += windowSize)
        playable += take(m_window.sliced(at, windowSize));
    m_window.remove(0, at);
    return playable;
}

QByteArray PauseLimiter::end()
{
    const QByteArray rest = std::exchange(m_window, {});
    // The rest is shorter than a window. If silent, it passes only while the pause is below 150
    // ms; if not, `take` puts the held silence before it.
    return isSilent(rest) && (!m_hasSpoken || m_passed >= pauseBehind) ? QByteArray() : take(rest);
}

QByteArray PauseLimiter::take(const QByteArray &window)
{
    if (!isSilent(window)) {
        m_hasSpoken = true;
        m_passed = 0;
        return std::exchange(m_held, {}) + window;
    }
    if (m_hasSpoken && m_passed < pauseBehind) {
        m_passed += window.size();
        return window;
    }
    m_held = (m_held + window).last(std::min(m_held.size() + window.size(), pauseBefore));
    return {};
}
