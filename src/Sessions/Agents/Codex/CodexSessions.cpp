/*
 * Finds the session files of Codex and works out which running process has which, then turns the
 * result into cards. Processes that another Codex started are marked as helpers first; the rest
 * are grouped by Codex's home, since files, locks and names belong to one home. Each group adds
 * its candidates to one `TranscriptOwners`, which settles them all together. Only then are held
 * calls turned into questions, because that needs to know which Codexes are at work and in which
 * folders.
 */
#include "Sessions/Agents/Codex/CodexSessions.h"

#include "Platform/Storage/Files.h"
#include "Platform/Storage/JsonLines.h"
#include "Platform/Storage/Paths.h"
#include "Sessions/Agents/Codex/CodexWait.h"
#include "Sessions/Agents/Codex/SessionProcessDeduplication.h"
#include "Sessions/Discovery/CLI/ShownConversation.h"
#include "Sessions/Discovery/ScanContext.h"
#include "Sessions/Discovery/Transcripts.h"
#include "Sessions/Projects/ProjectFolders.h"

using namespace Qt::StringLiterals;
using Role = CLIAgentProcess::Role;

// What one home of Codex holds on the disk, taken once per scan. Rollouts and locks are matched by
// the conversation's id.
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
    // The list starts with the years. Each round replaces it with what lies one level below, and
    // `std::exchange` empties it first so that the new entries don't mix with the old.
    for (const auto ending : {""_L1, ""_L1, ".jsonl"_L1}) { // months, days, files
        for (const StampedFile &folder : std::exchange(level, {}))
            level << scan.list(folder, ending);
    }
    CodexFiles files{level, {}};
    for (const StampedFile &lock : scan.list(codexFolder + "/thread-writer-locks"_L1, suffix))
        files.lockTimes.insert(lock.name().chopped(suffix.size()), lock.stamp.mtime());
    // This lock belongs to no session. If it stayed, it would pass for an unwritten one, and on
    // its own it would make `mayBeOpen` reject every id.
    files.lockTimes.remove(u".coordination"_s);
    return files;
}

/// At "/new", Codex offers to work on in a worktree that it makes below its own folder. Its process stays where it was.
static bool isOfOwnWorktree(const CLIAgentProcess &codex, const QString &cwd, const QString &codexFolder)
{
    // The last parts must agree: for a process in /home/me/lantern, a worktree that ends in
    // /lantern fits.
    return cwd.startsWith(codexFolder + "/worktrees/"_L1)
        && Paths::lastComponent(cwd) == Paths::lastComponent(codex.cwd);
}

/// What the sessions are called, by their ids. Codex appends a line for each name that one gets.
static QHash<QString, QString> namesIn(const QString &codexFolder, const ScanContext &scan)
{
    return scan.caches.codexTitles.get(codexFolder + "/session_index.jsonl"_L1, [](const QString &path) {
        QHash<QString, QString> names;
        // A later line for the same id replaces the earlier one, so the newest name stays. Names
        // older than the last 256 KiB are not found.
        for (const QJsonObject &line : JsonLines(Files::lastBytes(path, 256 << 10)))
            names.insert(line["id"_L1].toString(), line["thread_name"_L1].toString().simplified());
        return names;
    });
}

/// A new session of Codex has a lock, but no file until its first prompt. Until then nothing tells its folder.
static void addUnwritten(TranscriptOwners &owners, const CodexFiles &files, const QList<CLIAgentProcess> &codexes)
{
    // What is left after the rollouts are taken out are locks without a file.
    QHash<QString, QDateTime> unwritten = files.lockTimes;
    for (const StampedFile &rollout : files.rollouts)
        unwritten.remove(Transcripts::conversationId(rollout.path));
    QSet<int> possible;
    QSet<QString> folders;
    for (const CLIAgentProcess &codex : codexes) {
        if (codex.role == Role::Session) {
            possible << codex.pid;
            folders << codex.cwd;
        }
    }
    // The lock's time stands in for all three times. With sessions in more than one folder, the
    // conversation may belong to any of them.
    for (const auto &[id, at] : std::as_const(unwritten).asKeyValueRange()) {
        owners.addUnwritten({.name = TranscriptOwners::conversationName(LiveAgentKind::Codex, id),
                             .begunAt = at,
                             .openedAt = at,
                             .writtenAt = at,
                             .mayBeElsewhere = folders.size() > 1,
                             .possible = possible});
    }
}

