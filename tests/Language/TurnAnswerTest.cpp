#include "Language/AnswerReader.h"

#include "Support.h"

using namespace Qt::StringLiterals;

TEST(TurnAnswer, losesItsLabelsAndNothingElse)
{
    const struct { QStringView reply, display, spoken; } cases[] = {
        {u"SPEAK: Done.\nCHAT:\n**All** `green`.", u"**All** `green`.", u"Done."},
        {u"SPEAK: Done. CHAT: All green.", u"All green.", u"Done."},
        {u"SPEAK: Green. Push it?\nCHAT:\n2 passed", u"2 passed\n\nPush it?", u"Green. Push it?"},
        {u"SPEAK: Green. Push it?\nCHAT:\n", u"Green. Push it?", u"Green. Push it?"},
        {u"**Speak:** Done.\nIt is.\n\n**Chat:** x", u"x", u"Done.\nIt is."},
        {u"Before\nSPEAK: Done.\n\nthe CHAT: after\nChat: x", u"Before\n\nthe CHAT: after\nChat: x", u"Done."},
        {u"CHAT:\n**All** green.\n\nSPEAK: Done. Push it?", u"**All** green.\n\nPush it?", u"Done. Push it?"},
        {u"CHAT: All green.\nSPEAK:\nDone.\nIt took an hour.", u"All green.", u"Done.\nIt took an hour."},
        {u"CHAT: Green.\nSPEAK: Done.\n\nIt took an hour.", u"Green.\n\nIt took an hour.", u"Done.\n\nIt took an hour."},
        {u"SPEAK: One.\n\nTwo.\nCHAT: > One.\n>\n> **Two.**", u"> One.\n>\n> **Two.**", u"One.\n\nTwo."},
        {u"SPEAK: The lighthouse was built in 1881. It burned down twice, and each time it came back a storey higher than it was before.\nCHAT: Here.",
         u"Here.\n\nThe lighthouse was built in 1881. It burned down twice, and each time it came back a storey higher than it was before.",
         u"The lighthouse was built in 1881. It burned down twice, and each time it came back a storey higher than it was before."},
        {u"```\nCHAT: y\n```\nSPEAK: z", u"```\nCHAT: y\n```", u"z"},
        {u"SPEAK: Only spoken.", u"Only spoken.", u"Only spoken."},
        {u"The rooms:\nCHAT: for all\nOPS: for us", u"The rooms:\nCHAT: for all\nOPS: for us", u""},
        {u"\n  C", u"C", u""},
        {u"Chat: with me\n- SPEAK", u"Chat: with me\n- SPEAK", u""},
    };
    for (const auto &[reply, display, spoken] : cases) {
        const TurnAnswer answer = TurnAnswer::written(reply.toString());
        EXPECT_EQ(answer.display, display.toString());
        EXPECT_EQ(answer.spoken, spoken.toString());

        AnswerReader reader;
        for (const QChar &sign : reply) {
            reader.add(QStringView(&sign, 1));
            EXPECT_FALSE(reader.shown().contains("SPEAK:"_L1) && !display.contains(u"SPEAK:")) << reader.shown().toStdString();
        }
        EXPECT_EQ(reader.answer(), answer) << "letter by letter";
    }
}
