#include "Dictation/Text/TranscriptFormatter.h"

#include "Dictation/Text/DictationAppProfile.h"

#include "Support.h"

using namespace Qt::StringLiterals;
using namespace TranscriptFormatter;

TEST(TranscriptFormatter, writesWhatWasSaid)
{
    const std::pair<QStringView, QStringView> cases[] = {
        {u" \r\n ", u""},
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

TEST(TranscriptFormatter, reportsWhatItTookOut)
{
    const struct { QStringView said, written; int fillers, repeats; QStringView summary; } cases[] = {
        {u"", u"", 0, 0, u"No cleanup needed"},
        {u" Fine\n", u"Fine", 0, 0, u"No cleanup needed"},
        {u"album umbrella hmm", u"Album umbrella hmm", 0, 0, u"Cleaned transcript"},
        {u"I mean, I mean we should ship", u"I mean we should ship", 0, 2, u"Fixed stutter"},
        {u"we should we should ship it", u"We should ship it", 0, 2, u"Fixed stutter"},
        {u"Um, I think, uh, we should", u"I think we should", 2, 0, u"Removed 2 fillers"},
        {u"the the plan uh... plan", u"The plan", 1, 2, u"Removed 1 filler · fixed stutter"},
        {u"bullet one eggs bullet two milk", u"• Eggs\n• Milk", 0, 0, u"Structured list"},
    };
    for (const auto &[said, written, fillers, repeats, summary] : cases) {
        const DictationCleanupReport report = formatWithReport(said.toString(), Options(), u"prose"_s);
        EXPECT_EQ(report.raw, said.toString());
        EXPECT_EQ(report.cleaned, written.toString());
        EXPECT_EQ(std::pair(report.fillersRemoved, report.repeatsCollapsed), (std::pair<qint64, qint64>(fillers, repeats)));
        EXPECT_EQ(report.summaryLine(), summary.toString());
    }
}

TEST(TranscriptFormatter, stripsFillersAndNothingElse)
{
    EXPECT_EQ(restripCoreFillers(u"Um, the the well—uh—non-null , uhm"_s), u"The the well— non-null"_s);
    EXPECT_EQ(restripCoreFillers(u"Uh... um."_s), u""_s);
    EXPECT_EQ(restripCoreFillers(u"uh-huh, Umeå"_s), u"uh-huh, Umeå"_s);
}

TEST(TranscriptFormatter, followsTheApplication)
{
    const QString said = u"um send it.Now bullet one the report bullet two the log"_s;
    const struct { QStringView identifier, kind, written; } cases[] = {
        {u"COM.APPLE.TERMINAL", u"shell", u"Um send it.Now bullet one the report bullet two the log"},
        {u"com.gexperts.Tilix", u"shell", u"Um send it.Now bullet one the report bullet two the log"},
        {u"com.microsoft.vscode", u"code", u"Send it.Now bullet one the report bullet two the log"},
        {u"com.tinyspeck.slackmacgap", u"chat", u"Send it. Now bullet one the report bullet two the log"},
        {u"teams.chat", u"chat", u"Send it. Now bullet one the report bullet two the log"},
        {u"code.mail", u"email", u"Send it. Now\n• The report\n• The log"},
        {u"com.microsoft.teams2", u"prose", u"Send it. Now\n• The report\n• The log"},
        {u"", u"prose", u"Send it. Now\n• The report\n• The log"},
    };
    for (const auto &[identifier, kind, written] : cases) {
        const DictationCleanupReport report = formatWithReport(said, identifier.toString(), Switches());
        EXPECT_EQ(report.profileKind, kind.toString());
        EXPECT_EQ(report.cleaned, written.toString());
    }
    EXPECT_EQ(options(u"kitty"_s, {}), Options::terminal);
    EXPECT_EQ(cleanForDictation(u"um s-s-send it it.Now"_s, u"mail"_s, {.cleanupEnabled = false}), u"um send it it. Now"_s);
}

TEST(TranscriptFormatter, closesOnlyASentenceOfAMail)
{
    const std::pair<QStringView, bool> cases[] = {
        {u"Please send the report today", true}, {u"Send it now", false},
        {u"/Usr/bin/env python one two", false}, {u"Please send it (today)", false},
        {u"Go and see https://example.com", false},
    };
    for (const auto &[text, isClosed] : cases)
        EXPECT_EQ(cleanForDictation(text.toString(), u"mail"_s, {}), text.toString() + (isClosed ? "."_L1 : ""_L1));
}
