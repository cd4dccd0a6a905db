#include "Platform/Storage/BackgroundWriter.h"

#include <QSemaphore>

#include <gtest/gtest.h>

TEST(BackgroundWriter, skipsWhatIsOutdatedAndEndsWithTheNewest)
{
    QSemaphore hasBegun, mayEnd;
    std::vector<int> written;
    {
        BackgroundWriter writer;
        writer.submit([&] {
            hasBegun.release();
            mayEnd.acquire();
            written.push_back(1);
        });
        hasBegun.acquire();
        for (const int version : {2, 3, 4})
            writer.submit([&written, version] { written.push_back(version); });
        mayEnd.release();
    }
    EXPECT_EQ(written, (std::vector{1, 4}));
}
