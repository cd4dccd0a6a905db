#pragma once

#include "Voice/Realtime/GPTRealtimeSession.h"

#include <QUuid>

class AppState;

/// Shows in the island what the realtime session reports, and runs its tools. The session must not report after this
/// object's end.
class RealtimeWiring
{
public:
    explicit RealtimeWiring(AppState &app);

    /// After a yes. False unless the call that the gate holds back is one of the open conversation.
    bool resumeHeldCall(const QString &callID);
    void applyRealtimeConnectionState(GPTRealtimeSession::State state);
    /// An announcement or a dictation has begun or ended.
    void followOtherSpeech();

private:
    void wireRealtimeSessionCallbacks();
    void wireRealtimeToolCallbacks();
    QCoro::Task<QString> runTool(const GPTRealtimeSession::ToolCall &call);
    void endUserTurn();
    /// Empty if there is none.
    QString shownCard() const;
    void applyRealtimeStatusMessage(const QString &message);
    void ingestFinalRealtimeUserTranscript(const QString &text);
    void showLateUserTranscript(const QString &text);
    void showAnswer(const QString &text);
    void closeTurn();
    void answerApproval(const QString &words);

    AppState &m_app;
    GPTRealtimeSession &m_session;
    bool m_isTurnOpen = false; ///< the user has spoken, and the chat waits for the answer
    std::optional<QUuid> m_answerLine; ///< the first of this turn
    QSet<QString> m_heldCalls; ///< of this connection, that have not passed the gate
    QString m_callAskedAbout; ///< the one on a card when the user last spoke
    QObject m_listener;
};
