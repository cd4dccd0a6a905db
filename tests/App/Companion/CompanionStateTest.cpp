#include "App/Companion/CompanionState.h"

#include "App/AppState.h"
#include "App/Island/IslandState.h"
#include "App/Talk/TalkState.h"
#include "Platform/Storage/JsonFile.h"
#include "Settings/AvatarSettings.h"
#include "Settings/Avatars/CustomAvatarStore.h"

#include "App/Activity/ActivityState.h"
#include "Support.h"
#include "TestPlatform.h"

#include <QDir>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using enum CompanionState::FramingSurface;
using enum CompanionState::Framing;

namespace {

struct Companion : testing::Test
{
    TestPlatform platform;
    AppState app;
    CompanionState &companion = *app.companion();
    TalkState &talk = *app.talk();
};

} // namespace

TEST_F(Companion, framingIsClampedAndStoredForEachSurfaceWhenTheDragPauses)
{
    companion.applyFraming(Island, Zoom, 3);
    companion.applyFraming(Hud, Yaw, 0.1);
    companion.applyFraming(Hud, Yaw, 0.103);
    platform.time().advance(219ms);
    EXPECT_EQ(BrillhavenSettings::avatarZoom(), 1.35);
    platform.time().advance(1ms);
    EXPECT_EQ(companion.avatarZoom(), 1.9);
    EXPECT_EQ(BrillhavenSettings::avatarZoom(), 1.9);
    EXPECT_EQ(BrillhavenSettings::hudAvatarYaw(), 0.1);

    companion.applyFraming(Hud, Roll, -5);
    companion.resetAvatarFraming();
    platform.time().advance(220ms);
    EXPECT_EQ(companion.avatarZoom(), 1.35);
    EXPECT_EQ(BrillhavenSettings::hudAvatarRoll(), -0.9);

    companion.applyHudHeadDiameter(20);
    EXPECT_EQ(app.activity()->statusMessage(), u"HUD size 40pt"_s);
}

TEST_F(Companion, aCelebrationEndsByItselfOrByForce)
{
    talk.setAvatarAnim(u"celebrate#123"_s);
    const QString celebration = talk.avatarAnim();
    EXPECT_TRUE(app.island()->isExpanded());
    platform.time().advance(4799ms);
    talk.setAvatarAnim(u"thinking"_s);
    talk.setAvatarAnim(u"celebrate"_s, Force::Yes);
    EXPECT_EQ(talk.avatarAnim(), celebration);
    platform.time().advance(1ms);
    EXPECT_EQ(talk.avatarAnim(), u"idle_loop"_s);

    talk.setAvatarAnim(u"celebrate"_s);
    talk.setAvatarAnim(u"waving"_s, Force::Yes);
    const QString wave = "waving#"_L1 + QString::number(platform.time().now().toMSecsSinceEpoch());
    platform.time().advance(5s);
    EXPECT_EQ(talk.avatarAnim(), wave);
}

TEST_F(Companion, aNameIsNeitherEmptyNorEndless)
{
    companion.applyCompanionName(QString(40, u'a'));
    EXPECT_EQ(companion.companionName().size(), 32);
    companion.applyCompanionName(u" \n"_s);
    EXPECT_EQ(app.activity()->statusMessage(), u"Name → Ilvane"_s);
}

TEST(CompanionState, saysWhetherAnImportedModelWasRemoved)
{
    TestPlatform platform;
    const QString root = CustomAvatarStore::defaultRoot(), index = root + "/avatars.json"_L1;
    const CustomAvatar avatar{u"3f2b8c1e-5d4a-4b6c-9e7f-0a1b2c3d4e5f"_s, u"Mira"_s, 1, platform.time().now()};
    const QString model = root + u'/' + avatar.id + ".vrm"_L1;
    ASSERT_TRUE(JsonFile::save(index, QList{avatar}) && Files::replace(model, "x"));
    AppState app;
    CompanionState &companion = *app.companion();
    companion.applyAvatarModel("user-"_L1 + avatar.id);
    ASSERT_EQ(companion.avatarModel(), "user-"_L1 + avatar.id);

    ASSERT_TRUE(QDir().rename(root, root + u'2') && Files::replace(root, "no folder"));
    companion.removeCustomAvatar(avatar);
    EXPECT_TRUE(waitUntil([&] { return companion.customAvatarImportMessage() == u"Couldn't remove Mira."_s; }));

    ASSERT_TRUE(QFile::remove(root) && QDir().rename(root + u'2', root));
    companion.removeCustomAvatar(avatar);
    EXPECT_TRUE(waitUntil([&] { return companion.customAvatarImportMessage() == u"Removed Mira."_s; }));
    EXPECT_EQ(companion.avatarModel(), u"diduri"_s);
    EXPECT_FALSE(QFile::exists(model));
}
