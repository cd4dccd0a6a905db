#pragma once

#include <QCoreApplication>
#include <QThreadPool>

#include <functional>
#include <thread>

/// Takes in what the shared threads and those of `owner` bring back, also for work that this starts in its turn.
inline void finishBackgroundWork(const QObject &owner,
                                 const std::function<void()> &takeIn = [] { QCoreApplication::sendPostedEvents(); })
{
    struct Arrivals : QObject
    {
        bool eventFilter(QObject *, QEvent *) override
        {
            hasAny = true;
            return false;
        }
        bool hasAny = true;
    } arrivals;
    QCoreApplication::instance()->installEventFilter(&arrivals);

    const auto pools = owner.findChildren<QThreadPool *>() << QThreadPool::globalInstance();
    while (std::exchange(arrivals.hasAny, false)) {
        for (const QThreadPool *pool : pools) {
            // Benchmarks time this thread: it looks seldom, and `waitForDone` would make it start new threads.
            for (std::chrono::microseconds pause(500); pool->activeThreadCount() > 0; pause *= 2)
                std::this_thread::sleep_for(pause);
        }
        takeIn();
    }
}
