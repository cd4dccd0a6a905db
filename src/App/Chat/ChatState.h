#pragma once

#include "Agent/Approval/IslandConfirm.h"
#include "Agent/OrchestratorChatMessage.h"
#include "App/Activity/StatusHold.h"
#include "App/Chat/OpenAnswer.h"
#include "App/Lists/KeyedListModel.h"
#include "Channels/ChatInlinePrompt.h"
#include "Language/AnswerReader.h"
#include "Platform/Published.h"
#include "Safety/KeptDraft.h"

#include <QCoroTask>

#include <memory>
#include <stop_token>

Q_MOC_INCLUDE("App/Chat/IslandConfirmFlow.h")
class AppState;
class ChatTurns;
class IslandConfirmFlow;

/// The chat with the assistant, its composer and what it asks back.
class ChatState : public QObject
{
    Q_OBJECT
    Q_PROPERTY(KeyedListModel *orchestratorChatModel READ orchestratorChatModel CONSTANT)
    PUBLISHED(bool, isChatBusy, setIsChatBusy) ///< an answer is open; nobody else writes it
    PUBLISHED(bool, showChatComposer, setShowChatComposer)
    PUBLISHED(int, chatRevision, setChatRevision)
    PUBLISHED(QString, lastFullAssistantOutput, setLastFullAssistantOutput)
    PUBLISHED(QStringList, lastToolsUsed, setLastToolsUsed)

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
    /// The line's id. Nothing happens if the line is empty, or the last one over again, whose id it is then.
    QUuid appendOrchestratorChat(OrchestratorChatMessage::Role role, const QString &text,
                                 const QStringList &imagePaths = {}, ChatTurnOrigin origin = ChatTurnOrigin::Unknown);

    /// None while another answer is open: until then, the question's words stay where they were typed. The answer
    /// stands right beneath the question's line, which moves to the chat's end.
    [[nodiscard]] OpenAnswer openAnswer(ChatTurnOrigin origin, const std::optional<QUuid> &question = {});
    /// For a spoken question, which waits until the chat is free. None if it was stopped before that.
    [[nodiscard]] QCoro::Task<OpenAnswer> nextAnswer(ChatTurnOrigin origin, std::optional<QUuid> question,
                                                     std::stop_token stop);
    /// For the program's end: the composer has the words again that are not answered yet.
    void takeBackQuestion();
    /// What was said before the question that is being answered.
    QList<OrchestratorChatMessage> chatBeforeQuestion() const;

    /// The open answer's line.
    std::optional<QUuid> streamingAssistantId() const;
    /// There are words of the open answer in the chat.
    bool showsOpenAnswer() const;
    /// Dropped if no answer is open.
    void appendStreamingAssistantDelta(const QString &piece);
    /// What has streamed into the line was no answer yet.
    void emptyStreamingAssistant();
    /// What is being done for the open answer, in the status line. It goes with the answer's end.
    void showProgress(const QString &line);
    /// For the brain, which reads it with its next question. Dropped if no answer is open.
    void noteOnAnswer(const QString &note);
    /// A note for the brain on any answer's line.
    void noteOn(const QUuid &answer, const QString &note);
    /// A note for the brain on the last answer that has ended.
    void noteOnEndedAnswer(const QString &note);
    /// What a tool has changed for an answer that never comes.
    void tellDoneAllTheSame(const QString &change);
    /// For a reply that nobody has asked for here: a line of its own, unless the last one says the same.
    void appendReply(const TurnAnswer &answer, ChatTurnOrigin origin, const QString &note = {});

    ChatTurns &turns();

    Q_INVOKABLE void openChatComposer();
    Q_INVOKABLE void closeChatComposer();
    /// The user is typing in the composer.
    static bool chatComposerFieldFocused();
    void clearChatInputDraft();
    /// Nothing while a turn runs, or if there are neither words nor a screenshot.
    Q_INVOKABLE void sendOrchestratorChat();
    enum class Sending { Ask, Taken, Wait };
    /// For words that the user sends, perhaps while an answer is open. A "stop" or "no" ends that, and a "yes" is for
    /// the card: both are `Taken`. Other words wait in their field.
    Sending send(const QString &words);
    /// For the companion's bubble. Nothing while a turn runs; the island stays shut.
    void sendOrchestratorChatFromHud(const QString &text, ChatTurnOrigin origin);
    /// For Escape in one of the program's windows: ends the search for an answer to what the user has typed. False if
    /// there is none, or if it was asked elsewhere.
    bool cancelQuestion();
    /// For the composer's Stop: ends the answer that is under way, whoever has asked and how.
    Q_INVOKABLE void stopAnswer();
    /// On the chat, or on the session if there is one of that id.
    void openIslandFromHud(const std::optional<QString> &linkedSessionId);

    /// Puts the picture into the drop bag, and opens the composer for a note on it.
    void ingestRegionScreenshot(const QString &path);
    /// Empties the drop bag: its pictures belong to the question that is being sent.
    QStringList takeScreenshots();
    /// The text of a question that has only pictures.
    QString screenshotNote() const;

    /// For a button of `chatInlinePrompt`.
    Q_INVOKABLE void handleChatInlineAction(const ChatInlineAction &action);

    /// Its card is `islandConfirm`.
    IslandConfirmFlow *confirmFlow();

private:
    friend OpenAnswer;
    struct Open
    {
        QUuid line;
        std::optional<QUuid> question; ///< none if an earlier one is answered again
        ChatTurnOrigin origin;
        QDateTime begunAt;
        AnswerReader reader = {}; ///< of what streams in
    };

    /// What the user has typed and has no answer to.
    QString unansweredWords() const;
    qsizetype streamingLineIndex() const;
    void finalizeStreamingAssistant(const TurnAnswer &answer);
    void rewriteAssistantLine(qsizetype index, const TurnAnswer &answer);

    AppState &m_app;
    KeptDraft m_keptDraft;
    IslandConfirmFlow *m_confirmFlow = nullptr;
    QList<OrchestratorChatMessage> m_orchestratorChat;
    KeyedListModel m_orchestratorChatModel{this};
    std::optional<Open> m_open;
    StatusHold m_progress;
    std::unique_ptr<ChatTurns> m_turns;
};
