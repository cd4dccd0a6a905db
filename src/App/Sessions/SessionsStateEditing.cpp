/*
 * Carries out what the user does to the list: selecting, hiding, showing again and renaming.
 * Hidden ids and titles go to the shared SessionIslandPrefs, while agentSessions stays as it is
 * and the visible cards are filtered from it on each call. After such an edit reportEdit publishes
 * the revision of the preferences, through which the visible list and the continue stack follow,
 * and tells the user. The selection holds card ids, whereas the preferences are given lasting ids.
 */
#include "App/Sessions/SessionsState.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Island/IslandState.h"
#include "Sessions/SessionOrder.h"
#include "Sessions/Stores/SessionIslandPrefs.h"
#include "Sessions/Stores/SessionIslandPrefsPolicy.h"

using namespace Qt::StringLiterals;

static QString counted(int sessions)
{
    return sessions == 1 ? u"1 session"_s : u"%1 sessions"_s.arg(sessions);
}

// Keeps the order and number of the ids. One that no card has stays as it is, so sessions that
// have left the list can still be named.
static QStringList lastingIds(const QList<AgentSession> &cards, QStringList ids)
{
    for (QString &id : ids) {
        if (const auto card = std::ranges::find(cards, id, &AgentSession::id); card != cards.end())
            id = SessionIslandPrefsPolicy::lastingId(*card);
    }
    return ids;
}

static QString titleOfProject(const QString &key, const QList<AgentSession> &cards)
{
    const QSet<QString> hiddenProjects = SessionIslandPrefs::shared().snapshot().hiddenProjects;
    return SessionIslandPrefsPolicy::titleOfProject(key, hiddenProjects, cards);
}

QList<AgentSession> SessionsState::visibleAgentSessions() const
{
    const SessionIslandPrefs::Snapshot prefs = SessionIslandPrefs::shared().snapshot();
    return SessionIslandPrefsPolicy::visibleSessions(agentSessions(), prefs.hiddenIds, prefs.hiddenProjects);
}

QList<AgentSession> SessionsState::hiddenAgentSessions() const
{
    const QSet<QString> hiddenIds = SessionIslandPrefs::shared().snapshot().hiddenIds;
    QList<AgentSession> cards = agentSessions();
    cards.removeIf([&](const AgentSession &card) { return !SessionIslandPrefsPolicy::isHidden(card, hiddenIds); });
    return SessionOrder::newestFirst(std::move(cards));
}

void SessionsState::beginSessionListEditing()
{
    setSessionListEditing(true);
    setSessionListSelection({});
    clearRename();
}

void SessionsState::endSessionListEditing()
{
    setSessionListEditing(false);
    setSessionListSelection({});
    clearRename();
}

void SessionsState::toggleSessionListSelection(const QString &id)
{
    QSet<QString> selection = sessionListSelection();
    // remove() is false if the id wasn't selected: from a and b, toggling b leaves a, and toggling
    // it again brings b back.
    if (!selection.remove(id))
        selection << id;
    setSessionListSelection(std::move(selection));
}

void SessionsState::selectAllVisibleSessions()
{
    QSet<QString> selection;
    for (const AgentSession &card : visibleAgentSessions())
        selection << card.id;
    setSessionListSelection(std::move(selection));
}

void SessionsState::hideSessions(QStringList ids)
{
    ids.removeAll(QString());
    if (ids.isEmpty())
        return;
    // The status line tells the number that hide() returns, the activity the number of ids asked
    // for.
    const int newlyHidden = SessionIslandPrefs::shared().hide(lastingIds(agentSessions(), ids));
    // Subtracts the ids as they came in, since the selection doesn't know the lasting ones.
    setSessionListSelection(sessionListSelection() - QSet<QString>(ids.cbegin(), ids.cend()));
    reportEdit(u"Hid "_s + counted(newlyHidden), u"Hide sessions"_s, QString::number(ids.size()));
}

void SessionsState::hideSelectedSessions()
{
    hideSessions(sessionListSelection().values());
}

void SessionsState::hideSessionProject(const AgentSession &session)
{
    const QString key = SessionIslandPrefsPolicy::projectKey(session);
    SessionIslandPrefs::shared().hideProject(key);
    reportEdit(u"Hid project · "_s + titleOfProject(key, agentSessions()), u"Hide project"_s, session.projectName);
}

void SessionsState::unhideSessions(const QStringList &ids)
{
    SessionIslandPrefs &prefs = SessionIslandPrefs::shared();
    // A single id may also be the key of a hidden project, so that is tried first. Several ids are
    // taken for sessions only.
    if (ids.size() == 1 && prefs.unhideProject(ids.first()))
        return reportEdit(u"Showing project · "_s + titleOfProject(ids.first(), agentSessions()), u"Unhide project"_s);
    // Both forms are passed, so an entry is found whether it was stored under the card's id or the
    // lasting one.
    const int unhidden = prefs.unhide(ids + lastingIds(agentSessions(), ids));
    reportEdit(u"Unhid "_s + counted(unhidden), u"Unhide sessions"_s, QString::number(unhidden));
}

void SessionsState::unhideAllSessions()
{
    SessionIslandPrefs::shared().clearAllHidden();
    reportEdit(u"All sessions unhidden"_s, u"Unhide all sessions"_s);
}

void SessionsState::beginSessionRename(const AgentSession &session)
{
    setSessionRenameTargetId(session.id);
    // Editing starts from the title that is shown, which may be a custom one.
    setSessionRenameDraft(SessionIslandPrefs::shared().displayTitle(session));
    m_app.island()->open(IslandState::Opening::Result, IslandPane::Sessions);
}

void SessionsState::commitSessionRename()
{
    const std::optional<QString> id = sessionRenameTargetId();
    if (!id)
        return;
    const QString title = sessionRenameDraft().trimmed();
    // The list has one id and lastingIds drops none, so first() is there. A title of mere spaces
    // is trimmed to an empty one and reported as a reset.
    SessionIslandPrefs::shared().setCustomTitle(lastingIds(agentSessions(), {*id}).first(), title);
    if (title.isEmpty())
        reportEdit(u"Reset session name"_s, u"Rename session"_s, id);
    else
        reportEdit(u"Renamed → "_s + title, u"Rename session"_s, title);
    // Comes last, since it empties the target and the draft; `id` and `title` are copies.
    clearRename();
}

void SessionsState::clearRename()
{
    setSessionRenameTargetId({});
    setSessionRenameDraft({});
}

void SessionsState::reportEdit(const QString &status, const QString &activity, const std::optional<QString> &detail)
{
    // Must follow the edit of the preferences: the signal makes listeners read them again.
    setSessionIslandPrefsRevision(int(SessionIslandPrefs::shared().revision()));
    m_app.activity()->setStatusMessage(status);
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, activity, detail);
}
