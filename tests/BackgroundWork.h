#pragma once

#include <QCoreApplication>
#include <QThreadPool>

#include <thread>

/// Takes in what the shared threads and those of `owner` bring back, also for work that this starts in its turn.
inline void finishBackgroundWork(const QObject &owner)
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
            while (pool->activeThreadCount() > 0) // `waitForDone` ends the threads, and new ones would be timed too
                std::this_thread::sleep_for(std::chrono::microseconds(200));
        }
        QCoreApplication::sendPostedEvents();
    }
}
