#include "Notch/Dictation/OverlayController.h"

#include "Dictation/DictationController.h"
#include "Dictation/DictationSettings.h"
#include "Notch/Dictation/DictationBulgeView.h"

#include "FakeScreens.h"
#include "TestVariable.h"
#include "ViewStage.h"

using namespace Qt::StringLiterals;

TEST(OverlayController, followsTheDictationAndLeavesTheKeysAlone)
{
    ViewStage stage;
    const Frame whole{0, 0, 1000, 800};
    stage.platform.use<FakeScreens>(stage.platform.screens, QList{Screen{{}, whole, whole, 1, 0, {}, {}}});
    DictationController &dictation = DictationController::shared();
    const OverlayController overlay(dictation, *stage.app.island());
    dictation.noteOverlayContentChanged();
    EXPECT_FALSE(overlay.window());

    dictation.showOverlay();
    DictationBulgeView &window = *overlay.window();
    ASSERT_TRUE(waitUntil([&] { return window.isExposed(); }));
    EXPECT_TRUE(window.flags().testFlags(Qt::WindowTransparentForInput | Qt::WindowDoesNotAcceptFocus));
    EXPECT_EQ(window.geometry(), QRect(350, 31, 300, 30));

    dictation.setLivePreview(u"Dear Jo,\n"_s + u"a sentence that goes on "_s.repeated(99));
    EXPECT_EQ(window.lines().value(0), u"Dear Jo,"_s);
    EXPECT_TRUE(window.lines().value(1).endsWith(u'…'));
    EXPECT_EQ(window.geometry(), QRect(350, 31, 300, 52));

    dictation.settings().setEnabled(false);
    dictation.showOverlay();
    EXPECT_FALSE(window.isVisible());
}

TEST(OverlayController, onWaylandItLeavesThePointersWay)
{
    const TestVariable wayland("WAYLAND_DISPLAY", "wayland-0");
    ViewStage stage;
    const Frame whole{0, 0, 1000, 800};
    stage.platform.use<FakeScreens>(stage.platform.screens, QList{Screen{{}, whole, whole, 1, 0, {}, {}}});
    DictationController &dictation = DictationController::shared();
    const OverlayController overlay(dictation, *stage.app.island());
    dictation.showOverlay();
    DictationBulgeView &window = *overlay.window();
    const auto comeToIt = [&window] {
        QEnterEvent enter({5, 5}, {5, 5}, window.geometry().topLeft() + QPointF(5, 5));
        QCoreApplication::sendEvent(&window, &enter);
    };
    EXPECT_FALSE(window.flags().testFlag(Qt::WindowTransparentForInput)); // such a window never hears of the pointer
    EXPECT_EQ(window.y(), 31);
    comeToIt();
    EXPECT_EQ(window.y(), 752);
    comeToIt();
    EXPECT_EQ(window.y(), 31);
}
