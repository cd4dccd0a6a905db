#include "Sessions/Discovery/CLI/CLITranscriptFinder.h"

#include "Platform/Facilities/Terminals.h"
#include "Platform/Storage/Paths.h"
#include "Sessions/Discovery/CLI/ShownTalk.h"
#include "Sessions/Discovery/ScanContext.h"
#include "Sessions/Discovery/Transcripts.h"
#include "Sessions/Projects/ProjectFolders.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;
using CLITranscriptFinder::Found;
using Role = CLIAgentProcess::Role;

struct CodexFiles
{
    QList<StampedFile> rollouts;
    QHash<QString, QDateTime> lockTimes; ///< when each session was last opened, by its id

    static CodexFiles in(const QString &codexFolder, const ScanContext &scan);
    /// When those were opened that have no prompt yet, by their ids.
    QHash<QString, QDateTime> emptySince() const;
};

static constexpr qint64 startUpSeconds = 60;

CodexFiles CodexFiles::in(const QString &codexFolder, const ScanContext &scan)
{
    constexpr auto suffix = ".lock"_L1;
    // Of all days: a session that is taken up again stays in the folder of its first.
    QList<StampedFile> level = StampedFile::list(codexFolder + "/sessions"_L1);
    for (const auto ending : {""_L1, ""_L1, ".jsonl"_L1}) { // months, days, files
        for (const StampedFile &folder : std::exchange(level, {}))
            level << scan.list(folder, ending);
    }
    CodexFiles files{level, {}};
    for (const StampedFile &lock : scan.list(codexFolder + "/thread-writer-locks"_L1, suffix))
        files.lockTimes.insert(lock.name().chopped(suffix.size()), lock.stamp.mtime());
    files.lockTimes.remove(u".coordination"_s);
    return files;
}

QHash<QString, QDateTime> CodexFiles::emptySince() const
{
    QHash<QString, QDateTime> empty = lockTimes;
    for (const StampedFile &rollout : rollouts)
        empty.remove(Transcripts::conversationId(rollout.path));
    return empty;
}

static QString piSessionRoot(const ScanContext &scan, const QProcessEnvironment &environment)
{
    const QString chosen =
        ProjectFolders::expandHomeEnv(environment.value(u"PI_CODING_AGENT_SESSION_DIR"_s), scan.home);
    return chosen.isEmpty() ? CodingAgents::folder(LiveAgentKind::Pi, scan.home, environment) + "/sessions"_L1 : chosen;
}

static QList<StampedFile> piSessions(const ScanContext &scan, const QString &root, const QStringList &cwds = {})
{
    QList<StampedFile> files = scan.list(root, ".jsonl"_L1); // where the user has chosen one folder for all
    for (const StampedFile &folder : StampedFile::list(root)) { // by default each working folder has one of its own
        const auto isOf = [&folder](const QString &cwd) {
            return folder.name() == u"--%1--"_s.arg(cwd.mid(1).replace(u'/', u'-'));
        };
        if (cwds.isEmpty() || !folder.name().startsWith("--"_L1) || std::ranges::any_of(cwds, isOf))
            files << scan.list(folder, ".jsonl"_L1);
    }
    return files;
}

/// As by "codex resume ID", perhaps in another folder.
static bool isNamedBy(const CLIAgentProcess &process, const StampedFile &file, const ScanContext &scan)
{
    return process.kind == LiveAgentKind::Codex
        && scan.cachedProcessArgs(process.pid).contains(Transcripts::conversationId(file.path));
}

/// Neither tool writes to a session that it takes up again before the next prompt.
static std::optional<QDateTime> openedAt(const CLIAgentProcess &process, const StampedFile &file,
                                         const QHash<QString, QDateTime> &codexLocks, const ScanContext &scan)
{
    if (process.kind == LiveAgentKind::Pi) { // it hides its arguments, but only a Pi that resumes reads old sessions
        const QDateTime readAt = QFileInfo(file.path).lastRead();
        return readAt < process.startedAt->addSecs(startUpSeconds) ? std::optional(readAt) : std::nullopt;
    }
    if (isNamedBy(process, file, scan))
        return process.startedAt;
    const QString id = Transcripts::conversationId(file.path);
    return codexLocks.contains(id) ? std::optional(codexLocks.value(id)) : std::nullopt;
}

/// A session that began with the process, in a folder that has had another name or place since.
static bool hasMovedWith(const CLIAgentProcess &process, const CLITranscript &transcript, const ScanContext &scan)
{
    const qint64 delay = process.startedAt->secsTo(transcript.begunAt);
    const bool isLikely = Paths::parent(transcript.cwd) == Paths::parent(process.cwd)
        || Paths::lastComponent(transcript.cwd) == Paths::lastComponent(process.cwd);
    if (delay < -1 || delay > startUpSeconds || !isLikely || FileStamp::of(transcript.cwd))
        return false;
    scan.caches.renamedFolders.store(transcript.cwd, process.cwd);
    return true;
}

