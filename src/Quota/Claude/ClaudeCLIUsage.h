#pragma once

#include "Quota/ProviderQuota.h"

#include <QCoroTask>
#include <QProcessEnvironment>

#include <stop_token>

/// The usage of a Claude subscription, read from the usage screen of Claude Code in a terminal of its own.
namespace ClaudeCLIUsage {

[[nodiscard]] QCoro::Task<ProviderQuota> fetch(QProcessEnvironment env, std::stop_token stop);

/// Whether this is the folder in which Claude Code is asked for its usage. It records those runs as sessions.
bool isProbeWorkspace(const QString &path, const QString &home);

} // namespace ClaudeCLIUsage
