#include "Quota/QuotaRefreshGate.h"

#include <utility>

std::optional<long> QuotaRefreshGate::request(Force force, bool needsFetch, Time now)
{
    if (isRunAlive(now)) {
        if (force == Force::Yes)
            m_queuedForce = Rerun::Yes;
        return std::nullopt;
    }
    if (force == Force::No && !needsFetch)
        return std::nullopt;
    m_queuedForce = Rerun::No;
    m_runningSince = now;
    return ++m_lastToken;
}

std::optional<QuotaRefreshGate::Rerun> QuotaRefreshGate::finish(long token)
{
    if (!m_runningSince || token != m_lastToken)
        return std::nullopt;
    m_runningSince.reset();
    return std::exchange(m_queuedForce, Rerun::No);
}

std::optional<QuotaRefreshGate::Rerun> QuotaRefreshGate::abandonIfExpired(long token, Time now)
{
    return isRunAlive(now) ? std::nullopt : finish(token);
}
