#include "TestPlatform.h"

#include <QtConcurrentRun>
#include <gtest/gtest.h>

#include <future>
#include <semaphore>
#include <thread>

namespace {

struct Known
{
    int answer = 42;
};

/// Its making takes as long as another thread needs to make something else.
struct Slow
{
    int answer = std::async(std::launch::async, [] { return Platform::current().shared<Known>().answer; }).get();
};

/// Ends when its thread has found it once more.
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

TEST(Platform, staysWhileBackgroundWorkUsesIt)
{
    std::binary_semaphore ending{0};
    auto platform = std::make_unique<TestPlatform>();
    platform->shared<Busy>();
    const auto answer = QtConcurrent::run([&ending] {
        ending.acquire();
        return Platform::current().shared<Known>().answer;
    });
    ending.release();
    platform = nullptr;
    EXPECT_EQ(answer.result(), 42);
}
