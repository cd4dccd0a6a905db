#include "Sessions/Briefs/ProjectAboutStore.h"

#include "Platform/Storage/Files.h"

#include "Support.h"
#include "TestPlatform.h"

#include <QFile>

using namespace Qt::StringLiterals;

TEST(ProjectAboutStore, takesTheFirstParagraphThatSaysSomething)
{
    const struct { QString readme, blurb; } cases[] = {
        {u"# T\n[![ci](x)\n\n- a\nKeeps the seed lists of a small garden in order.\nMore."_s, u"Keeps the seed lists of a small garden in order."_s},
        {u"# T\r\n\r\nKeeps seed lists\r\nof a  garden\r\n\r\nMore"_s, u"Keeps seed lists of a garden"_s},
        {u"# T\n## Install\nKeeps the seed lists of a small garden."_s, {}},
        {u"Too short."_s, {}},
        {QString(200, u'x'), QString(157, u'x') + u'…'},
    };
    for (const auto &[readme, blurb] : cases)
        EXPECT_EQ(ProjectAboutStore::extractReadmeBlurb(readme).value_or(QString()), blurb);
}

TEST(ProjectAboutStore, followsTheProjectsFilesButNoLinkOutOfIt)
{
    const TestPlatform platform;
    const QString root = platform.folders.home + "/seeds"_L1, secret = platform.folders.home + "/token"_L1;
    const auto about = [] { return ProjectAboutStore::shared().about(u"seeds"_s, u"seeds"_s, u"~/seeds/src/deep"_s); };
    EXPECT_EQ(about(), std::nullopt);

    ASSERT_TRUE(Files::replace(root + "/package.json"_L1, R"({"description":" Seed lists "})"));
    ASSERT_TRUE(Files::replace(secret, QByteArray(40, 's')));
    ASSERT_TRUE(QFile::link(secret, root + "/README.md"_L1));
    EXPECT_EQ(about(), u"Seed lists"_s);

    QFile readme(root + "/README.md"_L1);
    ASSERT_TRUE(readme.remove() && readme.open(QIODevice::WriteOnly | QIODevice::Unbuffered));
    readme.write("Keeps the seed lists of a garden.");
    readme.setFileTime(QDateTime::currentDateTime().addSecs(5), QFile::FileModificationTime);
    EXPECT_EQ(about(), u"Keeps the seed lists of a garden."_s);
}
