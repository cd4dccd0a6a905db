#include "Avatar/MascotView.h"

#include "App/Companion/CompanionState.h"
#include "App/Talk/TalkState.h"
#include "Platform/Facilities/ReducedMotion.h"
#include "Voice/Speaking/Lips/SpeechLevelsStore.h"

#include "ViewStage.h"

using namespace std::chrono_literals;
using CompanionLookPolicy::Anchor;

namespace {

struct MascotStage : ViewStage
{
    MascotView &mascot = static_cast<MascotView &>(
        show("LiveMascotView { width: 100; height: 100; lookRole: CompanionLookPolicy.Anchor.Hud }"));

    /// Each lasts 64 ms of the test's clock.
    void playFrames(int count)
    {
        auto *timer = mascot.findChild<QTimer *>();
        for (; count > 0 && timer->isActive(); --count) {
            platform.time().advance(64ms);
            QMetaObject::invokeMethod(timer, "timeout");
        }
    }
    bool hasInkAt(int x, int y) { return picture().pixelColor(x, y).lightness() < 100; }
};

} // namespace

TEST(MascotView, followsThePointerAndThenRests)
{
    MascotStage stage;
    stage.app.talk()->setStatus(AgentStatus::Idle);
    stage.playFrames(160);
    EXPECT_TRUE(stage.hasInkAt(41, 37));
    EXPECT_FALSE(stage.mascot.isDrawingFrames());
    MascotLookStore::shared().update(Anchor::Island, {1, 0});
    stage.app.talk()->setStatus(stage.app.talk()->status());
    EXPECT_FALSE(stage.mascot.isDrawingFrames());

    MascotLookStore::shared().update(Anchor::Hud, {1, 0});
    stage.playFrames(160);
    EXPECT_FALSE(stage.mascot.isDrawingFrames());
    EXPECT_FALSE(stage.hasInkAt(41, 37));
    EXPECT_TRUE(stage.hasInkAt(62, 37));
}

TEST(MascotView, goesOnBlinkingAtRestInAFewFrames)
{
    MascotStage stage;
    stage.app.talk()->setStatus(AgentStatus::Idle);
    stage.playFrames(160);
    ASSERT_FALSE(stage.mascot.isDrawingFrames());
    int frames = 0, closedEyes = 0;
    for (int step = 0; step < 1000; ++step) {
        stage.platform.time().advance(32ms);
        if (!stage.mascot.isDrawingFrames())
            continue;
        ++frames;
        QMetaObject::invokeMethod(stage.mascot.findChild<QTimer *>(), "timeout");
        closedEyes += !stage.hasInkAt(41, 32);
    }
    EXPECT_GE(closedEyes, 6);
    EXPECT_LT(frames, 400);
}

TEST(MascotView, movesItsLipsWhileItIsSeenToSpeak)
{
    MascotStage stage;
    stage.app.companion()->setMascotAppearance({.showsMouth = true});
    stage.app.talk()->setStatus(AgentStatus::Speaking);
    stage.playFrames(160);
    EXPECT_FALSE(stage.hasInkAt(50, 69));
    SpeechLevelsStore::shared().setLipSync(1);
    stage.playFrames(1);
    EXPECT_TRUE(stage.hasInkAt(50, 69));

    stage.window.hide();
    EXPECT_FALSE(stage.mascot.isDrawingFrames());
    stage.window.show();
    EXPECT_TRUE(stage.mascot.isDrawingFrames());
    for (const bool isReduced : {true, false}) {
        ReducedMotion::shared().setIsOn(isReduced);
        EXPECT_NE(stage.mascot.isDrawingFrames(), isReduced);
    }
    stage.app.companion()->setMascotAppearance({.animationEnabled = false, .showsMouth = true});
    EXPECT_FALSE(stage.mascot.isDrawingFrames());
    EXPECT_FALSE(stage.hasInkAt(50, 69));
}
