#pragma once

#include <QCoreApplication>
#include <QPointer>
#include <QThreadPool>

#include <coroutine>
#include <optional>

/// Work on another thread whose result comes back to the main thread. The main thread is woken once for it; the watcher
/// of a `QFuture` would wake it three times.
namespace Background {

/// `done` gets the result unless `context` is gone by then. `work` must not use `context`.
template<typename Work, typename Done>
void run(QObject *context, Work work, Done done)
{
    QThreadPool::globalInstance()->start([context = QPointer(context), work = std::move(work), done = std::move(done)] {
        QMetaObject::invokeMethod(QCoreApplication::instance(), [context, done, result = work()] {
            if (context)
                done(result);
        });
    });
}

/// `co_await Background::ResultOf(work)`
template<typename Work>
class [[nodiscard]] ResultOf
{
public:
    using Value = std::invoke_result_t<Work>;

    explicit ResultOf(Work work) : m_work(std::move(work)) {}

    bool await_ready() const { return false; }
    void await_suspend(std::coroutine_handle<> waiting)
    {
        run(QCoreApplication::instance(), m_work, [this, waiting](const Value &value) {
            m_value = value;
            waiting.resume();
        });
    }
    Value await_resume() { return *std::move(m_value); }

private:
    Work m_work;
    std::optional<Value> m_value;
};

} // namespace Background
