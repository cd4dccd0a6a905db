#pragma once

#include "App/Lists/KeyedListModel.h"
#include "Platform/DelayedWork.h"
#include "Sessions/Feed/SessionCardText.h"
#include "Sessions/Feed/SessionFeedPolicy.h"

Q_MOC_INCLUDE("App/AppState.h")
class AppState;

/// The rows of the list of sessions. They follow the state while they are shown, and catch up when they are shown
/// again.
class SessionFeedModel : public KeyedListModel
{
    Q_OBJECT
    Q_PROPERTY(AppState *app READ app WRITE setApp NOTIFY appChanged)
    Q_PROPERTY(bool isShown READ isShown WRITE setIsShown NOTIFY isShownChanged)
    Q_PROPERTY(int filteredSessionCount READ filteredSessionCount NOTIFY sectionsChanged)
    Q_PROPERTY(SessionSelection selection READ selection NOTIFY refreshed)

public:
    using KeyedListModel::KeyedListModel;

    AppState *app() const { return m_app; }
    void setApp(AppState *app);
    bool isShown() const { return m_isShown; }
    void setIsShown(bool isShown);
    /// Right also while the rows are not shown. A card in two sections counts twice.
    int filteredSessionCount() const;
    /// For the toolbar above the rows.
    SessionSelection selection() const;

    Q_INVOKABLE void toggleStack(const QString &stackId);
    /// -1 if the session has no card, or the card is folded away.
    Q_INVOKABLE int rowOfSession(const QString &sessionId) const;
    /// At once. After changes of the state the model waits for the event loop, so that several make one refresh.
    Q_INVOKABLE void refresh();

Q_SIGNALS:
    void appChanged();
    void isShownChanged();
    void sectionsChanged();
    void aboutToRefresh();
    void refreshed();

private:
    /// What is slow to find out about a session, kept until the session changes.
    struct KnownText
    {
        AgentSession session;
        QString title;
        SessionCardText text;
        bool asksForUser = false;
    };

    void refreshSoon();
    QList<SessionGroup> sessionGroups(const QSet<QString> &waitingIDs = {}) const;
    SessionFeedPolicy::Inputs inputs();
    SessionCard cardOf(const AgentSession &session);
    bool waitsForUser(const AgentSession &session);
    const KnownText &textOf(const AgentSession &session);

    AppState *m_app = nullptr;
    bool m_isShown = false;
    bool m_isRefreshDue = false;
    QSet<QString> m_expandedSubagentGroups; ///< also of stacks that are gone: they may return
    QHash<QString, KnownText> m_texts; ///< by session id
    DelayedWork m_ageing;
};