/// Whether it shows an old session for which there is no other trace: its server had kept that one open.
static bool hasResumedUnseen(const CLIAgentProcess &process, const ScanContext &scan)
{
    return process.kind == LiveAgentKind::Codex && scan.cachedProcessArgs(process.pid).contains("resume"_L1);
}

static QDateTime begunAt(const Found &found)
{
    return found.transcript.begunAt;
}

static QDateTime usedAt(const Found &found)
{
    return std::max(found.file.stamp.mtime(), found.openedAt);
}

/// The sessions of its folder that were written or opened while it ran, the latest first.
static QList<Found> possibleOf(const CLIAgentProcess &process, const QList<StampedFile> &files,
                               const QHash<QString, QDateTime> &codexLocks, const ScanContext &scan)
{
    const QDateTime since = process.startedAt->addSecs(-1);
    QList<Found> possible;
    const auto add = [&](const StampedFile &file, const std::optional<QDateTime> &at = {}) {
        if (const CLITranscript transcript = CLITranscriptFinder::read(process.kind, file, scan); !transcript.isSubagent
            && (scan.currentFolder(transcript.cwd) == process.cwd || isNamedBy(process, file, scan)))
            possible << Found{file, transcript, std::max(at.value_or(transcript.begunAt), transcript.begunAt)};
    };
    for (const StampedFile &file : files) {
        const bool isWritten = file.stamp.mtime() >= since;
        const auto at =
            isWritten && process.kind == LiveAgentKind::Pi ? std::nullopt : openedAt(process, file, codexLocks, scan);
        if (isWritten || (at && *at >= since))
            add(file, at);
    }
    for (auto file = files.begin(); possible.isEmpty() && file != files.end(); ++file) {
        if (file->stamp.mtime() >= since
            && hasMovedWith(process, CLITranscriptFinder::read(process.kind, *file, scan), scan))
            add(*file);
    }
    std::ranges::sort(possible, std::greater(), usedAt);
    if (possible.isEmpty() && hasResumedUnseen(process, scan)) {
        QList<StampedFile> latest = files;
        scan.keepNewest(latest);
        for (auto file = latest.begin(); possible.isEmpty() && file != latest.end(); ++file)
            add(*file);
    }
    return possible;
}

/// Of those that began after it.
static std::optional<Found> startedWith(const CLIAgentProcess &process, const QList<Found> &sessions)
{
    const auto earliest = std::ranges::min_element(sessions, {}, begunAt);
    const bool isOwn = earliest != sessions.end() && begunAt(*earliest) < process.startedAt->addSecs(startUpSeconds);
    return isOwn ? std::optional(*earliest) : std::nullopt;
}

static QString idOf(const Found &found)
{
    return Transcripts::conversationId(found.file.path);
}

/// Whether an older Codex of its folder may have begun as late as `first`.
static bool hasCompany(const CLIAgentProcess &codex, const Found &first, const QList<CLIAgentProcess> &processes)
{
    return std::ranges::any_of(processes, [&](const CLIAgentProcess &other) {
        return other.pid != codex.pid && other.kind == codex.kind && other.cwd == codex.cwd
            && *other.startedAt <= *codex.startedAt && begunAt(first) < other.startedAt->addSecs(startUpSeconds);
    });
}

/// Codexes that were started together wait for one server, which opens a session for each within a moment, in their order:
/// the youngest has the last. Its id; it may have no prompt yet.
static QString lastOpenedWith(const Found &first, const QList<Found> &sessions, const CodexFiles &files)
{
    QHash<QString, QDateTime> opened = files.emptySince();
    for (const Found &session : sessions)
        opened.insert(idOf(session), files.lockTimes.value(idOf(session)));
    QString last = idOf(first);
    const QDateTime end = opened.value(last).addSecs(3);
    for (const auto &[id, at] : opened.asKeyValueRange()) {
        if (at > opened.value(last) && at <= end)
            last = id;
    }
    return last;
}

/// Whether it may have been typed into at that time, or since.
static bool mayHaveOpened(const CLIAgentProcess &process, const QDateTime &at, const ScanContext &scan)
{
    const QDateTime untouchedSince = scan.terminals.untouchedSince({process.pid});
    return !untouchedSince.isValid() || untouchedSince >= at;
}

/// A later session is a neighbour's if the process went on with its first one, or has not been typed into since.
static bool mayShow(const CLIAgentProcess &process, const Found &session, const std::optional<Found> &first,
                    const ScanContext &scan)
{
    if (first && first->file.path == session.file.path)
        return true;
    return !(first && first->file.stamp.mtime() > session.openedAt.addSecs(2))
        && mayHaveOpened(process, session.openedAt, scan);
}

