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
    /// For whoever sends words meanwhile, which stay in their field.
    static constexpr QStringView stillAnswering = u"Still answering — press Return again once I'm done";

    /// The oldest line first.
    virtual const QList<OrchestratorChatMessage> &orchestratorChat() const = 0;
    Q_SIGNAL void orchestratorChatChanged();

    /// The user is typing in the composer.
    static bool chatComposerFieldFocused();
    /// "No!" or "not there, but …": behind the open answer they would come too late, as after a yes, so they end it.
    virtual bool breaksOff(const QString &words) = 0;
    /// A typed yes need not wait for the end of the open answer: its card may have come long before.
    virtual bool approvesCard(const QString &words) = 0;
    /// For the companion's bubble. Nothing while a turn runs; the island stays shut.
    virtual void sendOrchestratorChatFromHud(const QString &text, ChatTurnOrigin origin) = 0;
    /// On the chat, or on the session if there is one of that id.
    virtual void openIslandFromHud(const std::optional<QString> &linkedSessionId) = 0;
};
