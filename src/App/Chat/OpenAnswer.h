#pragma once

#include <QPointer>
#include <QString>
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

    /// The whole text as it is shown. Without any, what was streamed stays, and a line without words goes.
    void finish(const QString &display);
    void end() { finish({}); }

private:
    friend ChatState;
    OpenAnswer(ChatState &chat, const QUuid &line);

    QPointer<ChatState> m_chat;
    QUuid m_line;
};
