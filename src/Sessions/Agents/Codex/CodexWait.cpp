#include "Sessions/Agents/Codex/CodexWait.h"

#include "Sessions/Discovery/ScanContext.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

static constexpr auto longestPatch = 3s;

static bool isWithin(const QString &folder, const QString &cwd)
{
    return folder == cwd || folder.startsWith(cwd + u'/');
}

/// Whether Codex may run this for itself: it asks git and tmux all the time. A starting process has no arguments yet.
static bool mayBeAskedByCodex(const QStringList &arguments)
{
    return arguments.isEmpty() || arguments.contains("safe.bareRepository=explicit"_L1)
        || arguments.contains("if-shell"_L1);
}

/// One server runs the commands of all sessions, so only the folder tells whose a command is. Where that leaves a
/// doubt, the session counts as waiting: a Return sent to it would approve.
static bool hasStartedCommand(const QDateTime &since, const QString &cwd, const QList<CLIAgentProcess> &agents,
                              const ScanContext &scan)
{
    const auto isCodex = [&](int pid) { return scan.executablePath(pid).contains("/codex"_L1); };
    return std::ranges::any_of(scan.pidsSeenSince(since), [&](int pid) {
        const auto status = scan.processes.status(pid);
        if (!status || status->startedAt < since.addSecs(-1) || !isCodex(status->parent) || isCodex(pid))
            return false;
        if (mayBeAskedByCodex(scan.processes.arguments(pid).value_or(QStringList())))
            return false;
        const QString folder = scan.processes.folder(pid);
        const auto mayOwnIt = [&](const CLIAgentProcess &agent) {
            return agent.kind == LiveAgentKind::Codex && agent.role == CLIAgentProcess::Role::Session
                && isWithin(folder, agent.cwd);
        };
        return isWithin(folder, cwd) && std::ranges::count_if(agents, mayOwnIt) == 1;
    });
}

std::optional<QString> CodexWait::question(const CodexCall &call, const QString &cwd,
                                           const QList<CLIAgentProcess> &agents, const ScanContext &scan)
{
    if (call.kind == CodexCall::Kind::Question)
        return call.words.isEmpty() ? u"Waiting for your answer."_s : call.words;
    if (call.kind == CodexCall::Kind::Patch && !scan.isWary && scan.age(call.at) < longestPatch)
        return std::nullopt;
    // A command has ended some time before its output is written.
    const QString key = cwd + u' ' + call.at.toString(Qt::ISODateWithMs);
    if (call.at.isValid()
        && (scan.caches.startedCodexCalls.find(key) || hasStartedCommand(call.at, cwd, agents, scan))) {
        scan.caches.startedCodexCalls.store(key, true);
        return std::nullopt;
    }
    return call.request().isEmpty() ? u"Waiting for approval"_s : call.request();
}
