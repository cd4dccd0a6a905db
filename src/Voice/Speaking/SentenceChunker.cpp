/*
 * Gathers pieces in a buffer, removes finished thoughts and cuts complete sentences off the front,
 * until `flush` hands out the remainder.
 */
#include "Voice/Speaking/SentenceChunker.h"

#include "Platform/Expression.h"
#include "Voice/SentenceEnds.h"

static constexpr QStringView thinkMark = u"<think>";

QStringList SentenceChunker::feed(const QString &piece)
{
    static const Expression thought(uR"((?s)<think>.*?</think>)");

    m_buffer += piece;
    m_buffer.remove(thought);
    QStringList sentences;
    for (;;) {
        // Text behind an open mark waits until the thought is closed. Without a mark `indexOf`
        // gives -1, for which `left` returns the whole text.
        const qsizetype end = SentenceEnds::first(m_buffer.left(m_buffer.indexOf(thinkMark)));
        if (end == 0)
            return sentences;
        if (const QString sentence = m_buffer.first(end).trimmed(); !sentence.isEmpty())
            sentences << sentence;
        m_buffer.remove(0, end);
    }
}

QString SentenceChunker::flush()
{
    const QString rest = std::exchange(m_buffer, {});
    // A thought that was never closed is dropped with all behind it.
    return rest.left(rest.indexOf(thinkMark)).trimmed();
}

QStringList SentenceChunker::clauses(const QString &text)
{
    SentenceChunker chunker;
    QStringList clauses = chunker.feed(text);
    if (const QString rest = chunker.flush(); !rest.isEmpty())
        clauses << rest;
    return clauses;
}
