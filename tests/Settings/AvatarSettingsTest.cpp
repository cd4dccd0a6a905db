#include "Platform/Storage/Files.h"
#include "Settings/AvatarSettings.h"
#include "Settings/Avatars/CustomAvatarStore.h"

#include "Settings/SettingsTest.h"

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;

class AvatarSettings : public SettingsTest
{
protected:
    void migrate()
    {
        migrateAvatarFramingDefaultsIfNeeded();
        migrateHudFramingFromIslandIfNeeded();
        migrateLegacyCrittersAvatarToVrmIfNeeded(store);
        migrateAvatarFramingCenteredV3IfNeeded(store);
    }
};

TEST_F(AvatarSettings, resetOnlyAFramingThatNobodyChose)
{
    const struct { NumberSetting setting; double before, after; } cases[] = {
        {avatarZoom, 1.0, 1.35},     {avatarZoom, 1.6, 1.35},     {avatarZoom, 1.29, 1.35},    {avatarZoom, 1.2, 1.2},
        {avatarOffsetY, 0.11, 0.08}, {avatarOffsetY, 0.14, 0.14}, {avatarOffsetY, 0.02, 0.02}, {avatarOffsetY, 0, 0.08},
        {avatarOffsetX, -0.02, 0},   {avatarOffsetX, 0.03, 0.03},
    };
    for (const auto &[setting, before, after] : cases) {
        for (const auto &entry : store.entries())
            store.set(entry.first, {});
        setting.set(before);
        migrate();
        EXPECT_EQ(setting(), after) << before;

        setting.set(before);
        migrate();
        EXPECT_EQ(setting(), before) << "at the next launch";
    }
}

TEST_F(AvatarSettings, beginTheCompanionWithTheIslandsFraming)
{
    avatarYaw.set(0.5);
    avatarRoll.set(0.5);
    hudAvatarRoll.set(-0.25);
    migrate();
    EXPECT_EQ(hudAvatarZoom(), 1.35);
    EXPECT_EQ(hudAvatarOffsetY(), 0.08);
    EXPECT_EQ(hudAvatarYaw(), 0.5);
    EXPECT_EQ(hudAvatarRoll(), -0.25);

    store.set(hudAvatarZoom.key, {});
    migrate();
    EXPECT_EQ(hudAvatarZoom(), 1.38);
}

TEST_F(AvatarSettings, replaceTheRetiredStyle)
{
    store.set(avatarStyle.key, u"critters"_s);
    store.set(avatarModel.key, u"fox"_s);
    migrate();
    EXPECT_EQ(store.text(avatarStyle.key), u"vrm"_s);
    EXPECT_EQ(store.text(avatarModel.key), u"diduri"_s);
}

TEST_F(AvatarSettings, nameOnlyModelsThatExist)
{
    const QString root = CustomAvatarStore::defaultRoot();
    const QString imported = u"0a0a0a0a-0000-4000-8000-000000000001"_s;
    const QString deleted = u"0a0a0a0a-0000-4000-8000-000000000002"_s;
    const QString outside = u"../outside"_s;
    const QString entry = uR"({"id":"%1","name":"Mine","bytes":1,"addedAt":0})"_s;
    const QString index = u"[%1,%1,%2,%3]"_s.arg(entry.arg(imported), entry.arg(deleted), entry.arg(outside));
    ASSERT_TRUE(Files::replace(root + u"/avatars.json"_s, index.toUtf8()));
    for (const QString &id : {imported, outside})
        ASSERT_TRUE(Files::replace(u"%1/%2.vrm"_s.arg(root, id), "model"));

    EXPECT_EQ(CustomAvatarStore::shared().list().size(), 1);
    expectReads(avatarModel, {
        {{}, u"diduri"_s},
        {u"Albert"_s, u"rud"_s},
        {u"user-"_s + imported, u"user-"_s + imported},
        {u"user-"_s + imported.toUpper(), u"diduri"_s},
        {u"user-"_s + deleted, u"diduri"_s},
    });
    avatarModel.set(u"RUD"_s);
    EXPECT_EQ(store.text(avatarModel.key), u"rud"_s);
}

TEST_F(AvatarSettings, readTheMascotWholeOrNotAtAll)
{
    MascotAppearance star{MascotAppearance::BodyShape::Star, MascotAppearance::Expression::Wink, MascotAppearance::Tint::Rose, false, false};
    expectReads(mascotAppearance, {
        {QByteArray(R"({"shape":"star","expression":"wink","color":"rose","animationEnabled":false})"), star},
        {QByteArray(R"({"shape":"star","expression":"wink","color":"teal","animationEnabled":false})"), {}},
        {QByteArray(R"({"shape":"star","expression":"wink","color":"rose"})"), {}},
    });
    star.showsMouth = true;
    mascotAppearance.set(star);
    EXPECT_EQ(mascotAppearance(), star);
}
