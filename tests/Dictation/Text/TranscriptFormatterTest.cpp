#include "Dictation/Text/TranscriptFormatter.h"

#include "Support.h"

using namespace Qt::StringLiterals;
using namespace TranscriptFormatter;

TEST(TranscriptFormatter, writesWhatWasSaid)
{
    const std::pair<QStringView, QStringView> cases[] = {
        {u" \r\n ", u""},
        {u"album umbrella hmm", u"Album umbrella hmm"},
        {u"I mean, I mean we should ship", u"I mean we should ship"},
        {u"we should we should ship it", u"We should ship it"},
        {u"Um, I think, uh, we should", u"I think we should"},
        {u"the the plan uh... plan", u"The plan"},
        {u"bullet one eggs bullet two milk", u"• Eggs\n• Milk"},
        {u"\uFEFFone\u00A0 t\u200Bwo \r\n\r\n\r\n\tthree", u"One two\n\nThree"},
        {u"is that right question mark", u"Is that right?"},
        {u"question mark please", u"Question mark please"},
        {u"first point new paragraph second point", u"First point\n\nSecond point"},
        {u"w-w-want to re-read it, bye-bye, re-run: now", u"Want to re-read it, bye-bye, re-run: now"},
        {u"a non-null pre-commit end-to-end test", u"A non-null pre-commit end-to-end test"},
        {u"number 1 eggs number 2 milk", u"1. Eggs\n2. Milk"},
        {u"bullet two milk", u"Bullet two milk"},
        {u"dear Ann, new paragraph, 5 files changed at 9 a.m. and it is a win-win", u"Dear Ann,\n\n5 files changed at 9 a.m. and it is a win-win"},
        {u"the number one bug and the number two feature", u"The number one bug and the number two feature"},
        {u"our number one priority is the question mark in a new line of code", u"Our number one priority is the question mark in a new line of code"},
        {u"run git rebase -i in ../app and std::list, for i in ten. i think", u"Run git rebase -i in ../app and std::list, for i in ten. I think"},
        {u"extension five five two one two one, or four oh four oh", u"Extension five five two one two one, or four oh four oh"},
        {u"version four point four point one at ten dot ten dot ten dot one", u"Version four point four point one at ten dot ten dot ten dot one"},
        {u"a really really big two by two by four in C plus plus, dash dash all", u"A really really big two by two by four in C plus plus, dash dash all"},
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
