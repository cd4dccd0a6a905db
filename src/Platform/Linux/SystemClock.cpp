/*
 * Tells the date in UTC, measures time by a clock that setting the date doesn't move, and runs
 * delayed work on the thread of a chosen object.
 */
#include "Platform/Linux/SystemClock.h"

#include <QCoreApplication>
#include <QThread>
#include <QTimer>

#include <ctime>

QDateTime SystemClock::now() const
{
    return QDateTime::currentDateTimeUtc();
}

Clock::Duration SystemClock::elapsed() const
{
    timespec time{};
    clock_gettime(CLOCK_BOOTTIME, &time); // goes on while the machine sleeps
    return std::chrono::duration_cast<Duration>(std::chrono::seconds(time.tv_sec)
                                                + std::chrono::nanoseconds(time.tv_nsec));
}

void SystemClock::after(Duration delay, const QObject *context, std::function<void()> work)
{
    // The work runs on this object's thread and is dropped if the object is destroyed first.
    // Without a context the application stands in.
    const QObject *target = context ? context : QCoreApplication::instance();
    const auto start = [=, work = std::move(work)] { QTimer::singleShot(delay, Qt::PreciseTimer, target, work); };
    if (target->thread() == QThread::currentThread())
        start();
    else // only threads of Qt can start timers; `std::jthread` makes others
        QMetaObject::invokeMethod(const_cast<QObject *>(target), start, Qt::QueuedConnection);
}
