#include "Errands/Schedule/SpokenSchedulePolicy.h"

#include <gtest/gtest.h>

TEST(SpokenSchedulePolicy, putsDurationsIntoWords)
{
    const struct { int seconds; const char *words; } cases[] = {
        {-4, "0 seconds"},  {1, "1 second"},      {61, "1 minute and 1 second"}, {125, "2 minutes and 5 seconds"},
        {3600, "1 hour"},   {3660, "61 minutes"}, {3661, "1h 1m 1s"},            {86400, "24 hours"},
    };
    for (const auto &[seconds, words] : cases)
        EXPECT_EQ(SpokenSchedulePolicy::formatDurationForSpeech(std::chrono::seconds(seconds)).toStdString(), words);
}
