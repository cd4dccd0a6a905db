#pragma once

#include "Voice/Realtime/GPTRealtimeSession.h"

#include <QUuid>

class AppState;

/// Shows in the island what the realtime session reports, and runs its tools. It must end before the session.
class RealtimeWiring
{
public:
    explicit RealtimeWiring(AppState &app);
    ~RealtimeWiring();

    /// After a yes. False unless the call that the gate holds back is one of the open conversation.
    bool resumeHeldCall();

private:
    void wireRealtimeSessionCallbacks();
    void wireRealtimeToolCallbacks();
    void applyRealtimeConnectionState(GPTRealtimeSession::State state);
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
    std::optional<std::pair<QString, QString>> m_callShownWhileSpeaking; ///< tool and arguments, on a card
    QList<GPTRealtimeSession::ToolCall> m_calls; ///< the latest of this connection
};