/// After "/new" Codex writes no file before the first prompt, but locks one. Which Codex did, only the others can tell.
static void forgetLeftSessions(QHash<int, Found> &assigned, const QList<CLIAgentProcess> &codexes,
                               const CodexFiles &files, const ScanContext &scan)
{
    const QHash<int, Found> shown = assigned;
    const QHash<QString, QDateTime> empty = files.emptySince();
    for (const QDateTime &at : empty) {
        QList<CLIAgentProcess> possible = codexes;
        possible.removeIf([&](const CLIAgentProcess &codex) {
            const auto found = shown.constFind(codex.pid);
            return found == shown.cend() ? at < *codex.startedAt || at >= codex.startedAt->addSecs(startUpSeconds)
                                         : at <= usedAt(*found) || !mayHaveOpened(codex, at, scan);
        });
        if (possible.size() == 1)
            assigned.remove(possible[0].pid);
    }
}

static QList<ShownTalk::Talk> talksOf(const QList<Found> &sessions)
{
    QList<ShownTalk::Talk> talks;
    for (const Found &session : sessions)
        talks << ShownTalk::Talk{session.file.path, session.transcript.messages, session.transcript.promptedAt};
    return talks;
}

/// Of several in one folder, those whose screens tell which session they have.
static QHash<int, Found> shownByNeighbours(const QList<CLIAgentProcess> &processes,
                                           const QHash<int, QList<Found>> &possible,
                                           const QList<CLIAgentProcess> &agents, const ScanContext &scan)
{
    QMap<std::pair<LiveAgentKind, QString>, QList<int>> neighbours;
    for (const CLIAgentProcess &process : processes) {
        if (process.role == Role::Session)
            neighbours[{process.kind, process.cwd}] << process.pid;
    }
    QHash<int, Found> assigned;
    for (const QList<int> &pids : std::as_const(neighbours)) {
        QMap<QString, Found> sessions;
        for (const int pid : pids) {
            for (const Found &session : possible.value(pid))
                sessions.insert(session.file.path, session);
        }
        const auto talks = [&] { return talksOf(sessions.values()); };
        const auto shown = ShownTalk::ofNeighbours(pids, agents, scan, sessions.keys(), talks);
        for (const auto &[pid, path] : shown.asKeyValueRange())
            assigned.insert(pid, sessions.value(path));
    }
    return assigned;
}

/// Pi writes nothing at "/new" or "/resume". `files` are the sessions of its folder.
static void followScreen(QHash<int, Found> &assigned, const CLIAgentProcess &pi, const QList<CLIAgentProcess> &agents,
                         QList<StampedFile> files, const ScanContext &scan)
{
    const auto last = assigned.constFind(pi.pid);
    if (last == assigned.cend())
        return;
    QList<Found> sessions{*last};
    const auto talks = [&] {
        scan.keepNewest(files);
        for (const StampedFile &file : std::as_const(files)) {
            const CLITranscript transcript = CLITranscriptFinder::read(pi.kind, file, scan);
            const auto isShown = [&](const Found &found) { return found.file.path == file.path; };
            if (scan.currentFolder(transcript.cwd) == pi.cwd && std::ranges::none_of(assigned, isShown))
                sessions << Found{file, transcript, transcript.begunAt};
        }
        return talksOf(sessions);
    };
    const auto shown = ShownTalk::of(pi.pid, agents, last->file.stamp.mtime(), scan, talks);
    if (!shown || *shown == last->file.path)
        return;
    assigned.remove(pi.pid);
    if (const auto file = StampedFile::at(*shown); file && !shown->isEmpty())
        assigned.insert(pi.pid, {*file, CLITranscriptFinder::read(pi.kind, *file, scan), pi.startedAt.value()});
}

CLITranscript CLITranscriptFinder::read(LiveAgentKind kind, const StampedFile &file, const ScanContext &scan)
{
    return scan.caches.cliTranscripts.get(file,
                                          kind == LiveAgentKind::Codex ? CLITranscript::ofCodex : CLITranscript::ofPi);
}

QList<Found> CLITranscriptFinder::recent(LiveAgentKind kind, const ScanContext &scan)
{
    QList<StampedFile> files;
    if (kind == LiveAgentKind::Codex) {
        for (const QString &folder : scan.agentFolders(kind))
            files << CodexFiles::in(folder, scan).rollouts;
    } else {
        for (const QString &root : scan.places(std::bind_front(piSessionRoot, std::cref(scan))))
            files << piSessions(scan, root);
    }
    scan.keepNewest(files);
    QList<Found> sessions;
    for (const StampedFile &file : std::as_const(files)) {
        if (const CLITranscript transcript = read(kind, file, scan); !transcript.isSubagent)
            sessions << Found{file, transcript};
    }
    return sessions;
}

