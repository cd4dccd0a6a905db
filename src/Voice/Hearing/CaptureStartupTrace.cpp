/*
 * Records when each step of a capture's start was reached, in milliseconds after the time given to
 * `begin`. `begin` clears the former timings; `deactivate` stops further marks but leaves the
 * timings readable.
 */
#include "Voice/Hearing/CaptureStartupTrace.h"

#include <algorithm>

using namespace Qt::StringLiterals;

void CaptureStartupTrace::begin(double time)
{
    const std::scoped_lock locked(m_lock);
    m_startedAt = time;
    m_isActive = true;
    m_timings = {};
}

void CaptureStartupTrace::deactivate()
{
    const std::scoped_lock locked(m_lock);
    m_isActive = false;
}

void CaptureStartupTrace::mark(QLatin1StringView name, double time)
{
    const std::scoped_lock locked(m_lock);
    if (m_isActive)
        store(name, time);
}

bool CaptureStartupTrace::firstBuffer(double time)
{
    constexpr auto name = "firstBufferMs"_L1;
    const std::scoped_lock locked(m_lock);
    if (!m_isActive || m_timings.contains(name))
        return false;
    store(name, time);
    return true;
}

QJsonObject CaptureStartupTrace::timings() const
{
    const std::scoped_lock locked(m_lock);
    return m_timings;
}

void CaptureStartupTrace::store(QLatin1StringView name, double time)
{
    // The caller holds the lock. Begun at 10 s, a mark at 10.25 s gives 250; one before the
    // beginning gives 0.
    m_timings[name] = std::max(0.0, time - m_startedAt) * 1000;
}
