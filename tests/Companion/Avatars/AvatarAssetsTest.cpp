#include "Companion/Avatars/AvatarAssets.h"

#include "Companion/Avatars/VideoAvatarCatalog.h"
#include "Platform/Storage/Files.h"
#include "Settings/AvatarSettings.h"

#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;

TEST(AvatarAssets, neverLeadOutOfTheirFolder)
{
    const TestPlatform platform;
    const QString root = platform.folders.home + "/web"_L1;
    ASSERT_TRUE(Files::replace(root + "/a/page.js"_L1, "") && Files::replace(root + "-secret"_L1, ""));
    ASSERT_TRUE(QFile::link(root + "-secret"_L1, root + "/link"_L1));
    const auto isServed = [&root](const char *address) {
        return AvatarAssets::resolve(QUrl(QLatin1String(address)), root).has_value();
    };
    EXPECT_TRUE(isServed("brillhaven-avatar://bundle//a/page.js"));
    for (const char *address :
         {"brillhaven-avatar://bundle/", "brillhaven-avatar://bundle/a", "brillhaven-avatar://bundle/link",
          "brillhaven-avatar://bundle/%2e%2e/web-secret", "brillhaven-avatar://bundle/a%2f..%2fa/page.js",
          "brillhaven-avatar://bundle/a/page.js%00.png", "brillhaven-avatar://other/a/page.js", "http://bundle/a/page.js"})
        EXPECT_FALSE(isServed(address)) << address;

    const QString id = u"3f2b8c1e-5d4a-4b6c-9e7f-0a1b2c3d4e5f"_s;
    const QString address = u"brillhaven-avatar://bundle/user-avatars/%1.vrm"_s;
    EXPECT_EQ(AvatarAssets::userAvatarUUID(QUrl(address.arg(id))), id);
    EXPECT_FALSE(AvatarAssets::userAvatarUUID(QUrl(address.arg("../"_L1 + id))));
}

TEST(VideoAvatarCatalog, takesTheUsersClipsFirstAndLetsOneStandInForAnother)
{
    using enum VideoAvatarPhase;
    TestPlatform platform;
    const auto add = [&platform](const QString &name) {
        EXPECT_TRUE(Files::replace(platform.folders.home + name, ""));
        return QUrl::fromLocalFile(platform.folders.home + name);
    };
    platform.bundle.resourceFolder = platform.folders.home;
    BrillhavenSettings::videoAvatarDirectory.set(u" ~/clips\n"_s);

    const QUrl thinking = add(u"/clips/thinking.mov"_s);
    EXPECT_FALSE(VideoAvatarCatalog::isAvailable());
    EXPECT_EQ(VideoAvatarCatalog::loop(Speaking), std::nullopt);

    add(u"/AvatarVideo/meadow-original/thinking.mp4"_s);
    const QUrl speaking = add(u"/AvatarVideo/meadow-original/speaking.mp4"_s);
    EXPECT_TRUE(VideoAvatarCatalog::isAvailable());
    EXPECT_EQ(VideoAvatarCatalog::loop(Thinking), thinking);
    EXPECT_EQ(VideoAvatarCatalog::loop(Standby), speaking);
}
