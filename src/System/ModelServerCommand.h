#pragma once

#include "Platform/Children/LastingProcess.h"
#include "System/LocalModelDiskScanner.h"
#include "System/LocalRuntime.h"

/// How one of the servers that take a model's path is started.
struct ModelServerCommand
{
    /// Room for a question with its tools, and for the conversation before it.
    static constexpr int contextLength = 16384;

    QString name; ///< the server's name in messages
    LastingProcess::Command command; ///< the log file is only a name, without its folder
    QString whenMissing; ///< what to tell the user if the server isn't installed; empty if it is

    /// For llama-server, vMLX and mlx_lm. Not for the main thread.
    static ModelServerCommand of(RuntimeKind kind, const LocalModelDiskScanner::Model &model, int port);
};
