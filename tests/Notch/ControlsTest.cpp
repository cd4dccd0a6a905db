#include "Notch/Controls/OpenPopovers.h"

#include "ViewStage.h"

#include <QAccessible>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

TEST(Controls, keysReachEveryEnabledControl)
{
    ViewStage stage;
    const QQuickItem &row = stage.show(R"(Row {
        id: row
        property string done
        CapsuleButton { objectName: "a"; text: "a"; onClicked: row.done += text }
        TextButton { text: "b"; enabled: false; onClicked: row.done += text }
        NotchIconButton { text: "c"; systemName: "xmark"; onClicked: row.done += text }
        PlainButton { onClicked: row.done += "card"; contentItem: IslandTextField { onAccepted: row.done += text } }
    })");
    stage.click("a", Qt::RightButton);
    for (const Qt::Key key : {Qt::Key_Tab, Qt::Key_Space, Qt::Key_Tab, Qt::Key_Return, Qt::Key_Tab, Qt::Key_Tab,
                              Qt::Key_D, Qt::Key_Space, Qt::Key_Return})
        stage.press(key);
    EXPECT_EQ(row.property("done").toString(), u"acd "_s) << "a field keeps its keys from the button around it";
}

TEST(Controls, windowLearnsWhereAnOpenPopoverLies)
{
    ViewStage stage;
    stage.show(R"(Item { width: 400; height: 300
        CapsuleButton { objectName: "button"; x: 180; width: 40; height: 20
            onClicked: popover.visible = !popover.visible
            Popover { id: popover; width: 200; height: 100 } } })");
    OpenPopovers &popovers = OpenPopovers::of(stage.window);
    const auto becomes = [&](QRegion region) { return waitUntil([&] { return popovers.inputRegion() == region; }); };

    const std::function<void()> waysToClose[] = {[&] { stage.click("button"); }, [&] { stage.press(Qt::Key_Escape); },
                                                 [&] { popovers.dismissAll(); }};
    for (const auto &close : waysToClose) {
        stage.click("button");
        EXPECT_TRUE(becomes({100, 28, 200, 100}));
        close();
        EXPECT_TRUE(becomes({}));
    }
}

TEST(Controls, menuOpensByPointerAndByKey)
{
    ViewStage stage;
    const QQuickItem &card = stage.show(R"(PlainButton { id: card; objectName: "card"; width: 400; height: 300
        property string done
        onClicked: done += "click"
        ContextMenuArea { menu: ContextMenu {
            ContextMenuItem { text: "a"; isOffered: false; onTriggered: card.done += text }
            ContextMenuItem { text: "b"; objectName: "b"; onTriggered: card.done += text } } } })");
    stage.click("card", Qt::RightButton);
    stage.picture();
    stage.click("b");
    EXPECT_EQ(card.property("done").toString(), u"b"_s);

    stage.find("card")->forceActiveFocus();
    for (const Qt::Key key : {Qt::Key_Menu, Qt::Key_Down, Qt::Key_Return})
        stage.press(key);
    EXPECT_EQ(card.property("done").toString(), u"bb"_s);
    EXPECT_EQ(stage.window.activeFocusItem(), stage.find("card"));
}

