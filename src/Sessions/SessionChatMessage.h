#pragma once

#include <QObject>
#include <QString>
#include <QUuid>

/// One line of a session's conversation.
struct SessionChatMessage
{
    Q_GADGET
    Q_PROPERTY(bool isUser MEMBER isUser)
    Q_PROPERTY(QString text MEMBER text)

public:
    QUuid id = QUuid::createUuid();
    bool isUser = false;
    QString text;
    bool pendingBlockingTool = false; ///< the agent waits for an approval or an answer
    bool isFailure = false; ///< what ended the agent's turn, such as a limit or a lost network
    bool isQuestionAside = false; ///< the agent works on without the answer

    /// Of `id` it only counts whether there is one: a transcript that is read again gives the same lines.
    bool operator==(const SessionChatMessage &other) const;
};
