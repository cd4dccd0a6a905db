/*
 * Finds Pi's session files and decides which running Pi has which conversation. Candidates for
 * each process are picked by file times, folder and command line, and TranscriptOwners settles
 * them; what it leaves open may then go to a Pi that has gone on with an old conversation. Cards
 * are made from that result, and a card that looks idle is set to work if its terminal is still
 * being drawn.
 */
#include "Sessions/Agents/Pi/PiSessions.h"

#include "Platform/Facilities/Terminals.h"
#include "Sessions/Discovery/CLI/ShownConversation.h"
#include "Sessions/Discovery/ScanContext.h"
#include "Sessions/Discovery/Transcripts.h"
#include "Sessions/Projects/ProjectFolders.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Session = TranscriptOwners::Session;

// The folder chosen by the environment wins, with its home expanded; otherwise it is "sessions"
// within Pi's own folder. Each process is asked with its own environment, so two Pis can have
// different roots.
static QString sessionRoot(const ScanContext &scan, const QProcessEnvironment &environment)
{
    const QString chosen =
        ProjectFolders::expandHomeEnv(environment.value(u"PI_CODING_AGENT_SESSION_DIR"_s), scan.home);
    return chosen.isEmpty() ? CodingAgents::folder(LiveAgentKind::Pi, scan.home, environment) + "/sessions"_L1 : chosen;
}

// Lists the files directly in the root as well as those one folder down. Without `cwds` no folder
// is passed over.
static QList<StampedFile> sessionsBelow(const ScanContext &scan, const QString &root, const QStringList &cwds = {})
{
    QList<StampedFile> files = scan.list(root, ".jsonl"_L1); // where the user has chosen one folder for all
    for (const StampedFile &folder : StampedFile::list(root)) { // by default each working folder has one of its own
        const auto isOf = [&folder](const QString &cwd) {
            // The folder's name is the path without its first slash and with hyphens for the
            // others: "/home/ann/app" becomes "--home-ann-app--".
            return folder.name() == u"--%1--"_s.arg(cwd.mid(1).replace(u'/', u'-'));
        };
        // A folder that does not begin with "--" is not named after a working folder, so its name
        // cannot rule it out and it is searched too.
        if (cwds.isEmpty() || !folder.name().startsWith("--"_L1) || std::ranges::any_of(cwds, isOf))
            files << scan.list(folder, ".jsonl"_L1);
    }
    return files;
}

/// Pi overwrites its own arguments, but not those of the shell or terminal that started it.
static bool isNamedAtStart(const CLIAgentProcess &pi, const StampedFile &file, const CLITranscript &transcript,
                           const ScanContext &scan)
{
    // A shorter prompt, such as "go on", could stand in a command line by chance and proves
    // nothing.
    constexpr qsizetype shortestPrompt = 8;
    const QString command = scan.cachedProcessArgs(pi.parent).join(u' ');
    const QString gist = ShownConversation::gist(command);
    // Either the conversation's id or one of the user's prompts has to be in the parent's command
    // line.
    return command.contains(Transcripts::conversationId(file.path))
        || std::ranges::any_of(transcript.messages, [&](const SessionChatMessage &message) {
               const QString prompt = message.isUser ? ShownConversation::gist(message.text) : QString();
               return prompt.size() >= shortestPrompt && gist.contains(prompt);
           });
}

// Gives `owners` the sessions that a Pi has written to since its start or that its command line
// names. Returned are the weaker candidates, which were merely read as it started, for takeUpLast
// to weigh. Every Pi passed in must have a `startedAt`, as it is dereferenced here.
static QMultiHash<int, Session> addSessions(TranscriptOwners &owners, const QList<CLIAgentProcess> &pis,
                                            const ScanContext &scan)
{
    QMultiHash<int, Session> readAtStart;
    for (const CLIAgentProcess &pi : pis) {
        const QString root = sessionRoot(scan, scan.environmentOf(pi.pid));
        for (const StampedFile &file : sessionsBelow(scan, root, {pi.cwd, pi.firstCwd})) {
            const QDateTime readAt = QFileInfo(file.path).lastRead();
            // A second of slack: for a Pi started at 10:00:05, a file written at 10:00:04 still
            // counts as written since.
            const bool isSince = file.stamp.mtime() >= pi.startedAt->addSecs(-1);
            // The file's times are compared before its content is read, so old conversations cost
            // little.
            if (!isSince && !ConversationOwners::isStart(readAt, *pi.startedAt))
                continue;
            const CLITranscript transcript = TranscriptOwners::read(pi.kind, file, scan);
            if (!TranscriptOwners::isOfFolder(pi, transcript, scan))
                continue;
            const bool isNamed = isNamedAtStart(pi, file, transcript, scan);
            if (isSince || isNamed)
                owners.add(pi, {file, transcript}, {}, isNamed);
            else
                readAtStart.insert(pi.pid, {file, transcript, true});
        }
    }
    return readAtStart;
}

