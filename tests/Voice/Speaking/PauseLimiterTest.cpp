#include "Voice/Speaking/PauseLimiter.h"

#include "Platform/Facilities/Speaker.h"

#include "Support.h"

static QByteArray sound(int milliseconds, char loudness)
{
    return QByteArray(milliseconds * Speaker::bytesPerSecond / 1000, loudness);
}

TEST(PauseLimiter, keepsTheWordsAndShortPauses)
{
    const QByteArray word = sound(300, 40), breath = sound(150, 0);
    const QByteArray text = sound(400, 0) + word + breath + word + sound(900, 0) + word + sound(1000, 0);
    for (const qsizetype piece : {qsizetype(333), text.size()}) {
        PauseLimiter limiter;
        QByteArray heard;
        for (qsizetype at = 0; at < text.size(); at += piece)
            heard += limiter.feed(text.mid(at, piece));
        heard += limiter.end();
        EXPECT_EQ(heard, sound(50, 0) + word + breath + word + sound(200, 0) + word + sound(150, 0)) << piece;
    }
}
