/*
 * Maps each kind of runtime to its port, its base address and the addresses to probe, and turns
 * what was found out about installation and reachability into rows for display. `endpoint` and
 * `probeURLs` both build on `of`, so a changed port reaches the addresses and the "Online" text
 * alike. Nothing here asks the network or the disk: the caller passes in what it has found.
 */
#include "System/LocalRuntime.h"

using namespace Qt::StringLiterals;
using enum RuntimeKind;

int RuntimePorts::of(RuntimeKind kind) const
{
    switch (kind) {
    case LlamaServer: return defaultLLMPort;
    case Ollama: return 11434;
    case LMStudio: return 1234;
    case VMLX: return vmlxPort;
    case MLXLM: return 8081;
    case AgentSidecar: break;
    }
    return 9876;
}

static QString origin(int port)
{
    return u"http://127.0.0.1:%1"_s.arg(port);
}

QString RuntimePorts::endpoint(RuntimeKind kind) const
{
    return kind == AgentSidecar ? origin(of(kind)) : origin(of(kind)) + "/v1"_L1;
}

QStringList RuntimePorts::probeURLs(RuntimeKind kind) const
{
    QStringList urls;
    if (kind != AgentSidecar)
        urls << endpoint(kind) + "/models"_L1;
    if (kind == AgentSidecar)
        urls << origin(of(kind)) + "/health"_L1;
    // This address must stay the last one for Ollama, because `launchOllama` probes `last()`.
    if (kind == Ollama)
        urls << origin(of(kind)) + "/api/tags"_L1;
    return urls;
}

QList<RuntimeStatus> makeRuntimeStatuses(const InstallPaths &paths, const QList<RuntimeKind> &online,
                                         RuntimePorts ports)
{
    const QString idle = u"Installed — not running"_s;
    const QString noSidecar = u"Offline — none comes with Brillhaven"_s;
    const struct
    {
        RuntimeKind kind;
        QString path, whenMissing, whenIdle;
    } rows[] = {
        {LlamaServer, paths.llama, u"Not installed (install llama.cpp)"_s, idle},
        {Ollama, paths.ollama, u"Not installed"_s, idle},
        {LMStudio, paths.lms, u"Not installed"_s, u"Installed — server off"_s},
        {VMLX, paths.vmlx, u"Not on PATH (~/.local/bin/vmlx)"_s, idle},
        {MLXLM, {}, u"pip/uv: mlx-lm not found"_s, idle},
        {AgentSidecar, paths.sidecar, noSidecar, noSidecar},
    };

    QList<RuntimeStatus> statuses;
    for (const auto &[kind, path, whenMissing, whenIdle] : rows) {
        const bool isInstalled = kind == MLXLM ? paths.mlxOK : !path.isEmpty();
        const bool isOnline = online.contains(kind);
        // Being online outweighs this text: a server that runs from a folder that isn't searched
        // shows its port, though `isInstalled` is false.
        const QString offline = isInstalled ? whenIdle : whenMissing;
        statuses.append({kind, isInstalled, isOnline, isOnline ? u"Online :%1"_s.arg(ports.of(kind)) : offline,
                         ports.endpoint(kind), path});
    }
    return statuses;
}
