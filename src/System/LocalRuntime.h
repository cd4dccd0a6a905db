#pragma once

#include "Platform/Cases.h"

#include <QStringList>

/// The programs that serve models or agents on this machine.
enum class RuntimeKind { LlamaServer, Ollama, LMStudio, VMLX, MLXLM, AgentSidecar };
CASES(RuntimeKind, {LlamaServer, u"llama-server", u"llama-server (GGUF)"}, {Ollama, u"ollama", u"Ollama"},
      {LMStudio, u"lm-studio", u"LM Studio"}, {VMLX, u"vmlx", u"vMLX (MLX)"}, {MLXLM, u"mlx_lm", u"mlx_lm (MLX)"},
      {AgentSidecar, u"agent-sidecar", u"Agent sidecar"})

/// Where the runtimes listen, on the loopback address.
struct RuntimePorts
{
    int defaultLLMPort = 8080;
    int vmlxPort = 8001;

    int of(RuntimeKind kind) const;
    QString endpoint(RuntimeKind kind) const;
    /// A runtime is online if one of these addresses answers.
    QStringList probeURLs(RuntimeKind kind) const;
};

/// What is installed. A path is empty if nothing was found.
struct InstallPaths
{
    QString llama;
    QString ollama; ///< the tool, else the application
    QString lms; ///< the tool, else the application
    QString vmlx;
    bool mlxOK = false;
    QString sidecar; ///< its start script
};

struct RuntimeStatus
{
    RuntimeKind kind{};
    bool installed = false;
    bool online = false;
    QString detail;
    QString endpoint;
    QString path;

    bool operator==(const RuntimeStatus &) const = default;
};

/// One row for each kind, in the order of `RuntimeKind`.
QList<RuntimeStatus> makeRuntimeStatuses(const InstallPaths &paths, const QList<RuntimeKind> &online,
                                         RuntimePorts ports);
