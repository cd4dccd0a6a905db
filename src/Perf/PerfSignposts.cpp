/*
 * Writes a log line when an interval begins and another with its duration when it ends. The
 * interval itself carries what the end needs, so no list of open ones is kept.
 */
#include "Perf/PerfSignposts.h"

#include "Platform/Log.h"
#include "Platform/Platform.h"

#include <atomic>

using namespace Qt::StringLiterals;

namespace {

struct Trace
{
    // Unset, 0 or text that is no number leaves it off.
    const bool isOn = qEnvironmentVariableIntValue("BRILLHAVEN_TRACE") != 0;
    std::atomic<quint64> lastId = 0;
};

} // namespace

bool PerfSignposts::isOn()
{
    return Platform::current().shared<Trace>().isOn;
}

PerfSignposts::Interval PerfSignposts::begin(const char *name)
{
    Trace &trace = Platform::current().shared<Trace>();
    // Without a name, `end` returns at once for this interval.
    if (!trace.isOn)
        return {};
    const Interval interval{name, ++trace.lastId, Platform::current().clock->elapsed()};
    log(u"[Perf] begin %1 #%2"_s.arg(QLatin1String(name)).arg(interval.id));
    return interval;
}

void PerfSignposts::end(const Interval &interval)
{
    if (!interval.name)
        return;
    const auto taken = Platform::current().clock->elapsed() - interval.begunAt;
    log(u"[Perf] end %1 #%2 %3 ms"_s.arg(QLatin1String(interval.name)).arg(interval.id).arg(taken.count()));
}
