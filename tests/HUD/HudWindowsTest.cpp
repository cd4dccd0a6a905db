#include "HUD/HudWindows.h"

#include "HUD/HudWindow.h"
#include "Platform/KeyFocus.h"
#include "Settings/CompanionSettings.h"

#include "FakeKeys.h"
#include "FakeScreens.h"
#include "FakeWindows.h"
#include "TestVariable.h"
#include "ViewStage.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

struct HudWindowsTest : testing::Test
{
    ViewStage stage;
    FakeKeys &keys = FakeKeys::installIn(stage.platform);
    CompanionHudController &hud = *stage.app.companion()->hud();
    FakeWindows &desktop = stage.platform.use<FakeWindows>(stage.platform.windows);
    std::optional<HudWindows> windows;

    HudWindowsTest()
    {
        const Frame whole{0, 0, 800, 600};
        stage.platform.use<FakeScreens>(stage.platform.screens, QList{Screen{.frame = whole, .visibleFrame = whole}});
        BrillhavenSettings::showFloatingVessa.set(true);
        BrillhavenSettings::hudHeadOrigin.set(QPointF(728, 96));
        windows.emplace(hud, stage.engine);
        hud.attach();
        stage.platform.time().advance(100ms);
    }
    ~HudWindowsTest() override { hud.shutdown(); }

    HudWindow &head() { return *windows->head(); }
    HudWindow &bubble() { return *windows->bubble(); }
    QPoint forehead() { return {head().width() / 2, head().height() / 2 - 12}; }

    void clickHead()
    {
        QTest::mouseClick(&head(), Qt::LeftButton, {}, forehead());
        ASSERT_TRUE(waitUntil([this] { return bubble().isActive(); }));
    }

    void scroll(QPoint angle)
    {
        QWheelEvent event(forehead(), head().mapToGlobal(forehead()), {}, angle, {}, {}, Qt::NoScrollPhase, false);
        QCoreApplication::sendEvent(&head(), &event);
        stage.platform.time().advance(1s);
    }
};

} // namespace

TEST_F(HudWindowsTest, takeTypingAfterAClickAndLetThePointerThroughBesideThem)
{
    const QRect taken = head().inputRegion().boundingRect().translated(head().position());
    EXPECT_TRUE(QRect(728, 448, 56, 56).contains(taken) && taken.width() == 56);
    EXPECT_FALSE(head().inputRegion().contains(taken.topLeft() - head().position()));

    clickHead();
    EXPECT_TRUE(hud.shouldReceivePressToType());
    EXPECT_TRUE(bubble().inputRegion().contains(QPoint(700, 470)));
    EXPECT_FALSE(bubble().inputRegion().contains(QPoint(722, 470)));
    hud.appendDictatedText(u"sow"_s);
    bubble().contentItem()->forceActiveFocus(); // as by a click into an answer
    constexpr KeyCode letterN = 45;
    keys.tap(letterN);
    QTest::keyClick(&bubble(), 'n');
    stage.app.chat()->setIsChatBusy(true);
    QTest::keyClick(&bubble(), Qt::Key_Return);
    EXPECT_EQ(hud.draft(), u"sown"_s);

    QTest::keyClick(&bubble(), Qt::Key_Escape);
    EXPECT_FALSE(hud.isExpanded() || hud.shouldReceivePressToType());
    EXPECT_TRUE(bubble().inputRegion().isEmpty());
    stage.platform.time().advance(1s);
    EXPECT_FALSE(bubble().isVisible());
}

TEST_F(HudWindowsTest, areSmallWhereClicksCantPassThrough)
{
    const TestVariable wayland("WAYLAND_DISPLAY", "wayland-0");
    windows.emplace(hud, stage.engine);
    stage.platform.time().advance(100ms);
    EXPECT_EQ(head().geometry().center(), QPoint(755, 475));
    EXPECT_LT(head().width(), 100);

    clickHead();
    EXPECT_LT(bubble().width(), 500);
    EXPECT_TRUE(bubble().inputRegion().contains(QPoint(bubble().width() / 2, bubble().height() / 2)));
}

TEST_F(HudWindowsTest, giveTheKeysBackUnlessTheIslandHasAskedForThem)
{
    desktop.windows = {{.id = 5}, {.id = 7}};
    for (const bool islandAsks : {false, true}) {
        desktop.activeWindow = 7;
        clickHead();
        desktop.activeWindow = 0;
        hud.collapse();
        if (islandAsks)
            KeyFocus::shared().take(stage.window);
        stage.platform.time().advance(1s);
        EXPECT_EQ(desktop.activeWindow, islandAsks ? 0U : 7U);
        QCoreApplication::processEvents();
    }
}

TEST_F(HudWindowsTest, throwTheHeadAfterFingersAndNotAfterAWheel)
{
    scroll({240, 0});
    EXPECT_EQ(hud.headFrame().x, 728);
    scroll({130, 7});
    EXPECT_EQ(hud.headFrame().x, 16);
    EXPECT_EQ(head().x() + head().width() / 2, 44);
}

TEST_F(HudWindowsTest, showALongAnswerFromItsBeginning)
{
    using Role = OrchestratorChatMessage::Role;
    const QString text = u"A line\n\n"_s.repeated(60);
    stage.app.chat()->publishChat({{.role = Role::User, .text = text}, {.role = Role::Assistant, .text = text}});
    clickHead();
    QQuickItem &rows = stage.show("HudMessages { isShown: true; width: 400; height: 200 }");
    const auto hasComeTo = [&rows](double part) {
        return [&rows, part] {
            const double height = rows.property("contentHeight").toDouble();
            return height > 1000 && std::abs(rows.property("contentY").toDouble() - part * height) < 20;
        };
    };
    EXPECT_TRUE(waitUntil(hasComeTo(0.5)));
}

TEST_F(HudWindowsTest, openWithALongPastedText)
{
    const QString file = u"if (a->b) {\n    שלום = 10x20;\n}\n"_s.repeated(1000);
    stage.app.chat()->publishChat({{.role = OrchestratorChatMessage::Role::User, .text = file}});
    clickHead();
    stage.show("HudMessages { isShown: true; width: 400; height: 200 }");
    EXPECT_EQ(stage.find("hudRowText")->property("text").toString(), file);
}
