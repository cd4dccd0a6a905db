#include "Voice/Speaking/SentenceChunker.h"

#include "Support.h"

TEST(SentenceChunker, cutsAlikeHoweverTheTextArrives)
{
    const std::pair<QStringView, QStringView> cases[] = {
        {u"Done. Is it? Yes!", u"Done.|Is it?|Yes!"},
        {u"Version 3.5 of main.cpp, e.g. by Dr. J. Smith. So am I. Fine", u"Version 3.5 of main.cpp, e.g. by Dr. J. Smith.|So am I.|Fine"},
        {u"He said \"no.\" Well… Later\n\n1. First\n", u"He said \"no.\"|Well…|Later|1. First"},
        {u"<think>Hm. Well.\n</think>Yes. <think>Or. Not", u"Yes."},
    };
    for (const auto &[text, clauses] : cases) {
        EXPECT_EQ(SentenceChunker::clauses(text.toString()).join(u'|'), clauses.toString());
        SentenceChunker chunker;
        QStringList streamed;
        for (const QChar c : text)
            streamed << chunker.feed(c);
        (streamed << chunker.flush()).removeAll(QString());
        EXPECT_EQ(streamed.join(u'|'), clauses.toString());
    }
}
