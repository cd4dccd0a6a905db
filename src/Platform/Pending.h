#pragma once

#include <QCoreApplication>
#include <QCoroTask>

#include <coroutine>
#include <functional>
#include <memory>
#include <optional>
#include <stop_token>
#include <utility>

/// A value that is still to come, shared by its copies. One coroutine at a time waits for it, and goes on from the
/// event loop, never inside the call that ends its wait. Main thread only.
template<typename T>
class Pending
{
    struct State
    {
        std::optional<T> value;
        std::coroutine_handle<> waiting;
    };

public:
    bool operator==(const Pending &) const = default;

    /// Only the first value counts.
    void fulfil(T value) const
    {
        if (!m_state->value)
            m_state->value = std::move(value);
        wake(*m_state);
    }

    /// `co_await pending.wait(stop)` gives the value; none if it was stopped before that came. The value stays.
    auto wait(std::stop_token stop = {}) const
    {
        struct Wait
        {
            std::shared_ptr<State> state;
            std::stop_token stop;
            std::unique_ptr<std::stop_callback<std::function<void()>>> onStop = {};

            bool await_ready() const { return state->value || stop.stop_requested(); }
            void await_suspend(std::coroutine_handle<> waiting)
            {
                state->waiting = waiting;
                onStop = std::make_unique<std::stop_callback<std::function<void()>>>(stop, [this] { wake(*state); });
            }
            std::optional<T> await_resume()
            {
                onStop.reset();
                return state->value;
            }
        };
        return Wait{m_state, std::move(stop)};
    }

private:
    static void wake(State &state)
    {
        if (const auto waiting = std::exchange(state.waiting, nullptr))
            QMetaObject::invokeMethod(
                QCoreApplication::instance(), [waiting] { waiting.resume(); }, Qt::QueuedConnection);
    }

    std::shared_ptr<State> m_state = std::make_shared<State>();
};

/// Waits until the signal is sent, or the wait is stopped.
template<typename Sender, typename Signal>
QCoro::Task<> nextSignal(const Sender *sender, Signal signal, std::stop_token stop)
{
    const Pending<bool> change;
    const QObject listener;
    QObject::connect(sender, signal, &listener, [change] { change.fulfil(true); });
    co_await change.wait(stop);
}
