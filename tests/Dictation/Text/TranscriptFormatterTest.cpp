#include "Dictation/Text/TranscriptFormatter.h"

#include "Support.h"

using namespace Qt::StringLiterals;
using namespace TranscriptFormatter;

TEST(TranscriptFormatter, writesWhatWasSaid)
{
    const std::pair<QStringView, QStringView> cases[] = {
        {u" \r\n ", u""},
        {u"album umbrella hmm", u"Album umbrella hmm"},
        {u"Um, I think, uh, we should", u"I think we should"},
        {u"the the plan uh... and number one, a new line", u"The plan and number one, a new line"},
        {u"\uFEFFone\u00A0 t\u200Bwo \r\n\r\n\r\n\tthree", u"One two\n\nThree"},
        {u"dear Ann,\n\n5 files changed at 9 a.m. and it is a win-win", u"Dear Ann,\n\n5 files changed at 9 a.m. and it is a win-win"},
        {u"run git rebase -i in ../app and std::list, for i in ten. i think", u"Run git rebase -i in ../app and std::list, for i in ten. I think"},
        {u"hello , world,too;see (a)b", u"Hello, world, too; see (a) b"},
        {u"at 10:30 pay 1,000 on localhost:8080, a,1 and 1,a", u"At 10:30 pay 1,000 on localhost:8080, a, 1 and 1, a"},
        {u"wait.. no.....", u"Wait... No..."},
        {uR"(say "a" and "b" or " c ")", uR"(Say "a" and "b" or "c")"},
        {u"the .env file . done", u"The .env file. Done"},
        {u"edit the .env.local. then the .gitignore.", u"Edit the .env.local. Then the .gitignore."},
        {u"v2.1 is out.So i think. über file.txt", u"v2.1 is out. So I think. Über file.txt"},
    };
    for (const auto &[said, written] : cases)
        EXPECT_EQ(format(said.toString()), written.toString());
}

TEST(TranscriptFormatter, stripsFillersAndNothingElse)
{
    EXPECT_EQ(restripCoreFillers(u"Um, the the well—uh—non-null , uhm"_s), u"The the well— non-null"_s);
    EXPECT_EQ(restripCoreFillers(u"Uh... um."_s), u""_s);
    EXPECT_EQ(restripCoreFillers(u"uh-huh, Umeå"_s), u"uh-huh, Umeå"_s);
}
