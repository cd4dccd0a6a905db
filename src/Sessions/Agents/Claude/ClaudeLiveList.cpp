#include "Sessions/Agents/Claude/ClaudeLiveList.h"

#include "Platform/Facilities/Processes.h"
#include "Platform/Storage/FileStamp.h"
#include "Sessions/Discovery/Transcripts.h"

#include <QJsonObject>

using namespace Qt::StringLiterals;
using ClaudeLiveList::Activity;
using ClaudeLiveList::Entry;

static Activity activityOf(const QString &status)
{
    constexpr std::pair<QStringView, Activity> words[] = {
        {u"idle", Activity::Idle}, {u"busy", Activity::Busy}, {u"waiting", Activity::Waiting}};
    for (const auto &[word, activity] : words) {
        if (status == word)
            return activity;
    }
    return Activity::Unknown;
}

/// The process of an entry; 0 if it has ended. In a container it has another id, but the same start.
static int processOf(int listedPid, const QString &start, const Processes &processes, const QList<int> &claudePids)
{
    const auto isIt = [&](int pid) {
        const auto process = processes.status(pid);
        return process && !process->isZombie && start == QString::number(process->startTicks);
    };
    if (start.isEmpty() ? claudePids.contains(listedPid) : isIt(listedPid))
        return listedPid;
    const auto found = std::ranges::find_if(claudePids, isIt);
    return found == claudePids.end() ? 0 : *found;
}

/// Whether several processes write this entry: each leaves a key beside it, which no other writes over.
static bool isShared(const StampedFile &entry, QList<StampedFile> keys, const Processes &processes,
                     const QList<int> &claudePids)
{
    const QString prefix = entry.path.first(entry.path.lastIndexOf(u'.') + 1);
    keys.removeIf([&](const StampedFile &key) { return !key.path.startsWith(prefix); });
    if (keys.size() < 2)
        return false;
    return std::ranges::count_if(keys,
                                 [&](const StampedFile &key) {
                                     return processOf(0, Transcripts::readJson(key.path)["procStart"_L1].toString(),
                                                      processes, claudePids)
                                         > 0;
                                 })
        > 1;
}

/// The user can send a session to the background. Its terminal then shows it from there, or another one that is chosen.
static void findViewers(QList<Entry> &entries, const Processes &processes, const QList<int> &claudePids)
{
    for (Entry &entry : entries) {
        if (entry.jobId.isEmpty())
            continue;
        if (const auto parked = std::ranges::find(entries, entry.jobId, &Entry::parkedJobId); parked != entries.end()) {
            entry.formerSessionId = parked->sessionId;
            entry.viewerPid = parked->pid;
        }
        for (const int pid : claudePids) {
            if (processes.arguments(pid).value_or(QStringList()).mid(1) == QStringList{u"attach"_s, entry.jobId})
                entry.viewerPid = pid;
        }
        if (!entry.isWatched)
            entry.viewerPid = 0;
    }
}

QList<Entry> ClaudeLiveList::read(const QString &claudeFolder, const Processes &processes, const QList<int> &claudePids)
{
    QList<Entry> entries;
    QHash<QString, QString> sessionIds; // by file
    const QList<StampedFile> keys = StampedFile::list(claudeFolder + "/sessions"_L1, ".key"_L1);
    for (const StampedFile &file : StampedFile::list(claudeFolder + "/sessions"_L1, ".json"_L1)) {
        const QJsonObject entry = Transcripts::readJson(file.path).toObject();
        const int pid =
            processOf(file.name().section(u'.', 0, 0).toInt(), entry["procStart"_L1].toString(), processes, claudePids);
        const QString sessionId = entry["sessionId"_L1].toString();
        sessionIds.insert(file.path, sessionId);
        if (pid > 0 && Transcripts::isFileName(sessionId) && !isShared(file, keys, processes, claudePids)) {
            const qint64 since = entry["statusUpdatedAt"_L1].toInteger();
            entries << Entry{.pid = pid,
                             .sessionId = sessionId,
                             .cwd = entry["cwd"_L1].toString(processes.folder(pid)),
                             .name = entry["nameSource"_L1] == "user"_L1 ? entry["name"_L1].toString() : QString(),
                             .isInteractive = entry["kind"_L1].toString(u"interactive"_s) == "interactive"_L1,
                             .activity = activityOf(entry["status"_L1].toString()),
                             .activitySince = QDateTime::fromMSecsSinceEpoch(since, Qt::UTC),
                             .wantsApproval = entry["waitingFor"_L1] == "permission prompt"_L1,
                             .isPrompted = entry.contains("promptedAt"_L1),
                             .jobId = entry["jobId"_L1].toString(),
                             .isWatched = !entry["unwatched"_L1].toBool(),
                             .parkedJobId = entry["parkedJobId"_L1].toString()};
        }
    }
    // An ended process may have begun in the same moment as another, which has an entry of its own.
    entries.removeIf([&](const Entry &entry) {
        const QString sessionId = sessionIds.value(claudeFolder + u"/sessions/%1.json"_s.arg(entry.pid));
        return !sessionId.isEmpty() && sessionId != entry.sessionId;
    });
    findViewers(entries, processes, claudePids);
    std::ranges::sort(entries, {}, &Entry::pid);
    return entries;
}

std::optional<QDateTime> ClaudeLiveList::sessionlessSince(const QString &claudeFolder, int pid)
{
    const QString prefix = claudeFolder + u"/sessions/%1."_s.arg(pid);
    std::optional<QDateTime> since;
    for (const StampedFile &key : StampedFile::list(claudeFolder + "/sessions"_L1, ".key"_L1)) {
        if (key.path.startsWith(prefix))
            since = std::max(since, std::optional(key.stamp.mtime()));
    }
    return FileStamp::of(prefix + "json"_L1) ? std::nullopt : since;
}
