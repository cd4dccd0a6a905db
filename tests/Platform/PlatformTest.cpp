#include "TestPlatform.h"

#include <QThreadPool>

#include <gtest/gtest.h>

#include <atomic>
#include <future>

namespace {

struct Known
{
    int answer = 42;
};

/// Its making takes as long as another thread needs to reach what is there already.
struct Slow
{
    int answer = std::async(std::launch::async, [] { return Platform::current().shared<Known>().answer; }).get();
};

} // namespace

TEST(Platform, sharesOneObjectWhileAnotherIsMade)
{
    TestPlatform platform;
    const Known &known = platform.shared<Known>();
    EXPECT_EQ(platform.shared<Slow>().answer, 42);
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
