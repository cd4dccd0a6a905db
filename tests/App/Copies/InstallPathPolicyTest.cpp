#include "App/Copies/InstallPathPolicy.h"

#include "Support.h"

using namespace Qt::StringLiterals;

TEST(InstallPathPolicy, findsTheBundleThatAPathLiesIn)
{
    const struct { QString path, normal; } cases[] = {
        {u"  /Applications/Brillhaven.app/Contents/MacOS/Brillhaven\n"_s, u"/Applications/Brillhaven.app"_s},
        {u"/a/Outer.app/Helpers/Inner.app/"_s, u"/a/Outer.app/Helpers/Inner.app"_s},
        {u"/a/./b/../Brillhaven/"_s, u"/a/Brillhaven"_s},
        {u"/a/.app/b.APP/c"_s, u"/a/.app/b.APP/c"_s},
        {u" \n"_s, {}},
    };
    for (const auto &[path, normal] : cases)
        EXPECT_EQ(InstallPathPolicy::normalize(path), normal);
}

TEST(InstallPathPolicy, theFirstRuleThatFitsNamesTheKind)
{
    using enum InstallPathKind;
    const struct { QString path; InstallPathKind kind; } cases[] = {
        {u"/applications/BRILLHAVEN.APP"_s, PreferredApplications},
        {u"/Applications/dist/Other.app"_s, PreferredApplications},
        {u"/Applications/Brillhaven"_s, Unpackaged},
        {u"/home/wren/Applications Old/.build/Brillhaven.app"_s, UserApplications},
        {u"/home/wren/DerivedData/.build/Brillhaven"_s, DerivedData},
        {u"/x/Build/Products/Debug/Brillhaven.app"_s, DerivedData},
        {u"/x/checkouts/dist/Brillhaven.app"_s, SwiftBuild},
        {u"/x/.build/Brillhaven"_s, SwiftBuild},
        {u"/home/wren/src/b/dist/Brillhaven.app"_s, DistCopy},
        {u"/x/dist/Brillhaven"_s, Unpackaged},
        {u"/Volumes/Disk/Brillhaven.app"_s, OtherApp},
        {{}, Unpackaged},
    };
    for (const auto &[path, kind] : cases)
        EXPECT_EQ(InstallPathPolicy::kind(path, u"/home/wren/"_s), kind) << path.toStdString();
}
