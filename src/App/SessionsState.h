/*
 * Holds the state of the session list as properties with change signals, so that what is bound to
 * them follows each change. The sessions exist twice: as a plain list, and as a keyed model that
 * is refilled from that list whenever it changes. The grouping mode has a setter written by hand,
 * because it also normalizes and stores the value. A request to show a waiting session travels
 * through an id and a counter.
 */
#pragma once

#include "App/KeyedListModel.h"
#include "Platform/Published.h"
#include "Sessions/AgentSession.h"

#include <QSet>

class AppState;

/// The sessions of coding agents, as the island lists them.
class SessionsState : public QObject
{
    Q_OBJECT
    PUBLISHED(QList<AgentSession>, agentSessions, setAgentSessions)
    Q_PROPERTY(KeyedListModel *agentSessionsModel READ agentSessionsModel CONSTANT)
    Q_PROPERTY(QString sessionGroupingMode READ sessionGroupingMode WRITE setSessionGroupingMode NOTIFY
                   sessionGroupingModeChanged)
    PUBLISHED(int, agentActivityRevision, setAgentActivityRevision)
    PUBLISHED(QStringList, activeThinkingAgentIDs, setActiveThinkingAgentIDs)
    PUBLISHED(QSet<QString>, liveSessionIDs, setLiveSessionIDs)
    PUBLISHED(QSet<QString>, primarySessionIDs, setPrimarySessionIDs)

    PUBLISHED(bool, sessionHistoryExpanded, setSessionHistoryExpanded)
    PUBLISHED(int, sessionHistoryExtraCount, setSessionHistoryExtraCount)
    PUBLISHED(bool, sessionHistoryHasMore, setSessionHistoryHasMore, true)
    PUBLISHED(bool, isLoadingSessionHistory, setIsLoadingSessionHistory)

    PUBLISHED(QStringList, continueStackOrderedIDs, setContinueStackOrderedIDs)
    PUBLISHED_OPTIONAL(QString, continueStackPickID, setContinueStackPickID)

    PUBLISHED(bool, sessionListEditing, setSessionListEditing)
    PUBLISHED(QSet<QString>, sessionListSelection, setSessionListSelection)
    PUBLISHED(int, sessionIslandPrefsRevision, setSessionIslandPrefsRevision)
    PUBLISHED_OPTIONAL(QString, sessionRenameTargetId, setSessionRenameTargetId)
    PUBLISHED(QString, sessionRenameDraft, setSessionRenameDraft)

    PUBLISHED_OPTIONAL(QString, agentWaitFocusSessionId, setAgentWaitFocusSessionId)
    PUBLISHED(int, agentWaitFocusToken, setAgentWaitFocusToken) ///< grows with each request, also for the same card

public:
    explicit SessionsState(AppState &app);

    // The pointer stays the same for the life of this object, as CONSTANT promises; what changes
    // is the content of the model.
    KeyedListModel *agentSessionsModel() { return &m_agentSessionsModel; }

    const QString &sessionGroupingMode() const { return m_sessionGroupingMode; }
    // What is stored and read back is the normalized form, which may differ from the argument.
    void setSessionGroupingMode(const QString &mode);
    Q_SIGNAL void sessionGroupingModeChanged();

    /// Opens the island on the list, at the card of that session if there is one.
    void openAgentWaitNotification(const std::optional<QString> &sessionId);

private:
    // Has to outlive this object, which keeps just the reference.
    AppState &m_app;
    KeyedListModel m_agentSessionsModel{this};
    // Normalized at all times: the constructor and the setter both pass the text through the
    // policy first.
    QString m_sessionGroupingMode;
};
