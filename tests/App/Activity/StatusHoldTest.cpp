#include "App/Activity/StatusHold.h"

#include "App/Activity/ActivityState.h"

#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using enum StatusHold::Importance;

TEST(StatusHold, theMostImportantStateShowsAndTheUserIsAnsweredAtOnce)
{
    TestPlatform platform;
    ActivityState activity;
    StatusHold work(activity), talk(activity), card(activity);
    const auto shows = [&activity](QStringView line) { return activity.statusMessage() == line; };

    work.show(Work, u"Thinking…"_s);
    talk.show(Listening, u"Listening"_s);
    work.show(Work, u"Reading files"_s);
    activity.tellNews(u"Usage updated"_s);
    EXPECT_TRUE(shows(u"Listening"));

    activity.setStatusMessage(u"Text size → Larger"_s);
    work.show(Work, u"Writing"_s);
    EXPECT_TRUE(shows(u"Text size → Larger"));
    platform.time().advance(4s);
    EXPECT_TRUE(shows(u"Listening"));
    activity.setStatusMessage(u"Text size → Largest"_s);
    card.show(Question, u"May I?"_s);
    EXPECT_TRUE(shows(u"May I?")) << "a newer state does not wait";

    activity.tellNews(u"Done"_s);
    talk.end();
    work.end();
    EXPECT_TRUE(shows(u"May I?"));
    card.end();
    EXPECT_TRUE(shows(u"Done"));
}

TEST(StatusHold, aFailureThatEndsAStateStaysUnlessSomethingWasToldSince)
{
    const TestPlatform platform;
    ActivityState activity;
    StatusHold talk(activity);
    for (const bool isNewsTold : {false, true}) {
        talk.show(Work, u"No answer"_s);
        if (isNewsTold)
            activity.tellNews(u"Ready"_s);
        talk.settle();
        EXPECT_EQ(activity.statusMessage(), isNewsTold ? u"Ready"_s : u"No answer"_s);
    }
}
