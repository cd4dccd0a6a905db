#pragma once

#include "Agent/Approval/ApproveCardFlow.h"
#include "Agent/Approval/IslandConfirm.h"
#include "App/Activity/StatusHold.h"
#include "Channels/ChatTurnOrigin.h"
#include "Language/TurnAnswer.h"

class AppState;

enum class IslandConfirmResolution { Approved, RefusedNeedsCard, NothingWaiting, Expired, Cancelled, None };

/// Answers the card of a tool call that waits for approval, and tells the user what came of it.
class IslandConfirmFlow : public QObject
{
    Q_OBJECT

public:
    IslandConfirmFlow(AppState &app, QObject *parent);

    ApproveCardFlow<IslandConfirm> cards;

    /// `source` says who answered: "strip", "hud" or "dismiss". An answer to another card than the shown one is lost.
    Q_INVOKABLE void resolve(bool accept, const QString &source, const QString &cardID);
    /// The reply to a spoken or typed yes or no. None if no card is shown, if the text is neither, or if it did not
    /// come from this machine: then it is an ordinary request.
    std::optional<TurnAnswer> answerSpeech(const QString &text, bool fromVoice, ChatTurnOrigin origin);

    /// The gate will let the call through once: time to resume the request that it belongs to.
    Q_SIGNAL void approved();

private:
    IslandConfirmResolution decide(bool accept, const QString &source, const QString &cardID);
    IslandConfirmResolution applyApproval(const IslandConfirm &card, const QString &source);
    void applyRefusal(const IslandConfirm &card, const QString &source);
    void applyConfirmExpiry(const IslandConfirm &card);
    void close(const QString &status, const QString &chatLine);
    void tell(const QString &status, const QString &chatLine);

    AppState &m_app;
    StatusHold m_status;
};
