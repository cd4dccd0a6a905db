#pragma once

#include "Language/CodeFences.h"
#include "Language/TurnAnswer.h"

/// Reads what a model writes, piece by piece. It is asked to write "SPEAK:" before what is said and "CHAT:" before what
/// is shown; the labels are taken off, and the rest stays as it is. A piece costs the same however much came before it.
class AnswerReader
{
public:
    void add(QStringView piece);

    /// The chat's text so far, or the spoken words while there is no other text.
    QString shown() const;
    /// After the last piece.
    TurnAnswer answer() const;

private:
    void readLine();
    void beginChatPart(const QString &rest);

    QString m_display;
    qsizetype m_lineStart = 0;
    QString m_spoken;
    qsizetype m_spokenLineStart = 0;
    QString m_line;
    CodeFences m_fences; ///< code may hold a line that looks like a label
    bool m_hasSpokenPart = false;
    bool m_beginsWithSpeech = false;
    bool m_hasChatPart = false;
    bool m_restIsForChat = false; ///< both labels have come, that of the chat last
};
