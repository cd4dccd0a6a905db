#include "Dictation/Text/SentenceSpacing.h"

#include "Platform/Text.h"

#include "Support.h"

using namespace Qt::StringLiterals;
using namespace SentenceSpacing;

TEST(SentenceSpacing, partsSentencesButNotNames)
{
    // "|" is where a space comes.
    const QStringView cases[] = {
        u"Hello.|World", u"hello.world", u"hello.|World", u"Wow!|great", u"Hmm…|Okay", u"Hi!!|There", u"Why?|Because",
        u"page?id=4", u"path/to?Name", u"Wait...|What", u"Dr.|Smith", u"J.|Smith", u"e.g.|Next", u"U.S.|Army",
        u"home.I slept", u"ASP.NET", u"obj.GetValue", u"my_var.Name", u"v2.Beta", u"alpha.beta.Gamma", u"items.First()",
        u".env.Local", u"Next.Js", u"README.MD", u"main.C", u"~/Docs.Notes", u"3.14", u"what?|now.Then",
        u"E\u0301.|Zola", u"gut.|Über", u"👩🏽‍💻!|Next",
    };
    for (const QStringView text : cases)
        EXPECT_EQ(spaceSentenceBoundaries(text.toString().remove(u'|')), text.toString().replace(u'|', u' '));
}

TEST(SentenceSpacing, knowsAVersion)
{
    const std::pair<QStringView, bool> cases[] = {
        {u"v2.1 is out", true}, {u"V1.22.3-beta", true}, {u"v10", false}, {u"v2.", false}, {u"v2.1.", false}, {u"v", false}};
    for (const auto &[text, isVersion] : cases)
        EXPECT_EQ(isVersionToken(0, Text::characters(text.toString())), isVersion) << text.toString().toStdString();
}

TEST(SentenceSpacing, spacesALetterAfterTheEndOfASentence)
{
    const QString field = u"a😀.,"_s;
    EXPECT_EQ(characterBefore(field, 3), u"😀"_s);
    const struct { int caret; QStringView text, inserted; } cases[] = {
        {4, u"next", u" next"}, {4, u"𐐀", u" 𐐀"}, {4, u" next", u" next"}, {4, u"2 more", u" 2 more"}, {4, u"", u""},
        {5, u"next", u"next"}, {0, u"next", u"next"}, {6, u"next", u"next"},
    };
    for (const auto &[caret, text, inserted] : cases)
        EXPECT_EQ(applyingLeadingSpace(characterBefore(field, caret), text.toString()), inserted.toString());
}