QHash<int, Found> CLITranscriptFinder::find(QList<CLIAgentProcess> processes, const ScanContext &scan)
{
    const QList<CLIAgentProcess> agents = processes;
    processes.removeIf([](const CLIAgentProcess &process) {
        return !process.startedAt || process.role == Role::Server
            || (process.kind != LiveAgentKind::Codex && process.kind != LiveAgentKind::Pi);
    });
    std::ranges::sort(processes, std::greater(), [](const CLIAgentProcess &process) { return *process.startedAt; });

    QHash<QString, CodexFiles> codexFiles;
    QHash<int, QList<StampedFile>> piFiles;
    QHash<int, QList<Found>> possible;
    for (const CLIAgentProcess &process : std::as_const(processes)) {
        if (process.kind == LiveAgentKind::Pi) {
            const QString root = piSessionRoot(scan, scan.environmentOf(process.pid));
            piFiles[process.pid] = piSessions(scan, root, {process.cwd, process.firstCwd});
            possible[process.pid] = possibleOf(process, piFiles[process.pid], {}, scan);
            continue;
        }
        const QString folder = scan.agentFolder(process.kind, process.pid);
        if (!codexFiles.contains(folder))
            codexFiles.insert(folder, CodexFiles::in(folder, scan));
        possible[process.pid] = possibleOf(process, codexFiles[folder].rollouts, codexFiles[folder].lockTimes, scan);
    }

    // The others take one that began after them, the youngest process first; only then one that they took up again.
    QHash<int, Found> assigned = shownByNeighbours(processes, possible, agents, scan);
    QSet<QString> taken;
    for (const auto &[pid, shown] : std::as_const(assigned).asKeyValueRange()) {
        taken << shown.file.path;
        scan.caches.ownersOfTalks.store(shown.file.path, pid);
    }
    const auto take = [&](const CLIAgentProcess &process, const QList<Found> &sessions, const auto &fits) {
        if (const auto found = std::ranges::find_if(sessions, fits); found != sessions.end()) {
            assigned.insert(process.pid, *found);
            taken << found->file.path;
        }
    };
    const auto isOlder = [](const Found &found, const CLIAgentProcess &process) {
        return begunAt(found) < process.startedAt->addSecs(-1);
    };
    for (const CLIAgentProcess &process : std::as_const(processes)) {
        if (assigned.contains(process.pid))
            continue;
        QList<Found> own = possible.value(process.pid);
        own.removeIf([&](const Found &found) {
            const int owner = scan.caches.ownersOfTalks.find(found.file.path).value_or(process.pid); // may have left it
            return found.openedAt < process.startedAt->addSecs(-1) || taken.contains(found.file.path)
                || owner != process.pid;
        });
        QList<Found> younger = own;
        younger.removeIf([&](const Found &found) { return isOlder(found, process); });
        std::optional<Found> first = startedWith(process, younger);
        if (first && process.kind == LiveAgentKind::Codex) {
            CodexFiles &files = codexFiles[scan.agentFolder(process.kind, process.pid)];
            const QString key = u"%1 %2"_s.arg(process.pid).arg(process.startedAt->toMSecsSinceEpoch());
            if (hasCompany(process, *first, processes)) // which may end before it
                scan.caches.firstCodexSessions.store(key, lastOpenedWith(*first, younger, files));
            const QString id = scan.caches.firstCodexSessions.find(key).value_or(idOf(*first));
            const auto opened = std::ranges::find(std::as_const(younger), id, idOf);
            if (opened == younger.cend()) {
                files.lockTimes.remove(id);
                continue;
            }
            first = *opened;
        }
        // Only Codex tells when it took up an old one.
        if (process.kind != LiveAgentKind::Codex || process.role == Role::Helper)
            own = younger;
        take(process, own, [&](const Found &found) { return mayShow(process, found, first, scan); });
        if (first)
            taken << first->file.path;
    }
    for (const CLIAgentProcess &process : std::as_const(processes)) {
        if (process.role != Role::Helper && !assigned.contains(process.pid))
            take(process, possible.value(process.pid),
                 [&](const Found &found) { return isOlder(found, process) && !taken.contains(found.file.path); });
    }
    for (const CLIAgentProcess &process : std::as_const(processes)) {
        if (process.kind == LiveAgentKind::Pi)
            followScreen(assigned, process, agents, piFiles.value(process.pid), scan);
    }
    for (const auto &[folder, files] : codexFiles.asKeyValueRange()) {
        QList<CLIAgentProcess> codexes = processes;
        codexes.removeIf([&](const CLIAgentProcess &process) {
            return process.kind != LiveAgentKind::Codex || scan.agentFolder(process.kind, process.pid) != folder;
        });
        forgetLeftSessions(assigned, codexes, files, scan);
    }
    return assigned;
}
