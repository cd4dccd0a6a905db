#include "Platform/Storage/Paths.h"

#include "Support.h"

using namespace Qt::StringLiterals;

TEST(Paths, giveEachFolderOneForm)
{
    const struct { QString path, standardized, parent, last; } cases[] = {
        {u"/a//b/./c/"_s, u"/a/b/c"_s, u"/a//b/."_s, u"c"_s},
        {u"/a/../../b"_s, u"/b"_s, u"/a/../.."_s, u"b"_s},
        {u"~/x"_s, u"/home/wren/x"_s, u"~"_s, u"x"_s},
        {u"~x"_s, u"~x"_s, u""_s, u"~x"_s},
        {u"a/../b"_s, u"a/../b"_s, u"a/.."_s, u"b"_s},
        {u"/a"_s, u"/a"_s, u"/"_s, u"a"_s},
        {u"/"_s, u"/"_s, u"/"_s, u"/"_s},
        {u""_s, u""_s, u""_s, u""_s},
    };
    for (const auto &[path, standardized, parent, last] : cases) {
        EXPECT_EQ(Paths::standardized(path, u"/home/wren"_s), standardized);
        EXPECT_EQ(Paths::parent(path), parent);
        EXPECT_EQ(Paths::lastComponent(path), last);
    }
    EXPECT_TRUE(Paths::isWithin(u"/a/b", u"/a"));
    EXPECT_FALSE(Paths::isWithin(u"/ab", u"/a"));
}
