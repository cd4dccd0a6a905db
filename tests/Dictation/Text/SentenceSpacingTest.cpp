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

TEST(SentenceSpacing, fitsADictationBetweenTheWordsOfAField)
{
    const struct { QStringView before, text, after, inserted; } cases[] = {
        {u"a😀.", u"next", u",", u" next"}, {u"a😀.", u"𐐀", u",", u" 𐐀"}, {u"a😀.", u" next", u",", u" next"},
        {u"a😀.", u"2 more", u",", u" 2 more"}, {u"a😀.", u"", u",", u""}, {u"a😀.,", u"next", u"", u" next"},
        {u"", u"next", u"", u"next"}, {u"a😀", u"next", u".,", u"next"},
        {u"Vâng.", u"Ấn Độ", u"", u" Ấn Độ"}, {u"네.", u"좋아요", u"", u" 좋아요"}, {u"你好", u"世界", u"吗", u"世界"},
        {u"", u"Sie sagte", u"„Ja“", u"Sie sagte "}, {u"„Ja", u"gern", u"“", u" gern"}, {u"„Ja“", u"sagte sie", u".", u" sagte sie"},
        {u"", u"she said", u"“Yes”", u"she said "}, {u"“", u"yes", u"”", u"yes"},
        {u"print('", u"Not found", u"')", u"Not found"}, {u"the users'", u"names", u"", u" names"},
    };
    for (const auto &[before, text, after, inserted] : cases)
        EXPECT_EQ(fitted(before.toString(), text.toString(), after.toString()), inserted.toString());
}

TEST(SentenceSpacing, withinASentenceAWordIsNoSentence)
{
    // "|" is the caret, "[" and "]" what is replaced.
    const struct { QStringView field, said, inserted; } cases[] = {
        {u"The [quick] fox", u"Slow.", u"Slow"}, {u"The [quick ]fox", u"Slow.", u"Slow"}, {u"Ask [him] about it", u"Anna.", u"Anna"},
        {u"Das ist [es].", u"Mein Haus.", u"Mein Haus"}, {u"We meet [later] today", u"At 9 a.m.", u"at 9 a.m."}, {u"We meet [later].", u"At 9 a.m.", u"at 9 a.m"},
        {u"Please fix |the bug", u"All of.", u"All of"}, {u"We leave |.", u"Today.", u"Today"},
        {u"We leave |", u"Today.", u"Today."}, {u"|ok, see you", u"Sounds good.", u"Sounds good."}, {u"Done. |and then", u"Well.", u"Well."},
        {u"We |go", u"Fix it. Then test.", u"Fix it. Then test."}, {u"[see you]", u"Let's meet.", u"Let's meet."},
        {u"Hi.| at 5", u"We meet there.", u"We meet there"}, {u"|, then", u"We meet.", u"We meet"}, {u"| Bring", u"We meet.", u"We meet."},
        {u"Wait |for it", u"And so on...", u"and so on..."}, {u"Are you |sure", u"Really?", u"Really?"},
        {u"I think |", u"We should wait.", u"we should wait."}, {u"I think\u00A0|", u"We wait.", u"we wait."}, {u"Yes,|", u"That’s it.", u"that’s it."}, {u"[We] go", u"They.", u"They"},
        {u"I think |", u"I'm late.", u"I'm late."}, {u"I think |", u"Anna is late.", u"Anna is late."}, {u"I think |", u"IT is late.", u"IT is late."},
        {u"I am in the office |", u"Until Thursday.", u"until Thursday."}, {u"Our office is in |", u"New York.", u"New York."}, {u"We use |", u"Next.js.", u"Next.js."},
        {u"Das ist ein |Termin", u"Wichtiger.", u"Wichtiger"}, {u"Call |now", u"Dr. Novak.", u"Dr. Novak"},
        {u"Am |kommt sie", u"4. Januar.", u"4. Januar"}, {u"Done. |Bring Ann", u"Thanks.", u"Thanks."}, {u"Hi Ann, |Thanks", u"Good to hear.", u"Good to hear."},
        {u"Done. |", u"We wait.", u"We wait."}, {u"- |", u"We wait.", u"We wait."}, {u"1) |", u"We wait.", u"We wait."}, {u"Dear Ann\n|", u"We wait.", u"We wait."},
    };
    for (const auto &[field, said, inserted] : cases) {
        const QStringList parts = field.toString().replace(u'|', u"[]"_s).replace(u']', u'[').split(u'[');
        EXPECT_EQ(withinSentence(parts[0], said.toString(), parts[1], parts[2]), inserted.toString()) << field.toUtf8().data();
    }
}
