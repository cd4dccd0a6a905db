#include "Platform/Linux/SystemClock.h"

#include <QCoreApplication>
#include <QTimer>

QDateTime SystemClock::now() const
{
    return QDateTime::currentDateTimeUtc();
}

Clock::Duration SystemClock::elapsed() const
{
    return std::chrono::duration_cast<Duration>(std::chrono::steady_clock::now().time_since_epoch());
}

void SystemClock::after(Duration delay, const QObject *context, std::function<void()> work)
{
    QTimer::singleShot(delay, Qt::PreciseTimer, context ? context : qApp, std::move(work));
}
