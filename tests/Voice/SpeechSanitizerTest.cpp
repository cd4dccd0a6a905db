#include "Voice/SpeechSanitizer.h"

#include "Support.h"

using namespace Qt::StringLiterals;

TEST(SpeechSanitizer, takesOutLabelsAndMarkup)
{
    const struct { QStringView reply, display; } cases[] = {
        {u"SPEAK: Done.\nCHAT:\nAll green.", u"All green."},
        {u"SPEAK: Done. CHAT: All green.", u"All green."},
        {u"Before\nSPEAK: Done.\nthe CHAT: after", u"Before\nthe CHAT: after"},
        {u"**TL;DR:** fine", u"fine"},
        {u"Intro\r\n## Plan\r\n---\r\n\r\n\r\n* one\r\n* two", u"Intro\n\nPlan\n\n• one\n• two"},
        {u"**a *b* c** _d_ ~~e~~ ***f***", u"a b c d e f"},
        {u"snake_case_name, 2 * 3 * 4, src/*.h and tests/*.h, #12", u"snake_case_name, 2 * 3 * 4, src/*.h and tests/*.h, #12"},
        {u"`__init__` in https://a.org/_x_/y", u"__init__ in https://a.org/_x_/y"},
        {u"def __init__(self) is __very odd__", u"def __init__(self) is very odd"},
        {u"```py\n# note\nf(*a*)\n```\n*b*", u"# note\nf(*a*)\n\nb"},
        {u"![cat](c.png) [doc](https://a.org/x_(y)) [file](file:///etc) <https://b.org>",
         u"cat doc (https://a.org/x_(y)) file https://b.org"},
    };
    for (const auto &[reply, display] : cases)
        EXPECT_EQ(SpeechSanitizer::sanitizeForDisplay(reply.toString()), display.toString());
}

TEST(SpeechSanitizer, cutsLongRepliesAndSaysSoOnce)
{
    const QString note = u"\n\n…truncated for display — say “show full details” if you need the rest."_s;
    const QString display = SpeechSanitizer::sanitizeForDisplay(u"é"_s.repeated(16'001));
    EXPECT_EQ(display, u"é"_s.repeated(16'000) + note);
    EXPECT_EQ(SpeechSanitizer::sanitizeForDisplay(display), display);
    EXPECT_EQ(SpeechSanitizer::sanitizeForDisplay(u"a"_s + u" "_s.repeated(100'000) + u"b"_s), u"a"_s + note);
    const QString digested = u"Ask “show full details” for this code:\n\n```\n"_s + u"make all\n"_s.repeated(2000);
    EXPECT_TRUE(SpeechSanitizer::cutForDisplay(digested).contains(u"\n```\n\n_…truncated"));
    // Each emoji is a picture, also where thousands are joined to one character.
    for (const QString &emoji : {u"👨"_s, u"👨\u200D"_s})
        EXPECT_LT(SpeechSanitizer::sanitizeForDisplay(emoji.repeated(30'000)).size(), 3'000) << emoji.toStdString();
}

TEST(SpeechSanitizer, speaksTheSpokenPartOrTheOpeningOfTheReply)
{
    const QString sentence = u"This is one more sentence. "_s;
    const struct
    {
        QString reply, spoken;
    } cases[] = {
        {u"SPEAK: It is **done**\nCHAT:\n- one\n- two"_s, u"It is done."_s},
        {u"**SPEAK:** Done. **CHAT:** all of it"_s, u"Done."_s},
        {u"SPEAK:\nCHAT:\n## Plan\n- Read [it](https://example.com/a)\n\n| a | b |\n|---|---|"_s, u"Plan. Read it."_s},
        {u"<think>\nSPEAK: hmm\n"_s + sentence.repeated(100) + u"</think>\n\nIt is noon."_s, u"It is noon."_s},
        {u"Run this:\n```sh\nrm -r build && make\n```\nThen try again."_s, u"Run this: Then try again."_s},
        {sentence.repeated(100), sentence.repeated(15) + u"The rest is in the chat."_s},
        {u"SPEAK: "_s + sentence.repeated(400) + u"\nCHAT: "_s + sentence.repeated(400), sentence.repeated(400).trimmed()},
        {u"Rename `src/old/list.cpp` to `src/new/list.cpp`."_s, u"Rename src/old/list.cpp to src/new/list.cpp."_s},
        {u"In src/a/b.cpp, twice. See ~/a/c.txt, src/a/b.cpp and ~/a/c.txt.old. Now c.txt is right."_s,
         u"In b.cpp, twice. See c.txt, b.cpp and c.txt.old. Now c.txt is right."_s},
        {u"I copied plan.md to ~/Documents/plan.md."_s, u"I copied plan.md to ~/Documents/plan.md."_s},
        {u"8080. Nothing else listens there."_s, u"8080. Nothing else listens there."_s},
        {u"Open:\n\n3. Write docs\n12. Release\n13. Rest"_s, u"Open: 3. Write docs. Release. Rest."_s},
        {u"Unit tests ✅\nIntegration tests ❌\nLint ✅"_s, u"Unit tests. Integration tests not OK. Lint."_s},
        {u"Lint ✅, tests ❌, build ✅"_s, u"Lint, tests not OK, build."_s},
        {u"Build failed ❌\n⚠️ Warning: no disk\nError handling ❌"_s, u"Build failed. Warning: no disk. Error handling not OK."_s},
        {u"⚠️ The disk is full."_s, u"The disk is full."_s},
        {u"Run it twice.\n\n⚠️ This can't be undone"_s, u"Run it twice. Warning: This can't be undone."_s},
        {u" \n"_s, {}},
    };
    for (const auto &[reply, spoken] : cases)
        EXPECT_EQ(SpeechSanitizer::sanitizeForSpeech(TurnAnswer::written(reply)), spoken);
    EXPECT_EQ(SpeechSanitizer::sanitizeForSpeech({.display = u"It's 14 km. Shall I go on?"_s, .question = u"Write this file?"_s}),
              u"It's 14 km. Shall I go on? Write this file?"_s);
    const TurnAnswer asking{.display = sentence.repeated(100), .question = u"Write this file?"_s};
    EXPECT_TRUE(SpeechSanitizer::sanitizeForSpeech(asking).endsWith(" Write this file?"_L1)) << "however long the answer is";
    EXPECT_TRUE(SpeechSanitizer::saysAllOf({sentence.repeated(15)}));
    EXPECT_FALSE(SpeechSanitizer::saysAllOf({sentence.repeated(16)})) << "the note on the rest is none of its sentences";
}
