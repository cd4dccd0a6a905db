#include "Platform/Storage/BrillhavenResourceBundle.h"

#include "Support.h"
#include "TestPlatform.h"

#include <QDir>
#include <QFile>

using namespace BrillhavenResourceBundle;
using namespace Qt::StringLiterals;

struct BrillhavenResourceBundleTest : testing::Test
{
    TestPlatform platform;
    const QDir place{platform.folders.home};
    const QString name = u"/Brillhaven_Brillhaven.bundle"_s;

    BrillhavenResourceBundleTest()
    {
        platform.bundle.path = place.filePath(u"App"_s);
        platform.bundle.executable = place.filePath(u"App/Contents/MacOS/Brillhaven"_s);
        platform.bundle.resourceFolder = place.filePath(u"App/Contents/Resources"_s);
        place.mkpath(u"App/Contents/Resources"_s);
    }

    /// Where the running program finds its files, below the test's folder.
    QString found() const
    {
        const auto bundle = locate(platform.bundle);
        return bundle ? place.relativeFilePath(bundle->resourceFolder) : QString();
    }
};

TEST_F(BrillhavenResourceBundleTest, triesEachPlaceOnce)
{
    const auto paths = [](const Bundle &bundle) {
        QStringList paths;
        for (const QUrl &url : candidateURLs(bundle))
            paths << url.toLocalFile();
        return paths;
    };
    const Bundle plain{.path = u"/other"_s, .executable = u"/opt/b/Brillhaven"_s, .resourceFolder = u"/opt/b/."_s};
    EXPECT_EQ(paths(plain), (QStringList{u"/opt/b/."_s + name, u"/other/Contents/MacOS"_s + name, u"/other"_s + name}));
    EXPECT_EQ(paths({.path = u"/other"_s}), (QStringList{u"/other/Contents/MacOS"_s + name, u"/other"_s + name}));
}

TEST_F(BrillhavenResourceBundleTest, skipsAFileOfThatName)
{
    QFile file(platform.bundle.resourceFolder + name);
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    place.mkpath(u"App/Contents/MacOS"_s + name);
    EXPECT_EQ(found(), u"App/Contents/MacOS"_s + name);
}

TEST_F(BrillhavenResourceBundleTest, looksOnceForTheRunningProgramAndEachTimeForOthers)
{
    const Bundle other{.path = place.filePath(u"Other"_s)};
    testing::internal::CaptureStdout();
    EXPECT_EQ(found(), QString());
    EXPECT_FALSE(locate(other));
    place.mkpath(u"App"_s + name);
    place.mkpath(u"Other"_s + name);
    EXPECT_EQ(found(), QString());
    EXPECT_TRUE(locate(other));
    EXPECT_EQ(testing::internal::GetCapturedStdout(),
              "[Brillhaven] Brillhaven_Brillhaven.bundle was not found. Bundled files are skipped.\n");
}
