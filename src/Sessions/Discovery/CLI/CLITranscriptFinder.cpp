/*
 * Finds the session files of Codex and Pi and works out which running process has which. `find`
 * groups the processes by their agent's own folder and lets `PossibleConversations` collect, for
 * each process, the sessions that times, folders, arguments and terminal titles allow. Only when
 * all are collected does `settle` ask `ConversationOwners`, because one agent's claim can rule out
 * another's. Later steps read `startedAt` unchecked, so `find` first drops processes without it.
 * `recent` takes another path: it lists sessions without regard to processes.
 */
#include "Sessions/Discovery/CLI/CLITranscriptFinder.h"

#include "Platform/Storage/Files.h"
#include "Platform/Storage/JsonLines.h"
#include "Platform/Storage/Paths.h"
#include "Sessions/Discovery/CLI/ConversationOwners.h"
#include "Sessions/Discovery/CLI/ShownConversation.h"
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

    /// Whether a terminal may have the session open, or had it until a moment ago. Older versions have no locks.
    bool mayBeOpen(const QString &id) const { return lockTimes.isEmpty() || lockTimes.contains(id); }

    static CodexFiles in(const QString &codexFolder, const ScanContext &scan);
};

CodexFiles CodexFiles::in(const QString &codexFolder, const ScanContext &scan)
{
    constexpr auto suffix = ".lock"_L1;
    // The folders of all days: a session that is taken up again stays in that of its first day.
    QList<StampedFile> level = StampedFile::list(codexFolder + "/sessions"_L1);
    // `level` starts with the years. Each round swaps it for an empty list and fills that with
    // what lies one level deeper, so only files are left at the end.
    for (const auto ending : {""_L1, ""_L1, ".jsonl"_L1}) { // months, days, files
        for (const StampedFile &folder : std::exchange(level, {}))
            level << scan.list(folder, ending);
    }
    CodexFiles files{level, {}};
    for (const StampedFile &lock : scan.list(codexFolder + "/thread-writer-locks"_L1, suffix))
        files.lockTimes.insert(lock.name().chopped(suffix.size()), lock.stamp.mtime());
    // This is no session's lock. Left in, it would count as a session without a file, and where it
    // is the only entry it would make `mayBeOpen` refuse every session.
    files.lockTimes.remove(u".coordination"_s);
    return files;
}

static QString piSessionRoot(const ScanContext &scan, const QProcessEnvironment &environment)
{
    // The user's own choice comes before the default folder. It is read from the environment of
    // the process in question, so two Pis may have different roots.
    const QString chosen =
        ProjectFolders::expandHomeEnv(environment.value(u"PI_CODING_AGENT_SESSION_DIR"_s), scan.home);
    return chosen.isEmpty() ? CodingAgents::folder(LiveAgentKind::Pi, scan.home, environment) + "/sessions"_L1 : chosen;
}

static QList<StampedFile> piSessions(const ScanContext &scan, const QString &root, const QStringList &cwds = {})
{
    QList<StampedFile> files = scan.list(root, ".jsonl"_L1); // where the user has chosen one folder for all
    for (const StampedFile &folder : StampedFile::list(root)) { // by default each working folder has one of its own
        const auto isOf = [&folder](const QString &cwd) {
            // "/home/ann/app" becomes "--home-ann-app--". "/home/ann-app" would become the same
            // but for its missing level: "--home-ann-app--" stands for both, so `addPi` still
            // compares the folder in the transcript.
            return folder.name() == u"--%1--"_s.arg(cwd.mid(1).replace(u'/', u'-'));
        };
        // Without `cwds` all folders count. One whose name does not begin with "--" tells nothing
        // of a working folder and is always listed.
        if (cwds.isEmpty() || !folder.name().startsWith("--"_L1) || std::ranges::any_of(cwds, isOf))
            files << scan.list(folder, ".jsonl"_L1);
    }
    return files;
}

