#pragma once

#include "Platform/Force.h"
#include "Platform/Published.h"
#include "Platform/StopScope.h"
#include "Sessions/Continue/ContinueStackPolicy.h"
#include "Sessions/LiveAgentKind.h"
#include "Sessions/SessionListing.h"

#include <QCoroTask>
#include <QSet>

#include <memory>

class AppState;
class IslandHotBriefCache;
class SessionActivation;
class SessionWatcher;

/// The sessions of coding agents, as the island lists them.
class SessionsState : public QObject
{
    Q_OBJECT
    PUBLISHED(QList<AgentSession>, agentSessions, setAgentSessions)
    Q_PROPERTY(QString sessionGroupingMode READ sessionGroupingMode WRITE setSessionGroupingMode NOTIFY
                   sessionGroupingModeChanged)
    PUBLISHED(QStringList, activeThinkingAgentIDs, setActiveThinkingAgentIDs)
    PUBLISHED(bool, isUserAwaited, setIsUserAwaited) ///< by an agent that is shown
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
    ~SessionsState() override;

    const QString &sessionGroupingMode() const { return m_sessionGroupingMode; }
    void setSessionGroupingMode(const QString &mode);
    Q_SIGNAL void sessionGroupingModeChanged();

    QList<AgentSession> visibleAgentSessions() const;
    /// Those that the user has hidden one by one, not with their project.
    QList<AgentSession> hiddenAgentSessions() const;
    Q_SIGNAL void visibleAgentSessionsChanged();
    /// As of the last refresh.
    bool sessionIsLive(const AgentSession &session) const;
    bool sessionIsPrimary(const AgentSession &session) const;

    IslandHotBriefCache &hotBriefCache() const { return *m_hotBriefCache; }

    void setCachedTerminalWindowScan(const TerminalWindowLiveness::Scan &scan) { m_liveness.scan = scan; }

    /// Refreshes in the background, unless a refresh is under way.
    void refreshSessions();
    /// Without force, a scan of a moment ago may do. False if the list is still the former one, since the scan hangs or
    /// `stop` was requested.
    [[nodiscard]] QCoro::Task<bool> refreshSessionsAndWait(Force force, std::stop_token stop = {});
    void refreshSessionsOnIslandExpand();
    /// The card of an agent that has just been started there, once it shows up. `formerPids` ran before that.
    [[nodiscard]] QCoro::Task<std::optional<AgentSession>> waitForAgentSession(LiveAgentKind kind, QString cwd,
                                                                               std::chrono::milliseconds limit,
                                                                               QSet<int> formerPids);
    void applyLiveAndHistory(const SessionListing &listing);
    void refreshLiveAgentStatuses();
    /// Ranks the sessions at once, again when git has answered, and once more if there is a ranking service to ask.
    void refreshContinueStack(QList<AgentSession> cards);
    /// Shows five more sessions of the history, or none of it again once all are shown.
    Q_INVOKABLE void loadMoreSessionHistory();
    void stop();

    Q_INVOKABLE void beginSessionListEditing();
    Q_INVOKABLE void endSessionListEditing();
    Q_INVOKABLE void toggleSessionListSelection(const QString &id);
    Q_INVOKABLE void selectAllVisibleSessions();
    Q_INVOKABLE void hideSessions(QStringList ids);
    Q_INVOKABLE void hideSelectedSessions();
    Q_INVOKABLE void hideSessionProject(const AgentSession &session);
    Q_INVOKABLE void unhideSessions(const QStringList &ids);
    Q_INVOKABLE void unhideAllSessions();
    Q_INVOKABLE void beginSessionRename(const AgentSession &session);
    Q_INVOKABLE void commitSessionRename();
    Q_INVOKABLE void clearRename();

    /// Raises the session's window, or opens the session again if it has none.
    Q_INVOKABLE void activateSessionCard(const AgentSession &session);
    Q_SIGNAL void sessionActivationFailed(const QString &sentence);

    /// Opens the island on the list, at the card of that session if there is one.
    void openAgentWaitNotification(const std::optional<QString> &sessionId);

private:
    using Depth = SessionListing::Depth;

    /// The one way to a new list. False if the scan hangs or `stop` was requested.
    [[nodiscard]] QCoro::Task<bool> scan(Depth depth, int extra, std::stop_token stop = {});
    /// Nothing that a scan under way finds will be shown.
    void outdateScans() { m_shownScan = ++m_latestScan; }
    void publishSessions(const QList<AgentSession> &discovered);
    void reportHistoryPage();
    void rankContinueStack(const QList<ContinueStackPolicy::Candidate> &candidates, const QString &apiKey,
                           const std::stop_token &stop);
    void applyContinueStackDecision(const ContinueStackPolicy::Decision &decision);
    void reportEdit(const QString &status, const QString &activity, const std::optional<QString> &detail = {});

    AppState &m_app;
    QString m_sessionGroupingMode;
    bool m_isRefreshing = false; ///< so that routine refreshes don't pile up
    quint64 m_latestScan = 0;
    quint64 m_shownScan = 0; ///< what an earlier one finds is old by now
    TerminalWindowLiveness::Evidence m_liveness;
    StopScope m_life;
    StopScope m_continueStackPass;
    QSet<QString> m_dirtyIDs; ///< as git last answered
    IslandHotBriefCache *m_hotBriefCache = nullptr; ///< a child
    std::unique_ptr<SessionWatcher> m_watcher;
    std::unique_ptr<SessionActivation> m_activation;
};
