#pragma once

#include "Language/TurnAnswer.h"

#include <QPointer>
#include <QUuid>

class ChatState;

/// The one answer that the chat waits for: its line, its question and the busy flag. Whoever holds it writes the answer,
/// and its end closes all three. `ChatState` hands it out.
class OpenAnswer
{
public:
    /// None: another one is open.
    OpenAnswer();
    OpenAnswer(OpenAnswer &&other) noexcept;
    OpenAnswer &operator=(OpenAnswer &&other) noexcept;
    ~OpenAnswer();

    explicit operator bool() const;
    const QUuid &line() const { return m_line; }

    /// Without any words, what was streamed stays, and an empty line goes.
    void finish(const TurnAnswer &answer);
    void end() { finish({}); }

private:
    friend ChatState;
    OpenAnswer(ChatState &chat, const QUuid &line);

    QPointer<ChatState> m_chat;
    QUuid m_line;
};
