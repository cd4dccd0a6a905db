#pragma once

#include "Agent/OrchestratorChatMessage.h"
#include "Platform/Published.h"

#include <QObject>

/// The chat, for whatever looks at it or sends the user to it. The chat itself stands above.
class Conversation : public QObject
{
    Q_OBJECT
    Q_PROPERTY(QList<OrchestratorChatMessage> orchestratorChat READ orchestratorChat NOTIFY orchestratorChatChanged)
    PUBLISHED(bool, isChatBusy, setIsChatBusy) ///< an answer is open; nobody else writes it
    PUBLISHED(bool, showChatComposer, setShowChatComposer)

public:
    /// The oldest line first.
    virtual const QList<OrchestratorChatMessage> &orchestratorChat() const = 0;
    Q_SIGNAL void orchestratorChatChanged();

    /// The user is typing in the composer.
    static bool chatComposerFieldFocused();
    enum class Sending { Ask, Taken, Wait };
    /// For words that the user sends, perhaps while an answer is open. A "stop" or "no" ends that, and a "yes" is for the
    /// card: both are `Taken`. Other words wait in their field.
    virtual Sending send(const QString &words) = 0;
    /// For the companion's bubble. Nothing while a turn runs; the island stays shut.
    virtual void sendOrchestratorChatFromHud(const QString &text, ChatTurnOrigin origin) = 0;
    /// On the chat, or on the session if there is one of that id.
    virtual void openIslandFromHud(const std::optional<QString> &linkedSessionId) = 0;
};
