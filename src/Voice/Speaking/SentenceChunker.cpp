#include "Voice/Speaking/SentenceChunker.h"

#include "Platform/Expression.h"

using namespace Qt::StringLiterals;

static constexpr QStringView thinkMark = u"<think>";

QStringList SentenceChunker::feed(const QString &piece)
{
    static const Expression thought(uR"((?s)<think>.*?</think>)");
    // A full stop ends nothing after a title, an initial or a list's number. The blank must have come: "3." may be "3.5".
    static const Expression sentenceEnd(
        uR"((?:\b(?:Mrs?|Ms|Dr|Prof|St|vs|e\.g|i\.e|[A-HJ-Z])|^\s*\d+)\.\s(*SKIP)(*FAIL)|[.!?…]++["'”’)*]*+\s|[。！？\n])");

    m_buffer += piece;
    m_buffer.remove(thought);
    QStringList sentences;
    for (;;) {
        const auto end = sentenceEnd->match(m_buffer.left(m_buffer.indexOf(thinkMark)));
        if (!end.hasMatch())
            return sentences;
        if (const QString sentence = m_buffer.first(end.capturedEnd()).trimmed(); !sentence.isEmpty())
            sentences << sentence;
        m_buffer.remove(0, end.capturedEnd());
    }
}

QString SentenceChunker::flush()
{
    const QString rest = std::exchange(m_buffer, {});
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
