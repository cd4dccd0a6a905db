#include "Home/GeneratedHome.h"
#include "Support.h"
#include "TestScan.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

TEST(ScanContext, missesNoChangeInAFolder)
{
    TestScan desk;
    const QString folder = desk.home + u"/f"_s;
    const auto bytesAfterWriting = [&](const QString &name, const QByteArray &content, std::chrono::seconds folderAge) {
        desk.write(u"f/"_s + name, content);
        GeneratedHome::setModified(folder, desk.ago(folderAge));
        qint64 bytes = 0;
        for (const StampedFile &file : desk.context().list(folder))
            bytes += file.stamp.size;
        return bytes;
    };
    EXPECT_EQ(bytesAfterWriting(u"a"_s, "1", 1s), 1);
    EXPECT_EQ(bytesAfterWriting(u"b"_s, "1", 1s), 2); // within one tick of the disk's clock
    EXPECT_EQ(bytesAfterWriting(u"c"_s, "1", 60s), 3);
    EXPECT_EQ(bytesAfterWriting(u"c"_s, "123", 60s), 5);
    EXPECT_EQ(bytesAfterWriting(u"d"_s, "1", 30s), 6);
}

TEST(ScanContext, followsACheckout)
{
    TestScan desk;
    AgentSession card{.cwd = desk.home + u"/app"_s};
    for (const QString &branch : {u"one"_s, u"two"_s}) {
        desk.write(u"app/.git/HEAD"_s, "ref: refs/heads/" + branch.toUtf8());
        desk.context().readBranch(card);
        EXPECT_EQ(card.gitBranch, branch);
    }
}