// Adds each rollout that a Codex of this home may have. A file qualifies by the terminal's title,
// by its id among the arguments, or by time, lock and folder together; `settle` decides between
// rivals later.
static void addSessions(TranscriptOwners &owners, const QString &folder, const QList<CLIAgentProcess> &codexes,
                        const QHash<int, QString> &titles, const ScanContext &scan)
{
    const CodexFiles files = CodexFiles::in(folder, scan);
    const QHash<QString, QString> names = namesIn(folder, scan);
    addUnwritten(owners, files, codexes);
    for (const CLIAgentProcess &codex : codexes) {
        // "Fix login | lantern" gives "Fix login"; the last part is the folder, which
        // `shownFolder` compares. A title without the bar gives nothing.
        const QString title = titles.value(codex.pid).section(" | "_L1, 0, -2);
        const QStringList arguments = scan.cachedProcessArgs(codex.pid);
        const auto isOfFolder = [&](const StampedFile &file) {
            const CLITranscript transcript = TranscriptOwners::read(codex.kind, file, scan);
            return TranscriptOwners::isOfFolder(codex, transcript, scan)
                || isOfOwnWorktree(codex, transcript.cwd, folder);
        };
        const auto add = [&](const StampedFile &file, const QDateTime &openedAt, bool isNamed) {
            CLITranscript transcript = TranscriptOwners::read(codex.kind, file, scan);
            // A helper gets only a conversation that began when it did, so it can't claim its
            // parent's, which lies in the same folder. The start time is known here, as
            // `sessionsOf` drops processes without one.
            const bool isOfHelper =
                codex.role == Role::Helper && !ConversationOwners::isStart(transcript.begunAt, *codex.startedAt);
            // Files written by "codex exec" go only to processes with that argument, and the
            // others only to those without it.
            if (isOfHelper || transcript.isUnattended != arguments.contains("exec"_L1))
                return;
            CLITranscript::setIfNamed(transcript.title, names.value(Transcripts::conversationId(file.path)));
            owners.add(codex, {file, transcript}, openedAt, isNamed);
        };
        QStringList shown;
        bool isFound = false;
        for (const StampedFile &file : files.rollouts) {
            const QString id = Transcripts::conversationId(file.path);
            const QDateTime openedAt = files.lockTimes.value(id);
            const bool isShown = ShownConversation::isCalled(names.value(id), title), isNamed = arguments.contains(id);
            // The second of grace allows for coarser times: a start at 10:00:05.4 still accepts a
            // file stamped 10:00:05.
            const bool isSince = std::max(file.stamp.mtime(), openedAt) >= codex.startedAt->addSecs(-1);
            if (isShown)
                shown << TranscriptOwners::conversationName(codex.kind, id);
            // A title or an id is enough by itself, even for an old file. The folder is checked
            // last because that reads the transcript.
            if (isShown || isNamed || (isSince && files.mayBeOpen(id) && isOfFolder(file))) {
                add(file, openedAt, isNamed);
                isFound = true;
            }
        }
        // Two conversations of the same name would leave the title ambiguous, so it then settles
        // nothing.
        if (shown.size() == 1)
            owners.tell(codex.pid, shown[0]);
        if (isFound || !arguments.contains("--last"_L1))
            continue;
        QList<StampedFile> latest = files.rollouts; // "--last" of a session that Codex's server has kept open since
        scan.keepNewest(latest);
        // Passed on as named, as if its id had been among the arguments.
        if (const auto last = std::ranges::find_if(latest, isOfFolder); last != latest.end())
            add(*last, files.lockTimes.value(Transcripts::conversationId(last->path)), true);
    }
}

/// Marks Codexes that another one has started, by the processes' bare cards. Servers count among the ancestors: they
/// run the commands of a session.
static void markHelpers(QList<CLIAgentProcess> &processes, const ScanContext &scan)
{
    QList<AgentSession> cards;
    for (const CLIAgentProcess &process : std::as_const(processes)) {
        if (process.kind == LiveAgentKind::Codex)
            cards << CLIAgentSessions::processCard(process, scan);
    }
    // A process that has ended gets the parent of an empty status, which ends the chain.
    const auto parentOf = [&](int pid) { return scan.processes.status(pid).value_or(Processes::Status()).parent; };
    const QList<AgentSession> kept = SessionProcessDeduplication::deduplicated(cards, parentOf, scan.home);
    for (CLIAgentProcess &process : processes) {
        const bool isKept = std::ranges::find(kept, process.pid, &AgentSession::cliPidOrZero) != kept.end();
        if (process.kind == LiveAgentKind::Codex && process.role == Role::Session && !isKept)
            process.role = Role::Helper;
    }
}

