/*
 * Builds the cards for each Grok and OpenGrok home from two sources: live processes and session
 * folders on disk. Live processes are matched first with the tool's own list of open sessions,
 * then by working folder with the newest session not yet taken. A shared list of free process ids
 * shrinks as sessions claim them, so no process gets two sessions. Both results are merged, and
 * only then are cards that wait for permission marked.
 */
#include "Sessions/Agents/Grok/GrokScanner.h"

#include "Platform/Storage/Paths.h"
#include "Sessions/Agents/Grok/GrokActivity.h"
#include "Sessions/Agents/Grok/GrokChat.h"
#include "Sessions/Agents/Grok/GrokFamilyHome.h"
#include "Sessions/Agents/Grok/GrokSession.h"
#include "Sessions/Discovery/ScanContext.h"
#include "Sessions/Discovery/SessionMergePolicy.h"
#include "Sessions/Discovery/Transcripts.h"
#include "Sessions/Projects/ProjectFolders.h"

#include <QJsonArray>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

bool hasSession(const QList<GrokSession> &sessions, const QString &id)
{
    return std::ranges::find(sessions, id, &GrokSession::id) != sessions.end();
}

/// The sessions of these folders that are not `taken`, newest first.
QList<GrokSession> sessionsIn(const QList<StampedFile> &folders, const QString &cwd, const QList<GrokSession> &taken)
{
    QList<GrokSession> sessions;
    for (const StampedFile &folder : folders) {
        if (const QString id = folder.name(); folder.stamp.isFolder && !hasSession(taken, id)) {
            // A folder whose logs and summary give no time counts by its own.
            const QDateTime activityAt =
                GrokActivity::grokSessionLastActivity(folder.path).value_or(folder.stamp.mtime());
            sessions << GrokSession{.id = id, .sessionDir = folder.path, .cwd = cwd, .activityAt = activityAt};
        }
    }
    // The order matters: callers take the first sessions that pass their tests.
    std::ranges::sort(sessions, std::greater(), &GrokSession::activityAt);
    return sessions;
}

/// The process that an entry of the list names. The list outlives a restart: by then its ids may be other programs'.
std::optional<int> pidIfStillOwn(const ScanContext &scan, const QJsonValue &entry)
{
    const double number = entry["pid"_L1].toDouble();
    // A missing id reads as 0 and is refused. The upper limit must be tested before the cast,
    // since converting a number too large for int is undefined.
    if (number < 1 || number > std::numeric_limits<int>::max())
        return std::nullopt;
    const auto process = scan.processes.status(int(number));
    const auto openedAt = Transcripts::isoTime(entry["opened_at"_L1]);
    // The list may be written before or shortly after the start, hence 10 seconds: for an entry
    // opened at 12:00:00, a process started at 12:00:08 is accepted, one started at 12:00:30 has
    // merely got the same id. Without an opening time, any living process will do.
    if (!process || process->isZombie || (openedAt && process->startedAt > openedAt->addSecs(10)))
        return std::nullopt;
    return int(number);
}

/// An entry without a process of its own takes one of `freePids` that works in its folder.
GrokSession listedSession(const ScanContext &scan, const GrokFamilyHome &family, const QJsonValue &entry,
                          QList<int> &freePids)
{
    GrokSession session{.id = entry["session_id"_L1].toString(),
                        .cwd = entry["cwd"_L1].toString().trimmed(),
                        .pid = pidIfStillOwn(scan, entry)};
    // The loop ends as soon as a process is found. Taking it out of the list keeps it from the
    // entries that follow.
    for (qsizetype index = 0; index < freePids.size() && !session.pid && !session.cwd.isEmpty(); ++index) {
        if (scan.processes.folder(freePids[index]) == session.cwd)
            session.pid = freePids.takeAt(index);
    }
    session.sessionDir = family.grokSessionDirectory(session.cwd, session.id);

    auto activityAt =
        session.sessionDir.isEmpty() ? std::nullopt : GrokActivity::grokSessionLastActivity(session.sessionDir);
    // The time falls back step by step: logs and summary, the opening time, the start of the
    // process, now. Without a process the distant past remains.
    if (!activityAt)
        activityAt = Transcripts::isoTime(entry["opened_at"_L1]);
    if (!activityAt && session.pid)
        activityAt = scan.startTime(*session.pid).value_or(scan.now);
    session.activityAt = activityAt.value_or(AgentSession::distantPast());
    return session;
}

QList<GrokSession> listedSessions(const ScanContext &scan, const GrokFamilyHome &family, QList<int> &freePids)
{
    // A file that is missing or isn't a list gives no entries, and the processes all stay free.
    const QJsonArray entries = Transcripts::readJson(family.home + "/active_sessions.json"_L1).toArray();
    // All claims first, or a dead session would take the process of its successor in the same folder.
    for (const QJsonValue &entry : entries) {
        if (const auto pid = pidIfStillOwn(scan, entry); pid && entry["session_id"_L1].isString())
            freePids.removeOne(*pid);
    }
    QList<GrokSession> sessions;
    for (const QJsonValue &entry : entries) {
        const QString id = entry["session_id"_L1].toString();
        // The id becomes part of a path, so it must be a plain file name. Of entries with the same
        // id, the first one accepted stays.
        if (!Transcripts::isFileName(id) || hasSession(sessions, id))
            continue;
        GrokSession session = listedSession(scan, family, entry, freePids);
        // A live process keeps even an old session; without one, only recent activity does.
        if (!session.pid && !scan.isRecent(session.activityAt))
            continue;
        // The folder in which the process works now outranks the listed one. Without a process, a
        // folder that says too little is settled from the session's files.
        if (!session.pid)
            session.settleFolder(scan);
        else if (const QString cwd = scan.processes.folder(*session.pid); !cwd.isEmpty())
            session.cwd = cwd;
        sessions << session;
    }
    return sessions;
}