/// Whether the session began with the process, in a folder that has got another name or place since.
static bool hasMovedWith(const CLIAgentProcess &process, const CLITranscript &transcript, const ScanContext &scan)
{
    // The same parent means a new name, as from /w/old to /w/new; the same last part means a new
    // place, as from /w/app to /v/app.
    const bool isLikely = Paths::parent(transcript.cwd) == Paths::parent(process.cwd)
        || Paths::lastComponent(transcript.cwd) == Paths::lastComponent(process.cwd);
    // A folder that still exists has not moved, and a session begun more than a minute after the
    // process gives no proof that both began in the same place.
    if (!ConversationOwners::isStart(transcript.begunAt, *process.startedAt) || !isLikely
        || FileStamp::of(transcript.cwd))
        return false;
    // The test has a lasting effect: the new name goes into the shared caches.
    scan.caches.renamedFolders.store(transcript.cwd, process.cwd);
    return true;
}

static QString conversationName(LiveAgentKind kind, const QString &id)
{
    // The source in front keeps ids of Codex and Pi apart, since both share the same hashes.
    return LiveAgentKinds::sessionSource(kind) + u':' + id;
}

static bool isOfFolder(const CLIAgentProcess &process, const CLITranscript &transcript, const ScanContext &scan)
{
    // The plain comparison comes first, so that a move is looked for and stored only where the
    // folders differ.
    return scan.currentFolder(transcript.cwd) == process.cwd || hasMovedWith(process, transcript, scan);
}

/// At "/new", Codex offers to work on in a worktree that it makes below its own folder. Its process stays where it was.
static bool isOfOwnWorktree(const CLIAgentProcess &codex, const QString &cwd, const QString &codexFolder)
{
    return cwd.startsWith(codexFolder + "/worktrees/"_L1)
        && Paths::lastComponent(cwd) == Paths::lastComponent(codex.cwd);
}

namespace {

/// The conversations that running agents may have.
class PossibleConversations
{
public:
    // Both arguments are kept by reference and must outlive the object.
    PossibleConversations(const QList<CLIAgentProcess> &agents, const ScanContext &scan)
        : m_agents(agents), m_scan(scan)
    {
    }

    void addCodexes(const QString &folder, const QList<CLIAgentProcess> &codexes);
    void addPi(const CLIAgentProcess &pi, const QList<StampedFile> &files);
    CLITranscriptFinder::Conversations settle(const QList<CLIAgentProcess> &processes);

private:
    void add(const CLIAgentProcess &process, const StampedFile &file, const QDateTime &openedAt, bool isNamed);
    void addUnwritten(const CodexFiles &files, const QList<CLIAgentProcess> &codexes);
    void takeUpLastOfPi(const QList<CLIAgentProcess> &processes, CLITranscriptFinder::Conversations &conversations);

