#pragma once

#include "App/Chat/OpenAnswer.h"
#include "App/Turn/TurnRequest.h"
#include "Language/TurnAnswer.h"
#include "Platform/StopScope.h"

#include <QCoroTask>

#include <memory>

class AppState;
struct PendingInvocation;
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

    /// The reply to words that approve or refuse the call that the gate holds back; none for any other words.
    /// The turn that gives this reply also speaks it.
    std::optional<TurnAnswer> answerHeldCall(const QString &words, ChatTurnOrigin origin);
    /// After a yes: asks again for what the gate held back, once a running turn has ended.
    void resumeHeldRequest(const QString &callID);

    /// For an answer that no chat turn gave: "verify that" and "show full details" mean it from now on.
    void rememberAnswer(const QString &answer, const QStringList &tools = {},
                        const std::optional<QString> &skillId = {});
    /// For the brain after a restart, and only of talk on this machine. The question at once: the program may end before
    /// its answer.
    static void recordQuestion(const QString &words, ChatTurnOrigin origin);
    static void recordAnswer(const TurnAnswer &answer, ChatTurnOrigin origin);

    /// The trip's card would hide every later answer: it goes when a turn about something else begins.
    void leaveTripUnlessMeant(const QString &words);
    /// For the trip's card: searches with what it holds, and writes the answer into the chat.
    QCoro::Task<> rerunTravelSearch();

    /// Ends the running turn where it stands. A request that waits for it comes next.
    void cancel();
    /// For a no: what was approved and waits for the running turn isn't done either. `since`: only what was asked about
    /// from then on.
    void dropApproved(const QDateTime &since = {});
    /// The same as `cancel` for the program's end: nothing comes next.
    void stop();

    bool isRunning() const { return bool(m_answer); }
    bool hasRetryWaiting() const { return !m_retries.isEmpty(); }
    TurnMemory &memory() { return *m_memory; }

private:
    struct Retry
    {
        TurnRequest ask;
        QString callID;
    };

    /// The user's request that led to the call. None if it was not made on this machine.
    std::optional<TurnRequest> askOf(const PendingInvocation &call) const;
    void tellNotDone(const PendingInvocation &call);
    void retryIfDue();

    AppState &m_app;
    std::unique_ptr<TurnMemory> m_memory;
    QList<Retry> m_retries; ///< wait for the running turn
    OpenAnswer m_answer; ///< of the running turn
    QObject m_context;
    StopScope m_turn;
};
