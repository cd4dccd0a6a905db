/*
 * Gives the open terminal windows to the sessions that most likely belong to them. Live cards
 * whose process runs keep their place and use up windows first. The remaining sessions with
 * matching evidence are grouped by agent and project, and the newest of each group get the windows
 * left over. Those that go without are taken out of the result, while live cards that match
 * nothing stay as they were.
 */
#include "Sessions/Terminals/TerminalWindowLiveness.h"

#include "Platform/Storage/Paths.h"

#include <QMap>

using namespace Qt::StringLiterals;
using namespace TerminalWindowLiveness;

/// Sessions of one agent in one project compete for the same windows.
static QString promotionKey(const AgentSession &session)
{
    // The name falls back to the working folder and then to the session id, so a session with
    // neither competes with no other. Source "x" and project "Lantern" give "x|lantern".
    QString name = session.projectName.trimmed();
    if (name.isEmpty())
        name = Paths::lastComponent(session.cwd);
    return QString(session.source + u'|' + (name.isEmpty() ? session.id : name)).toLower();
}

static AgentSession promoted(AgentSession session, const Evidence &evidence)
{
    // A process id that no longer runs must not stay on the card.
    if (!evidence.isRunning(session))
        session.cliPid.reset();
    if (!session.subtitleText().contains("open window"_L1))
        session.subtitle = u"open window · "_s + session.sourceLabel();
    return session;
}

/// Sessions with a matching window, by promotion key, the newest first. Of two cards with one id the newer counts, else
/// the earlier.
static QMap<QString, QList<AgentSession>> matchingGroups(const QList<AgentSession> &sessions, const Evidence &evidence)
{
    QMap<QString, AgentSession> byID;
    for (const AgentSession &session : sessions) {
        const auto known = byID.constFind(session.id);
        // The match is tested last, only for a card that would be taken. A newer card without a
        // match leaves the older one in place.
        if ((known == byID.cend() || session.lastActivity > known->lastActivity) && matches(session, evidence))
            byID.insert(session.id, session);
    }
    QMap<QString, QList<AgentSession>> groups;
    for (const AgentSession &session : std::as_const(byID)) {
        QList<AgentSession> &group = groups[promotionKey(session)];
        // Inserting after equal times keeps the group in descending order: a second 5 goes into 9,
        // 5, 3 behind the first 5.
        group.insert(std::ranges::upper_bound(group, session.lastActivity, std::greater(), &AgentSession::lastActivity),
                     session);
    }
    return groups;
}

QList<AgentSession> TerminalWindowLiveness::promoteOpenWindowSessions(const QList<AgentSession> &live,
                                                                      const QList<AgentSession> &candidates,
                                                                      const Evidence &evidence)
{
    QMap<QString, AgentSession> byID;
    QSet<QString> runningLive;
    QSet<int> shownPids;
    QHash<QString, int> runningPerKey;
    for (const AgentSession &session : live) {
        byID.insert(session.id, session);
        if (evidence.isRunning(session)) {
            runningLive << session.id;
            shownPids << session.cliPidOrZero();
            ++runningPerKey[promotionKey(session)];
        }
    }
    // The live cards come first, so they win over a candidate with the same id and time.
    QList<AgentSession> others = live + candidates;
    // Before its first prompt, an agent's card may have had another id.
    others.removeIf([&](const AgentSession &session) {
        // The process id catches a card that shows the same process under another id, which would
        // otherwise appear twice.
        return runningLive.contains(session.id) || shownPids.contains(session.cliPidOrZero());
    });

    for (const QList<AgentSession> &group : matchingGroups(others, evidence)) {
        // A session may have matched by its process with no fitting title, so the count can be 0,
        // but the group still gets one window.
        const qsizetype windows =
            std::max<qsizetype>(1, countMatchingTitles(evidence.scan.titles, group.first(), evidence.home));
        // With three windows and one running session two are free: the two newest are promoted and
        // the others removed. If running sessions hold them all, this is 0 or less and the whole
        // group goes.
        qsizetype freeWindows = windows - runningPerKey.value(promotionKey(group.first()));
        for (const AgentSession &session : group) {
            if (freeWindows-- > 0)
                byID.insert(session.id, promoted(session, evidence));
            else
                byID.remove(session.id);
        }
    }
    // The result is ordered by id, not by time.
    return byID.values();
}
