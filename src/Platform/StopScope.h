#pragma once

#include <stop_token>
#include <utility>

/// For work that waits, and whose owner may be gone afterwards: it takes a token before the wait, and touches its owner
/// afterwards only if the token was not stopped. That happens when newer work begins, on `stop()`, and when the owner
/// of this object ends.
class StopScope
{
public:
    StopScope() = default;
    ~StopScope() { m_source.request_stop(); }
    StopScope(const StopScope &) = delete;
    StopScope &operator=(const StopScope &) = delete;

    /// For work that takes the place of all earlier work.
    [[nodiscard]] std::stop_token renew()
    {
        std::stop_source former = std::exchange(m_source, {});
        const std::stop_token fresh = token();
        former.request_stop(); // last, as it may resume the earlier work
        return fresh;
    }
    /// For work that goes on beside what is under way.
    std::stop_token token() const { return m_source.get_token(); }
    void stop() { std::exchange(m_source, {}).request_stop(); }

private:
    std::stop_source m_source;
};
