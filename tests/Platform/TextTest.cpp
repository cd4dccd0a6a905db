#include "Platform/Text.h"

#include "Support.h"

using namespace Qt::StringLiterals;

TEST(Text, countsWhatPeopleSeeAsOneCharacter)
{
    const struct { QString text; int characters; } cases[] = {
        {u""_s, 0},
        {u"naïve — “text” …"_s, 16},
        {u"e\u0301t\u00e9"_s, 3},
        {u"line\r\nnext\n\r"_s, 11},
        {u"👨‍👩‍👧‍👦👋🏽1️⃣"_s, 3},
        {u"📮🇩🇪🇫🇷"_s, 3},
        {u"한\u1112\u1161\u11ab"_s, 2},
        {u"กำ हिन्दी"_s, 4},
        {u"a"_s + QChar(0xd83d) + u"b"_s, 3}, // half an emoji, as other programs cut it
    };
    for (const auto &[text, characters] : cases) {
        EXPECT_EQ(Text::count(text), characters) << text.toStdString();
        EXPECT_EQ(Text::characters(text).size(), characters) << text.toStdString();
        EXPECT_EQ(Text::characters(text).join(QString()), text);
        EXPECT_FALSE(Text::isLongerThan(text, characters)) << text.toStdString();
        EXPECT_EQ(Text::isLongerThan(text, characters - 1), characters > 0) << text.toStdString();
    }
}

TEST(Text, cutsBetweenCharacters)
{
    const QString family = u"ab👨‍👩‍👧e\u0301"_s;
    EXPECT_EQ(Text::first(family, 3), u"ab👨‍👩‍👧"_s);
    EXPECT_EQ(Text::first(family, 9), family);
    EXPECT_EQ(Text::first(family, -1), QString());
    EXPECT_EQ(Text::last(family, 2), u"👨‍👩‍👧e\u0301"_s);
    EXPECT_EQ(Text::last(family, 9), family);
    EXPECT_EQ(Text::last(family, 0), QString());

    EXPECT_EQ(Text::clipped(family, 4), family);
    EXPECT_EQ(Text::clipped(family, 3), u"ab…"_s);
    EXPECT_EQ(Text::clipped(family, 3, 1), u"a…"_s);
    EXPECT_EQ(Text::clippedLine(u"\n one\r\ntwo\nthree \t"_s, 9), u"one two …"_s);
}

TEST(Text, findsWordsOnlyWhole)
{
    const struct { QString text, word; bool isThere; } cases[] = {
        {u"are you there"_s, u"you"_s, true},
        {u"your turn, you"_s, u"you"_s, true},
        {u"your"_s, u"you"_s, false},
        {u"my_you"_s, u"you"_s, false},
        {u"éyou you2"_s, u"you"_s, false},
        {u"well, that is all!"_s, u"that is all"_s, true},
        {u"you"_s, u""_s, false},
    };
    for (const auto &[text, word, isThere] : cases)
        EXPECT_EQ(Text::containsWord(text, word), isThere) << text.toStdString();
}

TEST(Text, findsAnyPhraseButTheEmptyOne)
{
    EXPECT_TRUE(Text::containsAny(u"the api", {u"grok", u"pi"}));
    EXPECT_FALSE(Text::containsAny(u"the API", QStringList{u"pi"_s, u""_s}));
}

TEST(Text, capitalizesEachWord)
{
    EXPECT_EQ(Text::capitalized(u"élan OPEN-code\tx"_s), u"Élan Open-code\tX"_s);
}

TEST(Text, refusesBrokenUtf8)
{
    EXPECT_EQ(Text::fromUtf8("gr\xc3\xbc\xc3\x9f"), u"grüß"_s);
    EXPECT_FALSE(Text::fromUtf8("gr\xc3"));
}