std::optional<GrokSession> findMostRecentGrokSession(const ScanContext &scan, const GrokFamilyHome &family,
                                                     const QString &cwd, const QList<GrokSession> &taken)
{
    // If the newest session is hidden, the next one gets its chance.
    for (const GrokSession &session : sessionsIn(family.sessionsOf(cwd), cwd, taken)) {
        if (!session.summary(scan).isHidden)
            return session;
    }
    return std::nullopt;
}

QList<StampedFile> recentGroups(const ScanContext &scan, const GrokFamilyHome &family)
{
    QList<StampedFile> groups = family.groups();
    std::ranges::sort(groups, std::greater(), [](const auto &group) { return group.stamp.modifiedNanoseconds; });
    // The cut comes before the filter, so groups that are dropped below count towards the 48 or
    // 160.
    groups = groups.mid(0, scan.scope == ScanScope::Live ? 48 : 160);
    groups.removeIf([&](const StampedFile &group) {
        // A group's time moves only when a session begins.
        return scan.age(group.stamp.mtime()) > ScanScopes::maxAge(scan.scope) + 1h
            || GrokFamilyHome::isCrewhallSessionGroup(group);
    });
    return groups;
}

QList<AgentSession> cardsOf(const ScanContext &scan, const GrokFamilyHome &family, const QList<GrokSession> &sessions)
{
    QList<AgentSession> cards;
    for (const GrokSession &session : sessions)
        cards << session.card(scan, family.kind);
    return cards;
}

} // namespace

QList<AgentSession> GrokScanner::findActiveGrokSessions(const ScanContext &scan, const GrokFamilyHome &family)
{
    // The listed sessions must claim their processes first, because the loop below treats what is
    // left as unlisted.
    QList<int> freePids = family.findGrokFamilyPids(scan);
    QList<GrokSession> sessions = listedSessions(scan, family, freePids);
    for (const int pid : std::as_const(freePids)) {
        const QString cwd = scan.processes.folder(pid);
        if (cwd.isEmpty() || ProjectFolders::isSubagentWorktree(cwd))
            continue;
        // `sessions` grows with each match and is passed as taken, so two processes in one folder
        // get its newest and its second newest session. A process for which none is left gets no
        // card here.
        if (const auto session = findMostRecentGrokSession(scan, family, cwd, sessions))
            sessions.emplace_back(*session).pid = pid;
    }
    return cardsOf(scan, family, sessions);
}

QList<AgentSession> GrokScanner::findGrokSessionsFromDisk(const ScanContext &scan, const GrokFamilyHome &family)
{
    QList<GrokSession> sessions;
    for (const StampedFile &group : recentGroups(scan, family)) {
        // The limit holds for each group: with 3 sessions gathered so far, a live scan goes up to
        // 5. One busy folder can't crowd out the others.
        const qsizetype limit = sessions.size() + (scan.scope == ScanScope::Live ? 2 : 4);
        const QString cwd = GrokFamilyHome::decodeGrokSessionCwd(group);
        for (const GrokSession &session : sessionsIn(scan.list(group), cwd, sessions)) {
            // The summary comes last, so it is needed only for sessions that pass the cheaper
            // tests.
            if (sessions.size() < limit && scan.isRecent(session.activityAt) && !session.summary(scan).isHidden)
                sessions << session;
        }
    }
    // The surplus goes first, so that folders are settled only for sessions that get a card.
    scan.keepNewest(sessions, std::mem_fn(&GrokSession::activityAt));
    for (GrokSession &session : sessions) {
        session.settleFolder(scan);
        if (session.cwd.isEmpty())
            session.cwd = session.summary(scan).cwd;
        // The home folder is the last resort if neither the group nor the summary names one.
        if (session.cwd.isEmpty())
            session.cwd = scan.home;
    }
    return cardsOf(scan, family, sessions);
}

QList<AgentSession> GrokScanner::discoverGrokFamilySessions(const ScanContext &scan)
{
    QList<AgentSession> cards;
    for (const GrokFamilyHome &family : GrokFamilyHome::grokFamilyHomes(scan)) {
        if (FileStamp::of(family.home)) {
            cards += SessionMergePolicy::mergeDiscoveredSessions(findActiveGrokSessions(scan, family),
                                                                 findGrokSessionsFromDisk(scan, family), scan.home);
        }
    }
    // Only now: the merge takes the lines of the card without a process.
    for (AgentSession &card : cards) {
        // A request counts only while its process lives, and the start of that process rules out
        // what an earlier one asked.
        if (card.cliPid && card.transcriptPath
            && GrokActivity::waitsForPermission(scan.caches, Paths::parent(*card.transcriptPath),
                                                scan.startTime(*card.cliPid))) {
            Transcripts::markAsWaiting(card);
            // last() needs a list that isn't empty, so this relies on markAsWaiting leaving a
            // message there.
            QString &request = card.recentMessages.last().text;
            // Trimming removes the line break again if there is no single command to show.
            request = (request + u'\n' + GrokChat::calledCommand(*card.transcriptPath)).trimmed();
        }
    }
    return cards;
}
