#pragma once

#include "Agent/Approval/PendingInvocation.h"
#include "Agent/Approval/ToolApprovalPolicy.h"
#include "Platform/Pending.h"
#include "Voice/Realtime/GPTRealtimeSession.h"

#include <QUuid>

class AppState;

/// Shows in the island what the realtime session reports, and runs its tools. The session must not report after this
/// object's end.
class RealtimeWiring : public QObject
{
    Q_OBJECT

public:
    explicit RealtimeWiring(AppState &app);

    void applyRealtimeConnectionState(GPTRealtimeSession::State state);
    /// An announcement or a dictation has begun or ended.
    void followOtherSpeech();

    /// What the user has said was transcribed, or can't be.
    Q_SIGNAL void wordsKnown();

private:
    /// What the user has said; its transcript may come after that of later words.
    struct Words
    {
        QString item;
        QDateTime at;
        QString shownCard;
        std::optional<QString> answer = {}; ///< what it may say to that card; none until it is transcribed
    };

    /// The steps in a window that share a card.
    struct Form
    {
        QList<GPTRealtimeSession::ToolCall> calls;
        QList<PendingInvocation> asked;
    };

    void wireRealtimeSessionCallbacks();
    void wireRealtimeToolCallbacks();
    QList<BrainMessage> conversation() const;
    /// None until they are transcribed.
    std::optional<QString> lastWords() const;
    QCoro::Task<QString> runTool(GPTRealtimeSession::ToolCall call);
    void askAbout(PendingInvocation held, const GPTRealtimeSession::ToolCall &call);
    bool isStepOnCard() const;
    /// The id of the card on screen; empty if there is none.
    QString shownCard() const;
    void applyRealtimeStatusMessage(const QString &message);
    void ingestFinalRealtimeUserTranscript(const QString &text, const QString &item);
    void noteAnswer(const QString &item, const QString &text);
    void answerCards();
    void insertUserLine(const QString &text, const QDateTime &at);
    void showAnswer(const QString &text);
    void closeTurn();

    AppState &m_app;
    GPTRealtimeSession &m_session;
    bool m_isTurnOpen = false; ///< the user has spoken, and the chat waits for the answer
    bool m_isQuestionWritten = false; ///< in this turn
    ToolApprovalPolicy::Read m_read = ToolApprovalPolicy::Read::Nothing; ///< since the user last spoke
    QHash<QString, PendingInvocation> m_approved; ///< by the call, which has not run yet
    Pending<bool> m_lastStep; ///< in a window: a button may send off what the steps before it fill in
    int m_failedResponse = -1; ///< whose steps in a window could not all be done
    std::shared_ptr<Form> m_form; ///< on the latest card
    QList<PendingInvocation> m_filledIn; ///< since the user has agreed to the first field, and has not spoken again
    QStringList m_cards; ///< of this connection's calls
    QList<Words> m_said; ///< since the talk began
    QSet<QString> m_known; ///< all that this model has heard or answered
    qsizetype m_considered = 0; ///< how many of them were tried as answers to a card
    DelayedWork m_wait;
};
