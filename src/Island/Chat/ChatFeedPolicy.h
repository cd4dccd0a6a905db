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
    QString lastUserId; ///< while the user reviews a spoken line, the id of that line
    QString streamingId;
    bool showsThinkingBubble = false;

    bool operator==(const Marks &) const = default;
};

Marks marks(const QList<OrchestratorChatMessage> &chat, Turn turn);

/// Whether the text has only dots and blanks, or nothing.
bool isChatEllipsisOnly(QStringView text);

/// The hint if it may be shown, else one of the phrases.
QString thinkingText(const QString &statusHint, int phraseIndex);
bool rotatesPhrases(const QString &statusHint);

} // namespace ChatFeedPolicy
