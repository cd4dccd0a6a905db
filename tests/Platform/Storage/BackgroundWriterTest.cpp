#include "Platform/Storage/BackgroundWriter.h"

#include "Platform/Storage/StorageNews.h"

#include "Support.h"

#include <QSemaphore>

using namespace Qt::StringLiterals;

TEST(BackgroundWriter, skipsWhatIsOutdatedAndEndsWithTheNewest)
{
    QSemaphore hasBegun, mayEnd;
    std::vector<int> written;
    {
        BackgroundWriter writer(u"Timers"_s);
        writer.submit([&] {
            hasBegun.release();
            mayEnd.acquire();
            written.push_back(1);
            return std::monostate();
        });
        hasBegun.acquire();
        for (const int version : {2, 3, 4}) {
            writer.submit([&written, version] {
                written.push_back(version);
                return std::monostate();
            });
        }
        mayEnd.release();
    }
    EXPECT_EQ(written, (std::vector{1, 4}));
}

TEST(BackgroundWriter, saysWhatCannotBeSavedAndTriesAgainAlsoAtTheEnd)
{
    QStringList told;
    QObject reader;
    StorageNews::listen(&reader, [&told](const QString &sentence, StorageNews::News) { told << sentence; });

    std::atomic_bool isFull = true;
    QStringList disk;
    const auto save = [&](const QString &text) {
        return [&, text]() -> Result<std::monostate, FileError> {
            if (isFull)
                return FileError{u"No space left."_s};
            disk << text;
            return std::monostate();
        };
    };
    {
        BackgroundWriter writer(u"Timers"_s);
        writer.submit(save(u"old"_s));
        writer.flush();
        isFull = false;
        writer.flush();
        EXPECT_EQ(disk, QStringList{u"old"_s});
        isFull = true;
        writer.submit(save(u"new"_s));
        writer.flush();
        isFull = false;
    }
    EXPECT_EQ(disk, (QStringList{u"old"_s, u"new"_s}));
    EXPECT_TRUE(waitUntil([&] { return told.contains(u"Timers are saved now."_s); }));
    EXPECT_EQ(told.value(0), u"Timers are not saved yet: No space left."_s);
}
