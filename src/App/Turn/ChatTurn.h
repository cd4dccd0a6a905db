#pragma once

#include "Agent/Digest/DigestWalkthroughCommands.h"
#include "Agent/Verifier/WorkVerifier.h"
#include "App/Turn/TurnRequest.h"
#include "Platform/Facilities/Clock.h"

#include <QCoroTask>

class AppState;
struct TurnMemory;

/// One exchange in the chat, from the user's line to the finished answer. It lives until `run` has ended.
class ChatTurn
{
public:
    ChatTurn(AppState &app, TurnMemory &memory, ChatTurnRequest request, std::stop_token stop);

    /// Once it is stopped it touches nothing, and its result is empty.
    [[nodiscard]] QCoro::Task<ChatTurnResult> run();

    /// Takes back what a running turn shows.
    static void leaveChat(AppState &app);

private:
    /// As the user sees and hears it.
    struct Answer
    {
        QString display;
        QString spoken;

        /// Neither text is empty, unless the reply says nothing at all.
        static Answer of(const QString &reply);
        /// For a reply of any length.
        static QCoro::Task<Answer> inBackground(QString reply);
    };

    void begin();
    QCoro::Task<Answer> answer();
    QCoro::Task<Answer> askOrchestrator();
    QCoro::Task<Answer> presentAssistantReply(QString raw);
    ChatTurnResult finish(Answer answer);

    QCoro::Task<Answer> handleDigestWalkthroughCommand(DigestWalkthroughCommand command);
    QCoro::Task<Answer> showFullAnswer(QString full);
    QCoro::Task<Answer> walkThrough(QString full, DigestWalkthroughCommand command);

    QCoro::Task<QString> applyWorkVerificationIfNeeded(WorkVerifier::Work work);
    QCoro::Task<Answer> runVerifyLastAnswerTurn();
    QString lastAnswer() const;
    void record(const WorkVerifier::Work &work, const WorkVerifier::Verdict &verdict, WorkVerifier::Surfaced surfaced);

    bool isStopped() const { return m_stop.stop_requested(); }
    qint64 elapsedMs() const;
    /// Without the evidence that the companion wraps them in.
    QString userWords() const;
    void showStatus(const QString &line) const;
    void note(const QString &title, const QString &detail) const;

    AppState &m_app;
    TurnMemory &m_memory;
    ChatTurnRequest m_request;
    const std::stop_token m_stop;
    const Clock::Duration m_start;
    QString m_openingStatus;
    bool m_skipsDigest = false;
};
