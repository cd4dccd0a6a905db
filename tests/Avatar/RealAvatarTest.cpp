#include "Avatar/AvatarStage.h"
#include "Companion/Avatars/VideoAvatarCatalog.h"
#include "Companion/Avatars/VideoAvatarDirector.h"
#include "Platform/Storage/Files.h"
#include "Settings/AvatarSettings.h"
#include "WebEngine/HiddenPage.h"

#include "DesktopTest.h"
#include "Settings/Avatars/ModelBytes.h"
#include "TestServer.h"
#include "ViewStage.h"

#include <csignal>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

/// Engine and player need OpenGL.
using RealAvatar = DesktopTest;

struct FaceStage : ViewStage
{
    CompanionState &companion = *app.companion();
    AvatarStage avatars{app, engine, nullptr};
    QQuickItem *face = nullptr;

    void showFace()
    {
        platform.bundle.resourceFolder = QCoreApplication::applicationDirPath() + "/../src"_L1;
        window.setColor(Qt::blue);
        face = &show("AvatarFace { width: 200; height: 200; slot: AvatarSlots.AvatarSlot.Hud }");
    }

    template<typename Condition>
    bool becomes(Condition condition)
    {
        return waitUntil([&] {
            platform.time().advance(10ms);
            QTest::qWait(30);
            return condition();
        });
    }

    bool showsSkin(QColor skin)
    {
        return becomes([&] {
            if (face->findChild<QQuickItem *>(u"webStill"_s)->isVisible())
                return false;
            const QColor seen = picture().pixelColor(100, 124);
            return qAbs(seen.red() - skin.red()) + qAbs(seen.green() - skin.green()) + qAbs(seen.blue() - skin.blue()) < 30;
        });
    }
};

constexpr QColor diduri(0xff, 0xe4, 0xd2), rud(0xd9, 0xa0, 0x77);

} // namespace

TEST_F(RealAvatar, returnsAfterItsRendererWasKilled)
{
    if (ranOnDisplay())
        return;
    FaceStage stage;
    stage.showFace();
    ASSERT_TRUE(stage.showsSkin(diduri));
    stage.savePicture(u"avatar-diduri"_s);

    const QQuickItem *view = stage.find("avatarPage");
    const auto renderer = [view] { return view->property("renderProcessPid").toInt(); };
    const int killed = renderer();
    ASSERT_GT(killed, 0);
    kill(killed, SIGKILL);
    stage.companion.applyAvatarModel(u"rud"_s);
    EXPECT_TRUE(stage.showsSkin(rud));
    EXPECT_NE(renderer(), killed);
    EXPECT_EQ(stage.picture().pixelColor(2, 197), QColor(Qt::blue));
    stage.savePicture(u"avatar-rud"_s);

    // A system short of memory ends the renderers of hidden pages first.
    stage.face->setVisible(false);
    ASSERT_TRUE(stage.becomes([view] { return !view->isVisible(); }));
    const int killedUnseen = renderer();
    kill(killedUnseen, SIGKILL);
    ASSERT_TRUE(stage.becomes([&] { return renderer() > 0 && renderer() != killedUnseen; }));
    stage.face->setVisible(true);
    EXPECT_TRUE(stage.showsSkin(rud));
}

TEST_F(RealAvatar, showsAnImportedModelAndDropsOneThatIsEmpty)
{
    if (ranOnDisplay())
        return;
    FaceStage stage;
    stage.showFace();
    stage.companion.importCustomAvatar(stage.platform.bundle.resourceFolder
                                       + "/Brillhaven_Brillhaven.bundle/AvatarWeb/rud.vrm"_L1);
    ASSERT_TRUE(stage.showsSkin(rud));

    const QString empty = stage.platform.folders.home + "/Empty.vrm"_L1;
    ASSERT_TRUE(Files::replace(empty, modelBytes()));
    stage.companion.importCustomAvatar(empty);
    EXPECT_TRUE(stage.showsSkin(diduri));
    EXPECT_EQ(stage.companion.customAvatarImportMessage(), u"Empty couldn't be displayed. Switched to Diduri."_s);
}

TEST_F(RealAvatar, loopsItsClipsAndShowsTheStillForOneThatIsDamaged)
{
    if (ranOnDisplay())
        return;
    FaceStage stage;
    ASSERT_TRUE(Files::replace(stage.platform.folders.home + "/thinking.mp4"_L1, "no film"));
    BrillhavenSettings::videoAvatarDirectory.set(u"~"_s);
    BrillhavenSettings::avatarStyle.set(BrillhavenSettings::AvatarStyle::Video);
    stage.companion.readSettings();
    stage.showFace();
    const auto plays = [&stage] { return !stage.find("still")->isVisible(); };
    ASSERT_TRUE(stage.becomes(plays) && stage.showsSkin(diduri));
    EXPECT_EQ(stage.picture().pixelColor(2, 2), QColor(Qt::blue));
    stage.savePicture(u"avatar-video"_s);

    VideoAvatarDirector &director = VideoAvatarDirector::shared();
    director.setOneShotURL(*VideoAvatarCatalog::url(VideoAvatarPhase::Speaking));
    EXPECT_TRUE(stage.becomes([&] { return director.oneShotURL().isEmpty() && plays(); }));

    stage.app.talk()->setStatus(AgentStatus::Thinking);
    EXPECT_TRUE(stage.becomes([&] { return !plays(); }) && stage.showsSkin(diduri));
    stage.savePicture(u"avatar-still"_s);
}

struct HiddenPageStage : ViewStage
{
    HiddenPageStage() { platform.bundle.resourceFolder = QCoreApplication::applicationDirPath() + "/../src"_L1; }

    QString read(const QUrl &page)
    {
        std::optional<QString> text;
        auto reading = HiddenPage::loadInnerText(&engine, page, {});
        reading.then([&text](const QString &read) { text = read; });
        EXPECT_TRUE(waitUntil([&] {
            platform.time().advance(10ms);
            QTest::qWait(30);
            return text.has_value();
        }));
        return text.value_or(u"nothing"_s);
    }
};

const QUrl harmlessPage(u"data:text/html,Fares"_s);

TEST_F(RealAvatar, hasAnEngineWhoseOtherPagesReachNoServerOfThisMachine)
{
    if (ranOnDisplay())
        return;
    HiddenPageStage stage;
    TestServer neighbour("200 OK", "its secret");
    for (const auto host : {"http://127.0.0.1"_L1, "https://[::ffff:7f00:1]"_L1, "https://localhost"_L1})
        EXPECT_EQ(stage.read(QUrl(u"%1:%2/"_s.arg(host).arg(neighbour.server().serverPort()))), QString());
    EXPECT_TRUE(neighbour.requests().isEmpty());
    EXPECT_EQ(stage.read(harmlessPage), geteuid() == 0 ? QString() : u"Fares"_s);
}

TEST_F(RealAvatar, hasAnEngineThatOpensNoPageAsRoot)
{
    if (QProcess::execute(u"unshare"_s, {u"--map-root-user"_s, u"true"_s}) != 0)
        GTEST_SKIP() << "nobody becomes root here";
    if (ranOnDisplay({u"unshare"_s, u"--map-root-user"_s}))
        return;
    EXPECT_EQ(HiddenPageStage().read(harmlessPage), QString());
}
