#pragma once

#include "Agent/Digest/DigestWalkthroughCommands.h"
#include "Agent/Digest/OutputDigest.h"
#include "Agent/Verifier/WorkVerifier.h"
#include "App/Chat/OpenAnswer.h"
#include "App/Turn/TurnRequest.h"
#include "Language/TurnAnswer.h"
#include "Language/Utterance.h"
#include "Platform/Facilities/Clock.h"

#include <QCoroTask>

class AppState;
struct TurnMemory;

/// One exchange in the chat, from the user's line to the finished answer. It lives until `run` has ended.
class ChatTurn
{
public:
    /// The answer is open as soon as `run` has begun, and closed at its end.
    ChatTurn(AppState &app, TurnMemory &memory, OpenAnswer &answer, ChatTurnRequest request, std::stop_token stop);

    /// Once it is stopped it touches nothing, and its result is empty.
    [[nodiscard]] QCoro::Task<ChatTurnResult> run();

    /// After `run`, when the chat is free for the next question: has the answer judged, if it deserves that. Whoever
    /// asked for it finds the verdict beneath the answer, and in the result.
    bool wasAskedToVerify() const { return m_wasAskedToVerify; }
    [[nodiscard]] QCoro::Task<ChatTurnResult> applyWorkVerificationIfNeeded(ChatTurnResult result);

    /// The one road from a question to its answer. A spoken turn, which shows and speaks that itself, calls it in place
    /// of `run`.
    [[nodiscard]] QCoro::Task<TurnAnswer> answer();

    /// Takes back what a running turn shows, but for its answer.
    static void leaveChat(AppState &app);

private:
    using Answer = TurnAnswer;

    void begin();
    QCoro::Task<Answer> find();
    QCoro::Task<std::optional<Answer>> answerByShortcut(Utterance said);
    QCoro::Task<Answer> answerOf(std::shared_ptr<OpenQuestion> question);
    QCoro::Task<Answer> presentAssistantReply(Answer answer);
    ChatTurnResult finish(const Answer &answer, const QString &spoken);

    QCoro::Task<Answer> handleDigestWalkthroughCommand(DigestWalkthroughCommand command, OutputDigest digest);
    QCoro::Task<Answer> showFullAnswer();

    QCoro::Task<Answer> runVerifyLastAnswerTurn();
    QString lastAnswer() const;
    void record(const WorkVerifier::Work &work, const WorkVerifier::Verdict &verdict, WorkVerifier::Surfaced surfaced);

    bool isStopped() const { return m_stop.stop_requested(); }
    qint64 elapsedMs() const;
    /// Without the evidence that the companion wraps them in.
    QString userWords() const;
    void notify(const QString &answer) const;
    void showStatus(const QString &line) const;
    void note(const QString &title, const QString &detail) const;

    AppState &m_app;
    TurnMemory &m_memory;
    OpenAnswer &m_answer;
    ChatTurnRequest m_request;
    const std::stop_token m_stop;
    const Clock::Duration m_start;
    int m_formerNews = 0; ///< the latest news in the status line when the turn began
    bool m_skipsDigest = false;
    QStringList m_tools; ///< that the answer took
    std::optional<WorkVerifier::Work> m_work; ///< that a verifier is to judge
    bool m_wasAskedToVerify = false;
};
