#include "Voice/Talk/SleepCommandPolicy.h"

#include "Support.h"

using namespace Qt::StringLiterals;

TEST(SleepCommandPolicy, everydayWordsCountOnlyAloneAndNotTooSoon)
{
    const QDateTime now({2026, 1, 5}, {9, 0});
    const struct { QString text; bool isLive; int armedIn; bool sleeps; } cases[] = {
        {u" Stop. "_s, true, 0, true},       {u"stop the timer"_s, true, 0, false}, {u"okay, see you later"_s, true, 0, true},
        {u"Thanks a lot Ilvane, that's all for today!"_s, true, 0, true}, {u"Okay, good night"_s, true, 0, true},
        {u"What time is it in Rome? Thank you."_s, true, 0, false}, {u"Write a thank you note to Anna"_s, true, 0, false},
        {u"we're done with the parser, commit it"_s, true, 0, false}, {u"yes, thank you"_s, true, 0, false},
        {u"stop"_s, false, 0, false},        {u"stop"_s, true, 1, false},           {u"?!"_s, true, 0, false},
    };
    const QStringList phrases{u"see you later"_s, u"stop"_s};
    for (const auto &[text, isLive, armedIn, sleeps] : cases)
        EXPECT_EQ(SleepCommandPolicy::evaluate(text, phrases, isLive, now.addSecs(armedIn), now).has_value(), sleeps) << text.toStdString();
}
