#include "Language/Markdown/GrowingAnswer.h"
#include "Language/Markdown/Markdown.h"

#include "Island/Chat/ChatSection.h"

#include "Support.h"

using namespace Qt::StringLiterals;
using namespace ChatBlocks;
using Kind = MarkedText::Mark::Kind;

TEST(Markdown, readsAnswersAsModelsWriteThem)
{
    const Table table{{u"a"_s, u"b"_s}, {{u"1"_s, u"2"_s}}};
    const QString signs = u"src/*.h and lib/*.js, __init__.py, snake_case_name, $HOME, C:\\dir, \\d+, SELECT *, Vec<T>, ~/a, ~/b…~/c, $5"_s;
    const QString sums = u"2*3*4 = 24, (a+b)*(c+d)*r²*π*x[i]*2, COUNT(*) - SUM(*), 2**10 + x**2 + 2**n + x**n, src/**/*.h and lib/**/*.c, /**/ /**/"_s;
    const struct { QString text; QList<ChatBlock> blocks; } cases[] = {
        {u" \n\n"_s, {Lead{}}},
        {u"first\r\n second\n\nthird"_s, {Lead{u"first\u2028second"_s}, Paragraph{u"third"_s}}},
        {u"a"_s.repeated(60) + u"\nb"_s, {Lead{u"a"_s.repeated(60) + u" b"_s}}},
        {u"Summary\nfine"_s, {Heading{u"Summary"_s}, Paragraph{u"fine"_s}}},
        {u"Summary"_s, {Lead{u"Summary"_s}}},
        {u"next steps for the team:\nfine"_s, {Heading{u"next steps for the team:"_s}, Paragraph{u"fine"_s}}},
        {u"Files to change\nNext I read it\nSummary.\nfine"_s, {Lead{u"Files to change\u2028Next I read it\u2028Summary.\u2028fine"_s}}},
        {u"Dear Anna,\n\nnpm ci\n## npm ci\nso\n---\n**Do:**\n**TL;DR:** it"_s,
         {Lead{u"Dear Anna,"_s}, Paragraph{u"npm ci"_s}, Heading{u"npm ci"_s}, Paragraph{u"so"_s}, Heading{u"Do:"_s}, Paragraph{u"it"_s}}},
        {u"1. a\n   - b\n2. c\n\nafter"_s, {Bullets{{{u"a"_s, u"1."_s}, {u"b"_s, u"•"_s, 1}, {u"c"_s, u"2."_s}}}, Paragraph{u"after"_s}}},
        {u"1. a\n\n   more\n\n2. b\n\nafter"_s, {Bullets{{{u"a\u2028more"_s, u"1."_s}, {u"b"_s, u"2."_s}}}, Paragraph{u"after"_s}}},
        {u"3. a\n7. b\n8. c"_s, {Bullets{{{u"a"_s, u"3."_s}}}, Bullets{{{u"b"_s, u"7."_s}, {u"c"_s, u"8."_s}}}}},
        {u"1. a\n\n4. b\n\nin\n1984. It"_s, {Bullets{{{u"a"_s, u"1."_s}}}, Bullets{{{u"b"_s, u"4."_s}}}, Paragraph{u"in\u20281984. It"_s}}},
        {u"✓ "_s + u"a"_s.repeated(60) + u"\n✗ b"_s, {Lead{u"✓ "_s + u"a"_s.repeated(60) + u"\u2028✗ b"_s}}},
        {u"TL;DR means\nTL;DR: it"_s, {Lead{u"TL;DR means\u2028it"_s}}},
        {u"**__init__.py**\nis empty"_s, {Heading{u"__init__.py"_s}, Paragraph{u"is empty"_s}}},
        {u"2008.\n\n- a"_s, {Lead{u"2008."_s}, Bullets{{{u"a"_s}}}}},
        {u"so:\n• a\n  b\n• c\n-"_s, {Lead{u"so:"_s}, Bullets{{{u"a\u2028b"_s}, {u"c"_s}}}}},
        {u"**a\nb** *c* **d\n\ne\ng**"_s,
         {Lead{{u"a\u2028b c **d"_s, {{Kind::Strong, 0, 3}, {Kind::Emphasis, 4, 1}}}}, Paragraph{u"e\u2028g**"_s}}},
        {u"> a\n> b\n\nc"_s, {Quote{{u"a"_s, u"b"_s}}, Paragraph{u"c"_s}}},
        {u"Run ps aux | grep ssh to see it."_s, {Lead{u"Run ps aux | grep ssh to see it."_s}}},
        {u"| a | b |\n|---|:-:|\n| 1 | 2 |"_s, {table}},
        {u"intro\na | b\n--- | ---\n1 | 2\n- c"_s, {Lead{u"intro"_s}, table, Bullets{{{u"c"_s}}}}},
        {u"- a | b"_s, {Bullets{{{u"a | b"_s}}}}},
        {u"| x | y |\n|-|-|\n| `a \\| b` | 1<br>2 |"_s, {Table{{u"x"_s, u"y"_s}, {{{u"a | b"_s, {{Kind::Code, 0, 5}}}, u"1\u20282"_s}}}}},
        {signs, {Lead{signs}}},
        {sums, {Lead{sums}}},
        {u"这是*重要*的 (*a*) `2*3*4` <https://a.org/2*3*4>"_s,
         {Lead{{u"这是重要的 (a) 2*3*4 https://a.org/2*3*4"_s, {{Kind::Emphasis, 2, 2}, {Kind::Emphasis, 7, 1}, {Kind::Code, 10, 5}, {Kind::Link, 16, 19, u"https://a.org/2*3*4"_s}}}}}},
        {u"so:\n| a | b |\n| 1 | 2 |\nc"_s, {Lead{u"so:"_s}, table, Paragraph{u"c"_s}}},
        {u"|x|\n|y|"_s, {Lead{u"|x|\u2028|y|"_s}}},
        {u"**Paris**"_s, {Lead{{u"Paris"_s, {{Kind::Strong, 0, 5}}}}}},
        {u"see\n\n**a.c**\n\n```\nx\n```\n**Do**\n\nit"_s,
         {Lead{u"see"_s}, Paragraph{{u"a.c"_s, {{Kind::Strong, 0, 3}}}}, Code{{u"x"_s}}, Heading{u"Do"_s}, Paragraph{u"it"_s}}},
        {u"**a *b*** MY\\_VAR `MY\\_VAR` ~~c~~ &lt; **太字**です"_s,
         {Lead{{u"a b MY_VAR MY\\_VAR c < 太字です"_s, {{Kind::Strong, 0, 3}, {Kind::Emphasis, 2, 1}, {Kind::Code, 11, 7}, {Kind::Struck, 19, 1}, {Kind::Strong, 23, 2}}}}}},
        {u"[doc](https://a.org/x_(y)) in https://a.org/_x_/y"_s,
         {Lead{{u"doc in https://a.org/_x_/y"_s, {{Kind::Link, 0, 3, u"https://a.org/x_(y)"_s}}}}}},
        {u"Opened **https://a.org/x_y**, *see https://a.org/*. Not https://a.org/* or https://a.org/**/b"_s,
         {Lead{{u"Opened https://a.org/x_y, see https://a.org/. Not https://a.org/* or https://a.org/**/b"_s,
                {{Kind::Strong, 7, 17}, {Kind::Emphasis, 26, 18}}}}}},
        {u"run:\n```\nps | wc\n\n\trm *.o\n```\ndone"_s, {Lead{u"run:"_s}, Code{{u"ps | wc"_s, {}, u"\trm *.o"_s}}, Paragraph{u"done"_s}}},
        {u"- do\n  ```py\n  # a\n      f(*a*)\n  ~~~^\n  ```\nso far\n```sh\n"_s,
         {Bullets{{{u"do"_s}}}, Code{{u"# a"_s, u"    f(*a*)"_s, u"~~~^"_s}, u"py"_s}, Paragraph{u"so far"_s}}},
        {u"1. do\n   ```make\nall:\n\tcc a.c\n   ```"_s, {Bullets{{{u"do"_s, u"1."_s}}}, Code{{u"all:"_s, u"\tcc a.c"_s}, u"make"_s}}},
        {u"```md\n# a\n```sh\nls\n```\nb\n```\nc"_s, {Code{{u"# a"_s, u"```sh"_s, u"ls"_s, u"```"_s, u"b"_s}, u"md"_s}, Paragraph{u"c"_s}}},
    };
    for (const auto &[text, blocks] : cases) {
        EXPECT_TRUE(Markdown::read(text) == blocks) << text.toStdString();
        GrowingAnswer growing;
        for (qsizetype length = 0; length < text.size(); ++length)
            growing.read(text.first(length));
        EXPECT_TRUE(growing.read(text) == blocks) << "piece by piece: " << text.toStdString();
    }
}

TEST(ChatSection, countsMarkersUpAndKeepsEveryCell)
{
    const auto sections = ChatSection::of(Markdown::read(u"intro\n\n9. a\n10. b\n\n"_s + u"z|"_s.repeated(17) + u"\n"_s + u"-|"_s.repeated(17)));
    ASSERT_EQ(sections.size(), 2);
    EXPECT_EQ(sections[0].lines.last(), (ChatLine{ChatLine::Style::Item, u"b"_s, u"10."_s, 3}));
    EXPECT_EQ(sections[1].colCount, 16);
    EXPECT_EQ(sections[1].tableRows.last().last().text.text, u"z | z"_s);
}
