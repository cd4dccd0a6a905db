#pragma once

#include "Platform/Force.h"

#include <chrono>
#include <optional>

/// Lets one refresh of the meters run at a time. Times are those of the clock that never jumps.
class QuotaRefreshGate
{
public:
    using Time = std::chrono::milliseconds;
    /// Whether a forced request came while the run was under way.
    enum class Rerun { No, Yes };

    static constexpr std::chrono::seconds longestRun{120};

    /// The token of the run to start now, if one is to start.
    std::optional<long> request(Force force, bool needsFetch, Time now);
    /// Both answer none, and change nothing, for a run that is not the current one.
    std::optional<Rerun> finish(long token);
    std::optional<Rerun> abandonIfExpired(long token, Time now);

private:
    bool isRunAlive(Time now) const { return m_runningSince && now - *m_runningSince <= longestRun; }

    long m_lastToken = 0;
    std::optional<Time> m_runningSince;
    Rerun m_queuedForce = Rerun::No;
};
