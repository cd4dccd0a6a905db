#pragma once

#include <QStringList>

/// Cuts a text that arrives in pieces into sentences, leaving out what a brain thinks between `<think>` marks.
class SentenceChunker
{
public:
    /// The sentences that this piece has completed.
    QStringList feed(const QString &piece);
    /// What is left, trimmed; the chunker is empty afterwards.
    QString flush();

    /// The sentences of a whole text.
    static QStringList clauses(const QString &text);

private:
    QString m_buffer;
};
