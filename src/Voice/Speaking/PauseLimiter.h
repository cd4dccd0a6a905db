#pragma once

#include <QByteArray>

/// Shortens the silence before, within and behind spoken text. Some voices end every text with a second of it.
class PauseLimiter
{
public:
    /// The sound that may be played now. A piece may end inside a sample.
    QByteArray feed(const QByteArray &pcm);
    /// The held-back sound that still belongs to the last word.
    QByteArray end();

private:
    QByteArray take(const QByteArray &window);

    QByteArray m_window; ///< not yet full
    QByteArray m_held; ///< the latest silence that was not passed on
    qsizetype m_passed = 0; ///< how much of the present silence was passed on
    bool m_hasSpoken = false;
};
