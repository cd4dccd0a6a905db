#include "Platform/Background.h"

#include "Support.h"

#include <QThread>

TEST(Background, dropsTheResultOfAContextThatIsGone)
{
    QObject staying;
    auto leaving = std::make_unique<QObject>();
    QList<int> results;
    const auto note = [&results](int result) { results << result; };
    Background::run(&staying, [] { return 1; }, note);
    Background::run(leaving.get(), [] { return 2; }, note);
    QThreadPool::globalInstance()->waitForDone();
    leaving.reset();
    QCoreApplication::processEvents();
    EXPECT_EQ(results, QList{1});
}

TEST(Background, worksElsewhereAndGoesOnOnTheMainThread)
{
    const auto threads = []() -> QCoro::Task<std::pair<QThread *, QThread *>> {
        QThread *worker = co_await Background::ResultOf(QThread::currentThread);
        co_return std::pair(worker, QThread::currentThread());
    };
    const auto [worker, afterwards] = wait(threads());
    EXPECT_NE(worker, QThread::currentThread());
    EXPECT_EQ(afterwards, QThread::currentThread());
}
