#include "Agent/Approval/IslandConfirmPolicy.h"

#include "Support.h"

using namespace Qt::StringLiterals;
using IslandConfirmPolicy::Speech;

TEST(IslandConfirmPolicy, takesOnlyAShortListForYesOrNo)
{
    const std::pair<Speech, QStringList> cases[] = {
        {Speech::Approve, {u"Yes!"_s, u" Yes, go ahead. "_s, u"ok, do it please"_s, u"allow tools"_s, u"ja, bitte"_s, u"y"_s, u"go for it"_s, u"oui"_s, u"Yes, thanks"_s, u"go ahead, thank you"_s}},
        {Speech::Deny, {u"no"_s, u"No no no!"_s, u"Don’t!"_s, u"no thanks"_s, u"Never mind."_s, u"stop"_s, u"ok, stop it"_s, u"Nein"_s, u"n"_s, u"not now"_s, u"no, don't do that"_s, u"leave it"_s}},
        {Speech::Instead, {u"no, take the other branch"_s, u"Um, no, use b.txt"_s, u"nope, keep it"_s, u"never mind, I'll do it"_s, u"no wait, the other one"_s, u"No that's the wrong one"_s, u"no cancel it"_s, u"nein lass das"_s, u"No. Use b.txt"_s, u"nein, in den anderen Ordner"_s}},
        {Speech::None, {u""_s, u"please"_s, u"Okay, thank you"_s, u"sounds good, thanks"_s, u"?!"_s, u"yes?"_s, u"Yes, um…"_s, u"okra"_s, u"nothing"_s, u"yes, later"_s, u"yes and then run the tests"_s, u"no problem"_s, u"No. 5 fails"_s, u"No. of retries?"_s, u"No-op commits: why?"_s, u"No new mail from Tom?"_s, u"not sure"_s, u"stop the server"_s,
                        u"yes "_s.repeated(60) + u"but"_s}},
    };
    for (const auto &[speech, answers] : cases) {
        for (const QString &answer : answers)
            EXPECT_EQ(IslandConfirmPolicy::speechDecision(answer), speech) << answer.toStdString();
    }
}
