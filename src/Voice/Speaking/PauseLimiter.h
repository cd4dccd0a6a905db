#pragma once

#include <QByteArray>

/// Shortens the silence before, within and behind what a voice says. Some end every text with a second of it.
class PauseLimiter
{
public:
    /// What of the sound so far may be played. A piece may end inside a sample.
    QByteArray feed(const QByteArray &pcm);
    /// What was held back and is still part of the last word.
    QByteArray end();

private:
    QByteArray take(const QByteArray &window);

    QByteArray m_window; ///< not yet full
    QByteArray m_held; ///< the latest silence beyond what was passed on
    qsizetype m_passed = 0; ///< of the silence that lasts
    bool m_hasSpoken = false;
};
