/*
 * Hands a message to a running Codex by starting its own program with the "queue" command, and
 * looks in Codex's database whether a message still waits. Before it sends, `add` makes sure that
 * the session is a Codex with a known thread, that the queue isn't held back by an interruption,
 * and that the terminal still shows this thread. A failed check gives `NotSent` before anything is
 * started, so the caller may deliver the message in another way.
 */
#include "Sessions/Agents/Codex/CodexQueue.h"

#include "Platform/Children/ChildProcess.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Database.h"
#include "Platform/Storage/Files.h"
#include "Sessions/AgentPlaces.h"
#include "Sessions/Agents/Codex/CodexPrompt.h"
#include "Sessions/Discovery/SessionDiscovery.h"
#include "Sessions/Discovery/Transcripts.h"
#include "Sessions/LiveAgentKind.h"
#include "Sessions/SessionResumePolicy.h"

#include <QDir>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

static QString codexHomeOf(const AgentSession &session)
{
    return AgentPlaces::folderOf(LiveAgentKind::Codex, session.cliPidOrZero(), Platform::current());
}

/// After an interruption Codex takes nothing from its queue until somebody types a prompt.
static bool isHeldBack(const AgentSession &session)
{
    const QString end = Files::tail(session.transcriptPathText(), 512 << 10).value_or(QString());
    // The later mark wins: an abort at 900 after a start at 400 holds the queue back, a start at
    // 1200 frees it again. If neither is in the last 512 KiB, both are -1 and nothing is held
    // back.
    return end.lastIndexOf("\"type\":\"turn_aborted\""_L1) > end.lastIndexOf("\"type\":\"task_started\""_L1);
}

/// Whether a conversation was opened after this one that no other Codex has: this Codex may have turned to it.
static bool hasOpenedAnother(const AgentSession &session, const QString &thread, const QList<AgentSession> &running)
{
    QSet<QString> shown;
    for (const AgentSession &card : running)
        shown << Transcripts::conversationId(card.transcriptPathText());
    const QDir locks(codexHomeOf(session) + "/thread-writer-locks"_L1);
    // Without a lock of its own this time is invalid, which sorts before all valid ones, so each
    // lock that no running card accounts for then counts as later.
    const QDateTime openedAt = QFileInfo(locks.filePath(thread + ".lock"_L1)).lastModified();
    return std::ranges::any_of(locks.entryInfoList({u"*.lock"_s}, QDir::Files), [&](const QFileInfo &lock) {
        return lock.lastModified() > openedAt && !shown.contains(lock.completeBaseName());
    });
}

/// After "/new" or "/resume" an order for the old conversation would be carried out where nobody sees it.
static bool isOnScreen(const AgentSession &session, const QString &thread)
{
    const QList<AgentSession> running = SessionDiscovery::shared().runningNow(LiveAgentKind::Codex);
    const auto card = std::ranges::find(running, session.cliPid, &AgentSession::cliPid);
    // The session may be older than this scan, so the process must still be there and still have
    // the same thread.
    if (card == running.end() || SessionResumePolicy::resumeToken(*card) != thread)
        return false;
    const auto screen = Platform::current().terminals->screen({session.cliPidOrZero()});
    // The screen decides if it can be read; the locks are only the fallback.
    return screen ? CodexPrompt::isBelow(card->recentMessages, *screen) : !hasOpenedAnother(session, thread, running);
}

TerminalDelivery::Outcome CodexQueue::add(const AgentSession &session, const QString &message)
{
    const auto thread = SessionResumePolicy::resumeToken(session);
    if (LiveAgentKinds::fromSource(session.source) != LiveAgentKind::Codex || !thread)
        return TerminalDelivery::NotSent;
    // The very program that runs in the terminal. After an update it is no longer on the disk.
    const QString program = Platform::current().processes->executable(session.cliPidOrZero());
    if (!QFileInfo(program).isExecutable() || isHeldBack(session) || !isOnScreen(session, *thread))
        return TerminalDelivery::NotSent;
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    // The child must use the home of the session's Codex, which may differ from the one in this
    // app's environment.
    environment.insert(CodingAgents::of(LiveAgentKind::Codex).folderVariable, codexHomeOf(session));
    const auto finished =
        ChildProcess::runBlocking({.program = program,
                                   .arguments = {u"queue"_s, u"--thread"_s, *thread, u"--message"_s, message},
                                   .environment = environment,
                                   .limit = 8s});
    // The message may have been queued before the time ran out, so `NotSent` would invite a second
    // delivery.
    if (!finished && finished.error().kind == ChildProcess::Failure::TimedOut)
        return TerminalDelivery::Unconfirmed;
    return finished && finished->exitCode == 0 ? TerminalDelivery::Sent : TerminalDelivery::NotSent;
}

bool CodexQueue::holds(const AgentSession &session, const QString &mark)
{
    const QDir home(codexHomeOf(session));
    // Sorted by time, newest first, so the queue that was written last is the one searched.
    const QString newest = home.entryList({u"queue_*.sqlite"_s}, QDir::Files, QDir::Time).value(0);
    const auto database = Database::open(home.filePath(newest));
    // `instr` takes the mark literally, where LIKE would treat % and _ as wildcards. A failure to
    // open or to query ends as false.
    const auto query =
        database ? database->prepare(u"SELECT 1 FROM queued_items WHERE instr(payload_json, ?)"_s) : database.error();
    const auto found = query ? query->rows({mark}, [](const Database::Row &) { return true; }) : query.error();
    return found && !found->isEmpty();
}
