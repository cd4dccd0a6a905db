#pragma once

#include "Agent/Approval/ApproveCardFlow.h"
#include "Agent/Approval/IslandConfirmPolicy.h"
#include "App/Activity/StatusHold.h"
#include "Channels/ChatTurnOrigin.h"
#include "Language/TurnAnswer.h"

class AppState;

enum class IslandConfirmResolution { Approved, RefusedNeedsCard, NothingWaiting, Expired, Cancelled, None };

/// Asks the user before something is done, one question after the other, and tells him what came of each.
///
/// Words say yes only while the card is in view and its question was the last thing said. They say no whenever it is in
/// view. Mail comes unasked, so words are never about its card.
class IslandConfirmFlow : public QObject
{
    Q_OBJECT

public:
    /// Once for each question. `source` says who answered.
    using Answered = std::function<void(ApproveCardOutcome outcome, const QString &source)>;

    IslandConfirmFlow(AppState &app, QObject *parent);

    /// For a call that the gate holds back.
    void askAboutCall(const IslandConfirm &call);
    /// For anything else. The answer is not told in the chat.
    void ask(const IslandConfirm &card, std::chrono::seconds lifetime, Answered answered);
    /// For a call that has its answer.
    void closeCard(const QString &callID) { m_cards.remove(callID); }

    /// `source` says who answered: "strip", "hud" or "escape". An answer to another card than the shown one is lost.
    Q_INVOKABLE void resolve(bool accept, const QString &source, const QString &cardID);
    /// For Escape. False if no card is in view.
    bool refuse();
    /// For a card that only the strict posture has brought: the next such call runs without one. This one goes on waiting.
    Q_INVOKABLE void askLessOften();

    /// The one in view, unless the words come from elsewhere.
    std::optional<IslandConfirm> cardForWords(ChatTurnOrigin origin) const;
    /// None without a card in view that words can answer.
    IslandConfirmPolicy::Speech meaningOf(const QString &text, ChatTurnOrigin origin) const;
    /// The reply to a spoken or typed yes or no. None if that is no answer to the card, or did not come from this machine:
    /// then it is an ordinary request.
    std::optional<TurnAnswer> answerSpeech(const QString &text, bool fromVoice, ChatTurnOrigin origin);
    /// The words are a request. One for something else than the card asks about refuses that.
    void makeWayFor(const QString &request, ChatTurnOrigin origin);
    /// The user has stopped it, and wants nothing that it asked for.
    void dropCallsOfTurn(ChatTurnOrigin origin, const QDateTime &begunAt);

    /// The gate will let the call through once: time to resume the request that it belongs to.
    Q_SIGNAL void approved(const QString &callID);

private:
    bool isInView(const IslandConfirm &card) const;
    void show();
    IslandConfirmResolution decide(bool accept, const QString &source, const QString &cardID);
    IslandConfirmResolution applyApproval(const IslandConfirm &card, const QString &source);
    void applyRefusal(const IslandConfirm &card, const QString &source);
    void applyConfirmExpiry(const IslandConfirm &card);
    void tell(const QString &status, const QString &chatLine);
    void tellNotDone(const QString &status, const QString &chatLine);
    /// The gate has forgotten them.
    void dropCalls();

    AppState &m_app;
    ApproveCardFlow m_cards;
    StatusHold m_status;
    QHash<QString, Answered> m_answered; ///< by the card's id
    QString m_passedOver; ///< the card under which the user has said something else
};
