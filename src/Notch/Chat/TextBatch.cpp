#include "Notch/Chat/TextBatch.h"

#include "Platform/Platform.h"

bool TextBatch::isNeeded(const QDateTime &messageTime)
{
    return messageTime > Platform::current().clock->now().addSecs(-1);
}

qsizetype TextBatch::end(const QString &text, qsizetype start)
{
    constexpr qsizetype longest = 3000; // characters
    const qsizetype end = text.indexOf(u'\n', start + longest);
    return end < 0 ? text.size() : end;
}
