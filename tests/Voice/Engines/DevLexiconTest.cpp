#include "Voice/Engines/DevLexicon.h"

#include "Platform/Storage/Files.h"

#include "Support.h"
#include "TestPlatform.h"

#include <QCoreApplication>

using namespace Qt::StringLiterals;
using DevLexicon::Entry;

TEST(DevLexicon, readsOnlyWholeRows)
{
    const QString text = u"# a\tb\tc\td\nterm\tspoken\tcategory\tkind\r\n"
                         "Next.js\tnext js | next jay ||\tframework\ttext\u2028"
                         "short\tx\tcli\t\nnone\tx\t\ttext\n\t npm \t\tcli\tCODE\tmore"_s;
    const QList<Entry> expected = {{u"Next.js"_s, {u"next js"_s, u"next jay"_s}, u"framework"_s, false}, {u"npm"_s, {}, u"cli"_s, true}};
    EXPECT_EQ(DevLexicon::entries(text), expected);
}

TEST(DevLexicon, fillsQuotasAndThenTakesTurns)
{
    QList<Entry> entries = {{u"G1"_s, {}, u"env"_s}, {u"one two three"_s, {}, u"ai"_s}, {u"odd"_s, {}, u"Hosting"_s}};
    for (int number = 1; number <= 7; ++number)
        entries << Entry{u"c%1"_s.arg(number), {}, u"casing"_s} << Entry{u"g%1"_s.arg(number), {}, u"git"_s};

    EXPECT_EQ(DevLexicon::prioritize(entries, 100).join(u' '), u"g1 g2 g3 g4 c1 c2 c3 c4 c5 g5 c6 g6 c7 g7"_s);
    EXPECT_EQ(DevLexicon::prioritize(entries, 5).join(u' '), u"g1 g2 g3 g4 c1"_s);
    EXPECT_EQ(DevLexicon::prioritize(entries, -5), QStringList());
}

TEST(DevLexicon, skipsAFileThatIsNoLexicon)
{
    TestPlatform platform;
    platform.bundle.resourceFolder = platform.folders.home;
    ASSERT_TRUE(Files::replace(platform.folders.home + "/Brillhaven_Brillhaven.bundle/DevLexicon.tsv"_L1, "no tab"));
    ASSERT_TRUE(Files::replace(platform.folders.home + "/DevLexicon.tsv"_L1, "\xff\ta\tgit\ttext"));
    ASSERT_TRUE(Files::replace(platform.folders.home + "/Dictation/Support/DevLexicon.tsv"_L1, "rebase\t\tgit\ttext"));
    EXPECT_EQ(DevLexicon::contextualStrings(100), QStringList{u"rebase"_s});
}

TEST(DevLexicon, ownFileFillsEveryPlace)
{
    TestPlatform platform;
    platform.bundle.resourceFolder = QCoreApplication::applicationDirPath() + "/../src"_L1;
    EXPECT_EQ(DevLexicon::categories().size(), 10);
    EXPECT_EQ(DevLexicon::contextualStrings(DevLexicon::contextualStringLimit).size(), 100);
}