    const QList<CLIAgentProcess> &m_agents;
    const ScanContext &m_scan;
    // A conversation without an entry here has no file yet. `settle` relies on that difference.
    QHash<QString, Found> m_sessions; // by name, as are the conversations
    QHash<QString, ConversationOwners::Conversation> m_conversations;
    // The titles are those of the terminals; `m_told` has the one conversation that such a title
    // names.
    QHash<int, QString> m_titles, m_told; // by process id
    // Sessions that a Pi may have read as it started but has not written to since. They count only
    // if it gets no other conversation.
    QMultiHash<int, Found> m_readAtStart;
};

void PossibleConversations::add(const CLIAgentProcess &process, const StampedFile &file, const QDateTime &openedAt,
                                bool isNamed)
{
    const CLITranscript transcript = CLITranscriptFinder::read(process.kind, file, m_scan);
    // An agent run with "exec" gets only sessions that began so, and other agents get none of
    // these.
    const bool isUnattended = m_scan.cachedProcessArgs(process.pid).contains("exec"_L1);
    // A helper is given only a session that began within its first minute, never an older one that
    // it might have taken up.
    if (transcript.isSubagent || transcript.isUnattended != isUnattended
        || (process.role == Role::Helper && !ConversationOwners::isStart(transcript.begunAt, *process.startedAt)))
        return;
    const QString name = conversationName(process.kind, Transcripts::conversationId(file.path));
    if (const auto known = m_sessions.constFind(name);
        known != m_sessions.cend() && known->file.stamp.mtime() > file.stamp.mtime())
        return; // of a session's files the newest counts
    m_sessions.insert(name, {file, transcript});
    // The entry may exist already from another agent. The times are written anew, while `possible`
    // and `named` gather the process ids of all agents that come by.
    ConversationOwners::Conversation &conversation = m_conversations[name];
    conversation.name = name;
    conversation.begunAt = transcript.begunAt;
    conversation.openedAt = openedAt;
    conversation.writtenAt = file.stamp.mtime();
    conversation.asks = transcript.heldCall.has_value();
    conversation.possible << process.pid;
    // An agent is also named if the caches hold its process id for this very file.
    if (isNamed || m_scan.caches.orderedAgents.find(file.path) == process.pid)
        conversation.named << process.pid;
}

/// A new session of Codex has a lock, but no file until its first prompt. Until then nothing tells its folder.
void PossibleConversations::addUnwritten(const CodexFiles &files, const QList<CLIAgentProcess> &codexes)
{
    // What is left after removing each id that has a file are the sessions without a prompt. They
    // get no entry in `m_sessions`, but still take part in the search for owners: an agent that
    // has gone on to one no longer has its earlier conversation.
    QHash<QString, QDateTime> unwritten = files.lockTimes;
    for (const StampedFile &rollout : files.rollouts)
        unwritten.remove(Transcripts::conversationId(rollout.path));
    QSet<int> possible;
    QSet<QString> folders;
    for (const CLIAgentProcess &codex : codexes) {
        // Only agents in the role of a session can have opened one of these.
        if (codex.role == Role::Session) {
            possible << codex.pid;
            folders << codex.cwd;
        }
    }
    for (const auto &[id, at] : std::as_const(unwritten).asKeyValueRange()) {
        const QString name = conversationName(LiveAgentKind::Codex, id);
        // The time of the lock is the only one known, so it stands for all three. With agents in
        // two folders, `mayBeElsewhere` keeps an unsettled one from casting doubt on what those
        // agents have.
        m_conversations.insert(name,
                               {.name = name,
                                .begunAt = at,
                                .openedAt = at,
                                .writtenAt = at,
                                .mayBeElsewhere = folders.size() > 1,
                                .possible = possible});
    }
}

// A session is possible if the terminal's title shows its name or the arguments have its id.
// Otherwise it must have been written or opened since the agent started, be possibly open still,
// and belong to the agent's folder.
void PossibleConversations::addCodexes(const QString &folder, const QList<CLIAgentProcess> &codexes)
{
    const CodexFiles files = CodexFiles::in(folder, m_scan);
    const QHash<QString, QString> names = CLITranscriptFinder::codexNames(folder, m_scan);
    m_titles = ShownConversation::titles(m_agents, m_scan);
    addUnwritten(files, codexes);
    for (const CLIAgentProcess &codex : codexes) {
        // The last part of a title is left out: "Fix login | app" gives "Fix login". `settle`
        // compares that last part with the folder. A title without a separator gives an empty text
        // here.
        const QString title = m_titles.value(codex.pid).section(" | "_L1, 0, -2);
        const QStringList arguments = m_scan.cachedProcessArgs(codex.pid);
        const auto isOfFolder = [&](const StampedFile &file) {
            const CLITranscript transcript = CLITranscriptFinder::read(codex.kind, file, m_scan);
            return ::isOfFolder(codex, transcript, m_scan) || isOfOwnWorktree(codex, transcript.cwd, folder);
        };
        QStringList shown;
        bool isFound = false;
        for (const StampedFile &file : files.rollouts) {
            const QString id = Transcripts::conversationId(file.path);
            const QDateTime openedAt = files.lockTimes.value(id);
            const bool isShown = ShownConversation::isCalled(names.value(id), title), isNamed = arguments.contains(id);
            // The second of slack lets in a file or lock stamped just before the noted start.
            // `isStart` allows the same.
            const bool isSince = std::max(file.stamp.mtime(), openedAt) >= codex.startedAt->addSecs(-1);
            if (isShown)
                shown << conversationName(codex.kind, id);
            // The folder is tested last, because that needs the transcript and the other tests do
            // not.
            if (isShown || isNamed || (isSince && files.mayBeOpen(id) && isOfFolder(file))) {
                add(codex, file, openedAt, isNamed);
                isFound = true;
            }
        }
        // If two sessions have the shown name, the title does not decide between them; both are
        // still possible.
        if (shown.size() == 1)
            m_told.insert(codex.pid, shown[0]);
        // Such a session may have been neither written nor opened since this agent started, so the
        // loop above can miss it.
        if (isFound || !arguments.contains("--last"_L1))
            continue;
        QList<StampedFile> latest = files.rollouts; // "--last" of a session that Codex's server has kept open since
        m_scan.keepNewest(latest);
        // It is added as named, since "--last" asks for it as surely as an id would.
        if (const auto last = std::ranges::find_if(latest, isOfFolder); last != latest.end())
            add(codex, *last, files.lockTimes.value(Transcripts::conversationId(last->path)), true);
    }
}

/// Pi overwrites its own arguments, but not those of the shell or terminal that started it.
static bool isNamedAtStart(const CLIAgentProcess &pi, const StampedFile &file, const CLITranscript &transcript,
                           const ScanContext &scan)
{
    // A very short prompt, such as "ok", could be part of a command line by chance.
    constexpr qsizetype shortestPrompt = 8;
    const QString command = scan.cachedProcessArgs(pi.parent).join(u' ');
    const QString gist = ShownConversation::gist(command);
    return command.contains(Transcripts::conversationId(file.path))
        || std::ranges::any_of(transcript.messages, [&](const SessionChatMessage &message) {
               // A message of the agent gives an empty text, which the length test then refuses.
               const QString prompt = message.isUser ? ShownConversation::gist(message.text) : QString();
               return prompt.size() >= shortestPrompt && gist.contains(prompt);
           });
}

// Pi has no locks, so a file's times must do. One written since the start is possible at once; one
// only read during the first minute is set aside, unless the command that started Pi names it. Any
// other is skipped before its transcript is read.
void PossibleConversations::addPi(const CLIAgentProcess &pi, const QList<StampedFile> &files)
{
    for (const StampedFile &file : files) {
        // This is taken before `read`, which may open the file and so change the time.
        const QDateTime readAt = QFileInfo(file.path).lastRead();
        const bool isSince = file.stamp.mtime() >= pi.startedAt->addSecs(-1);
        if (!isSince && !ConversationOwners::isStart(readAt, *pi.startedAt))
            continue;
        const CLITranscript transcript = CLITranscriptFinder::read(pi.kind, file, m_scan);
        if (!isOfFolder(pi, transcript, m_scan))
            continue;
        const bool isNamed = isNamedAtStart(pi, file, transcript, m_scan);
        // The empty time says that no opening was noted. `ConversationOwners` then judges a
        // resumed conversation by when it was written.
        if (isSince || isNamed)
            add(pi, file, {}, isNamed);
        else
            m_readAtStart.insert(pi.pid, {file, transcript});
    }
}

/// "pi --continue" reads all conversations of its folder and goes on with the last one. A new Pi reads none.
void PossibleConversations::takeUpLastOfPi(const QList<CLIAgentProcess> &processes,
                                           CLITranscriptFinder::Conversations &conversations)
{
    const auto writtenAt = [](const Found &found) { return found.file.stamp.mtime(); };
    // `settle` has already removed the agents that got a conversation, so only those without one
    // are left. Their ids come from `processes`, so the search below finds each of them.
    for (const int pid : m_readAtStart.uniqueKeys()) {
        const QList<Found> read = m_readAtStart.values(pid);
        const QString folder = std::ranges::find(processes, pid, &CLIAgentProcess::pid)->cwd;
        // The count includes the agent itself, so 1 means that no other Pi works in its folder.
        const bool isAlone = 1 == std::ranges::count_if(processes, [&](const CLIAgentProcess &process) {
                                 return process.kind == LiveAgentKind::Pi && process.cwd == folder;
                             });
        // Alone, it gets the session written last. With two Pis in the folder, either may have
        // gone on with it, so what was read is reported as unclear.
        if (isAlone)
            conversations.byPid.insert(pid, *std::ranges::max_element(read, {}, writtenAt));
        else
            for (const Found &found : read)
                conversations.unclear.insert(pid, found);
    }
}

CLITranscriptFinder::Conversations PossibleConversations::settle(const QList<CLIAgentProcess> &processes)
{
    QList<ConversationOwners::Agent> agents;
    for (const CLIAgentProcess &process : processes) {
        const auto told = m_told.constFind(process.pid);
        // No value, unlike an empty name, leaves the agent open to other evidence.
        agents << ConversationOwners::Agent{process.pid, process.key, *process.startedAt,
                                            told == m_told.cend() ? std::nullopt : std::optional(*told)};
    }
    const ConversationOwners::Owners owners =
        ConversationOwners::find(agents, m_conversations.values(), m_scan.now, m_scan.caches);
    CLITranscriptFinder::Conversations conversations;
    for (const auto &[pid, name] : owners.conversations.asKeyValueRange()) {
        // This comes before the check for a file: a Pi with a known conversation must not get a
        // guessed one as well.
        m_readAtStart.remove(pid);
        const auto session = m_sessions.constFind(name);
        // The agent has a session without a file. It gets no transcript here, rather than that of
        // an earlier session.
        if (session == m_sessions.cend())
            continue;
        Found &found = *conversations.byPid.insert(pid, *session);
        const QString folder = m_scan.currentFolder(found.transcript.lastCwd);
        // With the title "Fix login | app" and a last turn in /w/app, the folder is /w/app. If the
        // two differ, or it is a folder of the agents' own settings, it stays empty.
        if (!folder.isEmpty() && Paths::lastComponent(folder) == m_titles.value(pid).section(" | "_L1, -1)
            && !ProjectFolders::isAgentConfigCwd(folder, m_scan.home))
            found.folder = folder;
    }
    // The owners list these by name; here they go under the process id, which may have several.
    for (const auto &[name, pid] : owners.unclear.asKeyValueRange()) {
        if (const auto session = m_sessions.constFind(name); session != m_sessions.cend())
            conversations.unclear.insert(pid, *session);
    }
    takeUpLastOfPi(processes, conversations);
    return conversations;
}

} // namespace

