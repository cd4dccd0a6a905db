#include "Sessions/AgentActivityProbe.h"

#include "Platform/Storage/FileStamp.h"
#include "Platform/Storage/Paths.h"
#include "Sessions/Agents/AgentDriver.h"
#include "Sessions/Hosts/T3CodeDiscovery.h"

using namespace Qt::StringLiterals;

/// When the activity files that exist were last written; the one that tells best comes first.
static QList<QDateTime> activityTimes(const AgentSession &session)
{
    const QString transcript = session.transcriptPathText();
    if (transcript.isEmpty())
        return {};
    QList<QDateTime> times;
    for (const QString &path : {QString(Paths::parent(transcript) + "/updates.jsonl"_L1), transcript}) {
        if (const auto stamp = FileStamp::of(path))
            times << stamp->mtime();
    }
    return times;
}

std::optional<SessionAgentStatus> AgentActivityProbe::inferredStatus(const AgentSession &session, const QDateTime &now,
                                                                     DiscoveryCaches &caches)
{
    if (session.transcriptPathText().isEmpty())
        return {};
    const QDateTime activityAt = activityTimes(session).value(0, session.lastActivity);
    return AgentDriver::of(session).status(session, activityAt, now, caches);
}

QDateTime AgentActivityProbe::latestActivityDate(const AgentSession &session)
{
    return std::ranges::max(activityTimes(session) << session.lastActivity);
}

QStringList AgentActivityProbe::activeAgentIDs(const QList<AgentSession> &sessions, const QDateTime &now,
                                               std::chrono::seconds hot, DiscoveryCaches &caches)
{
    const QDateTime hotSince = now.addSecs(-hot.count());
    const auto isWorking = [&](const AgentSession &session) {
        return SessionAgentStatuses::isBusy(inferredStatus(session, now, caches).value_or(session.status));
    };
    const auto isHotTranscript = [&](const AgentSession &session) {
        return activityTimes(session).value(0, AgentSession::distantPast()) >= hotSince && isWorking(session);
    };
    const auto hasHotChild = [&](const AgentSession &parent) {
        return std::ranges::any_of(sessions, [&](const AgentSession &child) {
            return child.parentSessionId == parent.id && child.isBusy() && child.lastActivity >= hotSince;
        });
    };
    const auto isActive = [&](const AgentSession &session) {
        if (!session.isBusy())
            return session.isHostAppCard() && (hasHotChild(session) || isHotTranscript(session));
        if (T3CodeDiscovery::isThread(session) && session.cliPid > 0)
            return true;
        return session.lastActivity >= hotSince ? isWorking(session) : isHotTranscript(session);
    };

    QStringList ids;
    for (const AgentSession &session : sessions) {
        if (!session.isSubagent() && !session.isPersonaCard() && isActive(session))
            ids << session.id;
    }
    ids.sort();
    return ids;
}
