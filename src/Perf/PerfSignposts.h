#pragma once

#include <QScopeGuard>

#include <chrono>

/// Times single operations, on any thread. With `BRILLHAVEN_TRACE=1` in the environment each begin and end is a line
/// of the log; without it they cost next to nothing.
namespace PerfSignposts {

struct Interval
{
    const char *name = nullptr; ///< none while tracing is off
    quint64 id = 0;
    std::chrono::milliseconds begunAt{};
};

bool isOn();

/// `name` is a literal.
[[nodiscard]] Interval begin(const char *name);
void end(const Interval &interval);

template<typename Work>
decltype(auto) interval(const char *name, Work &&work)
{
    const auto ending = qScopeGuard([begun = begin(name)] { end(begun); });
    return work();
}

} // namespace PerfSignposts
