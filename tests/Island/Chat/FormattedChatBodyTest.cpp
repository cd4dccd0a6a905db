#include "Island/Chat/FormattedChatBody.h"

#include "Island/Chat/ChatSection.h"

#include "Support.h"

using namespace Qt::StringLiterals;
using namespace ChatBlocks;

TEST(FormattedChatBody, cutsTextIntoBlocks)
{
    const Table table{{u"a"_s, u"b"_s}, {{u"1"_s, u"2"_s}}};
    const struct { QString text; QList<ChatBlock> blocks; } cases[] = {
        {u" \n\n"_s, {Lead{}}},
        {u"first\r\n second\n\nthird"_s, {Lead{u"first second"_s}, Paragraph{u"third"_s}}},
        {u"Summary\nfine"_s, {Heading{u"Summary"_s}, Paragraph{u"fine"_s}}},
        {u"- a\n2. b\nafter"_s, {Bullets{{u"a"_s, u"b"_s}}, Paragraph{u"after"_s}}},
        {u"1) a\n• b\n\n7. c"_s, {Bullets{{u"a"_s, u"b"_s}, true, 1}, Bullets{{u"c"_s}, true, 7}}},
        {u"99999999999. a"_s, {Bullets{{u"a"_s}, true, 1}}},
        {u"2."_s, {Lead{u"2."_s}}},
        {u"| a | b |\n|---|:-:|\n| 1 | 2 |"_s, {table}},
        {u"intro\na | b\n--- | ---\n1 | 2\n- c"_s, {Lead{u"intro"_s}, table, Bullets{{u"c"_s}}}},
        {u"- a | b"_s, {Table{{u"- a"_s, u"b"_s}}}},
        {u"run:\n```\nps | wc\n\n  rm *.o\n```\ndone"_s, {Lead{u"run:"_s}, Code{{u"ps | wc"_s, {}, u"  rm *.o"_s}}, Paragraph{u"done"_s}}},
        {u"| a |\n|---|"_s, {Lead{u"| a |"_s}, Paragraph{u"|---|"_s}}},
    };
    for (const auto &[text, blocks] : cases)
        EXPECT_TRUE(FormattedChatBody::parse(text) == blocks) << text.toStdString();
}

TEST(ChatSection, countsMarkersUpAndKeepsEveryCell)
{
    const auto sections = ChatSection::of(FormattedChatBody::parse(u"intro\n9. a\n1. b\nx | y\n"_s + u"z|"_s.repeated(17)));
    ASSERT_EQ(sections.size(), 2);
    EXPECT_EQ(sections[0].lines.last(), (ChatLine{ChatLine::Style::Item, u"b"_s, u"10."_s, 3}));
    EXPECT_EQ(sections[1].colCount, 16);
    EXPECT_EQ(sections[1].tableRows.last().last().text, u"z | z"_s);
}
