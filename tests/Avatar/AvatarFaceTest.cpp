#include "Companion/Avatars/AvatarScripts.h"
#include "Voice/Speaking/Lips/SpeechLevelsStore.h"

#include "FakeAvatarPages.h"
#include "ViewStage.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

TEST(AvatarFace, tellsItsPageWhatChangesAndSuspendsItWhenHidden)
{
    ViewStage stage;
    FakeAvatarPages pages;
    QQuickItem &face = stage.show("AvatarFace { width: 100; height: 60; slot: AvatarSlots.AvatarSlot.Hud }");
    FakeAvatarPage &page = pages[AvatarSlot::Hud];
    const auto heard = [&] {
        stage.platform.time().advance(1s);
        return page.heard();
    };
    const QString first = heard();
    EXPECT_TRUE(first.contains("({zoom:1.380,offsetX:0.000,offsetY:0.000,yaw:0.000,pitch:0.000,roll:0.000,compact:true})"_L1));
    EXPECT_TRUE(first.contains(R"("intern":"diduri")"_L1) && first.contains(AvatarScripts::resume()));
    EXPECT_EQ(page.frame(), QRectF(20, 0, 60, 60));

    stage.app.talk()->setStatus(stage.app.talk()->status());
    stage.app.companion()->setAvatarZoom(1);
    EXPECT_EQ(heard(), QString());
    SpeechLevelsStore::shared().setLipSync(0.3F);
    EXPECT_EQ(heard(), AvatarScripts::setLipSync(0.3));
    stage.app.talk()->setStatus(AgentStatus::Thinking);
    EXPECT_TRUE(heard().contains(R"("status":"thinking")"_L1));

    face.setSize({128, 128});
    heard();
    EXPECT_EQ(page.frame(), QRectF(0, 0, 128, 128));
    stage.window.hide();
    EXPECT_EQ(heard(), AvatarScripts::suspend());
    EXPECT_FALSE(page.host());
    pages.pool.setFreeze(AvatarFreezeReason::Hidden, false, AvatarSlot::Hud);
    EXPECT_EQ(heard(), QString());
}

TEST(AvatarFace, showsTheStillUntilThePageHasDrawnAndAgainAfterACrash)
{
    ViewStage stage;
    FakeAvatarPages pages;
    stage.platform.bundle.resourceFolder = QCoreApplication::applicationDirPath() + "/../src"_L1;
    stage.show("AvatarFace { width: 60; height: 60; slot: AvatarSlots.AvatarSlot.Hud }");
    const auto showsStill = [&stage] {
        stage.platform.time().advance(0ms);
        return stage.find("webStill")->isVisible();
    };
    Q_EMIT pages[AvatarSlot::Hud].finished();
    EXPECT_TRUE(showsStill());
    Q_EMIT pages[AvatarSlot::Hud].drewFace();
    EXPECT_TRUE(waitUntil([&] { return !showsStill(); }));
    Q_EMIT pages[AvatarSlot::Hud].terminated();
    EXPECT_TRUE(showsStill());

    stage.app.companion()->applyAvatarModel(u"rud"_s);
    EXPECT_TRUE(showsStill());
    EXPECT_EQ(stage.find("webStill")->property("name"), u"rud-head"_s);
    stage.app.companion()->setAvatarModel(u"user-00000000-0000-4000-8000-000000000000"_s); // which has no still picture
    EXPECT_TRUE(waitUntil([&] { return !showsStill(); }));
}
