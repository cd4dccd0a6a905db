#pragma once

#include <QStringList>

#include <chrono>
#include <optional>

/// A command line in place of an engine's own interpreter and script, for tests.
struct STTWorkerLaunch
{
    QString executable;
    QStringList arguments;
};

/// How long an engine keeps its worker, and how it starts it.
struct STTWorkerOptions
{
    std::optional<std::chrono::seconds> idleSeconds = {}; ///< none: the worker stays
    std::optional<STTWorkerLaunch> launchOverride = {};
    std::chrono::seconds requestTimeout{300};
};
