#include "Voice/Speaking/StreamingTTS.h"

#include "Support.h"

using namespace Qt::StringLiterals;

/// Answers as brains write them, and what is said of each; "|" parts what the voice gets in one piece.
TEST(StreamingTTS, saysAnswersLikeAPerson)
{
    const std::pair<QStringView, QStringView> cases[] = {
        // Labels, in any spelling
        {u"SPEAK: All tests pass.\nCHAT:\n- 212 tests\n- 0 failures", u"All tests pass."},
        {u"Speak: All tests pass.\nChat:\nDetails follow.", u"All tests pass."},
        {u"**Speak:** All tests pass.\n\n**Chat:**\nDetails follow.", u"All tests pass."},
        {u"speak : All tests pass.", u"All tests pass."},
        {u"SPEAK: I opened the chat: it has two new lines.\nCHAT: More", u"I opened the chat: it has two new lines."},
        {u"Please speak: it helps.", u"Please speak: it helps."},
        // Sentences
        {u"The call is at 9 a.m. Eastern. Bring the numbers.", u"The call is at 9 a.m. Eastern.|Bring the numbers."},
        {u"See No. 5 in the list. It is the oldest.", u"See No. 5 in the list.|It is the oldest."},
        {u"See Fig. 4 and p. 12. They differ.", u"See Fig. 4 and p. 12.|They differ."},
        {u"No. The tests still fail.", u"No.|The tests still fail."},
        {u"Am 3. Oktober ist Feiertag. Danach geht es weiter.", u"Am 3. Oktober ist Feiertag.|Danach geht es weiter."},
        {u"Der 2. Versuch hat geklappt, z. B. unter Linux.", u"Der 2. Versuch hat geklappt, z. B. unter Linux."},
        {u"Ask Dr. Smith or J. Miller vs. the U.S. team, etc. if you like.", u"Ask Dr. Smith or J. Miller vs. the U.S. team, etc. if you like."},
        {u"It is in version 3.5 of main.cpp. Update first.", u"It is in version 3.5 of main.cpp.|Update first."},
        {u"Really? Yes! Well… Almost.", u"Really?|Yes!|Well…|Almost."},
        {u"He said \"no.\" Then he left.", u"He said \"no.\"|Then he left."},
        {u"テストは成功しました。次に進みます。", u"テストは成功しました。|次に進みます。"},
        // Lines
        {u"The build fails because the linker can't find the library that\nwe moved yesterday, so add its new folder.", u"The build fails because the linker can't find the library that we moved yesterday, so add its new folder."},
        {u"The build fails because the linker does not find the\nAudio library.", u"The build fails because the linker does not find the Audio library."},
        {u"## Plan\nRead it\nFix it", u"Plan.|Read it.|Fix it."},
        {u"Two things are left:\n\n- the parser\n- the lexer\n\nBoth are small.", u"Two things are left: the parser. the lexer.|Both are small."},
        {u"**2. Wrong type**\n`id` is a string.", u"Wrong type. id is a string."},
        {u"1. Build it\n2. Ship it", u"Build it.|Ship it."},
        {u"Done<br>and tested<br/>twice.", u"Done and tested twice."},
        // Addresses
        {u"It runs on http://localhost:3000 now, and the PR is https://github.com/acme/app/pull/12.", u"It runs on localhost now, and the PR is github.com."},
        {u"See [the guide](https://docs.example.org/start_(new)) first.", u"See the guide first."},
        {u"See [the docs][1] first.[^2]\n\n[1]: https://example.com/api\n[^2]: If you like.", u"See the docs first."},
        {u"Is it on https://www.example.com/a/b?c=d#e?", u"Is it on example.com?"},
        {u"The docs (https://example.com/docs) say so.", u"The docs say so."},
        {u"<https://example.com> is down.", u"example.com is down."},
        {u"Clone git@github.com:acme/app.git first.", u"Clone github.com first."},
        {u"Open github.com/acme/app/issues/7, please.", u"Open github.com, please."},
        {u"The report is at /home/ada/projects/app/report.html.", u"The report is at report.html."},
        {u"Look at src/App/Turn/ChatTurn.cpp.", u"Look at ChatTurn.cpp."},
        {u"Write to ada@example.com and/or call src/main.cpp's author.", u"Write to ada@example.com and/or call src/main.cpp's author."},
        // Noise
        {u"🎉 All green! ✅ Ship it 🚀", u"All green!|Ship it."},
        {u"Bake No. 3 at 180℃ ✓", u"Bake No. 3 at 180℃."},
        {u"Shipped 👩🏽‍💻 from 🇩🇪 at 5 °C :tada:", u"Shipped from at 5 °C."},
        {u"- [x] Parser done\n- [ ] Lexer open", u"Parser done.|Lexer open."},
        {u"> Can you fix it?\n\nYes, it is fixed.", u"Can you fix it?|Yes, it is fixed."},
        {u"Ben &amp; Ada said it&#39;s &lt;5 ms.", u"Ben & Ada said it's <5 ms."},
        {u"Fixed in 3f2a91c0d4e5b6a7988776655443322110ffeedd.", u"Fixed in 3f2a91c."},
        {u"Session 123e4567-e89b-12d3-a456-426614174000 is idle.", u"Session 123e4567 is idle."},
        {u"Use **bold** and `make test`, not ~~this~~ *that*.", u"Use bold and make test, not this that."},
        {u"It went from 5 → 7.", u"It went from 5 to 7."},
        {u"Press <kbd>Ctrl</kbd> in 12/15 cases, #12 & 50 %.", u"Press Ctrl in 12/15 cases, #12 & 50 %."},
        // What is looked at
        {u"| File | Lines |\n|---|---|\n| a.cpp | 12 |", u"It's in the chat."},
        {u"File | Lines\n--- | ---\na.cpp | 12", u"It's in the chat."},
        {u"```sh\nmake test\n```", u"It's in the chat."},
        {u"SPEAK:\nCHAT:\n```\nmake\n```", u"It's in the chat."},
        {u"Here's the command:\n```sh\nmake test\n```", u"Here's the command: It's in the chat."},
        {u"Run this:\n```sh\nrm -r build && make\n```\nThen try again.", u"Run this: Then try again."},
        {u"Here are the sizes:\n\n| File | Lines |\n|---|---|\n| a.cpp | 12 |\n\nThe first is too long.", u"Here are the sizes: The first is too long."},
        {u"👍", u""},
        {u"<think>The user wants…</think>It is noon.", u"It is noon."},
        {u"", u""},
    };
    for (const auto &[answer, said] : cases)
        EXPECT_EQ(StreamingTTS::clausesOf(TurnAnswer::written(answer.toString())).join(u'|'), said.toString());
}

TEST(StreamingTTS, endsLongAnswersAfterAWholeSentence)
{
    const QString sentence = u"This sentence has an abbreviation, e.g. this one, and goes on for a good while after it. "_s;
    const QString rest = u"The rest is in the chat."_s;
    EXPECT_EQ(StreamingTTS::clausesOf({sentence.repeated(30)}), QStringList(4, sentence.trimmed()) << rest);
    EXPECT_EQ(StreamingTTS::clausesOf({u"これは長い答えの一部です。"_s.repeated(60)}).mid(31), QStringList({u"これは長い答えの一部です。"_s, rest}));
}
