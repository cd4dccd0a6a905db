#include "Sessions/Projects/ProjectFolders.h"

#include "Support.h"
#include "TestScan.h"

using namespace Qt::StringLiterals;
using namespace ProjectFolders;

TEST(ProjectFolders, findsAProjectThatHasMoved)
{
    TestScan desk;
    for (const QString &folder : {u"Desktop/PROJECTS/shop"_s, u"Projects/shop"_s, u"Documents/clients/app"_s,
                                  u"Desktop/.hidden/secret"_s, u"code/src"_s})
        desk.write(folder + u"/README"_s, "");
    const struct { QString path, hint, found; } cases[] = {
        {u"~/Projects/shop/README "_s, {}, u"/Projects/shop/README"_s},
        {u"/old/shop"_s, {}, u"/Desktop/PROJECTS/shop"_s},
        {u"/old/shop"_s, u"app"_s, u"/Documents/clients/app"_s},
        {u"/old/secret"_s, {}, {}},
        {u"/old/shop"_s, u"src"_s, {}},
        {u"/old/.."_s, {}, {}},
    };
    for (const auto &[path, hint, found] : cases)
        EXPECT_EQ(resolveExistingProjectPath(path, hint, desk.home).value_or(desk.home), desk.home + found);

    EXPECT_EQ(projectNamed(u".."_s, desk.home), std::nullopt) << "It would be the home folder";
}
