#include "Platform/Facilities/Clock.h"

#include "Platform/Linux/SystemClock.h"

#include "ManualClock.h"
#include "Support.h"

#include <QThread>

#include <thread>

using namespace std::chrono_literals;

static QCoro::Task<> count(Clock *clock, int *ticks, std::stop_token stop)
{
    while (!stop.stop_requested()) {
        co_await clock->sleep(100ms, stop);
        if (!stop.stop_requested())
            ++*ticks;
    }
}

TEST(Clock, sleepsUntilTimeIsUpOrStopped)
{
    ManualClock clock;
    std::stop_source stop;
    int ticks = 0;
    const auto counting = count(&clock, &ticks, stop.get_token());

    clock.advance(99ms);
    EXPECT_EQ(ticks, 0);
    clock.advance(1ms);
    EXPECT_EQ(ticks, 1);
    clock.advance(250ms);
    EXPECT_EQ(ticks, 3);

    stop.request_stop();
    clock.advance(0ms);
    EXPECT_TRUE(counting.isReady());
    clock.advance(10s);
    EXPECT_EQ(ticks, 3);
}

TEST(Clock, bringsWorkOfAnyThreadToTheMainThread)
{
    SystemClock clock;
    QEventLoop loop;
    const QThread *ranOn = nullptr;
    std::jthread([&] {
        clock.after(1ms, nullptr, [&] {
            ranOn = QThread::currentThread();
            loop.quit();
        });
    }).join();
    QTimer::singleShot(patience, &loop, &QEventLoop::quit);
    loop.exec();
    EXPECT_EQ(ranOn, QThread::currentThread());
}
