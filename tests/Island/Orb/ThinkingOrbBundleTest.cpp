#include "Island/Orb/ThinkingOrbBundle.h"

#include "Support.h"

#include <QDir>
#include <QTemporaryDir>

using namespace Qt::StringLiterals;

TEST(ThinkingOrbBundle, prefersTheResourceBundleToTheProgramsOwnFolders)
{
    const QTemporaryDir place;
    const Bundle main{.path = place.path(), .resourceFolder = place.filePath(u"own"_s)};
    const Bundle resources{.resourceFolder = place.filePath(u"bundle"_s)};
    EXPECT_FALSE(ThinkingOrbBundle::pageURL(main, std::nullopt));

    for (const QString &folder : {u"Contents/MacOS/Brillhaven_Brillhaven.bundle/Resources"_s, u"own"_s, u"bundle"_s}) {
        QFile page(place.filePath(folder + "/ThinkingOrbs/index.html"_L1));
        ASSERT_TRUE(QDir().mkpath(QFileInfo(page).path()) && page.open(QIODevice::WriteOnly));
        EXPECT_EQ(ThinkingOrbBundle::pageURL(main, resources), QUrl::fromLocalFile(page.fileName()));
    }
}
