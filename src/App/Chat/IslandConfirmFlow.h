#pragma once

#include "Agent/Approval/ApproveCardFlow.h"
#include "Agent/Approval/IslandConfirmPolicy.h"
#include "Agent/Approval/PendingInvocation.h"
#include "App/Activity/StatusHold.h"
#include "Channels/ChatTurnOrigin.h"

#include <QObject>

class AppState;

/// Asks the user before something is done, one question after the other. Each ends in exactly one outcome.
///
/// Words count only while a card is in view. A no always does, a yes only as the user's next words after the card has
/// come: once he has asked for something else, or an announcement was made, it may be about that. The card then waits for
/// a click, or until the same is asked for again.
class IslandConfirmFlow : public QObject
{
    Q_OBJECT

public:
    /// Once for each question. `source` says who answered.
    using Answered = std::function<void(ApproveCardOutcome outcome, const QString &source)>;

    IslandConfirmFlow(AppState &app, QObject *parent);

    /// For tool calls that stand on one card, whose id it gives. The chat tells what came of it.
    QString askAboutCalls(const QList<PendingInvocation> &calls, Answered answered);
    /// Has that card ask about one more call, which makes it a new one. False if it waits no more.
    bool askAlso(const QString &cardID, const PendingInvocation &call);
    /// For anything else.
    void ask(const IslandConfirm &card, std::chrono::seconds lifetime, Answered answered);
    /// Takes a card away, as nobody waits for its answer any more. False if it is gone already.
    bool withdraw(const QString &cardID);

    /// All that a yes would let run.
    QList<PendingInvocation> waitingCalls() const;
    /// Whether a card asks about all of these already. If it was passed over, it then counts as new.
    bool asksAlready(const QList<PendingInvocation> &calls);
    /// From now on the user's words may be about something else. With `saidAt`, only cards that were there by then are
    /// passed over.
    void passOver(const std::optional<QDateTime> &saidAt = {}) { m_cards.passOver(saidAt); }

    /// `source` says who answered: "strip", "hud" or "escape". An answer to another card than the shown one is lost.
    Q_INVOKABLE void resolve(bool accept, const QString &source, const QString &cardID);
    /// For Escape. False if no card is in view.
    bool refuse();
    /// For a card that only the strict posture has brought: the next such call runs without one. This one goes on
    /// waiting.
    Q_INVOKABLE void askLessOften();

    /// The card that such words can answer now. None for words that come from elsewhere.
    std::optional<IslandConfirm> cardForWords(
        ChatTurnOrigin origin, IslandConfirmPolicy::Speech answer = IslandConfirmPolicy::Speech::Approve) const;
    /// None without a card in view that words can answer.
    IslandConfirmPolicy::Speech meaningOf(const QString &text, ChatTurnOrigin origin) const;
    /// What words have made of the card in view; none if they are a request, which passes over the cards that were there
    /// when it was said. One that begins with a no refuses the card, too.
    std::optional<ApproveCardOutcome> answerInWords(const QString &text, ChatTurnOrigin origin,
                                                    const std::optional<QDateTime> &saidAt = {});

private:
    struct Question
    {
        Answered answered;
        QList<PendingInvocation> calls = {};
    };

    bool isInView(const IslandConfirm &card) const;
    void show();
    void present(const QString &cardID);
    std::optional<ApproveCardOutcome> decide(bool accept, const QString &source, const QString &cardID);
    void end(const IslandConfirm &card, ApproveCardOutcome outcome, const QString &source);
    void dropRepeated(const QList<PendingInvocation> &granted);
    void tellOutcome(const IslandConfirm &card, ApproveCardOutcome outcome, const QString &source);
    void tell(const QString &status, const QString &chatLine);

    AppState &m_app;
    ApproveCardFlow m_cards;
    StatusHold m_status;
    QHash<QString, Question> m_questions; ///< by the card's id
};