static TranscriptOwners::Found sessionsOf(QList<CLIAgentProcess> codexes, const QHash<int, QString> &titles,
                                          const ScanContext &scan)
{
    // Servers run commands for others and own no conversation here. The later steps dereference
    // the start time, so those without one must go.
    codexes.removeIf([](const CLIAgentProcess &codex) { return !codex.startedAt || codex.role == Role::Server; });
    QMap<QString, QList<CLIAgentProcess>> sharing; // by Codex's own folder
    for (const CLIAgentProcess &codex : std::as_const(codexes))
        sharing[scan.agentFolder(codex.kind, codex.pid)] << codex;
    TranscriptOwners owners(scan);
    // All homes share one `owners`, and it is settled once, after the last of them.
    for (const auto &[folder, members] : std::as_const(sharing).asKeyValueRange())
        addSessions(owners, folder, members, titles, scan);
    return owners.settle(codexes);
}

/// Where a Codex works, if its terminal tells: its process may have another folder.
static QString shownFolder(const CLITranscript &transcript, const QString &title, const ScanContext &scan)
{
    // For "Fix login | lantern", a last folder of /home/me/lantern is confirmed. If the names
    // differ the result is empty, and the caller keeps the process's folder.
    const QString folder = scan.currentFolder(transcript.lastCwd);
    return Paths::lastComponent(folder) == title.section(" | "_L1, -1)
            && !ProjectFolders::isAgentConfigCwd(folder, scan.home)
        ? folder
        : QString();
}

// Turns a held call into a message that waits for the user. Without a held call, or if the call is
// already running, the transcript stays as it is.
static void addQuestion(CLITranscript &transcript, const QString &cwd, const QList<CLIAgentProcess> &working,
                        const ScanContext &scan)
{
    const auto &call = transcript.heldCall;
    const auto question = call ? CodexWait::question(*call, cwd, working, scan) : std::nullopt;
    if (!question)
        return;
    // Open calls had made it `Running`, but an agent that waits for an answer does no work.
    transcript.status = SessionAgentStatus::Idle;
    transcript.messages << SessionChatMessage{
        .id = Transcripts::idOfAsk(call->at), .text = *question, .pendingBlockingTool = true};
}

QList<StampedFile> CodexSessions::files(LiveAgentKind kind, const ScanContext &scan)
{
    QList<StampedFile> files;
    for (const QString &folder : scan.agentFolders(kind))
        files << CodexFiles::in(folder, scan).rollouts;
    return files;
}

RunningCards CodexSessions::cardsOf(LiveAgentKind kind, const QList<CLIAgentProcess> &all, const ScanContext &scan)
{
    QList<CLIAgentProcess> agents = all;
    // Must come before the copy below, which takes over the roles. It gets agents of all kinds and
    // changes only Codexes.
    markHelpers(agents, scan);
    const QHash<int, QString> titles = ShownConversation::titles(agents, scan);
    QList<CLIAgentProcess> codexes = agents;
    codexes.removeIf([kind](const CLIAgentProcess &agent) { return agent.kind != kind; });
    TranscriptOwners::Found found = sessionsOf(codexes, titles, scan);

    QList<CLIAgentProcess> working; // those that are or may be at work
    for (CLIAgentProcess &codex : codexes) {
        const auto session = found.byPid.constFind(codex.pid);
        const bool isFound = session != found.byPid.cend();
        const QString folder = isFound ? shownFolder(session->transcript, titles.value(codex.pid), scan) : QString();
        // Must precede the copy into `working`: `CodexWait` compares a command's folder with these
        // folders to tell whose it is.
        if (!folder.isEmpty())
            codex.cwd = folder;
        // Idle sessions are left out so that they don't make a command's owner doubtful: of two
        // Codexes in one folder, only the busy one can have started it. The list is complete
        // before `addQuestion` sets any status to `Idle`.
        if (!isFound || session->transcript.status != SessionAgentStatus::Idle)
            working << codex;
    }
    // Dereferenced without a check, so the pid must be one from `codexes`.
    const auto folderOf = [&](int pid) { return std::ranges::find(codexes, pid, &CLIAgentProcess::pid)->cwd; };
    // A turn is cut off if every Codex here started after the file was last written: written at
    // 10:00, sole Codex started at 10:30. Its held call then asks nothing.
    for (const auto &[pid, session] : found.byPid.asKeyValueRange()) {
        // The server of Codex keeps a turn, and its dialog, while the terminal is closed.
        session.isCutOff = std::ranges::none_of(codexes, [&](const CLIAgentProcess &codex) {
            return codex.startedAt && codex.startedAt->addSecs(-1) <= session.file.stamp.mtime();
        });
        if (!session.isCutOff)
            addQuestion(session.transcript, folderOf(pid), working, scan);
    }
    for (const auto &[pid, session] : found.unclear.asKeyValueRange())
        addQuestion(session.transcript, folderOf(pid), working, scan);
    return CLIAgentSessions::cardsWith(codexes, found, scan);
}
