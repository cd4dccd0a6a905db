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
        {u"first\r\n second\n\nthird"_s, {Lead{u"first\u2028second"_s}, Paragraph{u"third"_s}}},
        {u"a"_s.repeated(60) + u"\nb"_s, {Lead{u"a"_s.repeated(60) + u" b"_s}}},
        {u"Summary\nfine"_s, {Heading{u"Summary"_s}, Paragraph{u"fine"_s}}},
        {u"Summary"_s, {Lead{u"Summary"_s}}},
        {u"Dear Anna,\n\nnpm ci\n## npm ci\nso"_s, {Lead{u"Dear Anna,"_s}, Paragraph{u"npm ci"_s}, Heading{u"npm ci"_s}, Paragraph{u"so"_s}}},
        {u"1. a\n  - b\n3) c\nafter"_s, {Bullets{{{u"a"_s, u"1."_s}, {u"b"_s, u"•"_s, 1}, {u"c"_s, u"3."_s}}}, Paragraph{u"after"_s}}},
        {u"> a\n> b\nc"_s, {Quote{{u"a"_s, u"b"_s}}, Paragraph{u"c"_s}}},
        {u"Run ps aux | grep ssh to see it."_s, {Lead{u"Run ps aux | grep ssh to see it."_s}}},
        {u"2."_s, {Lead{u"2."_s}}},
        {u"| a | b |\n|---|:-:|\n| 1 | 2 |"_s, {table}},
        {u"intro\na | b\n--- | ---\n1 | 2\n- c"_s, {Lead{u"intro"_s}, table, Bullets{{{u"c"_s}}}}},
        {u"- a | b"_s, {Bullets{{{u"a | b"_s}}}}},
        {u"run:\n```\nps | wc\n\n  rm *.o\n```\ndone"_s, {Lead{u"run:"_s}, Code{{u"ps | wc"_s, {}, u"  rm *.o"_s}}, Paragraph{u"done"_s}}},
        {u"| a |\n|---|"_s, {Lead{u"| a |"_s}, Paragraph{u"|---|"_s}}},
    };
    for (const auto &[text, blocks] : cases)
        EXPECT_TRUE(FormattedChatBody::parse(text) == blocks) << text.toStdString();
}

TEST(ChatSection, countsMarkersUpAndKeepsEveryCell)
{
    const auto sections = ChatSection::of(FormattedChatBody::parse(u"intro\n9. a\n10. b\n\nx | y\n-|-\n"_s + u"z|"_s.repeated(17)));
    ASSERT_EQ(sections.size(), 2);
    EXPECT_EQ(sections[0].lines.last(), (ChatLine{ChatLine::Style::Item, u"b"_s, u"10."_s, 3}));
    EXPECT_EQ(sections[1].colCount, 16);
    EXPECT_EQ(sections[1].tableRows.last().last().text, u"z | z"_s);
}
