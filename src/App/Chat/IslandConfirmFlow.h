#pragma once

#include "Agent/Approval/ApproveCardFlow.h"
#include "Agent/Approval/IslandConfirm.h"

class AppState;

/// Answers the card of a tool call that waits for approval, and tells the user what came of it.
class IslandConfirmFlow : public QObject
{
    Q_OBJECT

public:
    IslandConfirmFlow(AppState &app, QObject *parent);

    ApproveCardFlow<IslandConfirm> cards;

    /// `source` says who answered: "strip", "hud" or "dismiss". An answer to another card than the shown one is lost.
    Q_INVOKABLE void resolve(bool accept, const QString &source, const QString &cardID);

private:
    void applyApproval(const IslandConfirm &card, const QString &source);
    void applyRefusal(const IslandConfirm &card, const QString &source);
    void applyConfirmExpiry(const IslandConfirm &card);
    void tell(const QString &status, const QString &chatLine);

    AppState &m_app;
};
