#pragma once

#include "Channels/ChatInlinePrompt.h"
#include "Agent/Approval/IslandConfirm.h"
#include "Agent/OrchestratorChatMessage.h"
#include "App/Lists/KeyedListModel.h"
#include "Platform/Published.h"

Q_MOC_INCLUDE("App/Chat/IslandConfirmFlow.h")
class AppState;
class IslandConfirmFlow;

/// The chat with the assistant, its composer and what it asks back.
class ChatState : public QObject
{
    Q_OBJECT
    Q_PROPERTY(QList<OrchestratorChatMessage> orchestratorChat READ orchestratorChat NOTIFY orchestratorChatChanged)
    Q_PROPERTY(KeyedListModel *orchestratorChatModel READ orchestratorChatModel CONSTANT)
    PUBLISHED(int, chatRevision, setChatRevision)
    PUBLISHED(bool, isChatBusy, setIsChatBusy)
    PUBLISHED(QString, lastFullAssistantOutput, setLastFullAssistantOutput)
    PUBLISHED(QStringList, lastToolsUsed, setLastToolsUsed)

    PUBLISHED(bool, showChatComposer, setShowChatComposer)
    PUBLISHED(bool, chatComposerFieldFocused, setChatComposerFieldFocused)
    PUBLISHED(QString, chatInputDraft, setChatInputDraft)
    PUBLISHED(int, chatInputEpoch, setChatInputEpoch) ///< grows when the program empties the composer

    PUBLISHED_OPTIONAL(ChatInlinePrompt, chatInlinePrompt, setChatInlinePrompt)
    PUBLISHED_OPTIONAL(IslandConfirm, islandConfirm, setIslandConfirm)
    Q_PROPERTY(IslandConfirmFlow *confirmFlow READ confirmFlow CONSTANT)

public:
    explicit ChatState(AppState &app) : m_app(app) {}

    /// The oldest line first.
    const QList<OrchestratorChatMessage> &orchestratorChat() const { return m_orchestratorChat; }
    Q_SIGNAL void orchestratorChatChanged();
    KeyedListModel *orchestratorChatModel() { return &m_orchestratorChatModel; }

    /// The one way to change the chat. Its oldest lines fall off.
    void publishChat(const QList<OrchestratorChatMessage> &lines);
    /// Nothing if the line is empty, or the last one over again.
    void appendOrchestratorChat(OrchestratorChatMessage::Role role, const QString &text,
                                const QStringList &imagePaths = {}, ChatTurnOrigin origin = ChatTurnOrigin::Unknown);

    /// For a button of `chatInlinePrompt`.
    Q_INVOKABLE void handleChatInlineAction(const ChatInlineAction &action);

    /// Its card is `islandConfirm`.
    IslandConfirmFlow *confirmFlow();
    void presentToolApprovalChips(const QString &callID, const QString &tool, const QString &reason,
                                  const QString &detail);

private:
    AppState &m_app;
    IslandConfirmFlow *m_confirmFlow = nullptr;
    QList<OrchestratorChatMessage> m_orchestratorChat;
    KeyedListModel m_orchestratorChatModel{this};
};
