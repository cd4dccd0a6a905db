#include "Sessions/Discovery/CLI/CLIAgentProcess.h"

#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Sessions/Agents/AgentDriver.h"
#include "Sessions/Discovery/ScanContext.h"
#include "Sessions/Projects/ProjectFolders.h"

using namespace Qt::StringLiterals;
using enum LiveAgentKind;

template<typename Test>
static std::optional<LiveAgentKind> searchedKind(Test test)
{
    for (const LiveAgentKind kind : LiveAgentKinds::supported) {
        if (AgentDriver::of(kind).isFoundByProcess() && test(kind))
            return kind;
    }
    return std::nullopt;
}

static std::optional<LiveAgentKind> kindByPath(const QString &path)
{
    return searchedKind([&path](LiveAgentKind kind) { return LiveAgentKinds::isExecutableOf(kind, path); });
}

/// The agent that an interpreter runs, by its script alone: the other arguments may mention any agent.
static std::optional<LiveAgentKind> kindByScript(int pid, const ScanContext &scan)
{
    // Pi writes its title over its whole command line. Until then its script tells.
    if (Text::isAmong(scan.cachedProcessArgs(pid).join(u' '), {u"pi", u"pi-rpc"}))
        return Pi;
    return searchedKind(
        [script = scan.script(pid)](LiveAgentKind kind) { return LiveAgentKinds::isScriptOf(kind, script); });
}

static std::optional<CLIAgentProcess> recognise(int pid, const ScanContext &scan)
{
    const QString path = scan.executablePath(pid);
    auto kind = kindByPath(path);
    const bool isInterpreter = !kind && Text::containsAny(path, {u"node", u"python", u"ruby", u"deno", u"bun"});
    if (kind) {
        ++scan.counters.pathOnly;
    } else if (isInterpreter) {
        ++scan.counters.argScan;
        kind = kindByScript(pid, scan);
    }
    // Without the arguments: a prompt among them may mention anything.
    if (!kind || LiveAgentKinds::shouldSkipProcess(*kind, path, {}))
        return {};

    const QString cwd = scan.processes.folder(pid);
    if (cwd.isEmpty() || ProjectFolders::isSubagentWorktree(cwd))
        return {};
    const Processes::Status status = scan.processes.status(pid).value_or(Processes::Status());
    const QString key = u"%1 %2"_s.arg(pid).arg(status.startTicks);
    const QString firstCwd = scan.caches.firstFolders.get(key, [&] { return cwd; });
    if (firstCwd != cwd)
        scan.caches.renamedFolders.store(firstCwd, cwd);
    const bool isServer = kind == Codex && scan.cachedProcessArgs(pid).contains("app-server"_L1);
    return CLIAgentProcess{.pid = pid,
                           .key = key,
                           .parent = status.parent,
                           .role = isServer ? CLIAgentProcess::Role::Server : CLIAgentProcess::Role::Session,
                           .kind = *kind,
                           .isInterpreter = isInterpreter,
                           .cwd = cwd,
                           .firstCwd = firstCwd,
                           .startedAt = status.startedAt.isValid() ? std::optional(status.startedAt) : std::nullopt};
}

QList<CLIAgentProcess> CLIAgentProcess::all(const ScanContext &scan)
{
    QList<CLIAgentProcess> found;
    QSet<int> codexParents;
    for (const int pid : scan.candidatePids()) {
        if (const auto process = recognise(pid, scan)) {
            found << *process;
            if (process->kind == Codex && !process->isInterpreter && process->role == Role::Session)
                codexParents << process->parent;
        }
    }
    // A process that an agent has just started looks like that agent until it runs its own program.
    const auto isOfAnother = [agents = found](const CLIAgentProcess &process) {
        return process.kind != Codex && std::ranges::any_of(agents, [&](const CLIAgentProcess &other) {
                   return other.pid == process.parent && other.kind == process.kind;
               });
    };
    found.removeIf(isOfAnother);
    // Under an older Node, the script that starts Codex stays as its parent. It may be seen before Codex runs.
    found.removeIf([&](const CLIAgentProcess &process) {
        return process.kind == Codex && process.isInterpreter
            && (codexParents.contains(process.pid)
                || Text::isAmong(Paths::lastComponent(scan.cachedProcessArgs(process.pid).value(1)),
                                 {u"codex", u"codex.js"}));
    });
    return found;
}