/// "pi --continue" reads all conversations of its folder and goes on with the last one. A new Pi reads none.
static void takeUpLast(const QMultiHash<int, Session> &readAtStart, const QList<CLIAgentProcess> &pis,
                       TranscriptOwners::Found &found)
{
    const auto writtenAt = [](const Session &session) { return session.file.stamp.mtime(); };
    // Runs after the owners are settled and leaves a Pi alone that already has a conversation.
    for (const int pid : readAtStart.uniqueKeys()) {
        if (found.byPid.contains(pid))
            continue;
        const QList<Session> read = readAtStart.values(pid);
        const QString folder = std::ranges::find(pis, pid, &CLIAgentProcess::pid)->cwd;
        // Being read at the start singles out a folder, not a process. A Pi that is alone in its
        // folder gets the conversation written last; where several share it, each candidate is
        // noted as unclear instead of being given to one of them.
        if (std::ranges::count(pis, folder, &CLIAgentProcess::cwd) == 1)
            found.byPid.insert(pid, *std::ranges::max_element(read, {}, writtenAt));
        else
            for (const Session &session : read)
                found.unclear.insert(pid, session);
    }
}

/// Pi writes nothing down before the first answer of a conversation, but draws all the time while it works. Right after
/// a key, only a wary scan takes what is drawn for work.
static bool worksUnseen(const CLIAgentProcess &pi, const QDateTime &lastWritten, const ScanContext &scan)
{
    // Drawing that is older than this no longer counts as work.
    constexpr auto pauseInDrawing = 9s;
    constexpr qint64 startUpSeconds = 10; // Pi draws by itself then
    const QDateTime drawnAt = scan.terminals.drawnAt({pi.pid});
    // The drawing must be recent, later than the start-up and later than the last write to the
    // transcript, if there is one. A Pi started at 10:00:00 is not taken to work for what it draws
    // at 10:00:07, but may be for what it draws at 10:00:12.
    return drawnAt.isValid() && scan.age(drawnAt) < pauseInDrawing
        && !(pi.startedAt && drawnAt < pi.startedAt->addSecs(startUpSeconds))
        && (!lastWritten.isValid() || drawnAt > lastWritten)
        && (scan.isWary || drawnAt >= scan.terminals.untouchedSince({pi.pid}));
}

QList<StampedFile> PiSessions::files(LiveAgentKind, const ScanContext &scan)
{
    QList<StampedFile> files;
    // The same rule for the root is applied to each place the scan knows, and no folder is left
    // out, since no process is in question here.
    for (const QString &root : scan.places(std::bind_front(sessionRoot, std::cref(scan))))
        files << sessionsBelow(scan, root);
    return files;
}

RunningCards PiSessions::cardsOf(LiveAgentKind kind, const QList<CLIAgentProcess> &all, const ScanContext &scan)
{
    QList<CLIAgentProcess> pis = all;
    pis.removeIf([kind](const CLIAgentProcess &agent) { return agent.kind != kind; });
    QList<CLIAgentProcess> started = pis;
    // Without a start time a file cannot be matched to a process. Such a Pi takes no part in the
    // matching, but remains in `pis`, from which the cards are made.
    started.removeIf([](const CLIAgentProcess &pi) { return !pi.startedAt; });

    TranscriptOwners owners(scan);
    const QMultiHash<int, Session> readAtStart = addSessions(owners, started, scan);
    TranscriptOwners::Found found = owners.settle(started);
    // Has to follow settle(), or an old conversation could take the place of one with better
    // evidence.
    takeUpLast(readAtStart, started, found);

    RunningCards running = CLIAgentSessions::cardsWith(pis, found, scan);
    for (AgentSession &card : running.cards) {
        // Relies on each card's process being one of `pis`; the result of the search is not
        // compared with the end.
        const CLIAgentProcess &pi = *std::ranges::find(pis, card.cliPidOrZero(), &CLIAgentProcess::pid);
        // Drawing can only raise a card to Processing; a card that is busy already keeps the
        // status its transcript gave it.
        if (!card.isBusy() && worksUnseen(pi, found.byPid.value(pi.pid).file.stamp.mtime(), scan))
            card.status = SessionAgentStatus::Processing;
    }
    return running;
}
