#pragma once

#include "Platform/Children/LastingProcess.h"
#include "System/LocalModelDiskScanner.h"
#include "System/LocalRuntime.h"

/// How one of the servers that take a model's path is started.
struct ModelServerCommand
{
    /// Room for a whole question with its tools, and for the talk before it.
    static constexpr int contextLength = 16384;

    QString name; ///< as messages call it
    LastingProcess::Command command; ///< its log file is only a name
    QString whenMissing; ///< empty if it is installed

    /// For llama-server, vMLX and mlx_lm. Not for the main thread.
    static ModelServerCommand of(RuntimeKind kind, const LocalModelDiskScanner::Model &model, int port);
};
