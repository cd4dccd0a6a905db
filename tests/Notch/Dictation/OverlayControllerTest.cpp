#include "Notch/Dictation/OverlayController.h"

#include "Dictation/DictationController.h"
#include "Dictation/DictationSettings.h"

#include "FakeScreens.h"
#include "ViewStage.h"

using namespace Qt::StringLiterals;

TEST(OverlayController, followsTheDictationAndLeavesTheKeysAlone)
{
    ViewStage stage;
    const Frame whole{0, 0, 1000, 800};
    stage.platform.use<FakeScreens>(stage.platform.screens, QList{Screen{{}, whole, whole, 1, 0, {}, {}}});
    stage.show("Item { width: 10; height: 10 }");
    DictationController &dictation = DictationController::shared();
    const OverlayController overlay(dictation, *stage.app.island(), stage.engine);
    dictation.noteOverlayContentChanged();
    EXPECT_FALSE(overlay.window());

    dictation.showOverlay();
    QQuickWindow &window = *overlay.window();
    ASSERT_TRUE(QTest::qWaitForWindowExposed(&window));
    EXPECT_TRUE(stage.window.isActive());
    EXPECT_TRUE(window.flags() & Qt::WindowTransparentForInput);
    EXPECT_EQ(window.geometry(), QRect(350, 31, 300, 30));

    const QString said = u"<b>a long sentence</b> that goes on "_s.repeated(9);
    dictation.setLivePreview(said);
    const auto *line = window.contentItem()->childItems().first()->findChild<QQuickItem *>(u"dictationLine"_s);
    EXPECT_EQ(line->property("text"), said);
    EXPECT_EQ(line->property("lineCount"), 2);
    EXPECT_EQ(window.geometry(), QRect(350, 31, 300, 52));

    dictation.settings().setEnabled(false);
    dictation.showOverlay();
    EXPECT_FALSE(window.isVisible());
}
