/*
 * Hands a message to a running Codex session by calling that program's own queue command, and
 * reports the outcome from its exit. Sessions of another kind, or without a resume token, are
 * turned down before a process is started.
 */
#include "Sessions/Orders/CodexQueue.h"

#include "Platform/Children/ChildProcess.h"
#include "Platform/Platform.h"
#include "Sessions/LiveAgentKind.h"
#include "Sessions/SessionResumePolicy.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

TerminalDelivery::Outcome CodexQueue::add(const AgentSession &session, const QString &message)
{
    const auto thread = SessionResumePolicy::resumeToken(session);
    if (LiveAgentKinds::fromSource(session.source) != LiveAgentKind::Codex || !thread)
        return TerminalDelivery::NotSent;
    // The very program that runs there. After an update it is no longer on the disk.
    const QString program = Platform::current().processes->executable(session.cliPidOrZero());
    if (!QFileInfo(program).isExecutable())
        return TerminalDelivery::NotSent;
    const auto finished = ChildProcess::runBlocking(
        {.program = program, .arguments = {u"queue"_s, u"--thread"_s, *thread, u"--message"_s, message}, .limit = 8s});
    // At the limit the command may already have queued the message, so this is neither a success
    // nor a plain failure.
    if (!finished && finished.error().kind == ChildProcess::Failure::TimedOut)
        return TerminalDelivery::Unconfirmed;
    return finished && finished->exitCode == 0 ? TerminalDelivery::Sent : TerminalDelivery::NotSent;
}
