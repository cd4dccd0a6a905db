#include "Notch/PanelWindowController.h"

#include "App/Island/IslandHover.h"
#include "App/Sessions/SessionsState.h"
#include "Notch/AppForQml.h"
#include "Notch/Window/DropRailView.h"

#include "FakeKeys.h"
#include "FakeScreens.h"
#include "FakeWindows.h"
#include "Support.h"
#include "TestPlatform.h"
#include "TestVariable.h"

#include <QGuiApplication>
#include <QMimeData>
#include <QQmlComponent>
#include <QQuickWindow>
#include <QTest>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

/// On a screen of 800 by 800 the notch reaches from 320 to 480, the open island from 90 to 710 and 384 down.
class IslandWindow : public testing::Test
{
protected:
    IslandWindow()
    {
        AppForQml::state = &app;
        engine.addImportPath(u"qrc:/"_s);
        panel.showPanel();
        EXPECT_TRUE(waitUntil([] { return view()->property("isComplete").toBool(); }));
    }

    static Screen screen(double width, double panel = 32) { return {.frame = {0, 0, width, 800}, .visibleFrame = {0, 0, width, 800 - panel}}; }

    static QQuickWindow *window()
    {
        for (QWindow *window : QGuiApplication::topLevelWindows()) {
            if (window->isVisible())
                return qobject_cast<QQuickWindow *>(window);
        }
        return nullptr;
    }

    static QQuickItem *view() { return window()->contentItem()->childItems().first(); }

    void pass(Clock::Duration time)
    {
        platform.time().advance(time);
        QCoreApplication::processEvents();
    }

    void open()
    {
        island.open(IslandState::Opening::Pointer);
        pass(300ms);
    }

    void pressAt(QPoint place)
    {
        screens.pointerPlace = QPointF(place.x(), 800 - place.y());
        Q_EMIT keys.leftButtonPressed();
    }

    QQuickItem &add(const QByteArray &qml)
    {
        QQmlComponent component(&engine);
        component.setData("import QtQuick; import Brillhaven; " + qml, QUrl());
        auto *item = qobject_cast<QQuickItem *>(component.createWithInitialProperties({{u"parent"_s, QVariant::fromValue(window()->contentItem())}}));
        item->setParent(window()->contentItem());
        window()->grabWindow();
        return *item;
    }

    TestPlatform platform;
    FakeScreens &screens = platform.use<FakeScreens>(platform.screens, QList{screen(800)});
    FakeWindows &windows = platform.use<FakeWindows>(platform.windows);
    FakeKeys &keys = FakeKeys::installIn(platform);
    AppState app;
    IslandState &island = *app.island();
    QQmlEngine engine;
    PanelWindowController panel{app, engine};
};

TEST_F(IslandWindow, takesThePointerOnlyWhereTheIslandIs)
{
    const QRegion notchAndOrb = QRegion(341, -1, 162, 34) + QRect(298, 0, 44, 32);
    EXPECT_EQ(panel.inputRegion(), notchAndOrb);

    open();
    EXPECT_TRUE(panel.inputRegion().contains(QPoint(95, 200)));
    EXPECT_FALSE(panel.inputRegion().contains(QPoint(85, 200))) << "the glow";
    EXPECT_FALSE(panel.inputRegion().contains(QPoint(91, 383))) << "a round corner";

    island.minimizeIsland();
    EXPECT_EQ(panel.inputRegion(), notchAndOrb);
}

TEST_F(IslandWindow, isNoLargerThanWhatShowsWhereClicksCantPassThrough)
{
    const TestVariable wayland("WAYLAND_DISPLAY", "wayland-0");
    panel.close();
    panel.showPanel();
    const QRect notchAndOrb(298, 0, 205, 33);
    EXPECT_EQ(window()->geometry(), notchAndOrb);
    EXPECT_TRUE(panel.inputRegion().contains(QPoint(4, 10)));

    open();
    EXPECT_EQ(window()->geometry(), QRect(50, 0, 700, 424));
    EXPECT_TRUE(panel.inputRegion().contains(QPoint(45, 200)));
    add("PopoverArea { x: 600; y: 500; width: 100; height: 100 }");
    EXPECT_TRUE(waitUntil([] { return window()->width() == 800; }));

    island.minimizeIsland();
    pass(1s);
    EXPECT_EQ(window()->geometry(), notchAndOrb);
    screens.change({screen(1000)});
    EXPECT_EQ(window()->geometry(), notchAndOrb.translated(100, 0));

    window()->setGeometry(150, 0, 700, 424); // the display server reports late where the window was
    EXPECT_TRUE(waitUntil([&] { return window()->geometry() == notchAndOrb.translated(100, 0); }));
}

