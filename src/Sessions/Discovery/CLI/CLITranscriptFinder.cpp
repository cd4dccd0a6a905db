#include "Sessions/Discovery/CLI/CLITranscriptFinder.h"

#include "Platform/Facilities/ProcessSurroundings.h"
#include "Platform/Facilities/Terminals.h"
#include "Platform/Storage/Files.h"
#include "Platform/Storage/JsonLines.h"
#include "Platform/Storage/Paths.h"
#include "Sessions/Discovery/CLI/ShownTalk.h"
#include "Sessions/Discovery/CLI/TalkOwners.h"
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

    /// In some terminal, or in one that has just been closed. Older versions have no locks.
    bool mayBeOpen(const QString &id) const { return lockTimes.isEmpty() || lockTimes.contains(id); }

    static CodexFiles in(const QString &codexFolder, const ScanContext &scan);
};

static constexpr qint64 startUpSeconds = 60;
static constexpr qint64 coarseness = 10; // of the time when a terminal was drawn on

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

static QString talkName(LiveAgentKind kind, const QString &id)
{
    return LiveAgentKinds::sessionSource(kind) + u':' + id;
}

namespace {

/// The conversations that running agents may have.
class PossibleTalks
{
public:
    PossibleTalks(const QList<CLIAgentProcess> &agents, const ScanContext &scan) : m_agents(agents), m_scan(scan) {}

    void addCodexes(const QString &folder, const QList<CLIAgentProcess> &codexes);
    void addPi(const CLIAgentProcess &pi, const QList<StampedFile> &files);
    void addBegunByPi(const QString &folder, const QList<CLIAgentProcess> &pis);
    QHash<int, Found> settle(const QList<CLIAgentProcess> &processes);

private:
    void addSession(LiveAgentKind kind, const StampedFile &file);
    void add(const CLIAgentProcess &process, const StampedFile &file, const QDateTime &openedAt, bool isNamed = false);
    void addEmpty(const QString &name, const QDateTime &at, const QList<int> &possible)
    {
        m_talks.insert(name, {.name = name, .begunAt = at, .usedAt = at, .writtenAt = at, .possible = possible});
    }
    bool isOfFolder(const CLIAgentProcess &process, const StampedFile &file) const;
    bool isOfOwnWorktree(const CLIAgentProcess &codex, const StampedFile &file, const QString &folder) const;
    void addMoved(const CLIAgentProcess &process, const QList<StampedFile> &files);
    void readScreens(const QList<CLIAgentProcess> &processes);