TEST(Controls, tellAScreenReaderWhatTheyAreAndWhichIsChosen)
{
    ViewStage stage;
    stage.show(R"(Column {
        SettingsChoiceRow { choice: ({id: "a", title: "Auto"}); isSelected: true; hasLine: false }
        SettingsChoiceRow { choice: ({id: "b", title: "Ask"}); isSelected: false; hasLine: true }
        PaneTab { objectName: "chat"; text: "Chat"; count: 2; isSelected: true }
        SettingsSwitch { objectName: "switch"; text: "Type"; isOn: true }
        CapsuleButton { objectName: "send"; text: "Send"; enabled: false } })");
    QAccessible::setActive(true); // as when a screen reader starts
    const struct { const char *item; QAccessible::Role role; const char *name; bool isChosen, isDisabled; } cases[] = {
        {"choice-a", QAccessible::RadioButton, "Auto", true, false},
        {"choice-b", QAccessible::RadioButton, "Ask", false, false},
        {"chat", QAccessible::PageTab, "Chat, 2", true, false},
        {"switch", QAccessible::CheckBox, "Type", true, false},
        {"send", QAccessible::Button, "Send", false, true},
    };
    for (const auto &[item, role, name, isChosen, isDisabled] : cases) {
        QAccessibleInterface *heard = QAccessible::queryAccessibleInterface(stage.find(item));
        EXPECT_EQ(heard->role(), role) << item;
        EXPECT_EQ(heard->text(QAccessible::Name), QLatin1String(name));
        EXPECT_EQ(heard->state().checked || heard->state().selected, isChosen) << item;
        EXPECT_EQ(heard->state().disabled, isDisabled) << item;
        EXPECT_GE(heard->parent()->indexOfChild(heard), 0) << item;
    }
}

TEST(Controls, aButtonThatWasDisabledForAWhileHasItsFocusRingAgain)
{
    ViewStage stage;
    QQuickItem &button = stage.show("CapsuleButton { text: 'Check' }");
    button.forceActiveFocus(Qt::TabFocusReason);
    button.setEnabled(false);
    button.setEnabled(true);
    EXPECT_TRUE(button.property("visualFocus").toBool());
}

TEST(Controls, helpOfAButtonComesBeforeThatOfItsCardAndTakesNoClicks)
{
    ViewStage stage;
    stage.show(R"(PlainButton { width: 300; height: 100; help: "card"
        NotchIconButton { objectName: "button"; x: 100; y: 10; systemName: "xmark"; help: "<b>button" } })");
    const auto helpAfterRest = [&] {
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        stage.platform.time().advance(600ms);
        return stage.find("help") ? stage.find("help")->property("text").toString() : QString();
    };
    QTest::mouseMove(&stage.window, {5, 5});
    QTest::mouseMove(&stage.window, stage.centreOf("button"));
    EXPECT_EQ(helpAfterRest(), u"<b>button"_s);

    const OpenPopovers &popovers = OpenPopovers::of(stage.window);
    EXPECT_TRUE(waitUntil([&] { return !popovers.visibleRegion().isEmpty(); }));
    EXPECT_TRUE(popovers.inputRegion().isEmpty());
    stage.savePicture(u"help-tip"_s);

    stage.click("button");
    EXPECT_EQ(helpAfterRest(), QString()) << "it stays away after a click";

    delete stage.find("button");
    QTest::mouseMove(&stage.window, {50, 50});
    EXPECT_EQ(helpAfterRest(), u"card"_s);
}

TEST(Controls, helpFollowsTheKeysWhileThePointerRestsElsewhere)
{
    ViewStage stage;
    stage.show(R"(Row {
        PlainButton { width: 200; height: 100; help: "by keys" }
        PlainButton { width: 40; height: 20; help: "by pointer" } })");
    QTest::mouseMove(&stage.window, {220, 10});
    stage.press(Qt::Key_Tab);
    stage.platform.time().advance(600ms);
    EXPECT_EQ(stage.find("help")->property("text").toString(), u"by keys"_s);
}

TEST(Controls, helpByKeysCoversNoNeighbour)
{
    ViewStage stage;
    stage.show(R"(Item { width: 300; height: 200
        Column { y: 100
            CapsuleButton { text: "first"; help: "A first help" }
            CapsuleButton { objectName: "next"; text: "next" } } })");
    stage.press(Qt::Key_Tab);
    stage.platform.time().advance(600ms);
    const QQuickItem &help = *stage.find("help");
    const QQuickItem &next = *stage.find("next");
    EXPECT_FALSE(help.mapRectToScene(help.boundingRect()).intersects(next.mapRectToScene(next.boundingRect())));
}
