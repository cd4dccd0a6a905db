#pragma once

#include "Language/Markdown/ChatBlock.h"

/// The blocks of an answer that is still being written. What can't change any more is not read again.
class GrowingAnswer
{
public:
    QList<ChatBlock> read(const QString &text);

private:
    QString m_settledText;
    QList<ChatBlock> m_settledBlocks;
};