    const QList<CLIAgentProcess> &m_agents;
    const ScanContext &m_scan;
    QHash<QString, Found> m_sessions; // by name, as are the talks
    QHash<QString, TalkOwners::Talk> m_talks;
    QHash<int, QString> m_shown; // by process id, as its terminal tells
    QHash<int, QString> m_shownFolders; // their names
};

void PossibleTalks::addSession(LiveAgentKind kind, const StampedFile &file)
{
    const CLITranscript transcript = CLITranscriptFinder::read(kind, file, m_scan);
    const QString name = talkName(kind, Transcripts::conversationId(file.path));
    if (const auto known = m_sessions.constFind(name);
        known != m_sessions.cend() && known->file.stamp.mtime() > file.stamp.mtime())
        return;
    m_sessions.insert(name, {file, transcript});
    TalkOwners::Talk &talk = m_talks[name];
    talk.name = name;
    talk.begunAt = transcript.begunAt;
    talk.usedAt = std::max({talk.usedAt, transcript.begunAt, transcript.promptedAt});
    talk.writtenAt = file.stamp.mtime();
}

void PossibleTalks::add(const CLIAgentProcess &process, const StampedFile &file, const QDateTime &openedAt,
                        bool isNamed)
{
    const CLITranscript transcript = CLITranscriptFinder::read(process.kind, file, m_scan);
    const bool isTakenUp = transcript.begunAt < process.startedAt->addSecs(-1);
    if (transcript.isSubagent || (process.role == Role::Helper && isTakenUp))
        return;
    addSession(process.kind, file);
    TalkOwners::Talk &talk = m_talks[talkName(process.kind, Transcripts::conversationId(file.path))];
    talk.usedAt = std::max(talk.usedAt, openedAt);
    talk.possible << process.pid;
    if (isNamed)
        talk.named << process.pid;
}

bool PossibleTalks::isOfFolder(const CLIAgentProcess &process, const StampedFile &file) const
{
    return m_scan.currentFolder(CLITranscriptFinder::read(process.kind, file, m_scan).cwd) == process.cwd;
}

/// At "/new", Codex offers to work on in a worktree that it makes below its own folder. Its process stays where it was.
bool PossibleTalks::isOfOwnWorktree(const CLIAgentProcess &codex, const StampedFile &file, const QString &folder) const
{
    const QString cwd = CLITranscriptFinder::read(codex.kind, file, m_scan).cwd;
    return cwd.startsWith(folder + "/worktrees/"_L1) && Paths::lastComponent(cwd) == Paths::lastComponent(codex.cwd);
}

void PossibleTalks::addMoved(const CLIAgentProcess &process, const QList<StampedFile> &files)
{
    const auto moved = std::ranges::find_if(files, [&](const StampedFile &file) {
        return file.stamp.mtime() >= process.startedAt->addSecs(-1)
            && hasMovedWith(process, CLITranscriptFinder::read(process.kind, file, m_scan), m_scan);
    });
    if (moved != files.end())
        add(process, *moved, {});
}

void PossibleTalks::addCodexes(const QString &folder, const QList<CLIAgentProcess> &codexes)
{
    const CodexFiles files = CodexFiles::in(folder, m_scan);
    const QHash<QString, QString> names = CLITranscriptFinder::codexNames(folder, m_scan);
    const QHash<int, QString> titles = ShownTalk::titles(m_agents, m_scan);
    QHash<QString, QDateTime> empty = files.lockTimes;
    for (const StampedFile &rollout : files.rollouts)
        empty.remove(Transcripts::conversationId(rollout.path));
    QList<int> sessions;
    for (const CLIAgentProcess &codex : codexes) {
        if (codex.role == Role::Session)
            sessions << codex.pid;
    }
    for (const auto &[id, at] : std::as_const(empty).asKeyValueRange())
        addEmpty(talkName(LiveAgentKind::Codex, id), at, sessions);

    for (const CLIAgentProcess &codex : codexes) {
        const QString title = titles.value(codex.pid).section(" | "_L1, 0, -2);
        m_shownFolders.insert(codex.pid, titles.value(codex.pid).section(" | "_L1, -1));
        const QStringList arguments = m_scan.cachedProcessArgs(codex.pid);
        const bool resumes = arguments.contains("resume"_L1);
        const QDateTime since = codex.startedAt->addSecs(-1);
        QStringList shown;
        bool isFound = false;
        for (const StampedFile &file : files.rollouts) {
            const QString id = Transcripts::conversationId(file.path);
            const QDateTime openedAt = files.lockTimes.value(id);
            const bool isShown = ShownTalk::isCalled(names.value(id), title),
                       isNamed = resumes && arguments.contains(id);
            const bool isSince = file.stamp.mtime() >= since || openedAt >= since;
            if (isShown)
                shown << talkName(codex.kind, id);
            const bool isLikely = isNamed
                || (isSince
                    && ((resumes && openedAt >= since) || isOfFolder(codex, file)
                        || isOfOwnWorktree(codex, file, folder)));
            if (isShown || (isLikely && files.mayBeOpen(id))) {
                add(codex, file, isNamed ? std::max(openedAt, *codex.startedAt) : openedAt, isNamed);
                isFound = true;
            }
        }
        if (shown.size() == 1)
            m_shown.insert(codex.pid, shown[0]);
        if (isFound)
            continue;
        addMoved(codex, files.rollouts);
        if (!arguments.contains("--last"_L1))
            continue;
        QList<StampedFile> latest = files.rollouts; // the server had kept it open
        m_scan.keepNewest(latest);
        const auto last = std::ranges::find_if(latest, std::bind_front(&PossibleTalks::isOfFolder, this, codex));
        if (last != latest.end())
            add(codex, *last, *codex.startedAt, true);
    }
}

/// Since when it has neither drawn nor written anything down; invalid if that is not known.
static QDateTime quietSince(const CLIAgentProcess &process, const ScanContext &scan)
{
    constexpr quint64 shortestLine = 100;
    const auto *surroundings = dynamic_cast<const ProcessSurroundings *>(&scan.processes);
    const auto bytes = surroundings ? surroundings->bytesWritten(process.pid) : std::nullopt;
    if (!bytes)
        return {};
    const auto known = scan.caches.writings.find(process.key);
    if (known && *bytes < known->bytes + shortestLine)
        return known->endedAt;
    scan.caches.writings.store(process.key, {*bytes, scan.clock.now()});
    return scan.clock.now();
}

/// Pi overwrites its own arguments, but not those of the shell or terminal that started it.
static bool wasStartedWithPromptOf(const CLIAgentProcess &process, const CLITranscript &transcript,
                                   const ScanContext &scan)
{
    constexpr qsizetype shortestPrompt = 8;
    const QString command = ShownTalk::gist(scan.cachedProcessArgs(process.parent).join(u' '));
    return std::ranges::any_of(transcript.messages, [&](const SessionChatMessage &message) {
        const QString prompt = message.isUser ? ShownTalk::gist(message.text) : QString();
        return prompt.size() >= shortestPrompt && command.contains(prompt);
    });
}

void PossibleTalks::addPi(const CLIAgentProcess &pi, const QList<StampedFile> &files)
{
    const QDateTime since = pi.startedAt->addSecs(-1), drawnAt = m_scan.terminals.drawnAt({pi.pid});
    const QDateTime quietSince = ::quietSince(pi, m_scan);
    const auto mayHaveWritten = [&](const StampedFile &file) { // it shows what it is asked
        return (!quietSince.isValid() || quietSince >= file.stamp.mtime())
            && (!drawnAt.isValid()
                || drawnAt.addSecs(coarseness) >= CLITranscriptFinder::read(pi.kind, file, m_scan).promptedAt);
    };
    bool isFound = false;
    for (const StampedFile &file : files) {
        // Nothing is written when it takes up a session, but only a Pi that resumes reads old ones.
        const QDateTime readAt = file.stamp.mtime() < since ? QFileInfo(file.path).lastRead() : QDateTime();
        const bool isRead = readAt >= since && readAt < pi.startedAt->addSecs(startUpSeconds);
        if ((file.stamp.mtime() >= since || isRead) && isOfFolder(pi, file)) {
            isFound = true;
            if (mayHaveWritten(file))
                add(pi, file, isRead ? readAt : QDateTime(),
                    wasStartedWithPromptOf(pi, CLITranscriptFinder::read(pi.kind, file, m_scan), m_scan));
        }
    }
    if (!isFound)
        addMoved(pi, files);

    QList<StampedFile> recent = files; // its terminal may show any
    m_scan.keepNewest(recent);
    for (const StampedFile &file : std::as_const(recent)) {
        if (isOfFolder(pi, file))
            addSession(pi.kind, file);
    }
}

/// Pi writes nothing down at "/new" and "/resume", but locks its settings for a moment, as it does when it starts. Which
/// conversation it has since, only its screen may tell.
void PossibleTalks::addBegunByPi(const QString &folder, const QList<CLIAgentProcess> &pis)
{
    const auto stamp = FileStamp::of(folder);
    const QDateTime at = stamp ? stamp->mtime() : QDateTime();
    const auto isWhy = [&](const StampedFile &file) { return file.stamp.mtime() >= at.addSecs(-1); };
    if (!stamp || at >= m_scan.tableAt || std::ranges::any_of(m_scan.list(folder), isWhy))
        return;
    const auto hasJustStarted = [&](const CLIAgentProcess &pi) {
        const TalkOwners::Talk own = m_talks.value(m_scan.caches.talkMemory.lastOf(pi.key).value_or(TalkStep()).talk);
        const bool wasPrompted = own.usedAt > own.begunAt && own.usedAt < at;
        return at >= pi.startedAt->addSecs(-1) && at < pi.startedAt->addSecs(startUpSeconds) && !wasPrompted;
    };
    if (std::ranges::any_of(pis, hasJustStarted))
        return;
    QList<int> possible;
    for (const CLIAgentProcess &pi : pis) {
        // Whoever turns from one window to another touches both, but only the one that begins anew draws.
        const QDateTime drawnAt = m_scan.terminals.drawnAt({pi.pid});
        const bool hasDrawn = !drawnAt.isValid() || drawnAt.addSecs(coarseness) >= at;
        if (hasDrawn && m_scan.terminals.untouchedSince({pi.pid}) >= at && !m_scan.screenOf(pi.pid))
            possible << pi.pid;
    }
    addEmpty(u"%1 %2"_s.arg(folder).arg(at.toMSecsSinceEpoch()), at, possible);
}

static QList<ShownTalk::Talk> talksOf(const QList<Found> &sessions)
{
    QList<ShownTalk::Talk> talks;
    for (const Found &session : sessions)
        talks << ShownTalk::Talk{session.file.path, session.transcript.messages};
    return talks;
}

void PossibleTalks::readScreens(const QList<CLIAgentProcess> &processes)
{
    QMap<std::pair<LiveAgentKind, QString>, QList<int>> neighbours;
    for (const CLIAgentProcess &process : processes) {
        if (process.role == Role::Session)
            neighbours[{process.kind, process.cwd}] << process.pid;
    }
    for (const auto &[place, pids] : std::as_const(neighbours).asKeyValueRange()) {
        if (pids.size() < 2 && place.first == LiveAgentKind::Codex) // its locks tell
            continue;
        QMap<QString, QString> names; // by path
        QList<Found> sessions;
        for (const auto &[name, session] : std::as_const(m_sessions).asKeyValueRange()) {
            if (name.startsWith(talkName(place.first, {}))
                && m_scan.currentFolder(session.transcript.cwd) == place.second) {
                names.insert(session.file.path, name);
                sessions << session;
            }
        }
        const auto shown = ShownTalk::now(pids, m_agents, m_scan, names.keys(), [&] { return talksOf(sessions); });
        for (const auto &[pid, path] : shown.asKeyValueRange()) {
            if (!m_shown.contains(pid))
                m_shown.insert(pid, names.value(path));
        }
    }
}

QHash<int, Found> PossibleTalks::settle(const QList<CLIAgentProcess> &processes)
{
    readScreens(processes);
    QList<TalkOwners::Agent> agents;
    for (const CLIAgentProcess &process : processes)
        agents << TalkOwners::Agent{process.pid, process.key, *process.startedAt,
                                    m_scan.terminals.untouchedSince({process.pid})};
    QHash<int, Found> settled;
    const auto owners = TalkOwners::find(agents, m_talks.values(), m_shown, m_scan.caches);
    for (const auto &[pid, name] : owners.asKeyValueRange()) {
        const auto session = m_sessions.constFind(name);
        if (session == m_sessions.cend())
            continue;
        Found &found = *settled.insert(pid, *session);
        const QString folder = m_scan.currentFolder(found.transcript.lastCwd);
        if (!folder.isEmpty() && Paths::lastComponent(folder) == m_shownFolders.value(pid)
            && !ProjectFolders::isAgentConfigCwd(folder, m_scan.home))
            found.folder = folder;
    }
    return settled;
}

} // namespace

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