CLITranscript CLITranscriptFinder::read(LiveAgentKind kind, const StampedFile &file, const ScanContext &scan)
{
    // Any kind but Codex is read as Pi, so callers must pass one of these two.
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
    // This comes before reading, so that transcripts of files that are dropped here need not be
    // parsed.
    scan.keepNewest(files);
    QList<Found> sessions;
    for (const StampedFile &file : std::as_const(files)) {
        // Sessions begun by `codex exec` stay in; only those begun by another session are left
        // out.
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
        // A later line replaces the earlier name of the same id. Only the last 256 kB are read, so
        // a name given before that is not found.
        for (const QJsonObject &line : JsonLines(Files::lastBytes(path, 256 << 10)))
            names.insert(line["id"_L1].toString(), line["thread_name"_L1].toString().simplified());
        return names;
    });
}

CLITranscriptFinder::Conversations CLITranscriptFinder::find(QList<CLIAgentProcess> processes, const ScanContext &scan)
{
    // The full list is kept for the terminals' titles, which are looked up for all agents, also
    // those removed below.
    const QList<CLIAgentProcess> agents = processes;
    processes.removeIf([](const CLIAgentProcess &process) {
        return !process.startedAt || process.role == Role::Server
            || (process.kind != LiveAgentKind::Codex && process.kind != LiveAgentKind::Pi);
    });
    // Codexes with the same folder share its locks and sessions, so they are handed over together.
    QMap<std::pair<LiveAgentKind, QString>, QList<CLIAgentProcess>> sharing; // by their agent's own folder
    for (const CLIAgentProcess &process : std::as_const(processes))
        sharing[{process.kind, scan.agentFolder(process.kind, process.pid)}] << process;

    PossibleConversations conversations(agents, scan);
    for (const auto &[place, members] : std::as_const(sharing).asKeyValueRange()) {
        if (place.first == LiveAgentKind::Codex) {
            conversations.addCodexes(place.second, members);
            continue;
        }
        for (const CLIAgentProcess &pi : members) {
            const QString root = piSessionRoot(scan, scan.environmentOf(pi.pid));
            // The session's folder may bear the name of the one where Pi is now or of the one
            // where it was first.
            conversations.addPi(pi, piSessions(scan, root, {pi.cwd, pi.firstCwd}));
        }
    }
    return conversations.settle(processes);
}
