#include "Desktop/Accessibility/DesktopAXService.h"

#include "Desktop/Accessibility/DesktopAXPolicy.h"
#include "Desktop/Accessibility/MacHID.h"
#include "Platform/Facilities/ScreenLock.h"

#include "FakeControls.h"

using namespace Qt::StringLiterals;

TEST(DesktopAXService, scoresALabelByHowWellItFits)
{
    const struct { QString role, title, filter; bool exact; std::optional<int> score; } cases[] = {
        {u"AXButton"_s, u"Save"_s, {}, false, 135},
        {u"AXButton"_s, u"Save As…"_s, {}, false, 85},
        {u"AXButton"_s, u"Autosave settings"_s, {}, false, 35},
        {u"AXRow"_s, u"Saved games"_s, {}, false, 65},
        {u"AXHeading"_s, u"Do save it"_s, {}, false, 45},
        {u"AXMenuButton"_s, u"Save"_s, u"Button"_s, true, 120},
        {u"AXMenuButton"_s, u"Save"_s, u"AXButton"_s, false, {}},
        {u"AXButton"_s, u"Save As…"_s, {}, true, {}},
        {u"AXMenuItem"_s, u"Save...   "_s, {}, true, 120},
    };
    for (const auto &[role, title, filter, exact, score] : cases)
        EXPECT_EQ(DesktopAXPolicy::scoreNode({.role = role, .title = title, .label = title}, u"save"_s, filter, exact), score) << title.toStdString();
}

TEST(DesktopAXService, knowsAWindowByItsDocument)
{
    QList<DesktopWindow> windows;
    for (const char *title : {"*Plan.ods - LibreOffice Calc", "*notes.txt (~/Documents) - gedit", "todo.txt - /home/ada/Documents - Geany", "Letter - gedit", "Letter — Mozilla Firefox", "a-b.txt - Kate"})
        windows.append({.id = WindowId(windows.size() + 1), .title = QString::fromUtf8(title)});
    for (const auto &[name, id] : {std::pair{u"plan.ods", 1U}, {u"Letter", 0U}, {u"Letter - gedit", 4U}, {u"a-b.txt", 6U}, {u"notes.txt", 2U}, {u"todo.txt", 3U}, {u"Plan", 0U}, {u"Letter - Kate", 0U}}) {
        const auto found = DesktopAXPolicy::windowTitled(windows, QString::fromUtf16(name));
        EXPECT_EQ(found ? found->id : 0, id) << QString::fromUtf16(name).toStdString();
    }
}

TEST(DesktopAXService, listsWhatShowsAndFindsTheHiddenLast)
{
    ControlledDesk desk;
    AccessibleElement box = desk.controls.add({.role = u"AXWindow"_s, .title = u"Seeds"_s});
    for (int depth = 0; depth < 15; ++depth)
        box = desk.controls.add({.role = u"AXGroup"_s, .isLayoutOnly = true}, box);
    desk.controls.add({.role = u"AXMenuItem"_s, .title = u"Save"_s, .isShowing = false}, box);
    desk.controls.add({.role = u"AXSplitter"_s, .roleDescription = u"separator"_s}, box);
    const auto button = desk.controls.add({.role = u"AXButton"_s, .title = u"Save"_s}, box);
    desk.controls.add({.role = u"AXStaticText"_s, .value = u" Save "_s}, box);
    desk.controls.add({.role = u"AXDialog"_s, .title = u"Ask"_s});

    EXPECT_EQ(wait(DesktopAXService::labels(u"SEE"_s, 9)), (QStringList{u"AXWindow: Seeds"_s, u"AXButton: Save"_s, u"AXDialog: Ask"_s}));
    EXPECT_EQ(wait(DesktopAXService::buttonLabels({}, 9)), QStringList{u"Save"_s});
    const auto matches = wait(DesktopAXService::find({.text = u" SAVE"_s}));
    ASSERT_EQ(matches.size(), 3);
    EXPECT_EQ(matches[0].element, button);
    EXPECT_EQ(matches[0].node.path, u"root.0.0.2"_s);
    EXPECT_FALSE(wait(DesktopAXService::snapshot({.appName = u"other"_s, .maxNodes = 9})).pid);
}

TEST(DesktopAXService, comesToTheItemsOfMenusLast)
{
    ControlledDesk desk;
    const auto window = desk.controls.add({.role = u"AXWindow"_s, .title = u"Seeds"_s});
    const auto menu = desk.controls.add({.role = u"AXMenu"_s, .title = u"Format"_s}, window);
    const auto item = desk.controls.add({.role = u"AXMenuItem"_s, .title = u"Bold"_s, .isShowing = false}, menu);
    desk.controls.add({.role = u"AXButton"_s, .title = u"Print"_s}, window);
    EXPECT_EQ(wait(DesktopAXService::find({.text = u"bold"_s})).size(), 1);
    EXPECT_EQ(wait(DesktopAXService::labels({}, 9)).size(), 3);
    desk.controls.at(item).details.isShowing = true;
    EXPECT_EQ(wait(DesktopAXService::labels({}, 9)).last(), u"AXMenuItem: Bold"_s);

    desk.controls.add({.role = u"AXMenuItem"_s, .title = u"Left"_s}, desk.controls.add({.role = u"AXMenu"_s, .title = u"Align"_s}, menu));
    const auto sheet = desk.controls.add({.role = u"AXTable"_s}, window);
    for (int cell = 0; cell < 700; ++cell)
        desk.controls.add({.role = u"AXCell"_s, .title = u"A%1"_s.arg(cell)}, sheet);
    EXPECT_EQ(wait(DesktopAXService::snapshot({.maxNodes = 9999})).nodes.last().label, u"A699"_s) << "it takes all the time";
}

