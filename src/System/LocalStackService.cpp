/*
 * Keeps the published picture of the local runtimes up to date. `refreshAll` samples the memory,
 * probes the ports, publishes the rows and, if the brain is local, has the recommendation worked
 * out anew; the monitor timer, the launches and the end of a server all lead to it. Just one
 * refresh runs at a time, and `m_isRefreshOutdated` makes it look again if a server ended
 * meanwhile. The tasks take their stop token before they first wait and check it before they touch
 * a member again.
 */
#include "System/LocalStackService.h"

#include "Platform/Background.h"
#include "Platform/Json.h"
#include "Platform/Network/Http.h"
#include "Platform/Network/LoopbackPort.h"
#include "Platform/Platform.h"
#include "Settings/BrainSettings.h"
#include "System/LocalTools.h"
#include "System/SystemResourceMonitor.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

LocalStackService &LocalStackService::shared()
{
    return Platform::current().shared<LocalStackService>();
}

QString LocalStackService::logFile(const QString &name)
{
    return Platform::current().folders.temporary + "/brillhaven-stack/"_L1 + name;
}

QCoro::Task<bool> LocalStackService::probe(RuntimeKind kind, QString url, std::stop_token stop)
{
    const Http::Request request{.url = QUrl(url), .limit = 1200ms, .limitInAll = 1200ms};
    // Most of these ports are closed all day. This finds out without a request, which would wake two threads.
    if (LoopbackPort::isClosed(quint16(request.url.port())))
        co_return false;
    const auto answer = co_await Http::send(request, stop);
    if (kind == RuntimeKind::AgentSidecar) {
        const int status = answer ? answer->status : answer.error().answer.status;
        // An answer such as 401 still shows that the sidecar is there, whereas 404 suggests
        // another server on its port, and 500 and above doesn't count as online.
        co_return status >= 200 && status < 500 && status != 404;
    }
    const HttpAnswer &said = answer ? *answer : answer.error().answer;
    const QJsonObject listing = Json::parse(said.body).toObject();
    // A model server that demands a key can't list its models, but it is recognised by status 401
    // together with an "error" object in the body.
    const bool wantsKey = said.status == 401 && listing["error"_L1].isObject();
    co_return wantsKey || (answer && (listing["data"_L1].isArray() || listing["models"_L1].isArray()));
}

QCoro::Task<QList<RuntimeKind>> LocalStackService::probeAllRuntimes(RuntimePorts ports, std::stop_token stop)
{
    // A task starts to run when it is created, so all probes are under way before the first is
    // awaited. Together they take about as long as the slowest one.
    std::vector<std::pair<RuntimeKind, QCoro::Task<bool>>> probes;
    for (const RuntimeKind kind : Cases::all<RuntimeKind>()) {
        for (const QString &url : ports.probeURLs(kind))
            probes.emplace_back(kind, probe(kind, url, stop));
    }
    QList<RuntimeKind> online;
    // Ollama has two addresses and can thus be listed twice, which does no harm as long as the
    // list is only asked whether it contains a kind.
    for (auto &[kind, answer] : probes) {
        if (co_await answer)
            online << kind;
    }
    co_return online;
}

QCoro::Task<> LocalStackService::refreshAll()
{
    // A caller that comes second returns at once, before the running refresh has published
    // anything. After a stop the flag stays set, since the members may no longer be touched then.
    if (std::exchange(m_refreshInFlight, true))
        co_return;
    const std::stop_token stop = m_life.token();
    sampleRAM();
    const InstallPaths paths = co_await Background::ResultOf(LocalTools::installPaths);
    QList<RuntimeKind> online;
    // If `noteServerEnded` is called during the probes, their result may still include the server
    // that ended, so it is dropped and the probes are repeated.
    while (!stop.stop_requested()) {
        m_isRefreshOutdated = false;
        online = co_await probeAllRuntimes(ports, stop);
        if (!stop.stop_requested() && !m_isRefreshOutdated)
            break;
    }
    if (stop.stop_requested())
        co_return;

    setRuntimes(makeRuntimeStatuses(paths, online, ports));
    const auto server = std::ranges::find_if(
        runtimes(), [](const RuntimeStatus &row) { return row.online && row.kind != RuntimeKind::AgentSidecar; });
    setLlmServerOnline(server != runtimes().end());
    setAgentSidecarOnline(online.contains(RuntimeKind::AgentSidecar));

    if (BrillhavenSettings::llmProvider() == BrillhavenSettings::LLMProvider::Local)
        co_await recomputeRecommendation(BrillhavenSettings::llmLocalModel(), {});
    if (stop.stop_requested())
        co_return;
    // A server may also have ended while the recommendation was worked out. The flag must be
    // cleared before the call below, which would otherwise return at once.
    m_refreshInFlight = false;
    if (m_isRefreshOutdated)
        co_await refreshAll();
}

// The mark is set before the call: a refresh under way then repeats its probes, and if none runs,
// the new one clears the mark itself.
void LocalStackService::noteServerEnded()
{
    m_isRefreshOutdated = true; // a refresh that is under way may still have found the server
    refreshAll();
    Q_EMIT serverEnded();
}

void LocalStackService::startMonitoring(Clock::Duration interval)
{
    if (m_monitorTimer.isWaiting())
        return;
    // The timer calls this method again, which sets it for the next round and refreshes. While it
    // waits, a further call is ignored, even one with another interval.
    m_monitorTimer.start(*Platform::current().clock, interval, [this, interval] { startMonitoring(interval); });
    refreshAll();
}

QCoro::Task<> LocalStackService::recomputeRecommendation(QString serverId, QList<Model> diskModels)
{
    const std::stop_token stop = m_recommending.renew();
    // The home folder is read before the work moves to the background. An empty `diskModels` means
    // "scan", so it can't stand for "there are no models".
    const auto [models, tools] = co_await Background::ResultOf([diskModels, home = Platform::current().folders.home] {
        return std::pair(diskModels.isEmpty() ? LocalModelDiskScanner::scan(home) : diskModels,
                         LocalTools::installPaths());
    });
    if (stop.stop_requested())
        co_return;
    // Sampled after the scan, which can take a while, so that the recommendation rests on fresh
    // figures.
    sampleRAM();
    setRecommendation(LocalModelPolicy::recommendation(serverId, models, tools, freeRAMGB()));
}

void LocalStackService::sampleRAM()
{
    SystemResourceMonitor &monitor = SystemResourceMonitor::shared();
    monitor.sampleNow(Force::No);
    setTotalRAMGB(monitor.memoryTotalGB());
    setFreeRAMGB(monitor.memoryFreeGB());
}

// A count instead of a flag, because a model server and the sidecar can be launched at the same
// time: of two launches, the first to finish leaves 1, and `isBusy` stays true.
void LocalStackService::countLaunches(int change)
{
    m_launches += change;
    setIsBusy(m_launches > 0);
}

#include "moc_LocalStackService.cpp"
