#pragma once

#include "App/Chat/OpenAnswer.h"
#include "App/Turn/OpenQuestion.h"
#include "Language/TurnAnswer.h"
#include "Platform/StopScope.h"

#include <QCoroTask>

#include <memory>

class AppState;
struct TurnMemory;

/// Runs the turns of the chat, one at a time.
class ChatTurns
{
public:
    explicit ChatTurns(AppState &app);
    ~ChatTurns();

    /// The chat is busy before this returns. Failures are the reply; a turn that was stopped has an empty one.
    /// The task need not be awaited.
    QCoro::Task<ChatTurnResult> runOrchestratorChatTurn(ChatTurnRequest request);

    /// Begins to look for the answer, which a turn then takes.
    std::shared_ptr<OpenQuestion> ask(const TurnRequest &request);
    /// What the user's words, said at that time if there is one, answer to the card in view, or say of tools as such. None
    /// if they are a request.
    struct Reply
    {
        TurnAnswer answer;
        std::shared_ptr<OpenQuestion> question = {}; ///< the one that goes on after a yes, and will have the answer
    };
    std::optional<Reply> answerHeldCall(const QString &words, ChatTurnOrigin origin,
                                        const std::optional<QDateTime> &saidAt = {});
    /// A question has an answer that nobody shows, or may go on: gives it a turn once the chat is free.
    void goOn();

    /// For an answer that no chat turn gave: "verify your answer" and "show full details" mean it from now on.
    void rememberAnswer(const QString &answer, const QStringList &tools = {},
                        const std::optional<QString> &skillId = {});
    /// These two keep what was said on this machine for the brain after a restart. The question is kept at once, as the
    /// program may end before the answer.
    static void recordQuestion(const QString &words, ChatTurnOrigin origin);
    static void recordAnswer(const TurnAnswer &answer, ChatTurnOrigin origin);

    /// The trip's card would hide every later answer: it goes when a turn about something else begins.
    void leaveTripUnlessMeant(const QString &words);
    /// For the trip's card: searches with what it holds, and writes the answer into the chat.
    QCoro::Task<> rerunTravelSearch();

    /// Ends the running turn where it stands. Questions that wait for a yes go on waiting.
    void cancel();
    /// For the program's end: ends all questions, also those that wait.
    void stop();

    bool isRunning() const { return bool(m_answer); }
    /// Some question waits for nobody but the brain and the tools.
    bool isAtWork() const;
    TurnMemory &memory() { return *m_memory; }

private:
    AppState &m_app;
    std::unique_ptr<TurnMemory> m_memory;
    QList<std::shared_ptr<OpenQuestion>> m_questions; ///< that have not given their last answer
    OpenAnswer m_answer; ///< of the running turn
    QObject m_context;
    StopScope m_turn;
};
