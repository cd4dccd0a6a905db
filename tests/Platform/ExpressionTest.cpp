#include "Platform/Expression.h"

#include "Support.h"

using namespace Qt::StringLiterals;

TEST(Expression, knowsEveryScriptAndLineBreak)
{
    static const Expression word(uR"(\w+)");
    EXPECT_EQ(word->match(u"— größe"_s).captured(), u"größe"_s);

    static const Expression shortWord(uR"((?i)\bUND\b)");
    EXPECT_FALSE(u"rund gesünd ündund"_s.contains(shortWord));
    EXPECT_TRUE(u"hier und da"_s.contains(shortWord));

    static const Expression spoken(uR"((?im)^\s*speak\s*:\s*(.+)$)");
    EXPECT_EQ(spoken->match(u"Done.\r\nSPEAK:\u00a0hello\r\nCHAT: x"_s).captured(1), u"hello"_s);

    EXPECT_EQ(u"a  b"_s.replace(Expression::compile(u"( )+"_s), u"[\\1]"_s), u"a[ ]b"_s);
}
