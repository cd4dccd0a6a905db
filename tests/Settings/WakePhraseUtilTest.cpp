#include "Settings/WakePhraseUtil.h"

#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;

TEST(WakePhraseUtil, givesOneFormToWhatSoundsAlike)
{
    const struct { QString text, form; } cases[] = {
        {u"Hey, Vessa!"_s, u"hey vessel"_s},
        {u"OkayVessa"_s, u"okay vessel"_s},
        {u"Vessa"_s, u"vessel"_s},
        {u"vessa, stop"_s, u"vessel stop"_s},
        {u"Café don’t"_s, u"cafe dont"_s},
        {u"  ok\n\nthanks_2"_s, u"ok thanks 2"_s},
        {u"안녕 Ilvane"_s, u"안녕 ilvane"_s},
        {u"?!"_s, u""_s},
    };
    for (const auto &[text, form] : cases)
        EXPECT_EQ(WakePhraseUtil::normalize(text), form);
}

TEST(WakePhraseUtil, aClosingPhraseCountsInAShortUtteranceOnly)
{
    const struct { QString said, match; } cases[] = {
        {u"Goodbye!"_s, u"goodbye"_s},
        {u"Im done"_s, u"i'm done"_s},
        {u"well that is all for now"_s, u"that is all"_s},
        {u"over and out"_s, u"Over and out"_s},
        {u"well that was really useful so thank you very much indeed"_s, {}},
        {u"that was very useful to me, stop listening"_s, u"stop listening"_s},
        {u"please write the team a long message that says thanks"_s, {}},
        {u"thanksgiving plans"_s, {}},
        {u"?"_s, {}},
    };
    for (const auto &[said, match] : cases)
        EXPECT_EQ(WakePhraseUtil::sleepMatch(said, {u" "_s, u" Over and out "_s}).value_or(QString()), match) << said.toStdString();
}

TEST(WakePhraseUtil, aGreetingIsExpandedToWhatARecognizerMakesOfIt)
{
    const TestPlatform platform;
    const auto expanded = [](const QString &phrase) { return WakePhraseUtil::expandedPhrases({phrase}).join(u','); };
    EXPECT_EQ(expanded(u"Hey Vessa"_s), u"okay vessel,hey vessel,okay vessa,hey vessa,hi vessel,ok vessel,hi vessa,ok vessa"_s);
    EXPECT_EQ(expanded(u"ilvane wake up"_s), u"ilvane wake up,elven wake up"_s);
    EXPECT_EQ(expanded(u"hi"_s), QString());
}
