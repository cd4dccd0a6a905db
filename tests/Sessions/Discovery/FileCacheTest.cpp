#include "Sessions/Discovery/FileCache.h"

#include "Support.h"
#include "TestScan.h"

using namespace Qt::StringLiterals;

TEST(FileCache, missesNothingThatIsWrittenWhileItReads)
{
    TestScan desk;
    const QString path = desk.write(u"t"_s, "one");
    FileCache<QByteArray> cache;
    int reads = 0;
    const auto read = [&](const QString &) {
        const QByteArray content = Files::lastBytes(path, 100);
        if (++reads == 1)
            desk.write(u"t"_s, "two"); // of the same size and time
        return content;
    };
    EXPECT_EQ(cache.get(path, read), "one");
    EXPECT_EQ(cache.get(path, read), "two");
    EXPECT_EQ(cache.get(path, read), "two");
    EXPECT_EQ(reads, 2);
}

TEST(BoundedCache, dropsHalfWhenFull)
{
    BoundedCache<int> cache(80);
    for (int number = 0; number <= 80; ++number)
        cache.store(QString::number(number), number);
    int kept = 0;
    for (int number = 0; number <= 80; ++number)
        kept += cache.find(QString::number(number)) == number;
    EXPECT_EQ(kept, 41);
}