TEST_F(IslandWindow, opensWhenThePointerRestsOnTheNotch)
{
    QTest::mouseMove(window(), {300, 10});
    EXPECT_FALSE(island.hover().isHovering());
    QTest::mouseMove(window(), {400, 10});
    pass(60ms);
    QTest::mouseMove(window(), {410, 12}); // on its way to something beside the island
    pass(60ms);
    EXPECT_FALSE(island.isExpanded());
    QTest::mouseMove(window(), {410, 12});
    pass(20ms);
    EXPECT_TRUE(island.isExpanded());
}

TEST_F(IslandWindow, aStripIsThereForTheWindowBeneathUntilThePointerRests)
{
    screens.change({screen(800, 0)});
    const QRegion strip = panel.inputRegion();
    EXPECT_EQ(strip.boundingRect(), QRect(298, 0, 204, 8));
    const auto move = [&](int x, int y) {
        screens.pointerPlace = QPointF(x, 800 - y);
        QEnterEvent enter({double(x), double(y)}, {}, {});
        if (panel.inputRegion().contains(QPoint(x, y)))
            QCoreApplication::sendEvent(window(), &enter);
    };
    const auto leave = [&] {
        move(300, 20);
        pass(50ms);
        return panel.inputRegion() == strip;
    };
    move(400, 0);
    EXPECT_TRUE(panel.inputRegion().isEmpty());
    QEvent out(QEvent::Leave); // since the window takes no more input there
    QCoreApplication::sendEvent(window(), &out);
    pass(400ms);
    move(420, 0);
    pass(400ms);
    EXPECT_FALSE(island.isExpanded()) << "on its way along a browser's tabs";
    Q_EMIT keys.buttonChanged(true);
    Q_EMIT keys.buttonChanged(false);
    pass(2s);
    EXPECT_FALSE(island.isExpanded()) << "after a click on a tab";
    EXPECT_TRUE(leave());

    move(400, 0); // with a window that it drags: the strip hears only of the end
    Q_EMIT keys.buttonChanged(false);
    pass(2s);
    EXPECT_FALSE(island.isExpanded());
    EXPECT_TRUE(leave());

    move(400, 0);
    pass(600ms);
    EXPECT_TRUE(island.isExpanded());
    EXPECT_TRUE(panel.inputRegion().contains(QPoint(400, 0)));
    island.minimizeIsland();
    pass(2s);
    EXPECT_FALSE(island.isExpanded());
    EXPECT_TRUE(leave());
}

TEST_F(IslandWindow, isNotShownOverAFilmUnlessTheUserOpensIt)
{
    windows.windows = {{.id = 1, .ownerPid = 7, .size = {800, 800}, .isFullScreen = true}};
    Q_EMIT windows.fullScreenChanged();
    EXPECT_FALSE(window());
    island.open(IslandState::Opening::News);
    EXPECT_FALSE(island.isExpanded());
    island.open(IslandState::Opening::Doing);
    EXPECT_TRUE(window());
    pass(1s);
    island.minimizeIsland();
    pass(1s);
    EXPECT_FALSE(window());

    windows.windows.prepend({.id = 2, .ownerPid = 8, .size = {300, 200}});
    Q_EMIT windows.fullScreenChanged();
    EXPECT_TRUE(window()) << "the user has turned to another window";
}

TEST_F(IslandWindow, isAStripOverAnEditorOrATerminalThatCoversTheDesktopsPanel)
{
    for (const QString &name : {u"XTerm"_s, u"Code"_s}) {
        windows.windows = {{.id = 1, .ownerPid = 7, .ownerName = name, .size = {800, 800}, .isFullScreen = true}};
        Q_EMIT windows.fullScreenChanged();
        pass(1s);
        EXPECT_TRUE(window() && panel.isStrip()) << name.toStdString();
        open();
        EXPECT_TRUE(island.isExpanded());
        island.minimizeIsland();
        windows.windows.clear();
        Q_EMIT windows.fullScreenChanged();
        pass(1s);
        EXPECT_FALSE(panel.isStrip());
    }
}