/// Codex appends a line for each name that a session gets.
QHash<QString, QString> CLITranscriptFinder::codexNames(const QString &codexFolder, const ScanContext &scan)
{
    return scan.caches.codexTitles.get(codexFolder + "/session_index.jsonl"_L1, [](const QString &path) {
        QHash<QString, QString> names;
        for (const QJsonObject &line : JsonLines(Files::lastBytes(path, 256 << 10)))
            names.insert(line["id"_L1].toString(), line["thread_name"_L1].toString().simplified());
        return names;
    });
}

QHash<int, Found> CLITranscriptFinder::find(QList<CLIAgentProcess> processes, const ScanContext &scan)
{
    const QList<CLIAgentProcess> agents = processes;
    processes.removeIf([](const CLIAgentProcess &process) {
        return !process.startedAt || process.role == Role::Server
            || (process.kind != LiveAgentKind::Codex && process.kind != LiveAgentKind::Pi);
    });
    QMap<std::pair<LiveAgentKind, QString>, QList<CLIAgentProcess>> sharing; // by their agent's own folder
    for (const CLIAgentProcess &process : std::as_const(processes))
        sharing[{process.kind, scan.agentFolder(process.kind, process.pid)}] << process;

    PossibleTalks talks(agents, scan);
    for (const auto &[place, members] : std::as_const(sharing).asKeyValueRange()) {
        if (place.first == LiveAgentKind::Codex) {
            talks.addCodexes(place.second, members);
            continue;
        }
        for (const CLIAgentProcess &pi : members) {
            const QString root = piSessionRoot(scan, scan.environmentOf(pi.pid));
            talks.addPi(pi, piSessions(scan, root, {pi.cwd, pi.firstCwd}));
        }
        talks.addBegunByPi(place.second, members);
    }
    return talks.settle(processes);
}