TEST(DesktopAXService, seesNothingThatAModalDialogBlocks)
{
    ControlledDesk desk;
    const auto add = [&](const AccessibleDetails &window) {
        return desk.controls.add({.role = u"AXButton"_s, .title = u"Save"_s}, desk.controls.add(window));
    };
    const auto ofMain = add({.role = u"AXWindow"_s, .title = u"Seeds"_s});
    const auto ofSecond = add({.role = u"AXWindow"_s, .title = u"Plan"_s, .isActive = true});
    const auto found = [] {
        QList<AccessibleElement> elements;
        for (const auto &match : wait(DesktopAXService::find({.text = u"save"_s, .role = u"AXButton"_s})))
            elements << match.element;
        return elements;
    };
    EXPECT_EQ(found(), (QList{ofSecond, ofMain}));

    desk.windows.windows = {{.id = 8, .ownerPid = ControlledDesk::pid, .title = u"Seeds"_s}, {.id = 7, .ownerPid = ControlledDesk::pid, .title = u"Plan"_s}};
    desk.controls.at(desk.controls.children({}).last()).details.isActive = false; // the island has the keyboard
    EXPECT_EQ(found(), (QList{ofMain, ofSecond}));

    add({.role = u"AXGroup"_s, .title = u"Find"_s}); // Qt's name for a plain window
    const auto ofDialog = add({.role = u"AXDialog"_s, .title = u"Save As"_s, .isModal = true});
    const auto ofOpenList = add({.role = u"AXList"_s});
    EXPECT_EQ(found(), (QList{ofDialog, ofOpenList}));
    add({.role = u"AXDialog"_s, .title = u"Replace?"_s, .isActive = true, .isModal = true});
    EXPECT_EQ(found().size(), 2);
    EXPECT_FALSE(found().contains(ofDialog));
}

TEST(DesktopAXService, learnsOfModalDialogsFromTheDesktopToo)
{
    ControlledDesk desk;
    desk.controls.add({.role = u"AXButton"_s, .title = u"Save"_s}, desk.controls.add({.role = u"AXWindow"_s, .title = u"Seeds"_s}));
    const auto button = desk.controls.add({.role = u"AXButton"_s, .title = u"Save"_s}, desk.controls.add({.role = u"AXDialog"_s, .title = u"Save As"_s}));
    desk.windows.windows << DesktopWindow{.id = 8, .ownerPid = ControlledDesk::pid, .title = u"Save As — Seed"_s, .isModal = true};
    const auto matches = wait(DesktopAXService::find({.text = u"save"_s, .role = u"AXButton"_s}));
    ASSERT_EQ(matches.size(), 1);
    EXPECT_EQ(matches[0].element, button);

    // A question on top, which its program calls otherwise.
    const auto question = desk.controls.add({.role = u"AXDialog"_s, .title = u"Replace the saved file?"_s, .isModal = true});
    desk.windows.windows.prepend({.id = 9, .ownerPid = ControlledDesk::pid, .isModal = true});
    const auto found = wait(DesktopAXService::find({.text = u"save"_s}));
    ASSERT_EQ(found.size(), 1);
    EXPECT_EQ(found[0].element, question);
}

TEST(DesktopAXService, aDialogOfOneDocumentLeavesTheOtherInReach)
{
    ControlledDesk desk;
    constexpr int pid = ControlledDesk::pid;
    const auto addSave = [&desk](const char *title, bool isModal = false) {
        return desk.controls.add({.role = u"AXButton"_s, .title = u"Save"_s},
                                 desk.controls.add({.role = u"AXWindow"_s, .title = QString::fromUtf8(title), .isModal = isModal}));
    };
    addSave("Seeds");
    const auto ofPlan = addSave("Plan"), ofDialog = addSave("Save As", true);
    const DesktopWindow seeds{.id = 7, .ownerPid = pid, .title = u"Seeds"_s}, plan{.id = 8, .ownerPid = pid, .title = u"Plan"_s},
        dialog{.id = 9, .ownerPid = pid, .title = u"Save As"_s, .isModal = true, .transientFor = 7},
        palette{.id = 10, .ownerPid = pid, .title = u"Colours"_s, .transientFor = 7};
    const std::pair<QList<DesktopWindow>, AccessibleElement> cases[] = {
        {{plan, dialog, seeds}, ofPlan}, {{dialog, seeds, plan}, ofDialog}, {{palette, dialog, seeds, plan}, ofDialog}};
    for (const auto &[frontFirst, inReach] : cases) {
        desk.windows.windows = frontFirst;
        const auto found = wait(DesktopAXService::find({.text = u"save"_s, .role = u"AXButton"_s}));
        ASSERT_EQ(found.size(), 1);
        EXPECT_EQ(found[0].element, inReach) << frontFirst[0].title.toStdString();
    }
}