TEST_F(IslandWindow, opensWhereItWasLeftForFilesThatAreDraggedOverIt)
{
    const auto dragTo = [&](QPoint place, const QMimeData &data) {
        QDragEnterEvent drag(place, Qt::CopyAction, &data, Qt::LeftButton, {});
        QCoreApplication::sendEvent(window(), &drag);
        pass(80ms);
        return island.isExpanded();
    };
    QMimeData link, files;
    link.setUrls({QUrl(u"https://example.com"_s)});
    files.setUrls({QUrl(u"file:///home/ann/friend.vrm"_s)});
    island.openSettings();
    island.minimizeIsland(IslandHoverExpandPolicy::MinimizeReason::HoverLeave);
    EXPECT_FALSE(dragTo({400, 10}, link));
    EXPECT_FALSE(dragTo({300, 10}, files));
    EXPECT_TRUE(dragTo({400, 10}, files));
    EXPECT_TRUE(island.showSettings());

    island.closeSettings();
    island.minimizeIsland(IslandHoverExpandPolicy::MinimizeReason::HoverLeave);
    EXPECT_TRUE(dragTo({400, 10}, files));
    EXPECT_FALSE(island.showSettings());
}

TEST_F(IslandWindow, aClickElsewhereClosesItUnlessTheUserIsWriting)
{
    open();
    pressAt({80, 200});
    EXPECT_TRUE(island.isExpanded()) << "a near miss";

    app.chat()->setShowChatComposer(true);
    app.chat()->setIslandConfirm(IslandConfirm{.id = u"call"_s, .createdAt = platform.time().now()});
    island.open(IslandState::Opening::FromAfar);
    pressAt({70, 200});
    EXPECT_TRUE(island.isExpanded());
    EXPECT_FALSE(island.awaitsPointer() || island.collapseGuards().awaitsAnswer) << "It closes once the user has stopped";

    app.chat()->setShowChatComposer(false);
    island.open(IslandState::Opening::FromAfar);
    pressAt({70, 200});
    EXPECT_FALSE(island.isExpanded());
    pass(200ms);
    EXPECT_EQ(panel.sharedPanelFrame().height, 32);
}

TEST_F(IslandWindow, aPopoverBesideTheIslandBelongsToIt)
{
    open();
    add("PopoverArea { x: 600; y: 500; width: 100; height: 100 }");
    ASSERT_TRUE(waitUntil([this] { return panel.inputRegion().contains(QPoint(650, 550)); }));
    pressAt({650, 550});
    island.hover().armHoverLeaveWatch();
    pass(2s);
    EXPECT_TRUE(island.isExpanded());

    screens.pointerPlace = QPointF(10, 10);
    pass(1s);
    EXPECT_FALSE(island.isExpanded());
}

TEST_F(IslandWindow, goesByEnterAndLeaveWhereThePointersPlaceIsUnknown)
{
    screens.pointerPlace.reset();
    QEnterEvent enter({317, 16}, {317, 16}, {317, 16});
    QCoreApplication::sendEvent(window(), &enter);
    QTest::mouseClick(window(), Qt::LeftButton, {}, {317, 16});
    pass(2s);
    EXPECT_TRUE(island.isExpanded()) << "opened by a click on the orb";

    QEvent leave(QEvent::Leave);
    QCoreApplication::sendEvent(window(), &leave);
    pass(1s);
    EXPECT_FALSE(island.isExpanded());
}

TEST_F(IslandWindow, takesTheKeysWithAClickAndGivesThemBack)
{
    QWindow editor;
    QQuickWindow *own = window();
    open();
    add("TextInput { x: 200; y: 600; width: 100; height: 20; Component.onCompleted: forceActiveFocus() }");
    editor.show();
    editor.requestActivate();
    ASSERT_TRUE(waitUntil([&] { return editor.isActive(); }));
    windows.windows = {{.id = 3}, {.id = 7}};
    windows.activeWindow = 7;
    own->grabWindow();
    pass(0ms);
    EXPECT_FALSE(own->isActive() || panel.isWriting()) << "a field that merely shows";

    add("Item { focus: true; HelpBubble { visible: true; text: 'What the button does' } }");
    QTest::mouseClick(own, Qt::LeftButton, {}, {210, 300});
    ASSERT_TRUE(waitUntil([own] { return own->isActive(); })) << "also while a tip is shown";
    windows.activeWindow = 0;
    island.minimizeIsland();
    pass(0ms);
    EXPECT_EQ(windows.activeWindow, 7U);

    editor.requestActivate();
    ASSERT_TRUE(waitUntil([&] { return editor.isActive(); }));
    open();
    add("PlainButton { x: 200; y: 290; width: 40; height: 20; z: 9 }");
    const std::unique_ptr<QPointingDevice> screen(QTest::createTouchDevice());
    QTest::touchEvent(own, screen.get()).press(0, {210, 300});
    EXPECT_TRUE(waitUntil([own] { return own->isActive(); })) << "a finger on a button";
    QTest::touchEvent(own, screen.get()).release(0, {210, 300});
    island.minimizeIsland();
    pass(0ms);

    editor.requestActivate();
    ASSERT_TRUE(waitUntil([&] { return editor.isActive(); }));
    QTest::mousePress(own, Qt::LeftButton, {}, {410, 12});
    open();
    EXPECT_FALSE(own->isActive());
    QTest::mouseRelease(own, Qt::LeftButton, {}, {410, 12});
    EXPECT_TRUE(waitUntil([own] { return own->isActive(); })) << "opened by the pointer amid a click";
    island.minimizeIsland();
    pass(0ms);

    editor.requestActivate();
    ASSERT_TRUE(waitUntil([&] { return editor.isActive(); }));
    island.open(IslandState::Opening::FromAfar);
    EXPECT_TRUE(waitUntil([own] { return own->isActive(); })) << "who has no pointer needs the keys";
    EXPECT_TRUE(panel.isWriting());
}

