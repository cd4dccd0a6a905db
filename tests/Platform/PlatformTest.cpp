#include "TestPlatform.h"

#include <gtest/gtest.h>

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
