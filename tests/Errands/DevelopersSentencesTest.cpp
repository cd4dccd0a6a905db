#include "Errands/Schedule/SpokenSchedulePolicy.h"
#include "Hands/HandsRuntime.h"

#include "TestPlatform.h"

/// They mention timers, reminders, flights and notes in passing.
TEST(DevelopersSentences, startNoErrand)
{
    const TestPlatform platform;
    for (const char *sentence : {
             "start a timer in the useEffect that refetches after 10 seconds", "timer leaks after 10 minutes in production",
             "make sure we don't leak any timers", "set alarm threshold to 5 minutes in the Grafana config",
             "pomodoro app: the 25 minute timer never resets", "the app should set a reminder 5 minutes before each meeting",
             "add a reminder email that goes out after 2 hours", "remind users after 5 minutes of inactivity",
             "add a button that says remind me in 10 minutes", "remind me of the 4 flags this script takes",
             "the flights endpoint returns 500", "enable Java Flight Recorder for the benchmark", "rename Flight to Trip in the models",
             "one-way data binding in Phoenix LiveView", "the CI has been failing nonstop since Monday",
             "add a note to the README that Node 20 is required", "note that the tests need redis, then run them again",
             "add a notebook for the latency analysis",
         }) {
        const QString text = QString::fromUtf8(sentence);
        EXPECT_FALSE(SpokenSchedulePolicy::parse(text, platform.clock->now())) << sentence;
        EXPECT_EQ(HandsRuntime::shared().match({text}), nullptr) << sentence;
    }
}
