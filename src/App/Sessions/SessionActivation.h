/*
 * Declares the steps behind a click on a session card, with one public entry. Handlers that return
 * bool tell whether they took the card, and the coroutines do the waiting.
 */
#pragma once

#include "Platform/StopScope.h"
#include "Sessions/AgentSession.h"

#include <QCoroTask>
#include <QSet>

class AppState;
struct ReopenPlan;

/// What a click on a session's card does.
class SessionActivation
{
public:
    explicit SessionActivation(AppState &app) : m_app(app) {}

    void activateSessionCard(const AgentSession &card);

private:
    bool focusHerdrIfNeeded(const AgentSession &card);
    QCoro::Task<> beginHerdrHostFocus();
    QCoro::Task<> beginHerdrPaneFocus(AgentSession card);
    QCoro::Task<> focusHerdrPane(AgentSession card, QString activity);

    bool focusHostAppParentIfNeeded(const AgentSession &card);
    bool focusOrchestratorIfNeeded(const AgentSession &card);
    QCoro::Task<> focusLinkedOrchestratorSessionIfPresent(AgentSession card);
    QCoro::Task<> raiseOrReopenSession(AgentSession card);
    QCoro::Task<> raiseExistingSession(AgentSession card, QString liveness);

    QCoro::Task<> reopenSavedSession(AgentSession card);
    QCoro::Task<> openCursorWorkspace(ReopenPlan plan, QString folder);
    QCoro::Task<> relaunchAgent(ReopenPlan plan, QString folder);
    QCoro::Task<> focusTranscript(ReopenPlan plan);

    void showSessionList() const;
    void report(const QString &status, const QString &activity, const QString &detail) const;
    /// The list of sessions shows the failure too, as the user has clicked there.
    void reportFailure(const QString &status, const QString &detail) const;

    // Held by reference, so the state must outlive this object.
    AppState &m_app;
    // The ids of cards whose reopening is under way; a further click on one of them starts
    // nothing.
    QSet<QString> m_reopeningIDs;
    // Hands out the tokens that the coroutines check after waiting. As the last member it is
    // destroyed first.
    StopScope m_life;
};