TEST(DesktopAXService, turnsToTheDialogThatAnotherProcessShowsForAProgram)
{
    ControlledDesk desk;
    constexpr int portal = 12;
    desk.applications.applications << RunningApplication{portal, {}, u"Portal"_s, {}, {}};
    const auto inReach = [] { return DesktopAXService::resolveApp(u"seed"_s).value_or(RunningApplication()).pid; };
    const auto show = [&desk](WindowId id, WindowId transientFor) {
        desk.windows.windows.prepend({.id = id, .ownerPid = portal, .isModal = true, .transientFor = transientFor});
    };
    EXPECT_EQ(inReach(), ControlledDesk::pid);
    show(8, 7);
    EXPECT_EQ(inReach(), portal);
    show(9, 8);
    EXPECT_EQ(inReach(), portal) << "the question whether to replace a file";
    show(10, 99);
    EXPECT_EQ(inReach(), 0) << "the dialog of yet another program, which may have the same buttons";
}

TEST(DesktopAXService, doesNotLookIntoAMaskedField)
{
    ControlledDesk desk;
    const auto field = desk.controls.add({.role = u"AXTextField"_s, .title = u"Password"_s, .isSecure = true});
    desk.controls.add({.role = u"AXTextField"_s, .value = u"hunter2"_s}, field);
    EXPECT_EQ(wait(DesktopAXService::snapshot({.maxNodes = 9})).nodes.last().label, u"Password"_s);
    EXPECT_TRUE(wait(DesktopAXService::find({.text = u"hunter"_s})).isEmpty());
}

TEST(DesktopAXService, keepsToItsLimits)
{
    ControlledDesk desk;
    const auto list = desk.controls.add({.role = u"AXList"_s});
    for (int row = 0; row < 700; ++row)
        desk.controls.add({.role = u"AXRow"_s, .title = u"row %1"_s.arg(row)}, list);
    EXPECT_EQ(wait(DesktopAXService::snapshot({.maxNodes = 100})).nodes.last().label, u"row 97"_s);
    EXPECT_EQ(wait(DesktopAXService::snapshot({.maxNodes = 100, .maxDepth = 1})).nodes.size(), 2);
    EXPECT_TRUE(wait(DesktopAXService::snapshot({.maxNodes = -1})).nodes.isEmpty());
    EXPECT_EQ(wait(DesktopAXService::find({.text = u"row"_s, .maxResults = 99})).size(), 99);
    EXPECT_EQ(wait(DesktopAXService::find({.text = u"row"_s, .maxVisitedNodes = 5})).size(), 3);

    desk.controls.add({.role = u"AXButton"_s, .title = u"beside the long list"_s});
    const auto nodes = wait(DesktopAXService::snapshot({.maxNodes = 9999})).nodes;
    EXPECT_EQ(nodes.value(35).label, u"beside the long list"_s);
    EXPECT_EQ(nodes.last().path, u"root.0.0.699"_s);
    desk.controls.add({.role = u"AXRow"_s, .title = u"Row"_s}, list);
    EXPECT_EQ(wait(DesktopAXService::find({.text = u"row"_s, .maxResults = 1})).first().node.title, u"Row"_s);
}

TEST(MacHID, typesWholeCharactersAndNeverIntoAnotherWindowOrALocker)
{
    ControlledDesk desk;
    EXPECT_EQ(desk.finish(MacHID::typeText(u"e\u0301🌱"_s)).outcome, u"Typed 2 chars."_s);
    EXPECT_TRUE(desk.finish(MacHID::click({3, 4}, ControlledDesk::pid, 5)));
    EXPECT_EQ(desk.keys.posted.join(u' '), u"^a e \u0301 🌱 click click click"_s);

    desk.keys.posted.clear();
    EXPECT_TRUE(desk.finish(MacHID::typeText({})).ok);
    EXPECT_EQ(desk.keys.posted.size(), 2) << "what is selected must also be erased";

    EXPECT_FALSE(desk.finish(MacHID::click({3, 4}, ControlledDesk::pid + 1))) << "a window of another program lies there";

    desk.keys.onPosted = [&](const QString &key) { desk.windows.activeWindow += key == "x"_L1; };
    EXPECT_EQ(desk.finish(MacHID::typeText(u"xy"_s)).outcome, u"Typing failed partway."_s);
    EXPECT_EQ(desk.keys.posted.last(), u"x"_s);

    desk.keys.onPosted = [](const QString &key) { ScreenLock::shared().setIsOn(key == "p"_L1); };
    EXPECT_EQ(desk.finish(MacHID::typeText(u"pq"_s)).outcome, u"Typing failed partway."_s);
    EXPECT_EQ(desk.finish(MacHID::typeText(u"r"_s)).outcome, u"The screen is locked."_s);
    EXPECT_EQ(desk.keys.posted.last(), u"p"_s);
}
