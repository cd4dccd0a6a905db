#pragma once

#include "Channels/ChatInlinePrompt.h"
#include "Agent/Approval/IslandConfirm.h"
#include "Agent/OrchestratorChatMessage.h"
#include "App/Lists/KeyedListModel.h"
#include "Platform/Published.h"

#include <memory>

Q_MOC_INCLUDE("App/Chat/IslandConfirmFlow.h")
class AppState;
class ChatTurns;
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
    explicit ChatState(AppState &app);
    ~ChatState() override;

    /// The oldest line first.
    const QList<OrchestratorChatMessage> &orchestratorChat() const { return m_orchestratorChat; }
    Q_SIGNAL void orchestratorChatChanged();
    KeyedListModel *orchestratorChatModel() { return &m_orchestratorChatModel; }

    /// The one way to change the chat. Its oldest lines fall off.
    void publishChat(const QList<OrchestratorChatMessage> &lines);
    /// Nothing if the line is empty, or the last one over again.
    void appendOrchestratorChat(OrchestratorChatMessage::Role role, const QString &text,
                                const QStringList &imagePaths = {}, ChatTurnOrigin origin = ChatTurnOrigin::Unknown);

    /// The line that a reply streams into, while there is one.
    const std::optional<QUuid> &streamingAssistantId() const { return m_streamingAssistantId; }
    /// A line that is open already stays open, and moves to the end.
    QUuid beginStreamingAssistant(ChatTurnOrigin origin);
    void appendStreamingAssistantDelta(const QString &piece);
    /// Closes the line with what is shown of the reply. If that is nothing, a line without words is removed.
    void finalizeStreamingAssistant(const QString &reply, ChatTurnOrigin origin);
    /// The same for a text that is sanitized already. A second pass would take code for markup.
    void finalizeStreamingAssistantAsShown(const QString &display, ChatTurnOrigin origin);

    ChatTurns &turns();

    Q_INVOKABLE void openChatComposer();
    Q_INVOKABLE void closeChatComposer();
    void clearChatInputDraft();
    /// Nothing while a turn runs, or if the draft is blank.
    Q_INVOKABLE void sendOrchestratorChat();
    /// The same for the companion's bubble. The island stays shut.
    void sendOrchestratorChatFromHud(const QString &text, ChatTurnOrigin origin);
    /// On the chat, or on the session if there is one of that id.
    void openIslandFromHud(const std::optional<QString> &linkedSessionId);

    /// Puts the picture into the drop bag, and opens the composer for a note on it.
    void ingestRegionScreenshot(const QString &path);
    /// For the next question, which they belong to.
    QStringList takeScreenshots();

    /// For a button of `chatInlinePrompt`.
    Q_INVOKABLE void handleChatInlineAction(const ChatInlineAction &action);

    /// Its card is `islandConfirm`.
    IslandConfirmFlow *confirmFlow();
    void presentToolApprovalChips(const QString &callID, const QString &tool, const QString &reason,
                                  const QString &detail);
    /// Without an answer: the gate is not told.
    void dropToolApprovalCards();

private:
    qsizetype streamingLineIndex() const;
    void rewriteAssistantLine(qsizetype index, const QString &text);
    void grantTools(const QString &callID);
    void setToolPosture(BrillhavenSettings::ToolApprovalPosture posture);

    AppState &m_app;
    IslandConfirmFlow *m_confirmFlow = nullptr;
    QList<OrchestratorChatMessage> m_orchestratorChat;
    KeyedListModel m_orchestratorChatModel{this};
    std::optional<QUuid> m_streamingAssistantId;
    std::unique_ptr<ChatTurns> m_turns;
};
