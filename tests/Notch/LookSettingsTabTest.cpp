#include "App/Companion/CompanionState.h"
#include "App/Settings/Companion/MascotEditorPage.h"
#include "Settings/AvatarSettings.h"

#include "BackgroundWork.h"
#include "ViewStage.h"

#include <QMimeData>

using namespace Qt::StringLiterals;

TEST(LookSettingsTab, takesANameOfTwoWords)
{
    ViewStage stage;
    stage.show("LookSettingsTab { width: 500 }");
    stage.click("companionName");
    stage.press(Qt::Key_A, Qt::ControlModifier);
    for (const char key : std::string_view("Anna Bell "))
        QTest::keyClick(&stage.window, key);
    EXPECT_EQ(stage.app.companion()->companionName(), u"Anna Bell"_s);
    stage.press(Qt::Key_Return);
    EXPECT_EQ(stage.find("companionName")->property("text").toString(), u"Anna Bell"_s);
}

TEST(LookSettingsTab, storesTheMascotAndSurprisesWithoutTouchingItsSwitches)
{
    ViewStage stage;
    stage.app.companion()->setAvatarStyle(BrillhavenSettings::AvatarStyle::Mascot);
    stage.show("LookSettingsTab { width: 500 }");
    stage.click("mascotShape");
    stage.picture();
    stage.click("entry-ghost");
    EXPECT_EQ(BrillhavenSettings::mascotAppearance(), MascotAppearance{.shape = MascotAppearance::BodyShape::Ghost});

    MascotEditorPage page(stage.app);
    page.setShowsMouth(true);
    for (int round = 0; round < 30; ++round) {
        page.surprise();
        const MascotAppearance look = BrillhavenSettings::mascotAppearance();
        EXPECT_TRUE(look.showsMouth && look.color <= MascotAppearance::Tint::Slate);
    }
    page.reset();
    EXPECT_EQ(stage.app.companion()->mascotAppearance(), MascotAppearance());
}

TEST(LookSettingsTab, choosesAModelAndRemovesAnImportedOne)
{
    ViewStage stage;
    const CustomAvatar avatar{u"3f2b8c1e-5d4a-4b6c-9e7f-0a1b2c3d4e5f"_s, u"Mira"_s, 1, stage.platform.time().now()};
    CompanionState &companion = *stage.app.companion();
    companion.setCustomAvatars({avatar});
    stage.show("VRMModelPicker { width: 500 }");

    const QByteArray chip = "model-user-" + avatar.id.toUtf8();
    stage.click("model-rud");
    EXPECT_EQ(companion.avatarModel(), u"rud"_s);
    stage.click(chip, Qt::RightButton);
    stage.picture();
    stage.click("removeModel");
    EXPECT_TRUE(waitUntil([&] { return companion.customAvatarImportMessage() == u"Removed Mira."_s; }));
    stage.picture();
    EXPECT_FALSE(stage.find(chip));
}

TEST(LookSettingsTab, importsOnlyADroppedVrmFile)
{
    ViewStage stage;
    stage.show("VRMModelPicker { width: 500 }");
    const auto drop = [&stage](const QList<QUrl> &urls) {
        QMimeData data;
        data.setUrls(urls);
        QDragEnterEvent enter({20, 12}, Qt::CopyAction, &data, Qt::LeftButton, {});
        QDropEvent release({20, 12}, Qt::CopyAction, &data, Qt::LeftButton, {});
        QCoreApplication::sendEvent(&stage.window, &enter);
        QCoreApplication::sendEvent(&stage.window, &release);
        return stage.app.companion()->customAvatarImporting();
    };
    EXPECT_FALSE(drop({QUrl(u"https://example.com/a.vrm"_s)}));
    EXPECT_FALSE(drop({QUrl(u"file:///a.glb"_s), QUrl(u"file:///a.vrm"_s)}));
    EXPECT_EQ(stage.app.companion()->customAvatarImportMessage(), u"Choose a .vrm file."_s);
    EXPECT_TRUE(drop({QUrl(u"file:///a.VRM"_s)}));
    finishBackgroundWork(stage.app);
}
