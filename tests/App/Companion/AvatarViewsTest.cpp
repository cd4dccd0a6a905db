#include "App/Companion/AvatarViews.h"

#include "App/AppState.h"
#include "App/Companion/CompanionLookTracker.h"
#include "App/Companion/CompanionState.h"
#include "App/Island/IslandState.h"
#include "Companion/Avatars/MascotLookStore.h"
#include "Island/Panel/IslandPanel.h"
#include "Platform/Storage/Files.h"
#include "Voice/Speaking/Lips/LiveLipSyncBridge.h"

#include "FakeAvatarPages.h"
#include "FakeScreens.h"
#include "Platform/Facilities/Keys.h"
#include "Settings/Avatars/ModelBytes.h"
#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

struct Avatars : testing::Test
{
    TestPlatform platform;
    FakeScreens &screens =
        platform.use<FakeScreens>(platform.screens, QList<Screen>{{{}, {0, 0, 1500, 1000}, {0, 0, 1500, 1000}}});
    struct : IslandPanel
    {
        Frame sharedPanelFrame() const override { return {400, 600, 700, 400}; }
    } panel;
    AppState app;
    CompanionState &companion = *app.companion();
    AvatarViews views{app};
    FakeAvatarPages pages;
    FakeAvatarPage &portrait = pages.thawed(AvatarSlot::Portrait);
    const QPointF face{1016, 880};

    void openIsland()
    {
        Q_EMIT portrait.finished();
        app.island()->setPanel(&panel);
        screens.pointerPlace = face;
        app.island()->setSurface(IslandState::IslandSurface::Expanded);
        platform.time().advance(2s);
        portrait.heard();
    }
    void move(QPointF pointer)
    {
        screens.pointerPlace = pointer;
        Q_EMIT platform.keys->pointerMoved();
    }
};

} // namespace

TEST_F(Avatars, followThePointerInSmallStepsAndThenRest)
{
    openIsland();
    move(face + QPointF(1, 0));
    portrait.heard();
    move(face + QPointF(400, 0)); // too soon after the last move, but not lost
    EXPECT_EQ(portrait.heard(), QString());
    platform.time().advance(28ms);
    EXPECT_TRUE(portrait.heard().contains("{nx:0.13"_L1));
    platform.time().advance(2s);
    EXPECT_TRUE(portrait.heard().section(u'\n', -1).contains(QRegularExpression(u"nx:0.9[89]"_s)));

    screens.pointerPlace = face; // a timer that still ran would notice
    platform.time().advance(2s);
    EXPECT_EQ(portrait.heard(), QString());

    app.island()->setSurface(IslandState::IslandSurface::Collapsed);
    platform.time().advance(0ms);
    EXPECT_TRUE(portrait.heard().endsWith("({nx:0.000,ny:0.350});"_L1));
}

TEST_F(Avatars, holdTheirGazeDuringAThrow)
{
    openIsland();
    views.suspendLookForMotion();
    portrait.heard();
    views.refreshLookTracker();
    move({0, 0});
    platform.time().advance(1s);
    EXPECT_EQ(portrait.heard(), QString());
    views.resumeLookAfterMotion();
    EXPECT_TRUE(portrait.heard().contains("{nx:-0."_L1));

    CompanionLookTracker::shared().pauseTrackingForFaceUser(0ms);
    EXPECT_TRUE(portrait.heard().endsWith("brillhavenLockLookToUser(50);"_L1));
    platform.time().advance(50ms);
    EXPECT_TRUE(portrait.heard().contains("{nx:-0."_L1));
}

TEST_F(Avatars, giveTheMascotItsOwnGaze)
{
    companion.setAvatarStyle(BrillhavenSettings::AvatarStyle::Mascot);
    openIsland();
    move({0, 0});
    const QPointF gaze = MascotLookStore::shared().point();
    EXPECT_NEAR(gaze.x(), -0.75, 0.02);
    EXPECT_NEAR(gaze.y(), 0.65, 0.04);
    EXPECT_EQ(portrait.heard(), QString());
}

TEST_F(Avatars, moveTheirLipsWithTheVoice)
{
    LiveLipSyncBridge::shared().beginSpeech(u"Hello"_s);
    platform.time().advance(50ms);
    LiveLipSyncBridge::shared().pushAudioLevel(0.5F);
    const QString heard = portrait.heard();
    EXPECT_TRUE(heard.contains("('Hello', 1.200)"_L1) && heard.endsWith("brillhavenSetLipSync(0.500);"_L1));
}

TEST_F(Avatars, returnToDiduriWhenAnImportedModelCannotBeShown)
{
    const QString path = platform.folders.home + "/Mira.vrm"_L1;
    ASSERT_TRUE(Files::replace(path, modelBytes()));
    companion.importCustomAvatar(path);
    ASSERT_TRUE(waitUntil([this] { return !companion.customAvatarImporting(); }));
    EXPECT_EQ(companion.customAvatarImportMessage(), u"Imported Mira."_s);

    Q_EMIT pages.pool.unusableModel(companion.avatarModel());
    EXPECT_EQ(companion.avatarModel(), u"diduri"_s);
    EXPECT_EQ(companion.customAvatarImportMessage(), u"Mira couldn't be displayed. Switched to Diduri."_s);
}
