#include "Platform/Linux/Sound/NoiseFilter.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numeric>

TEST(NoiseFilter, keepsTheFirstWordOfWhoeverSpeaksAtOnce)
{
    const auto filter = NoiseFilter::make(16000);
    ASSERT_TRUE(filter);
    std::vector<float> word(3200);
    for (size_t i = 0; i < word.size(); ++i)
        word[i] = 0.5f * float(std::cos(2 * M_PI * 440 * double(i) / 16000));
    const auto power = [](std::span<const float> sound) { return std::inner_product(sound.begin(), sound.end(), sound.begin(), 0.f); };
    EXPECT_GT(power(filter->filter(word)), power(word) / 2);
}
