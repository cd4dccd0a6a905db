#pragma once

#include <QDateTime>

#include <chrono>
#include <coroutine>
#include <functional>
#include <memory>
#include <stop_token>
#include <utility>

/// Time as the program knows it. Tests move it by hand.
class Clock
{
public:
    using Duration = std::chrono::milliseconds;

    virtual ~Clock() = default;

    /// Wall time, in UTC. It may jump.
    virtual QDateTime now() const = 0;
    /// Time since an arbitrary start; never jumps.
    virtual Duration elapsed() const = 0;
    /// Runs `work` on the thread of `context`, or not at all if that is gone by then. Without one: on the main thread.
    virtual void after(Duration delay, const QObject *context, std::function<void()> work) = 0;

    class Sleep;
    /// `co_await clock.sleep(80ms, stop)` ends when the time is over or `stop` is requested.
    Sleep sleep(Duration delay, std::stop_token stop = {});
};

class [[nodiscard]] Clock::Sleep
{
public:
    Sleep(Clock &clock, Duration delay, std::stop_token stop)
        : m_clock(clock), m_delay(delay), m_stop(std::move(stop)), m_state(std::make_shared<State>())
    {
    }

    bool await_ready() const { return m_stop.stop_requested(); }

    void await_suspend(std::coroutine_handle<> waiting)
    {
        m_state->waiting = waiting;
        const auto resume = [state = m_state] {
            if (const auto next = std::exchange(state->waiting, nullptr))
                next.resume();
        };
        m_clock.after(m_delay, nullptr, resume);
        // Not resumed inside request_stop(): the caller of that is still at work.
        m_state->onStop =
            std::make_unique<StopCallback>(m_stop, [&clock = m_clock, resume] { clock.after({}, nullptr, resume); });
    }

    void await_resume() { m_state->onStop.reset(); }

private:
    using StopCallback = std::stop_callback<std::function<void()>>;
    struct State
    {
        std::coroutine_handle<> waiting;
        std::unique_ptr<StopCallback> onStop;
    };

    Clock &m_clock;
    Duration m_delay;
    std::stop_token m_stop;
    std::shared_ptr<State> m_state;
};

inline Clock::Sleep Clock::sleep(Duration delay, std::stop_token stop)
{
    return {*this, delay, std::move(stop)};
}
