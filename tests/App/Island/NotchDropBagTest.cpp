#include "App/Island/NotchDropBag.h"

#include "Platform/Storage/Files.h"

#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;

TEST(NotchDropBag, takesEachExistingPathOnce)
{
    const TestPlatform platform;
    const QString home = platform.folders.home;
    const QDateTime now = platform.clock->now();
    ASSERT_TRUE(Files::replace(home + u"/shots/a.png"_s, "12345"));

    NotchDropBag bag{.note = u"What is this?"_s};
    bag.merge({u"~/gone"_s, u"~/shots/a.png"_s, {}, home + u"/shots/a.png"_s, u"~/shots"_s}, NotchDropBag::Replace::No, home, now);
    ASSERT_EQ(bag.items.size(), 2);
    EXPECT_EQ(bag.items[0], (DroppedItem{bag.items[0].id, home + u"/shots/a.png"_s, u"a.png"_s, false, u"image/png"_s, 5}));
    EXPECT_TRUE(bag.items[1].isDirectory);
    EXPECT_FALSE(bag.items[1].byteSize);

    bag.merge({u"~/shots"_s}, NotchDropBag::Replace::No, home, now.addSecs(1));
    EXPECT_EQ(bag.items.size(), 2);
    EXPECT_EQ(bag.droppedAt, now.addSecs(1));

    bag.merge({}, NotchDropBag::Replace::Yes, home, now);
    EXPECT_TRUE(bag.isEmpty());
    EXPECT_EQ(bag.note, u"What is this?"_s);
}
