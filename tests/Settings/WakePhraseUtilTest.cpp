#include "Settings/WakePhraseUtil.h"

#include "Support.h"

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
