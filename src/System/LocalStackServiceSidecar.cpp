/*
 * Starts the agent sidecar from its script and brings up the whole stack. `startSidecar` returns
 * its outcome as text, which `launchAgentSidecar` publishes, while `launchFullStack` runs the
 * model server first and the sidecar second and sums up both. These tasks follow `m_life` and not
 * `m_serverLaunch`, so stopping the model server doesn't interrupt a sidecar that is starting.
 */
#include "System/LocalStackService.h"

#include "Platform/Background.h"
#include "Platform/Children/LastingProcess.h"
#include "Platform/Platform.h"
#include "Platform/Storage/BrillhavenAppSupport.h"
#include "Platform/Storage/Paths.h"
#include "System/LocalTools.h"

#include <QDir>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

// 20 pauses of 300 ms make 6 s, plus the time that the probes take.
constexpr int mostSidecarChecks = 20;
constexpr auto sidecarCheckInterval = 300ms;

static Result<int, ChildProcess::Failure> spawnAgentSidecarProcess(const QString &script, const QString &log)
{
    // The folder is created before the start, because the script is told about it through
    // `BRILLHAVEN_SUPPORT_DIR`.
    const QString support = BrillhavenAppSupport::applicationSupportDirectory() + "/Brillhaven"_L1;
    QDir().mkpath(support);
    LastingProcess::Command command{.program = u"/bin/bash"_s,
                                    .arguments = {script},
                                    .logFile = log,
                                    .folder = Paths::parent(Paths::parent(script))};
    command.environment.insert(u"PWD"_s, command.folder);
    command.environment.insert(u"BRILLHAVEN_SUPPORT_DIR"_s, support);
    return LastingProcess::start(command);
}

QCoro::Task<> LocalStackService::launchAgentSidecar()
{
    const std::stop_token stop = m_life.token();
    countLaunches(+1);
    const QString outcome = co_await startSidecar(stop);
    // After a stop the service is going away, so neither the text nor the count may be touched.
    if (stop.stop_requested())
        co_return;
    setLastAction(outcome);
    countLaunches(-1);
}

QCoro::Task<QString> LocalStackService::startSidecar(std::stop_token stop)
{
    // `first` needs a list that isn't empty; for this kind `probeURLs` returns exactly one
    // address, "/health".
    const QString health = ports.probeURLs(RuntimeKind::AgentSidecar).first();
    bool isOnline = co_await probe(RuntimeKind::AgentSidecar, health, stop);
    if (stop.stop_requested())
        co_return {};
    setAgentSidecarOnline(isOnline);
    if (isOnline)
        co_return u"Agent sidecar already online"_s;

    const QString script = co_await Background::ResultOf(LocalTools::agentSidecarScriptPath);
    if (stop.stop_requested() || script.isEmpty())
        co_return u"No agent sidecar is installed"_s;
    setLastAction(u"Starting agent sidecar…"_s);
    // The process id isn't kept. From here on, only the health address tells whether the sidecar
    // is up.
    const auto started = co_await Background::ResultOf(
        std::bind_front(spawnAgentSidecarProcess, script, logFile(u"agent-sidecar.log"_s)));
    if (!started)
        co_return u"Sidecar launch failed: "_s + started.error().sentence;

    for (int check = 0; check < mostSidecarChecks && !isOnline && !stop.stop_requested(); ++check) {
        co_await Platform::current().clock->sleep(sidecarCheckInterval, stop);
        if (!stop.stop_requested())
            isOnline = co_await probe(RuntimeKind::AgentSidecar, health, stop);
    }
    if (stop.stop_requested())
        co_return {};
    setAgentSidecarOnline(isOnline);
    // The refresh probes once more and may change `agentSidecarOnline`, so the text below relies
    // on that property and not on `isOnline`.
    co_await refreshAll();
    co_return !stop.stop_requested() && agentSidecarOnline() ? u"Agent sidecar online"_s : u"Sidecar still starting"_s;
}

QCoro::Task<> LocalStackService::launchFullStack()
{
    const std::stop_token stop = m_life.token();
    co_await launchRecommended();
    // Saved now, because launching the sidecar overwrites `lastAction`.
    const QString serverOutcome = lastAction();
    if (!stop.stop_requested() && !agentSidecarOnline())
        co_await launchAgentSidecar();
    if (!stop.stop_requested())
        co_await refreshAll();
    if (stop.stop_requested())
        co_return;
    // If the server isn't up, the outcome of its launch tells more: why, or that it still loads its model.
    setLastAction(llmServerOnline() ? u"Stack: LLM=up · Agent="_s + (agentSidecarOnline() ? u"up"_s : u"down"_s)
                                    : serverOutcome);
}
