#include "Sessions/Questions/SessionVoiceControl.h"

#include "Support.h"

using namespace Qt::StringLiterals;

TEST(SessionVoiceControl, keepsOfAProjectWhatCanBeSaid)
{
    const struct { QString project, spoken; } cases[] = {
        {u"Desktop-Projects-seed-list-3fa9c2d1 · fix/rows"_s, u"seed-list"_s},
        {u"/home/wren/shop-facade/"_s, u"shop-facade"_s},
        {u"notes-0199a1b2-c3d4-7e5f-8a9b-0c1d2e3f4a5b"_s, u"notes"_s},
        {u" | main"_s, u"an untitled project"_s},
    };
    for (const auto &[project, spoken] : cases)
        EXPECT_EQ(SessionVoiceControl::friendlyProject(project), spoken);
}
