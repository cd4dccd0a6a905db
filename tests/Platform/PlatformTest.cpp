#include "TestPlatform.h"

#include <QThreadPool>

#include <gtest/gtest.h>

#include <atomic>
#include <future>
#include <semaphore>
#include <thread>

namespace {

struct Known
{
    int answer = 42;
};

/// Its constructor waits until another thread has made some other shared object.
struct Slow
{
    int answer = std::async(std::launch::async, [] { return Platform::current().shared<Known>().answer; }).get();
};

/// Its destructor waits until its own thread has asked for the object once more.
struct Busy
{
    std::binary_semaphore ending{0};
    std::jthread thread{[this] {
        ending.acquire();
        EXPECT_EQ(&Platform::current().shared<Busy>(), this);
    }};

    ~Busy() { ending.release(); }
};

} // namespace

TEST(Platform, sharesOneObjectWhileAnotherIsMade)
{
    TestPlatform platform;
    EXPECT_EQ(platform.shared<Slow>().answer, 42);
    const Known &known = platform.shared<Known>();
    EXPECT_EQ(&platform.shared<Known>(), &known);
}

void *knownOfAnotherFile();

TEST(Platform, keepsPrivateTypesOfOneNameApart)
{
    TestPlatform platform;
    EXPECT_NE(static_cast<void *>(&platform.shared<Known>()), knownOfAnotherFile());
}

TEST(Platform, outlivesWorkInTheBackground)
{
    constexpr int jobs = 1000;
    std::atomic<int> answered = 0;
    {
        const TestPlatform platform;
        for (int i = 0; i < jobs; ++i)
            QThreadPool::globalInstance()->start([&] { answered += Platform::current().shared<Known>().answer == 42; });
    }
    EXPECT_EQ(answered, jobs);
}

TEST(Platform, keepsAnObjectForItsOwnThreadToTheEnd)
{
    TestPlatform platform;
    platform.shared<Busy>();
}
