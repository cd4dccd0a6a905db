#pragma once

#include "Platform/Background.h"
#include "Platform/Storage/RemoteFolders.h"

#include <QTimer>

#include <chrono>
#include <functional>
#include <memory>
#include <stop_token>
#include <utility>

/// Work on another thread that looks into folders which may lie on a network drive. If the drive has just gone, the
/// work may wait for ever. `co_await UnlessItHangs(work, stop)` then answers none after two seconds, and in any other
/// case after twenty, or when `stop` is requested. The work goes on by itself, and takes no thread from other work in
/// the background.
template<typename Work>
class [[nodiscard]] UnlessItHangs
{
public:
    using Value = std::invoke_result_t<Work>;

    explicit UnlessItHangs(Work work, std::stop_token stop = {})
        : m_work(std::move(work)), m_state(std::make_shared<State>(std::move(stop)))
    {
    }

    bool await_ready() const { return m_state->stop.stop_requested(); }
    void await_suspend(std::coroutine_handle<> waiting)
    {
        m_state->waiting = waiting;
        QObject *application = QCoreApplication::instance();
        const auto leave = [state = m_state] {
            if (!state->waiting)
                return;
            QThreadPool::globalInstance()->releaseThread();
            state->resume();
        };
        m_state->look = new QTimer(application);
        QObject::connect(m_state->look, &QTimer::timeout, application, [state = m_state.get(), leave] {
            const auto taken = state->looks++ * lookInterval;
            if (taken >= std::chrono::seconds(20) || (taken >= std::chrono::seconds(2) && RemoteFolders::anyHangs()))
                leave();
        });
        m_state->look->start(lookInterval);
        // Not resumed inside request_stop(): the caller of that is still at work.
        m_state->onStop = std::make_unique<StopCallback>(m_state->stop, [application, leave] {
            QMetaObject::invokeMethod(application, leave, Qt::QueuedConnection);
        });
        Background::run(application, m_work, [state = m_state](const Value &value) {
            if (!state->waiting)
                return QThreadPool::globalInstance()->reserveThread();
            state->value = value;
            state->resume();
        });
    }
    std::optional<Value> await_resume() { return std::move(m_state->value); }

private:
    static constexpr std::chrono::milliseconds lookInterval{500};
    using StopCallback = std::stop_callback<std::function<void()>>;
    struct State
    {
        explicit State(std::stop_token stop) : stop(std::move(stop)) {}
        void resume()
        {
            look->deleteLater(); // the other thread may be the last to let go of this
            onStop.reset();
            std::exchange(waiting, nullptr).resume();
        }

        const std::stop_token stop;
        std::coroutine_handle<> waiting;
        std::optional<Value> value;
        QTimer *look = nullptr;
        int looks = 1;
        std::unique_ptr<StopCallback> onStop;
    };

    Work m_work;
    std::shared_ptr<State> m_state;
};
