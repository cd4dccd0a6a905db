#pragma once

#include <QList>
#include <QString>

struct OrchestratorChatMessage;

/// Which bubbles of the chat are special, and what a thinking bubble says.
namespace ChatFeedPolicy {

struct Turn
{
    bool isBusy = false;
    bool isAwaitingApproval = false;
};

struct Marks
{
    QString lastUserId; ///< while a spoken line is under review, that one
    QString streamingId;
    bool showsThinkingBubble = false;

    bool operator==(const Marks &) const = default;
};

Marks marks(const QList<OrchestratorChatMessage> &chat, Turn turn);

/// Also an empty text.
bool isChatEllipsisOnly(QStringView text);

/// The hint if it is fit to be shown, or else one of the phrases.
QString thinkingText(const QString &statusHint, int phraseIndex);
bool rotatesPhrases(const QString &statusHint);

} // namespace ChatFeedPolicy