TEST_F(IslandWindow, closesTheSettingsByTheKeysThatOpenedThemOrEscape)
{
    open();
    const std::pair<Qt::Key, Qt::KeyboardModifiers> waysToClose[] = {{Qt::Key_Escape, {}}, {Qt::Key_Comma, Qt::ControlModifier}};
    QTest::keyClick(window(), Qt::Key_Tab);
    for (const auto &[key, modifiers] : waysToClose) {
        const QQuickItem *former = window()->activeFocusItem();
        QTest::keyClick(window(), Qt::Key_Comma, Qt::ControlModifier);
        EXPECT_TRUE(island.showSettings());
        EXPECT_TRUE(window()->activeFocusItem()->property("isSelected").toBool()) << "a screen reader tells where one is";
        QTest::keyClick(window(), key, modifiers);
        EXPECT_FALSE(island.showSettings());
        EXPECT_EQ(window()->activeFocusItem(), former);
    }
    EXPECT_TRUE(island.isExpanded());
    QTest::keyClick(window(), Qt::Key_Escape);
    EXPECT_FALSE(island.isExpanded()) << "as the companion's bubble";
}

TEST_F(IslandWindow, findsItsPlaceAfterAMotionWasCutShort)
{
    island.open(IslandState::Opening::Pointer);
    pass(100ms);
    panel.close();
    panel.showPanel();
    EXPECT_EQ(panel.sharedVisualIslandFrame(), (Frame{90, 416, 620, 384}));

    island.minimizeIsland();
    pass(50ms);
    screens.change({screen(1000)});
    EXPECT_EQ(panel.sharedPanelFrame(), (Frame{150, 768, 700, 32}));
    EXPECT_EQ(panel.inputRegion().boundingRect(), QRect(398, -1, 205, 34));
}

TEST_F(IslandWindow, warmsItsBodyUpForOneFrameUnseen)
{
    const QImage collapsed = window()->grabWindow();
    platform.time().advance(1s);
    EXPECT_TRUE(view()->property("isWarmingUp").toBool());
    EXPECT_EQ(window()->grabWindow(), collapsed);
    EXPECT_TRUE(waitUntil([] { return !view()->property("isWarmingUp").toBool(); }));
}

TEST_F(IslandWindow, countsItsSessionsOnlyWhileItIsOpen)
{
    const QObject *tab = view()->findChild<QObject *>(u"sessionsTab"_s);
    AgentSession session;
    session.id = u"one"_s;
    session.lastActivity = platform.time().now();
    app.sessions()->setAgentSessions({session});
    pass(100ms);
    EXPECT_EQ(tab->property("count").toInt(), 0); // a change would have cost a frame
    open();
    EXPECT_EQ(tab->property("count").toInt(), 1);
}

TEST_F(IslandWindow, staysWhenNoSystemSettingsComeForward)
{
    panel.raiseSystemSettingsForWizard();
    EXPECT_TRUE(window());
}

TEST(DropRailView, takesEachFileOnce)
{
    QMimeData drag;
    drag.setUrls({QUrl(u"file:///b"_s), QUrl(u"https://example.com/c"_s), QUrl(u"file:///a"_s), QUrl(u"file:///b"_s)});
    EXPECT_EQ(DropRailView::filePaths(drag), (QStringList{u"/b"_s, u"/a"_s}));
}
