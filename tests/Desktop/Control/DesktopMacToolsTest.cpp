#include "Desktop/Control/DesktopMacTools.h"
#include "Platform/KeyFocus.h"

#include "Desktop/Control/DesktopMediaHelpers.h"
#include "Desktop/Control/DesktopScene.h"
#include "Desktop/Control/FieldEntry.h"
#include "Platform/Storage/Files.h"
#include "Platform/Text.h"
#include "Settings/ToolSettings.h"

#include "FakeControls.h"
#include "FakeScreens.h"
#include "TestVariable.h"

#include <QGuiApplication>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using namespace DesktopMacTools;
using testing::IsSubstring;

#define EXPECT_SAYS(text, part) EXPECT_PRED_FORMAT2(IsSubstring, part, QString(text).toStdString())

struct DesktopMacToolsTest : testing::Test, ControlledDesk
{
    DesktopMacToolsTest()
    {
        platform.use<FakeScreens>(platform.screens, QList<Screen>{{{}, {0, 0, 1000, 800}, {0, 0, 1000, 800}}});
    }

    AccessibleElement add(const char *role, const char *title, QRectF frame = {10, 10, 80, 20})
    {
        const QString kind = QString::fromUtf8(role);
        return controls.add(
            {.role = kind, .title = QString::fromUtf8(title), .frame = frame, .isEditable = kind == "AXTextField"_L1},
            window);
    }
    AccessibleElement button(const char *title)
    {
        const AccessibleElement element = add("AXButton", title);
        controls.at(element).onPress = [this] { return ++presses > 0; };
        return element;
    }

    const AccessibleElement window = controls.add({.role = u"AXWindow"_s, .title = u"Beds"_s});
    std::atomic<int> presses = 0;

    QString said(QCoro::Task<MacActionResult> action) { return finish(std::move(action)).toolLine(); }
};

TEST_F(DesktopMacToolsTest, aYesHoldsForTheControlThatWasShownWhileItsTitleOnlyTellsNews)
{
    const AccessibleElement page = controls.add({.role = u"AXWebArea"_s, .url = u"https://shop"_s}, window);
    const AccessibleElement total = controls.add({.role = u"AXStaticText"_s, .title = u"10 euros"_s}, page);
    const AccessibleElement pay = controls.add({.role = u"AXButton"_s, .title = u"Pay"_s}, page);
    const auto aim = [&](const QString &title, const QStringList &agreed = {}) {
        controls.at(window).details.title = title;
        return finish(aimToClick({u"Pay"_s}, agreed));
    };
    const struct { QString before, after; bool isSame; } cases[] = {
        {u"plan.txt"_s, u"*plan.txt"_s, true},
        {u"plan.txt *"_s, u"● plan.txt"_s, true},
        {u"(3) Inbox"_s, u"(12) Inbox"_s, true},
        {u"Build 9%"_s, u"Build 12.5 %"_s, true},
        {u"⠋ seed 1:07"_s, u"⠹ seed 1:08"_s, true},
        {u"plan 1.txt"_s, u"plan 2.txt"_s, false},
        {u"plan (1).txt"_s, u"plan (2).txt"_s, false},
    };
    for (const auto &[before, after, isSame] : cases) {
        const QString asked = aim(before)->window.identity;
        const auto now = aim(after, {asked});
        EXPECT_EQ(bool(now), isSame) << after.toStdString();
        EXPECT_TRUE(!now || (now->window.identity == asked && now->control.element == pay));
    }

    const QString asked = aim(u"Shop"_s)->window.identity;
    controls.at(total).details.title = u"10 euros, with what you have just filled in"_s;
    EXPECT_TRUE(aim(u"Shop"_s, {asked}));
    controls.at(pay).details = {}; // drawn anew
    const AccessibleElement again = controls.add({.role = u"AXButton"_s, .title = u"Pay"_s}, page);
    EXPECT_EQ(aim(u"Shop"_s, {asked})->control.element, again);
    controls.at(again).details.isTicked = true; // by the user, and a press would clear it
    EXPECT_FALSE(aim(u"Shop"_s, {asked}));
    controls.at(again).details.isTicked = {};
    controls.at(page).details.url = u"https://bank"_s;
    EXPECT_SAYS(aim(u"Shop"_s, {asked}).error().detail, "has changed since the user said yes, so nothing was done");
    controls.at(again).details.role = u"AXRadioButton"_s;
    const QString choice = aim(u"Shop"_s)->window.identity;
    controls.at(again).details.isTicked = true;
    EXPECT_TRUE(aim(u"Shop"_s, {choice})) << "a press does no harm";
    controls.at(page) = {}; // loaded anew, with empty fields
    controls.add({.role = u"AXRadioButton"_s, .title = u"Pay"_s}, controls.add({.role = u"AXWebArea"_s, .url = u"https://bank"_s}, window));
    EXPECT_FALSE(aim(u"Shop"_s, {choice}));
}

TEST_F(DesktopMacToolsTest, knowsAClickThatOnlyShowsSomething)
{
    const AccessibleElement page = controls.add({.role = u"AXWebArea"_s, .url = u"https://news/today"_s}, window), box = controls.add({}, page);
    controls.add({.role = u"AXStaticText"_s, .title = u"Lunch on Friday?"_s}, box);
    add("AXGroup", "Lunch on Friday?"); // the open mail
    const struct { const char *role, *address; bool onlyShows; } cases[] = {
        {"AXRow", "", true},
        {"AXCell", "", true},
        {"AXTab", "", true},
        {"AXButton", "", false},
        {"AXMenuItem", "", false},
        {"AXLink", "https://news/lunch", true},
        {"AXLink", "https://news/today#", false}, // a script does something
        {"AXLink", "https://news/today#lunch", true},
        {"AXLink", "https://elsewhere/lunch", false},
        {"AXLink", "javascript:order()", false},
    };
    for (const auto &[role, address, onlyShows] : cases) {
        controls.at(box).details.role = QString::fromUtf8(role);
        controls.at(box).details.value = QString::fromUtf8(address);
        EXPECT_EQ(finish(aimToClick({u"Lunch on Friday?"_s}))->onlyShows, onlyShows) << role << address;
    }
    const AccessibleElement tab = add("AXTab", "letter.txt");
    EXPECT_FALSE(finish(aimToClick({u"letter.txt"_s}))->onlyShows) << "the user's next words would go there";
    controls.at(tab).details.isSelected = true;
    EXPECT_TRUE(finish(aimToClick({u"letter.txt"_s}))->onlyShows) << "they go there already";
    controls.at(box).details.role = u"AXRow"_s;
    controls.at(page).details.url = u"imap://mail/1"_s;
    EXPECT_FALSE(finish(aimToClick({u"Lunch on Friday?"_s}))->onlyShows) << "its sender calls it a row";
    // A form's list has dropped down, and beside it a button's menu.
    for (const char *role : {"AXComboBox", "AXButton"}) {
        const AccessibleElement list = controls.add({.role = u"AXMenu"_s}, controls.add({.role = QString::fromUtf8(role)}, window));
        const QString entry = QString::fromUtf8(role).sliced(2);
        controls.add({.role = u"AXMenuItem"_s, .title = entry}, list);
        EXPECT_EQ(finish(aimToClick({entry}))->onlyShows, entry == u"ComboBox"_s) << role;
    }
    for (const AccessibleElement &place : {window, page}) {
        controls.add({.role = u"AXMenuItem"_s, .title = place == page ? u"Pay…"_s : u"Print…"_s}, place);
        EXPECT_EQ(finish(aimToClick({place == page ? u"Pay…"_s : u"Print…"_s}))->onlyShows, place == window);
    }
}

TEST_F(DesktopMacToolsTest, pressesNothingThatSaysMoreThanWasAsked)
{
    const auto link = add("AXLink", "Delete account");
    controls.at(link).onPress = [this] { return ++presses > 0; };
    button("Delete all");
    button("No List");
    button("Reload (Ctrl+R)");
    button("Skip 10 s");
    EXPECT_SAYS(said(macClickLabel({u"Skip 30 s"_s})), "FAILED:");
    EXPECT_SAYS(said(macClickLabel({u"Delete"_s})),
                "FAILED: mac_click_label — There is “Delete account”, “Delete all”, but no “Delete”.");
    EXPECT_SAYS(said(macClickLabel({u"No"_s})), "FAILED:");
    EXPECT_EQ(presses, 0);
    EXPECT_SAYS(said(macClickLabel({u"reload"_s})), "OK:");
    EXPECT_SAYS(said(macClickLabel({u"AXButton: delete all"_s})), "OK:");
    controls.at(add("AXTab", "Weather - Memory usage - 27 MB")).onPress = [] { return true; };
    EXPECT_SAYS(said(macClickLabel({u"Weather"_s})), "OK:");
}

TEST_F(DesktopMacToolsTest, givesTheMessageOfTheDialogThatAButtonAnswers)
{
    const AccessibleElement dialog = controls.add({.role = u"AXDialog"_s, .title = u"Question"_s}, window);
    for (const char *text : {"Discard all changes?", "They will be lost."})
        controls.add({.role = u"AXStaticText"_s, .title = QString::fromUtf8(text)}, controls.add({.role = u"AXGroup"_s}, dialog));
    controls.add({.role = u"AXButton"_s, .title = u"Discard"_s}, dialog);
    button("Bold");
    const auto message = [this](const QString &label) { return finish(aimToClick({label}))->window.message; };
    EXPECT_EQ(message(u"Discard"_s), u"Discard all changes? They will be lost."_s);
    EXPECT_EQ(message(u"Bold"_s), QString());
    controls.add({.role = u"AXTextField"_s, .title = u"Name:"_s}, dialog);
    EXPECT_EQ(message(u"Discard"_s), QString()) << "captions";
    controls.at(dialog).details.description = u"Discard\nthe list?"_s;
    EXPECT_EQ(message(u"Discard"_s), u"Discard the list?"_s);
}

TEST_F(DesktopMacToolsTest, choosesNothingInAListThatIsClosed)
{
    const AccessibleElement combo = add("AXComboBox", "Format");
    const AccessibleElement list = controls.add({.role = u"AXList"_s, .isShowing = false}, combo);
    controls.add({.role = u"AXRow"_s, .title = u"Delete all"_s, .frame = QRectF(0, 0, 90, 20)}, list);
    EXPECT_SAYS(said(macClickLabel({u"Delete all"_s})), "FAILED: mac_click_label — “Delete all” is in a list that is closed.");
    controls.at(list).details.isShowing = true; // as Qt 5 says of a closed one, too
    EXPECT_SAYS(said(macClickLabel({u"Delete all"_s})), "“Delete all” is in a list that is closed.");
    keys.posted.clear();
    controls.at(list).details.frame = QRectF(0, 0, 90, 60);
    keys.onMoved = [&](QPoint) { controls.at(list).details.isShowing = false; };
    EXPECT_SAYS(said(macClickLabel({u"Delete all"_s})), "FAILED: mac_click_label — “Delete all” could not be pressed.");
    EXPECT_TRUE(keys.posted.isEmpty());
    keys.onMoved = [](QPoint) {};
    controls.at(list).details.isShowing = true;
    EXPECT_SAYS(said(macClickLabel({u"Delete all"_s})), "via click_frame");
}

TEST_F(DesktopMacToolsTest, choosesInAListThatItOpensForThat)
{
    add("AXStaticText", "Country");
    add("AXCell", "Country");
    add("AXCell", "Austria"); // in a table
    const AccessibleElement combo = add("AXComboBox", "Country");
    const AccessibleElement menu = controls.add({.role = u"AXMenu"_s, .isShowing = false}, combo);
    const AccessibleElement austria = controls.add({.role = u"AXMenuItem"_s, .title = u"Austria"_s}, menu);
    controls.at(austria).onPress = [&] {
        controls.at(menu).details.isShowing = false;
        return ++presses > 0;
    };
    controls.at(menu).onPress = [] { return ADD_FAILURE() << "browsers don't survive that", true; };
    controls.setting = Written::No;
    const auto choose = [&](const QString &choice) { return said(macSetField(u"Country"_s, choice, {})); };
    EXPECT_SAYS(choose(u"Austria"_s), "“Austria” was not chosen in “Country”");

    controls.at(combo).onPress = [&] { return controls.at(menu).details.isShowing = true; };
    EXPECT_SAYS(choose(u"Atlantis"_s), "It has: Austria");
    EXPECT_EQ(presses, 0);
    EXPECT_SAYS(choose(u"austria"_s), "OK: mac_set_field — Set “Country”");
    EXPECT_EQ(presses, 1);
    EXPECT_SAYS(said(macClickLabel({u"Country"_s})), "Clicked “Country”\n[AXComboBox]");

    const AccessibleElement belgium = controls.add({.role = u"AXMenuItem"_s, .title = u"Belgium"_s}, menu);
    controls.at(menu).details.isShowing = false;
    controls.at(austria).onPress = [&] { return ++presses > 0; }; // and its list stays open, as Chromium's
    EXPECT_SAYS(choose(u"Austria"_s), "“Austria” was not chosen in “Country”");
    controls.at(menu).details.isShowing = false;
    keys.onPosted = [&](const QString &) { controls.at(belgium).details.isShowing = false; };
    EXPECT_SAYS(choose(u"Austria"_s), "OK: mac_set_field — Set “Country”");

    const AccessibleElement page = controls.add({.role = u"AXWebArea"_s}, window);
    const AccessibleElement size = controls.add({.role = u"AXComboBox"_s, .title = u"Size"_s}, page);
    const AccessibleElement small = controls.add({.role = u"AXMenuItem"_s, .title = u"Small"_s}, size);
    const AccessibleElement large =
        controls.add({.role = u"AXMenuItem"_s, .title = u"Large"_s, .isShowing = false}, size);
    controls.at(size).onPress = [] { return ADD_FAILURE() << "Chromium's list may stay closed", true; };
    controls.at(large).onPress = [&] {
        controls.at(small).details.isShowing = false;
        return controls.at(large).details.isShowing = true;
    };
    EXPECT_SAYS(said(macSetField(u"Size"_s, u"large"_s, {})), "OK: mac_set_field — Set “Size”");
    controls.at(small).details.isShowing = true;
    controls.at(large).details.isShowing = false;
    EXPECT_SAYS(said(macClickLabel({u"Large"_s})), "OK: mac_click_label — Clicked “Large”");
    EXPECT_TRUE(controls.at(large).details.isShowing);
}

TEST_F(DesktopMacToolsTest, worksInTheProgramThatIsNamedOfTwoInOneProcess)
{
    windows.windows = {{.id = 7, .ownerPid = pid, .ownerName = u"writer"_s, .title = u"Letter - Writer"_s},
                       {.id = 8, .ownerPid = pid, .ownerName = u"calc"_s, .title = u"Rent - Calc"_s}};
    int calc = 0, writer = 0;
    QList<AccessibleElement> fields;
    for (const auto &[title, undone] : {std::pair(u"Letter - Writer"_s, &writer), std::pair(u"Rent - Calc"_s, &calc)}) {
        const AccessibleElement frame = controls.add({.role = u"AXWindow"_s, .title = title});
        controls.add({.role = u"AXStaticText"_s, .title = u"Find"_s, .frame = QRectF(10, 10, 80, 20)}, frame);
        fields << controls.add({.role = u"AXTextField"_s, .frame = QRectF(100, 10, 80, 20), .isEditable = true}, frame);
        const AccessibleElement undo = controls.add({.role = u"AXButton"_s, .title = u"Undo"_s}, frame);
        controls.at(undo).onPress = [undone] { return ++*undone > 0; };
    }
    EXPECT_SAYS(said(macClickLabel({u"Undo"_s, u"Calc"_s})), "OK:");
    EXPECT_EQ(std::pair(calc, writer), std::pair(1, 0));
    EXPECT_SAYS(said(macSetField(u"Find"_s, u"May"_s, u"Calc"_s)), "window=Rent - Calc]"); // and not "(Writer)"
    EXPECT_EQ(controls.at(fields[0]).details.value, QString());
    EXPECT_EQ(controls.at(fields[1]).details.value, u"May"_s);
}

TEST_F(DesktopMacToolsTest, worksOnlyInTheWindowWhoseTitleIsGiven)
{
    const QString longTitle = u"Beds "_s.repeated(30);
    QStringList pressed;
    const auto addWindow = [&](const QString &title, const DesktopWindow &seen) {
        const AccessibleElement frame = controls.add({.role = u"AXWindow"_s, .title = title, .isModal = seen.isModal});
        const AccessibleElement save = controls.add({.role = u"AXButton"_s, .title = u"Save"_s}, frame);
        controls.at(save).onPress = [&pressed, title] { return !(pressed << title).isEmpty(); };
        windows.windows << seen;
        windows.windows.last().ownerPid = pid;
        windows.windows.last().title = title;
    };
    addWindow(u"plan.txt"_s, {.id = 7});
    addWindow(u"*seeds.txt"_s, {.id = 8});
    addWindow(longTitle, {.id = 9});
    const auto press = [&](const QString &app) {
        pressed.clear();
        const QString answer = said(macClickLabel({u"Save"_s, app}));
        return pressed.isEmpty() ? answer : pressed.join(u' ');
    };
    EXPECT_EQ(press({}), u"plan.txt"_s);
    EXPECT_EQ(press(u"seeds.txt"_s), u"*seeds.txt"_s);
    EXPECT_EQ(press(Text::clipped(longTitle.trimmed(), 80)), longTitle);
    EXPECT_SAYS(said(macLabels(u"seeds.txt"_s, 40)), "2 labels on ");
    EXPECT_SAYS(press(u"beans.txt"_s), "FAILED: mac_click_label — beans.txt has no window that can be read.");
    addWindow(u"Call 9:30"_s, {.id = 11});
    EXPECT_EQ(press(u"*Call 9:30"_s), u"Call 9:30"_s);
    addWindow(u"Call 14:00"_s, {.id = 12});
    EXPECT_EQ(press(u"Call 14:00"_s), u"Call 14:00"_s);
    EXPECT_SAYS(press(u"*Call 14:00"_s), "FAILED: mac_click_label — *Call 14:00 has no window that can be read.");

    addWindow(u"Replace?"_s, {.id = 10, .ownerName = u"office"_s, .isDialog = true, .isModal = true, .transientFor = 8});
    EXPECT_EQ(press(u"plan.txt"_s), u"plan.txt"_s);
    EXPECT_EQ(press(u"seeds.txt"_s), u"Replace?"_s);
    EXPECT_EQ(press(u"Replace?"_s), u"Replace?"_s);
}

TEST_F(DesktopMacToolsTest, whatItTypesStaysInItsFieldAndIsNotSent)
{
    const AccessibleElement chat = add("AXTextField", "Message");
    controls.setting = Written::No;
    controls.takesFocus = true;
    keys.onPosted = [&](const QString &key) {
        if (!key.startsWith(u"^a"))
            controls.at(chat).details.value += key.last(1);
    };
    EXPECT_SAYS(said(macSetField(u"Message"_s, u"Hi\nAnn\t2"_s, {})), "OK: mac_set_field — Set “Message”\nvia click_type.");
    EXPECT_EQ(keys.posted.join(u""_s), u"^aHi Ann 2"_s) << "in a field of one line, Shift+Return sends the form, too";
    keys.posted.clear();
    controls.at(chat).details.role = u"AXTextArea"_s;
    controls.at(chat).details.value.clear();
    EXPECT_SAYS(said(macSetField(u"Message"_s, u"Hi\nAnn\t2"_s, {})), "OK: mac_set_field — Set “Message”\nvia click_type.");
    EXPECT_EQ(keys.posted.join(u""_s), u"^aHi^\nAnn    2"_s);

    const AccessibleElement notes = add("AXTextArea", "Notes");
    controls.at(notes).details.isEditable = true;
    controls.at(notes).selection = TextRange{0, 0};
    controls.focused = notes;
    controls.at(chat).details.value.clear();
    EXPECT_SAYS(said(macSetField(u"Message"_s, u"Hello"_s, {})), "OK:");
    EXPECT_EQ(controls.focused, notes) << "the user writes on there";
    controls.at(notes).details.value = QString(2, QChar::ObjectReplacementCharacter);
    controls.at(notes).selection = TextRange{1, 0};
    controls.add({.role = u"AXGroup"_s}, notes);
    const AccessibleElement second = controls.add({.role = u"AXGroup"_s, .value = u"Dear Ann"_s}, notes);
    controls.at(second).selection = TextRange{4, 0};
    keys.onPosted = [this, second, type = keys.onPosted](const QString &key) {
        controls.at(second).selection.reset(); // browsers forget it
        type(key);
    };
    controls.at(chat).details.value.clear();
    EXPECT_SAYS(said(macSetField(u"Message"_s, u"Bye"_s, {})), "OK:");
    EXPECT_EQ(controls.at(second).selection, (TextRange{4, 0})) << "in the middle of his line";
}

TEST_F(DesktopMacToolsTest, typesNothingWhereTheUserHasClickedAndStartsAgainLater)
{
    constexpr WindowId letter = 8;
    windows.windows.append({letter, pid + 1, {}, u"Letter"_s, {}});
    const AccessibleElement field = add("AXTextField", "Name");
    controls.setting = Written::No;
    controls.takesFocus = true;
    keys.onPosted = [&](const QString &key) {
        EXPECT_NE(windows.activeWindow, letter);
        QString &value = controls.at(field).details.value;
        value = key == "^a"_L1 ? QString() : value + key;
        if (keys.posted.size() == 2) {
            Q_EMIT keys.leftButtonPressed();
            windows.activeWindow = letter;
        }
    };
    EXPECT_SAYS(said(macSetField(u"Name"_s, u"Ada"_s, {})), "OK: mac_set_field — Set “Name”\nvia click_type.");
    EXPECT_EQ(keys.posted.join(u' '), u"^a A ^a A d a"_s);
}

TEST_F(DesktopMacToolsTest, whoWritesInAnotherProgramKeepsTheKeysWhileAFieldIsFilled)
{
    constexpr WindowId letter = 8;
    windows.windows.append({letter, pid + 1, {}, u"Letter"_s, {}});
    windows.activeWindow = letter;
    KeyFocus::shared().noteUser();
    AccessibleElement field = add("AXTextField", "Name");
    controls.setting = Written::No;
    controls.takesFocus = true;
    keys.onPosted = [&](const QString &key) {
        EXPECT_EQ(windows.activeWindow, letter);
        EXPECT_FALSE(keys.isAnyDown()) << "his next letter would be a small one";
        controls.at(field).details.value += key == "^a"_L1 ? QString() : key;
        if (key == "A"_L1) {
            keys.press(Key::leftShift);
            platform.time().after(100ms, &keys, [this] { keys.release(Key::leftShift); });
        }
    };
    for (const auto &role : {u"AXTextField"_s, u"AXIncrementor"_s}) {
        applications.isInFront = role == "AXIncrementor"_L1; // the island, where he has asked for it
        controls.at(field).details.role = role;
        controls.at(field).details.value.clear();
        EXPECT_SAYS(said(macSetField(u"Name"_s, u"Ada"_s, {})), "OK: mac_set_field — Set “Name”\nvia click_type.");
    }
    keys.tap(30);
    platform.time().after(100ms, &keys, [&] { // before his pause: LibreOffice forgets a cell after a while
        controls.at(field).details = {};
        field = add("AXTextField", "Name");
    });
    EXPECT_SAYS(said(macSetField(u"Name"_s, u"Ada"_s, {})), "OK: mac_set_field — Set “Name”\nvia click_type.");
    keys.posted.clear();
    controls.at(field).details.isEnabled = false;
    EXPECT_SAYS(said(macSetField(u"Name"_s, u"Eve"_s, {})), "FAILED:");
    EXPECT_EQ(keys.posted, QStringList()) << "another field may still have the focus";
    KeyFocus::shared().returnToUser();
}

TEST_F(DesktopMacToolsTest, tellsOfTheDialogThatAButtonOpens)
{
    controls.at(button("Save")).onPress = [&] {
        controls.add({.role = u"AXDialog"_s, .title = u"Save As"_s});
        return true;
    };
    EXPECT_SAYS(said(macClickLabel({u"Save"_s})), "A dialog is open now: ");
}

TEST_F(DesktopMacToolsTest, pressesUnderTheBannerAndClicksOnlyWhatIsInFront)
{
    const AccessibleElement save = button("Save");
    EXPECT_EQ(said(macLabels({}, 40)),
              u"OK: mac_labels — 2 labels on Seed\n1. AXWindow: Beds\n2. AXButton: Save [bundle=? count=2 frontmost=Seed]"_s);
    EXPECT_SAYS(said(macAxSnapshot({}, 120)), "[AXButton] Save @50,20");
    EXPECT_SAYS(said(macClickLabel({u"Quit"_s})), "“Quit” is not there.\nVisible: AXWindow: Beds · AXButton: Save");

    EXPECT_SAYS(said(macClickLabel({u" save "_s})), "OK: mac_click_label — Clicked “Save”\n[AXButton] via ax_press.");
    EXPECT_EQ(presses, 1);
    EXPECT_TRUE(keys.posted.isEmpty());
    EXPECT_EQ(QGuiApplication::topLevelWindows().size(), 1);
    platform.time().advance(1200ms);
    EXPECT_TRUE(QGuiApplication::topLevelWindows().isEmpty());

    controls.at(save).onPress = {};
    EXPECT_SAYS(said(macClickLabel({u"Beds"_s})), "FAILED:"); // the window: its middle is any of its controls
    EXPECT_SAYS(said(macClickLabel({u"Save"_s})), "via click_frame");
    applications.front = {12, {}, u"Mail"_s, {}, {}};
    windows.windows.prepend({.id = 9, .ownerPid = 12});
    EXPECT_SAYS(said(macClickLabel({u"Save"_s, u"seed"_s})), "FAILED: mac_click_label — “Save” could not be pressed.");
    EXPECT_EQ(keys.posted, QStringList{u"click"_s});
    EXPECT_SAYS(said(macLabels(u"seed"_s, 40)), "labels on Seed");
    windows.windows.removeFirst();

    controls.at(save).onPress = [] { return std::nullopt; };
    EXPECT_SAYS(said(macClickLabel({u"Save"_s})), "PARTIAL: mac_click_label — “Save” did not answer;");
    controls.at(button("Send")).details.isEnabled = false;
    EXPECT_SAYS(said(macClickLabel({u"Send"_s})), "FAILED:");
}

TEST_F(DesktopMacToolsTest, clicksWhereAControlIsOnceThePointerIsThere)
{
    const AccessibleElement italic = add("AXButton", "Italic", {361, 60, 33, 35});
    auto &frame = controls.at(italic).details.frame;
    keys.onMoved = [&](QPoint) { frame->moveTop(85); }; // a bar has come above it
    EXPECT_SAYS(said(macClickLabel({u"Italic"_s})), "via click_frame");
    EXPECT_TRUE(frame->contains(keys.pointer)) << keys.pointer.y();

    keys.onMoved = [&](QPoint) { frame->translate(0, 30); }; // it flees
    EXPECT_SAYS(said(macClickLabel({u"Italic"_s})), "FAILED:");
    EXPECT_EQ(keys.posted, QStringList{u"click"_s});
}

TEST_F(DesktopMacToolsTest, clicksOnceTheUsersCapitalLetterIsWritten)
{
    add("AXButton", "Back");
    keys.onMoved = [&](QPoint) {
        keys.onMoved = [](QPoint) {};
        keys.press(Key::leftShift);
        platform.clock->after(200ms, &keys, [this] { keys.release(Key::leftShift); });
    };
    keys.onPosted = [&](const QString &) { EXPECT_FALSE(keys.isAnyDown()) << "a browser takes that for a new window"; };
    EXPECT_SAYS(said(macClickLabel({u"Back"_s})), "via click_frame");
}

TEST_F(DesktopMacToolsTest, opensAMenuBeforeItJudgesItsItem)
{
    windows.windows.prepend({.id = 9, .ownerPid = 12});
    windows.activeWindow = 9;
    const AccessibleElement file = add("AXMenu", "File"), item = add("AXMenuItem", "Save As...   ", {10, 40, 80, 20});
    FakeControls::Control &saveAs = controls.at(item);
    saveAs.menus = {file};
    saveAs.details.isShowing = saveAs.details.isEnabled = false;
    saveAs.onPress = [&] { return saveAs.details.isShowing = false, ++presses > 0; };
    controls.at(file).onPress = [&] { return saveAs.details.isShowing = saveAs.details.isEnabled = true; };
    std::stop_source stopped;
    stopped.request_stop();
    EXPECT_SAYS(said(macClickLabel({u"save as"_s}, stopped.get_token())), "FAILED:");
    EXPECT_EQ(windows.activeWindow, 9U) << "the user has stopped it and works elsewhere";
    EXPECT_SAYS(said(macClickLabel({.text = u"Save As…"_s, .exact = true})), "[AXMenuItem] via ax_press.");
    EXPECT_EQ(presses, 1);
    EXPECT_EQ(windows.activeWindow, 7U);

    saveAs.isSilencing = true; // a press opens a dialog, and the program answers nothing meanwhile
    windows.windows.removeFirst();
    EXPECT_SAYS(said(macClickLabel({u"save as"_s})), "[AXMenuItem] via click_frame.");
    EXPECT_EQ(presses, 1);

    saveAs.details.isShowing = saveAs.details.isEnabled = false;
    controls.at(file).onPress = [&] { return saveAs.details.isShowing = true; };
    keys.posted.clear();
    keys.onPosted = [&](const QString &) { saveAs.details.isShowing = false; };
    EXPECT_SAYS(said(macClickLabel({u"save as"_s})), "The control is disabled.");
    EXPECT_EQ(keys.posted.size(), 1) << "the menu is closed again";

    saveAs.isSilencing = false;
    saveAs.details.isEnabled = true;
    saveAs.details.isShowing = false;
    saveAs.onPress = [&] { return windows.activeWindow = 8, true; };
    keys.posted.clear();
    EXPECT_SAYS(said(macClickLabel({u"save as"_s})), "via ax_press.");
    EXPECT_TRUE(keys.posted.isEmpty()) << "Escape would cancel the dialog";
}

TEST_F(DesktopMacToolsTest, clicksTheCellOfARowThatCanBeSeen)
{
    const AccessibleElement row = add("AXCell", "");
    controls.add({.role = u"AXCell"_s, .title = u"Trash"_s}, row);
    controls.add({.role = u"AXCell"_s, .title = u"Trash"_s, .frame = QRectF(30, 10, 60, 20)}, row);
    EXPECT_SAYS(said(macClickLabel({u"Trash"_s})), "via click_frame");
}

TEST_F(DesktopMacToolsTest, clicksNoBannerThatLiesAboveAPagesButton)
{
    FakeControls::Control &send = controls.at(button("Send"));
    send.isSilencing = send.isCovered = true;
    EXPECT_SAYS(said(macClickLabel({u"Send"_s})), "via ax_press.");
    EXPECT_TRUE(keys.posted.isEmpty());
}

TEST_F(DesktopMacToolsTest, takesAnExactLabelForTheButtonAndNotForItsWindow)
{
    const AccessibleElement dialog = controls.add({.role = u"AXDialog"_s, .title = u"Save"_s});
    const AccessibleElement save = controls.add({.role = u"AXButton"_s, .title = u"Save"_s}, dialog);
    controls.at(save).onPress = [this] { return ++presses > 0; };
    EXPECT_SAYS(said(macClickLabel({.text = u"Save"_s, .exact = true})), "[AXButton] via ax_press.");

    button("Don’t Save");
    EXPECT_SAYS(said(macClickLabel({.text = u"Don't Save"_s, .exact = true})), "OK:");

    const AccessibleElement tools = add("AXMenu", "Tools");
    controls.add({.role = u"AXMenuItem"_s, .title = u"Tools"_s, .isShowing = false}, add("AXMenu", "View"));
    EXPECT_EQ(finish(aimToClick({.text = u"Tools"_s, .exact = true}))->control.element, tools) << "and not for a tool bar's switch";

    add("AXStaticText", "What comes next is up to you.");
    EXPECT_SAYS(said(macClickLabel({u"Next"_s})), "“Next” is not there.");

    const AccessibleElement hidden = button("Find"), inMenu = add("AXMenuItem", "Find   ");
    controls.at(hidden).details.isShowing = false; // of a hidden tool bar
    controls.at(inMenu).onPress = [this] { return ++presses > 0; };
    EXPECT_SAYS(said(macClickLabel({u"Find"_s})), "[AXMenuItem] via ax_press.");
}

TEST_F(DesktopMacToolsTest, saysThatAProgramHangsInPlaceOfMissingLabels)
{
    controls.at({}).details.role.clear();
    for (const QString &line : {said(macLabels({}, 40)), said(macAxSnapshot({}, 40)), said(macClickLabel({u"Save"_s})),
                                said(macSetField(u"Name"_s, u"A"_s, {}))})
        EXPECT_SAYS(line, "Seed doesn't answer.");
}

TEST_F(DesktopMacToolsTest, keepsAwayFromPasswordManagersAndFromItself)
{
    button("Play");
    applications.applications << RunningApplication{12, u"org.keepassxc.KeePassXC"_s, u"KeePassXC"_s, {}, {}}
                              << RunningApplication{int(QCoreApplication::applicationPid()), {}, u"Brillhaven"_s, {}, {}};
    const QString app = u"keep"_s;
    for (const QString &line : {said(macLabels(app, 40)), said(macAxSnapshot(app, 40)),
                                said(macClickLabel({u"Play"_s, app})), said(macSetField(u"Play"_s, {}, app))})
        EXPECT_SAYS(line, "Refusing desktop control of sensitive app KeePassXC (org.keepassxc.KeePassXC).");
    EXPECT_SAYS(said(macVerify({}, app)), "labels=0");
    EXPECT_SAYS(said(mediaTransport(app)), "state=unknown");
    EXPECT_SAYS(said(macClickLabel({u"Play"_s, u"Brillhaven"_s})), "FAILED:");

    applications.front = {13, {}, u"Seahorse"_s, {}, {}};
    const MacActionResult blocked = finish(DesktopMediaHelpers::ensurePlaying(u"Seed"_s));
    EXPECT_SAYS(blocked.toolLine(), "BLOCKED: ensure_media_playing — Play was not pressed. now=paused.");
    EXPECT_SAYS(blocked.detail, "Seahorse (no bundle)");
    EXPECT_FALSE(blocked.evidence.contains(u"action"_s));
    EXPECT_EQ(presses, 0);

    BrillhavenSettings::desktopAllowSensitiveApps.set(true);
    EXPECT_SAYS(finish(DesktopMediaHelpers::ensurePlaying(app)).detail, "Pressed Play once.");
    EXPECT_EQ(presses, 1);
}

TEST_F(DesktopMacToolsTest, fillsTheFieldThatACaptionStandsForAndLogsOnlyTheLength)
{
    button("Name");
    const AccessibleElement below = add("AXTextField", "", {10, 134, 200, 20});
    const AccessibleElement beside = add("AXTextField", "", {100, 110, 200, 20});
    add("AXStaticText", "Name:", {10, 110, 80, 20});
    EXPECT_SAYS(said(macSetField(u"name"_s, u"hunter2"_s, {})), "OK: mac_set_field — Set “Name:”\nvia ax_set_value.");
    EXPECT_EQ(controls.at(beside).details.value, u"hunter2"_s);
    EXPECT_EQ(controls.at(below).details.value, QString());
    const AccessibleElement hidden = controls.add({.role = u"AXTextField"_s, .title = u"Folder"_s, .isShowing = false}, window);
    add("AXTextField", "Folder:", {10, 160, 200, 20});
    EXPECT_SAYS(said(macSetField(u"folder"_s, u"docs"_s, {})), "Set “Folder:”");
    EXPECT_EQ(controls.at(hidden).details.value, QString());
    add("AXButton", "To:", {10, 200, 80, 20});
    const AccessibleElement to = add("AXTextField", "", {100, 200, 200, 20});
    EXPECT_SAYS(said(macSetField(u"to"_s, u"Ann"_s, {})), "Set “To:”");
    EXPECT_EQ(controls.at(to).details.value, u"Ann"_s);
    const AccessibleElement entry = controls.add({.role = u"AXTextField"_s, .isEditable = true}, add("AXComboBox", "Search for"));
    EXPECT_SAYS(said(macSetField(u"search for"_s, u"seed"_s, {})), "Set “Search for”");
    EXPECT_EQ(controls.at(entry).details.value, u"seed"_s);
    add("AXStaticText", "City", {10, 240, 80, 20});
    const AccessibleElement city = add("AXComboBox", "Oslo", {100, 240, 200, 20}); // what is chosen now
    for (const QString &choice : {u"Oslo"_s, u"Riga"_s})
        controls.add({.role = u"AXMenuItem"_s, .title = choice, .isShowing = false}, city);
    controls.setting = Written::No;
    EXPECT_SAYS(said(macSetField(u"city"_s, u"Rome"_s, {})), "It has: Oslo · Riga");

    controls.setting.reset();
    add("AXStaticText", "Volume", {10, 270, 80, 20});
    add("AXSlider", "", {100, 270, 200, 20});
    const AccessibleElement notes = add("AXTextField", "", {10, 294, 290, 20});
    controls.setting = Written::No; // of a caption
    EXPECT_SAYS(said(macSetField(u"volume"_s, u"70"_s, {})), "FAILED:");
    EXPECT_EQ(controls.at(notes).details.value, QString());
    EXPECT_TRUE(keys.posted.isEmpty());

    controls.setting.reset();
    add("AXCell", "Street:", {10, 400, 80, 20});
    const AccessibleElement street = add("AXTextField", "", {100, 400, 200, 20});
    EXPECT_SAYS(said(macSetField(u"street"_s, u"Hill\nRoad"_s, {})), "OK:");
    EXPECT_EQ(controls.at(street).details.value, u"Hill Road"_s);
    add("AXCell", "Qty", {10, 500, 80, 20});
    const AccessibleElement firstLine = add("AXTextField", "", {10, 522, 80, 20});
    said(macSetField(u"qty"_s, u"3"_s, {}));
    EXPECT_EQ(controls.at(firstLine).details.value, QString());

    const auto audit = [&] { return Files::read(platform.folders.dotFolder() + "/desktop-audit.jsonl"_L1).value_or(""); };
    EXPECT_TRUE(waitUntil([&] { return audit().contains(R"("detail":{"field":"name","n":"7"})"); }));
}

TEST_F(DesktopMacToolsTest, knowsTheLinesThatTheUserHasWritten)
{
    const AccessibleElement body = add("AXTextArea", "Body"), title = add("AXTextField", "Title");
    const auto holdsUsersText = [&](const AccessibleElement &field, const QString &text) {
        controls.at(field).details.value = text;
        FieldEntry::noteRead({{field, text}});
        return finish(aimToFill(controls.at(field).details.title, {}))->holdsUsersText;
    };
    EXPECT_TRUE(holdsUsersText(body, u"Steps to see it:\nopen the shop"_s));
    EXPECT_FALSE(holdsUsersText(body, {}));
    EXPECT_FALSE(holdsUsersText(title, u"The shop is slow"_s));
    const AccessibleElement cell = controls.add({.role = u"AXCell"_s, .title = u"C12"_s, .isEditable = true}, window);
    EXPECT_TRUE(holdsUsersText(cell, u"22:45"_s));
    EXPECT_FALSE(holdsUsersText(cell, {}));
    EXPECT_SAYS(said(macSetField(u"Body"_s, u"Open\nthe shop"_s, {})), "OK:");
    EXPECT_FALSE(holdsUsersText(body, u"Open\nthe shop"_s));
    EXPECT_TRUE(holdsUsersText(add("AXTextArea", "Notes"), u"Open\nthe shop"_s));
}

TEST_F(DesktopMacToolsTest, takesTheFrontOneOfTwoWindowsThatAreNamedAlike)
{
    windows.windows = {{.id = 8, .ownerPid = pid, .title = u"Untitled"_s, .position = {300, 200}},
                       {.id = 7, .ownerPid = pid, .title = u"Untitled"_s, .position = {50, 100}}};
    const auto addField = [this](QPointF corner) {
        const QRectF frame(corner, QSizeF(200, 100));
        return controls.add({.role = u"AXTextField"_s, .title = u"City"_s, .frame = frame, .isEditable = true},
                            controls.add({.role = u"AXWindow"_s, .title = u"Untitled"_s, .frame = frame}));
    };
    const AccessibleElement behind = addField({51, 120}), inFront = addField({301, 220}); // below the title bars
    EXPECT_SAYS(said(macSetField(u"City"_s, u"Oslo"_s, {})), "OK:");
    EXPECT_EQ(controls.at(inFront).details.value, u"Oslo"_s);
    EXPECT_EQ(controls.at(behind).details.value, QString());
}

TEST_F(DesktopMacToolsTest, clicksInNoOtherWindowOfThatTitle)
{
    struct Raising : FakeWindows
    {
        std::function<void(WindowId)> onActivated;
        void activate(WindowId id) override { onActivated(activeWindow = id); }
    };
    auto &raising = platform.use<Raising>(platform.windows);
    raising.windows = {{.id = 6, .ownerPid = pid, .title = u"Letter to Bob"_s},
                       {.id = 8, .ownerPid = pid, .title = u"Letter"_s}, {.id = 7, .ownerPid = pid, .title = u"Letter"_s}};
    controls.at(window).details.title = u"Letter"_s;
    const AccessibleElement other = controls.add({.role = u"AXWindow"_s, .title = u"Letter"_s});
    controls.at(add("AXButton", "Send")).isSilencing = true; // so that it is clicked
    const auto clickWith = [&](WindowId owner) {
        raising.activeWindow = 0;
        raising.onActivated = [&, owner](WindowId id) {
            controls.at(window).details.isActive = id == owner;
            controls.at(other).details.isActive = id != owner;
        };
        return said(macClickLabel({u"Send"_s}));
    };
    EXPECT_SAYS(clickWith(7), "via click_frame");
    EXPECT_EQ(raising.activeWindow, 7U);
    EXPECT_SAYS(clickWith(8), "via click_frame");
    EXPECT_EQ(raising.activeWindow, 8U);
    EXPECT_SAYS(clickWith(9), "FAILED:");
    EXPECT_EQ(keys.posted.size(), 2);
}

TEST_F(DesktopMacToolsTest, fillsANamelessFieldByItsKindIfItIsAlone)
{
    const auto addNameless = [&] {
        const AccessibleElement field = add("AXTextField", "");
        controls.at(field).details.roleDescription = u"text field"_s;
        return field;
    };
    const AccessibleElement first = addNameless();
    EXPECT_SAYS(said(macSetField(u"comment text field"_s, u"A"_s, {})), "FAILED: mac_set_field — No field matching");
    EXPECT_SAYS(said(macSetField(u"AXTextField: text field"_s, u"A"_s, {})), "OK: mac_set_field — Set “text field”");
    EXPECT_EQ(controls.at(first).details.value, u"A"_s);
    addNameless();
    EXPECT_SAYS(said(macSetField(u"text field"_s, u"B"_s, {})), "FAILED: mac_set_field — No field matching");
}

TEST_F(DesktopMacToolsTest, fillsAnEditorsTextByItsFileOrItsFirstWords)
{
    controls.at(window).details.title = u"*~/plan.txt - Editor"_s;
    add("AXTab", "plan.txt");
    add("AXTab", "other.txt");
    add("AXCell", "File /home/plan.txt opened (1).");
    const AccessibleElement text =
        controls.add({.role = u"AXTextArea"_s, .value = u"sow beans"_s, .isEditable = true}, window);
    EXPECT_SAYS(said(macSetField(u"other.txt"_s, u"A"_s, {})), "FAILED:");
    EXPECT_SAYS(said(macSetField(u"beans"_s, u"A"_s, {})), "FAILED:");
    EXPECT_EQ(controls.at(text).details.value, u"sow beans"_s);
    for (const QString &name : {u"plan.txt"_s, u"sow"_s}) {
        controls.at(text).details.value = u"sow beans"_s;
        EXPECT_SAYS(said(macSetField(name, u"sow peas"_s, {})), "OK:");
        EXPECT_EQ(controls.at(text).details.value, u"sow peas"_s);
    }
}

TEST_F(DesktopMacToolsTest, fillsNoFieldThatMerelyHasTheWordInItsNameOrText)
{
    const AccessibleElement style = add("AXTextField", "Paragraph Style"), surname = add("AXTextField", "Last name");
    add("AXStaticText", "Name *", {10, 110, 80, 20});
    const AccessibleElement name = add("AXTextField", "", {100, 110, 200, 20});
    const auto paragraph = controls.add({.role = u"AXGroup"_s, .isEditable = true}, window);
    controls.at(paragraph).details.roleDescription = u"paragraph"_s;
    controls.at(paragraph).details.value = u"A last word"_s;
    EXPECT_SAYS(said(macSetField(u"last"_s, u"A"_s, {})), "There is “Last name”, “A last word”, but no “last”.");
    EXPECT_SAYS(said(macSetField(u"name"_s, u"Ann"_s, {})), "Set “Name *”");
    EXPECT_SAYS(said(macSetField(u"paragraph"_s, u"Dear Ann"_s, {})), "Set “paragraph”");
    const AccessibleElement cell = controls.add({.role = u"AXGroup"_s, .isEditable = true}, add("AXCell", "A1"));
    EXPECT_SAYS(said(macSetField(u"A1"_s, u"12"_s, {})), "Set “A1”");
    EXPECT_EQ(controls.at(cell).details.value, u"12"_s);
    EXPECT_EQ(controls.at(name).details.value, u"Ann"_s);
    EXPECT_EQ(controls.at(paragraph).details.value, u"Dear Ann"_s);
    EXPECT_EQ(controls.at(style).details.value + controls.at(surname).details.value, QString());
}

TEST_F(DesktopMacToolsTest, aLineReplacesNoLongerText)
{
    const AccessibleElement list = add("AXTextArea", "List");
    QString &text = controls.at(list).details.value;
    text = u"eggs\nmilk\nflour\n"_s;
    EXPECT_SAYS(said(macSetField(u"List"_s, u"bread"_s, {})), "FAILED: mac_set_field — “List” holds a longer text");
    EXPECT_EQ(text, u"eggs\nmilk\nflour\n"_s);
    for (const QString &whole : {u"eggs\nmilk\nbread\n"_s, QString(), u"bread"_s}) {
        EXPECT_SAYS(said(macSetField(u"List"_s, whole, {})), "OK:");
        EXPECT_EQ(text, whole);
    }
    const AccessibleElement mail = add("AXTextArea", "Mail");
    controls.at(mail).details.value = QString(3, QChar::ObjectReplacementCharacter);
    for (const char *paragraph : {"Dear Ann,", "the beans grow.", "Yours, Bob"})
        controls.at(controls.add({.role = u"AXGroup"_s}, mail)).details.value = QString::fromUtf8(paragraph);
    EXPECT_SAYS(said(macSetField(u"Mail"_s, u"PS: bread"_s, {})), "“Mail” holds a longer text");
    text = QString(200, u'x'); // wrapped by its window
    EXPECT_SAYS(said(macSetField(u"List"_s, u"bread"_s, {})), "“List” holds a longer text");
    controls.at(add("AXTextField", "Address")).details.value = QString(200, u'x');
    EXPECT_SAYS(said(macSetField(u"Address"_s, u"example.org"_s, {})), "OK:");
}

TEST_F(DesktopMacToolsTest, replacesNothingThatTheUserHasWrittenSinceItWasRead)
{
    const AccessibleElement letter = add("AXTextArea", "Letter");
    QString &text = controls.at(letter).details.value;
    const auto aims = [&] { return bool(finish(aimToFill(u"Letter"_s, {}))); };
    text = u"Dear Ann,\nthe beans grow."_s;
    EXPECT_FALSE(aims()) << "the brain may know an older text, from the file";
    FieldEntry::noteRead({{letter, text}});
    EXPECT_TRUE(aims());
    text += u" Yours, Bob"_s; // while the card waits
    EXPECT_FALSE(aims());
    EXPECT_FALSE(aims()) << "it has not been read again";
    FieldEntry::noteRead({{letter, text}});
    EXPECT_SAYS(said(macSetField(u"Letter"_s, u"Dear Ann,\nthe peas grow. Yours, Bob"_s, {})), "OK:");
    EXPECT_TRUE(aims());
    text += u"\nPS: and the peas"_s;
    EXPECT_FALSE(aims()) << "the brain remembers what it wrote, but not this";
    FieldEntry::noteRead({{letter, text}});
    const QString asked = finish(aimToFill(u"Letter"_s, {}))->text; // a card for each of two changes
    EXPECT_SAYS(said(macSetField(u"Letter"_s, u"Dear Ann,\nthe leeks grow. Yours, Bob"_s, {})), "OK:");
    EXPECT_FALSE(finish(aimToFill(u"Letter"_s, {}, {}, {asked}))) << "the second was made of the text before the first";
    const AccessibleElement title = add("AXTextField", "Title");
    const QString titleAsked = finish(aimToFill(u"Title"_s, {}))->text;
    EXPECT_TRUE(finish(aimToFill(u"Title"_s, {}, {}, {titleAsked})));
    controls.at(title).details.value = u"Peas"_s; // by the user
    EXPECT_FALSE(finish(aimToFill(u"Title"_s, {}, {}, {titleAsked})));
    EXPECT_TRUE(finish(aimToFill(u"Title"_s, {})));
    const AccessibleElement region = add("AXComboBox", "Region");
    controls.at(region).details.value = u"Hesse"_s; // the page has chosen it for the country
    EXPECT_TRUE(finish(aimToFill(u"Region"_s, {}, {}, {u"Choose a country"_s})));
    controls.setting = Written::Yes;
    text = u"DEAR ANN"_s; // a field that writes in its own way
    EXPECT_SAYS(said(macSetField(u"Letter"_s, u"Dear Ann"_s, {})), "now shows “DEAR ANN”");
    EXPECT_TRUE(aims());
}

TEST_F(DesktopMacToolsTest, replacesOnlyWordsThatStandThereOnceWhileTheUserWritesOn)
{
    const AccessibleElement code = add("AXTextArea", "Code");
    QString &text = controls.at(code).details.value;
    const struct { const char *before, *old, *value, *after; } cases[] = {
        {"red = 1\nhat = red\n", "= red", "= blue", "red = 1\nhat = blue\n"},
        {"“It’s – late”", "\"It's -", "\"It's too -", "“It’s too – late”"},
        {"very cold", "very ", "", "cold"},
        {"red, red", "red", "blue", "red, red"},
        {"red", "green", "blue", "red"},
        {"red", "red", "red", "red"},
        {"red", "", "blue", "red"},
    };
    for (const auto &[before, old, value, after] : cases) {
        for (const bool isByKeys : {false, true}) { // as in Firefox
            text = QString::fromUtf8(before);
            controls.replacing = isByKeys ? std::optional(Written::No) : std::nullopt;
            controls.takesFocus = isByKeys;
            keys.onPosted = [&](const QString &key) { controls.insert(code, key == "return"_L1 ? QString() : key); };
            const Passage passage{u"Code"_s, QString::fromUtf8(old), QString::fromUtf8(value)};
            const Aim aim = finish(aimToReplace(passage));
            EXPECT_EQ(bool(aim), text != QString::fromUtf8(after)) << old;
            if (aim)
                EXPECT_SAYS(said(macReplace(passage, {}, aim->control)), "OK:");
            EXPECT_EQ(text, QString::fromUtf8(after)) << isByKeys;
        }
    }
    controls.replacing = {};
    const Passage passage{u"Code"_s, u"on Wednesday at"_s, u"on Thursday at"_s};
    text = u"on Wednesday at noon"_s;
    const auto asked = finish(aimToReplace(passage));
    text.prepend(u"We meet "_s); // while the card waits
    controls.at(code).selection = TextRange{21, 0};
    EXPECT_SAYS(said(macReplace(passage, {}, finish(aimToReplace(passage, {asked->window.identity}))->control)), "OK:");
    EXPECT_EQ(text, u"We meet on Thursday at noon"_s);
    EXPECT_EQ(controls.at(code).selection, (TextRange{20, 0})) << "the words around it are not written anew";

    controls.at(window).details.roleDescription = u"frame"_s;
    const AccessibleElement letter = controls.add({.role = u"AXGroup"_s, .roleDescription = u"document text"_s}, window);
    const AccessibleElement elsewhere = controls.add({}, window);
    const auto paragraph = [&](const QString &words, const AccessibleElement &parent) {
        return controls.add({.role = u"AXGroup"_s, .value = words, .roleDescription = u"paragraph"_s}, parent);
    };
    paragraph(u"Dear Ann,"_s, letter);
    const AccessibleElement away = paragraph(u"see you on Wednesday at noon."_s, elsewhere); // only the first is in view
    EXPECT_SAYS(said(macReplace({u"the letter"_s, u"Wednesday"_s, u"Friday"_s})), "OK:");
    EXPECT_EQ(controls.at(away).details.value, u"see you on Friday at noon."_s);
    EXPECT_SAYS(said(macReplace({u"the letter"_s, u"noon."_s, u"noon.\nYours, Bob"_s})), "New paragraphs are the user's to write");
}

TEST_F(DesktopMacToolsTest, theUsersNextWordsJoinNoOthers)
{
    const AccessibleElement list = add("AXTextArea", "List");
    const struct { const char *before, *value, *after; } cases[] = {
        {"milk\n  ", "milk\ntea", "milk\ntea\n  "},
        {"we bring ", "we all bring\n", "we all bring "},
        {"milk", "milk\ntea\n", "milk\ntea"},
        {"milk\n\n\n", "milk", "milk"}, // "remove the blank lines"
        {"milk\n", "milk\n- ", "milk\n- "},
        {"milk\n", "milk\nFriday:\n\n", "milk\nFriday:\n\n"},
    };
    for (const auto &[before, value, after] : cases) {
        controls.at(list).details.value = QString::fromUtf8(before);
        EXPECT_SAYS(said(macSetField(u"List"_s, QString::fromUtf8(value), {})), "OK:");
        EXPECT_EQ(controls.at(list).details.value, QString::fromUtf8(after));
    }
}

TEST_F(DesktopMacToolsTest, answersNoQuestionInATerminal)
{
    const AccessibleElement terminal = add("AXTextArea", "Terminal");
    controls.at(terminal).details.isTerminal = true;
    controls.at(terminal).details.value = u"Continue? [y/N] "_s;
    controls.setting = Written::No;
    controls.focused = terminal;
    EXPECT_SAYS(said(macSetField(u"Terminal"_s, u"yes"_s, {})), "FAILED: mac_set_field — “Terminal” is a terminal");
    EXPECT_TRUE(keys.posted.isEmpty());
}

TEST_F(DesktopMacToolsTest, typesOnlyIntoTheFieldThatHasTheKeys)
{
    const AccessibleElement field = add("AXTextField", "Name");
    const auto fill = [&] { return said(macSetField(u"Name"_s, u"A"_s, {})); };
    controls.setting = Written::Unknown;
    EXPECT_SAYS(fill(), "PARTIAL:");
    controls.setting = Written::Yes;
    EXPECT_SAYS(fill(), "PARTIAL: mac_set_field — “Name” now shows “”.");
    controls.setting = Written::No;
    button("Delete");
    EXPECT_SAYS(said(macSetField(u"Delete"_s, u"A B"_s, {})), "No field matching “Delete”.");
    controls.focused = add("AXTextArea", "Letter", {10, 90, 80, 20});
    EXPECT_SAYS(fill(), "“Name” could not be filled in.");
    EXPECT_TRUE(keys.posted.isEmpty());

    controls.focused = field; // by a busy program, which had not answered in time
    EXPECT_SAYS(fill(), "PARTIAL: mac_set_field — “Name” now shows “”.");
    controls.takesFocus = true;
    keys.onPosted = [&](const QString &key) { controls.at(field).details.value = key; };
    keys.posted.clear();
    controls.at(field).details.isShowing = false; // beyond the edge of its page
    EXPECT_SAYS(fill(), "OK: mac_set_field — Set “Name”\nvia click_type.");
    EXPECT_EQ(keys.posted, (QStringList{u"^a"_s, u"A"_s}));
    keys.onPosted = [&](const QString &) { controls.at(field).details.value = u"12 pt"_s; }; // as a font's size
    EXPECT_SAYS(said(macSetField(u"Name"_s, u"12"_s, {})), "OK:");
    EXPECT_SAYS(said(macSetField(u"Name"_s, u"2"_s, {})), "PARTIAL: mac_set_field — “Name” now shows “12 pt”.");

    const AccessibleElement date = add("AXDateTimeArea", "Start", {10, 130, 80, 20}); // as in a browser
    controls.focused = controls.add({.role = u"AXIncrementor"_s, .title = u"Month"_s, .frame = QRectF(10, 130, 80, 20)}, date);
    keys.posted.clear();
    EXPECT_SAYS(said(macSetField(u"Start"_s, u"2027-01-05"_s, {})), "“Start” consists of several fields, such as “Month”.");
    EXPECT_TRUE(keys.posted.isEmpty());

    controls.setting = Written::Yes; // and gives no text
    EXPECT_SAYS(said(macSetField(u"Month"_s, u"01"_s, {})), "OK:");
}

TEST_F(DesktopMacToolsTest, writesIntoCellsAndLeavesTheRestOfAnOfficesDocumentsToTheUser)
{
    add("AXTextField", "B4"); // tells which cell is the current one
    const AccessibleElement document = controls.add({.role = u"AXGroup"_s, .roleDescription = u"document spreadsheet"_s}, window);
    const AccessibleElement sheet = controls.add({.role = u"AXTable"_s, .title = u"Sheet Q2"_s}, document);
    const AccessibleElement cell = controls.add({.role = u"AXCell"_s, .title = u"B4"_s, .frame = QRectF(10, 10, 80, 20), .isEditable = true}, sheet);
    controls.add({.role = u"AXTab"_s, .title = u"Q3"_s, .frame = QRectF(10, 90, 80, 20)}, document);
    controls.add({.role = u"AXTextField"_s, .value = u"C4"_s, .isEditable = true}, controls.add({.role = u"AXToolbar"_s}, document));
    const AccessibleElement usersCell = controls.add({.role = u"AXCell"_s, .title = u"C4"_s, .frame = QRectF(90, 10, 80, 20), .isEditable = true}, sheet);
    const AccessibleElement line = controls.add({.role = u"AXGroup"_s, .roleDescription = u"paragraph"_s}, controls.add({.role = u"AXGroup"_s, .title = u"Cell B4"_s}, document));
    const auto write = [&](const QString &key) { controls.at(line).details.value = key == "\n"_L1 ? QString() : controls.at(line).details.value + key; };
    controls.takesFocus = true;
    keys.onPosted = [&](const QString &key) {
        write(key);
        controls.at(cell).details.value += key;
    };
    EXPECT_SAYS(said(macSetField(u"b4"_s, u"=A\n"_s, {})), "OK: mac_set_field — Set “B4”\nvia click_type, and it now shows “");
    // A percent cell gets its sign by itself, and Return empties a cell only if there was a letter.
    const TestVariable all("LC_ALL"), numbers("LC_NUMERIC", "en_US.UTF-8"), language("LC_CTYPE", "de_DE.UTF-8");
    for (const auto &[value, typed] : {std::pair{"50", "50|return\n"}, {"50%", "50%return\n"}, {"", "|return\n"},
                                       {"2.5", "2,5|return\n"}, {"2.5%", "2,5%return\n"}, {"v2.5", "v2.5|return\n"}}) {
        keys.posted.clear();
        said(macSetField(u"B4"_s, QString::fromUtf8(value), {}));
        EXPECT_EQ(keys.posted.join(u""_s), QString::fromUtf8(typed));
        EXPECT_EQ(controls.focused, usersCell);
    }
    keys.onPosted = [&](const QString &key) {
        write(key);
        controls.at(cell).details.value = u"60"_s;
    };
    EXPECT_SAYS(said(macSetField(u"B4"_s, u"$60"_s, {})), "OK:") << "a sheet tells a price without its sign";
    EXPECT_SAYS(said(macSetField(u"B4"_s, u"70"_s, {})), "PARTIAL: mac_set_field — “B4” now shows “60”.");
    keys.onPosted = [&](const QString &key) {
        write(key);
        controls.at(cell).details.value.clear();
    };
    EXPECT_SAYS(said(macSetField(u"B4"_s, u"=SUMME(A1:A3)"_s, {})), "it now shows nothing, or an error such as “#NAME?”");
    keys.onPosted = [&](const QString &key) {
        write(key);
        controls.at(cell).details.value = u"don’t"_s;
    };
    EXPECT_SAYS(said(macSetField(u"B4"_s, u"don't"_s, {})), "OK:") << "LibreOffice sets its own marks";
    keys.posted.clear();
    keys.onPosted = [](const QString &) {};
    EXPECT_SAYS(said(macSetField(u"B4"_s, u"8"_s, {})), "FAILED: mac_set_field — “B4” did not take the keys");
    EXPECT_FALSE(keys.posted.contains("\n"_L1)) << "which would confirm a dialog";
    const AccessibleElement below = controls.add({.role = u"AXCell"_s, .title = u"B90"_s, .isShowing = false}, sheet);
    EXPECT_SAYS(said(macClickLabel({.text = u"B90"_s})), "OK:");
    EXPECT_EQ(controls.focused, below) << "for the row that is deleted next";
    controls.add({.role = u"AXCell"_s, .title = u"Q3"_s, .frame = QRectF(170, 10, 80, 20)}, sheet);
    EXPECT_SAYS(said(macClickLabel({.text = u"Q3"_s})), "[AXTab]") << "the sheet of that name";
    keys.posted.clear();

    const AccessibleElement letter = controls.add({.role = u"AXGroup"_s, .roleDescription = u"document text"_s}, window);
    const AccessibleElement paragraph = controls.add({.role = u"AXTextArea"_s, .title = u"Greeting"_s, .isEditable = true}, letter);
    EXPECT_SAYS(said(macSetField(u"Greeting"_s, u"Dear Ann"_s, {})), "“Greeting” is part of a document");
    controls.add({.role = u"AXCell"_s, .title = u"D9"_s, .isEditable = true}, letter);
    EXPECT_SAYS(said(macSetField(u"D9"_s, u"Ann"_s, {})), "“D9” is part of a document") << "of its table";
    EXPECT_TRUE(controls.at(paragraph).details.value.isEmpty() && keys.posted.isEmpty());
}

TEST_F(DesktopMacToolsTest, savingLeavesTheCellOpenThatTheUserWritesIn)
{
    controls.isOffice = true;
    controls.at(window).details.roleDescription = u"frame"_s;
    const AccessibleElement document = controls.add({.role = u"AXGroup"_s, .roleDescription = u"document spreadsheet"_s}, window);
    const AccessibleElement sheet = controls.add({.role = u"AXTable"_s}, document);
    const AccessibleElement cell = controls.add({.role = u"AXCell"_s, .title = u"B4"_s, .isEditable = true}, sheet);
    controls.add({.role = u"AXTextField"_s, .value = u"B4"_s, .isEditable = true}, controls.add({.role = u"AXToolbar"_s}, document));
    const AccessibleElement line = controls.add({.value = u"The clo"_s}, controls.add({.role = u"AXGroup"_s, .title = u"Cell B4"_s}, document));
    controls.focused = line;
    controls.at(button("Save")).onPress = [&] {
        controls.at(cell).details.value = std::exchange(controls.at(line).details.value, QString());
        return true;
    };
    EXPECT_SAYS(said(macClickLabel({.text = u"Save"_s})), "OK:");
    EXPECT_EQ(keys.posted.size(), 1) << "F2 opens it again: his next letter would replace what he has begun";
}

TEST_F(DesktopMacToolsTest, aYesHoldsForTheSheetAndTheCellItWasAskedFor)
{
    windows.windows = {{7, pid, {}, u"Beds"_s, {}}};
    const AccessibleElement document = controls.add({.role = u"AXGroup"_s, .roleDescription = u"document spreadsheet"_s}, window);
    const AccessibleElement sheet = controls.add({.role = u"AXTable"_s, .title = u"Sheet Orders"_s}, document);
    QStringList pressed;
    const auto addControl = [&](const QString &role, const QString &title, const AccessibleElement &box) {
        const AccessibleElement control = controls.add({.role = role, .title = title, .frame = QRectF(10, 10, 80, 20), .isEditable = true}, box);
        controls.at(control).onPress = [&pressed, title] { return pressed << title, true; };
    };
    addControl(u"AXCell"_s, u"B4"_s, sheet);
    addControl(u"AXCell"_s, u"B9"_s, sheet);
    addControl(u"AXButton"_s, u"Delete Rows"_s, window);

    said(macClickLabel({u"B4"_s}));
    const Target asked = *finish(aimToClick({u"Delete Rows"_s}));
    EXPECT_EQ(asked.at->address, u"B4"_s);
    const Target field = *finish(aimToFill(u"B9"_s, {}));
    said(macClickLabel({u"B9"_s})); // for another request
    const Target askedNext = *finish(aimToClick({u"Delete Rows"_s}));
    const auto agreed = finish(aimToClick({u"Delete Rows"_s}, {asked.window.identity}));
    ASSERT_TRUE(agreed);
    pressed.clear();
    EXPECT_SAYS(said(macClickLabel({.text = u"Delete Rows"_s, .at = agreed->at}, {}, agreed->control)), "OK:");
    EXPECT_EQ(pressed, QStringList({u"B4"_s, u"Delete Rows"_s}));
    EXPECT_FALSE(finish(aimToClick({u"Delete Rows"_s}, {askedNext.window.identity}))) << "B9 is in another row by now";

    controls.add({.role = u"AXTextField"_s, .value = u"B9"_s, .isEditable = true}, controls.add({.role = u"AXToolbar"_s}, document));
    controls.takesFocus = true;
    const Target named = *finish(aimToClick({.text = u"Delete Rows"_s, .cell = u"B4"_s}));
    pressed.clear();
    EXPECT_SAYS(said(macClickLabel({.text = u"Delete Rows"_s, .at = named.at}, {}, named.control)), "OK:");
    EXPECT_EQ(pressed, QStringList({u"B4"_s, u"Delete Rows"_s}));
    EXPECT_EQ(controls.details({*controls.focused}).constFirst().title, u"B9"_s) << "where the user writes on";

    EXPECT_TRUE(finish(aimToFill(u"B9"_s, {}, {field.window.identity})));
    controls.at(sheet).details.title = u"Sheet Stock"_s;
    pressed.clear();
    EXPECT_SAYS(said(macClickLabel({.text = u"Delete Rows"_s, .at = agreed->at}, {}, agreed->control)), "nothing was done");
    EXPECT_TRUE(pressed.isEmpty());
    EXPECT_SAYS(finish(aimToFill(u"B9"_s, {}, {field.window.identity})).error().detail, "has changed since the user said yes");
}

TEST(DesktopMediaHelpers, readsTheStateFromTheButtons)
{
    const struct { QStringList buttons; QString state; bool rowPlay; } cases[] = {
        {{u"Play"_s, u"Pause Recording"_s}, u"playing"_s, false},
        {{u"PLAY"_s}, u"paused"_s, false},
        {{u"Play Blue Moon"_s}, u"unknown"_s, true},
        {{u"Play All"_s, u"Playlist"_s, u"Play what is playing"_s}, u"unknown"_s, false},
    };
    for (const auto &[buttons, state, rowPlay] : cases) {
        const auto found = DesktopMediaHelpers::Transport::of(buttons);
        EXPECT_EQ(found.playbackState(), state) << buttons.first().toStdString();
        EXPECT_EQ(found.rowPlay, rowPlay) << buttons.first().toStdString();
    }
}

TEST_F(DesktopMacToolsTest, pressesTheOneThatIsMeantOfSeveralWithOneLabel)
{
    QString pressed;
    const auto addRow = [&](const QString &mail) {
        const AccessibleElement row = controls.add({.role = u"AXRow"_s}, window);
        controls.add({.role = u"AXStaticText"_s, .title = mail}, row);
        const AccessibleElement tools = controls.add({.role = u"AXGroup"_s}, row);
        controls.add({.role = u"AXButton"_s, .title = u"Reply"_s}, tools);
        const AccessibleElement remove = controls.add({.role = u"AXButton"_s, .title = u"Delete"_s}, tools);
        controls.at(remove).onPress = [&pressed, mail] { return pressed += mail, true; };
    };
    addRow(u"Ann: lunch"_s);
    EXPECT_SAYS(said(macClickLabel({u"Delete"_s})), "OK:");
    addRow(u"Bob: contract"_s);
    const QString choices = u"There is more than one “Delete”: Delete, in “Ann: lunch” · Delete, in “Bob: contract”"_s;
    EXPECT_SAYS(said(macClickLabel({u"Delete"_s})), choices.toStdString());
    EXPECT_SAYS(finish(aimToClick({u"Delete"_s})).error().detail, choices.toStdString());
    EXPECT_SAYS(said(macClickLabel({u"Delete, in “Cem”"_s})), choices.toStdString());
    EXPECT_EQ(pressed, u"Ann: lunch"_s);
    EXPECT_TRUE(finish(aimToClick({u"Delete, in “Bob: contract”"_s})));
    const struct { QString name, removes; } orders[] = {
        {u"Delete, in \"bob\""_s, u"Bob: contract"_s},
        {u"Delete Bob"_s, u"Bob: contract"_s},
        {u"Delete (Bob)"_s, u"Bob: contract"_s},
        {u"Delete, in “contract”"_s, u"Bob: contract"_s},
        {u"Delete contract"_s, {}},
        {u"Delete, in the row of Ann's lunch"_s, u"Ann: lunch"_s},
        {u"Delete Bob Smith"_s, {}},
        {u"Delete Bo"_s, {}},
        {u"Delete all"_s, {}},
        {u"Delete in the row"_s, {}},
    };
    for (const auto &[name, removes] : orders) {
        pressed.clear();
        EXPECT_SAYS(said(macClickLabel({name})), removes.isEmpty() ? "FAILED:" : "OK:");
        EXPECT_EQ(pressed, removes) << name.toStdString();
    }
    addRow(u"Bob: contract, again"_s);
    EXPECT_TRUE(finish(aimToClick({u"Delete Bob: contract"_s})));
    EXPECT_FALSE(finish(aimToClick({u"Delete Bob"_s})));

    AccessibleDetails &last = controls.at(controls.at(window).children.last()).details;
    last.isSelected = true;
    EXPECT_SAYS(said(macClickLabel({u"Delete"_s})), "There is more than one “Delete”");
    last.role = u"AXTab"_s;
    EXPECT_SAYS(said(macClickLabel({u"Delete"_s})), "OK:");
    EXPECT_EQ(pressed, u"Bob: contract, again"_s);
}

TEST_F(DesktopMacToolsTest, findsTheOneThatIsMeantInAPageWithoutBoxes)
{
    QString pressed;
    const auto addPage = [&](bool isInFront, bool isBehind) {
        const AccessibleElement page = controls.add({.role = u"AXWebArea"_s, .url = u"https://shop.example"_s, .isShowing = isInFront}, window);
        double top = 10;
        for (const char *name : {"Carrot", "Leek", "Kale"}) {
            const QString item = QString::fromUtf8(name);
            const bool isShowing = isInFront && item != "Kale"_L1; // to which the user can scroll
            const auto add = [&](const char *role, const QString &title, double left) {
                const auto frame = isShowing ? std::optional(QRectF(left, top, 80, 20)) : std::nullopt;
                return controls.add({.role = QString::fromUtf8(role), .title = title, .value = title, .frame = frame, .isShowing = isShowing}, page);
            };
            if (!isBehind)
                add("AXStaticText", item, 10);
            const AccessibleElement button = add("AXButton", u"Add"_s, 100);
            controls.at(button).onPress = [&pressed, item, isInFront] { return pressed += isInFront ? item : u"!"_s, true; };
            if (isBehind)
                add("AXStaticText", item, 190);
            top += 30;
        }
        return page;
    };
    addPage(false, false);
    for (const bool isBehind : {false, true}) {
        const AccessibleElement page = addPage(true, isBehind);
        EXPECT_SAYS(said(macClickLabel({u"Add"_s})), "Add, in “Carrot” · Add, in “Leek” · Add, in “Kale”");
        EXPECT_SAYS(said(macClickLabel({u"Add, in “Kale”"_s})), "OK:");
        EXPECT_SAYS(said(macClickLabel({u"Add Leek"_s})), "OK:");
        EXPECT_EQ(std::exchange(pressed, {}), u"KaleLeek"_s);
        controls.at(page).details.isShowing = false;
    }
}

TEST_F(DesktopMacToolsTest, fillsTheLineOfATableThatIsMeant)
{
    const auto addLine = [this](const char *item) {
        const AccessibleElement row = controls.add({.role = u"AXRow"_s}, window);
        controls.add({.role = u"AXCell"_s, .title = QString::fromUtf8(item)}, row);
        return controls.add({.role = u"AXTextField"_s, .title = u"Qty"_s, .isEditable = true},
                            controls.add({.role = u"AXCell"_s}, row));
    };
    add("AXCell", "Qty");
    const AccessibleElement hosting = addLine("Hosting"), first = addLine(""), second = addLine("");
    EXPECT_SAYS(said(macSetField(u"Qty"_s, u"3"_s, {})),
                "There is more than one “Qty”: Qty, in “Hosting” · Qty, in “row 2” · Qty, in “row 3”");
    EXPECT_SAYS(said(macSetField(u"Qty for Hosting"_s, u"3"_s, {})), "OK:");
    EXPECT_SAYS(said(macSetField(u"Qty, in “row 3”"_s, u"5"_s, {})), "OK:");
    EXPECT_EQ(controls.at(hosting).details.value + controls.at(first).details.value + controls.at(second).details.value, u"35"_s);
}

TEST_F(DesktopMacToolsTest, tellsControlsOfAFormApartByWhatStandsBesideThem)
{
    const auto addLine = [&](const char *caption, double top) {
        add("AXStaticText", caption, {10, top, 80, 20});
        add("AXButton", "Browse…", {200, top, 80, 20});
    };
    addLine("Logo:", 10);
    addLine("Icon:", 40);
    addLine("File:", 70);
    addLine("File:", 100);
    const QString answer = said(macClickLabel({u"Browse…"_s}));
    EXPECT_SAYS(answer, "Browse…, in “Logo:” · Browse…, in “Icon:”");
    EXPECT_SAYS(answer, "Nothing tells the others apart");
    EXPECT_TRUE(finish(aimToClick({u"Browse…, in “Icon”"_s})));
    EXPECT_FALSE(finish(aimToClick({u"Browse…, in “File”"_s})));
}

TEST_F(DesktopMacToolsTest, choosesInAnOpenMenuAndNotBesideIt)
{
    const AccessibleElement folder = add("AXRow", "Receipts"), menu = add("AXMenu", "Move To");
    controls.at(menu).onPress = [] { return true; };
    const AccessibleElement item = controls.add({.role = u"AXMenuItem"_s, .title = u"Receipts"_s}, menu);
    EXPECT_SAYS(said(macClickLabel({u"Move To"_s})), "Its menu is open now: Receipts");
    EXPECT_EQ(finish(aimToClick({u"Receipts"_s}))->control.element, item);
    controls.at(item).details.isShowing = false;
    EXPECT_EQ(finish(aimToClick({u"Receipts"_s}))->control.element, folder);
}

TEST_F(DesktopMacToolsTest, leavesNoMenuOpenThatItOnlyLooksInto)
{
    const AccessibleElement bar = add("AXMenuBar", ""), folder = add("AXRow", "Receipts");
    const AccessibleElement menu = controls.add({.role = u"AXMenu"_s, .title = u"Move To"_s}, bar);
    AccessibleElement item;
    int opened = 0;
    controls.at(menu).onPress = [&] { // Firefox fills it only then
        item = controls.add({.role = u"AXMenuItem"_s, .title = u"Receipts"_s}, menu);
        return ++opened > 0;
    };
    keys.onPosted = [&](const QString &) { controls.at(item).details.isShowing = false; };
    for (int times = 0; times < 2; ++times)
        EXPECT_SAYS(said(macClickLabel({u"Move To"_s})), "Press what you need of it: Receipts");
    EXPECT_EQ(opened, 1);
    EXPECT_EQ(keys.posted.size(), 1) << "it is closed again";
    EXPECT_EQ(finish(aimToClick({u"Receipts"_s}))->control.element, item);
    button("Save");
    said(macClickLabel({u"Save"_s}));
    EXPECT_EQ(finish(aimToClick({u"Receipts"_s}))->control.element, folder);

    const auto addMenu = [&](const QString &title, const AccessibleElement &box) {
        return controls.add({.role = u"AXMenu"_s, .title = title}, box);
    };
    const AccessibleElement bars = addMenu(u"Tool Bars"_s, addMenu(u"View"_s, bar)), tools = addMenu(u"Tools"_s, bar);
    controls.add({.role = u"AXMenuItem"_s, .title = u"Tools"_s, .isShowing = false}, bars);
    controls.add({.role = u"AXMenuItem"_s, .title = u"Options"_s, .isShowing = false}, tools);
    said(macClickLabel({u"View"_s}));
    EXPECT_SAYS(said(macClickLabel({u"Tools"_s})), "Press what you need of it: Options") << "it wasn't told of the switch";
}

TEST_F(DesktopMacToolsTest, aNamelessButtonBesideACaptionIsAListInLibreOffice)
{
    add("AXStaticText", "Column", {10, 300, 60, 20});
    const AccessibleElement list = add("AXButton", "", {90, 300, 200, 20});
    EXPECT_NE(finish(aimToFill(u"Column"_s, {}))->control.element, list);
    controls.isOffice = true;
    EXPECT_EQ(finish(aimToFill(u"Column"_s, {}))->control.element, list);
}

TEST_F(DesktopMacToolsTest, tellsWhatIsTicked)
{
    controls.at(add("AXCheckBox", "Newsletter")).details.isTicked = true;
    controls.at(add("AXCheckBox", "Terms")).details.isTicked = false;
    const QString labels = said(macLabels({}, 100));
    EXPECT_SAYS(labels, "AXCheckBox on: Newsletter");
    EXPECT_SAYS(labels, "AXCheckBox off: Terms");
    EXPECT_TRUE(finish(aimToClick({u"AXCheckBox off: Terms"_s})));
}

TEST_F(DesktopMacToolsTest, leavesItToTheUserWhereNothingTellsThemApart)
{
    button("Delete");
    button("Delete");
    EXPECT_SAYS(said(macClickLabel({u"Delete"_s})), "There are 2 “Delete”, and nothing tells them apart.");
    EXPECT_EQ(presses, 0);
    controls.add({.role = u"AXButton"_s, .title = u"Main Menu"_s}, button("Main Menu")); // as in GTK 4
    EXPECT_TRUE(finish(aimToClick({u"Main Menu"_s})));

    const AccessibleElement pane = controls.add({.role = u"AXGroup"_s, .title = u"Letter"_s}, window);
    for (const AccessibleElement &around : {window, pane}) { // as in LibreOffice
        const AccessibleElement bar = controls.add({.role = u"AXMenuBar"_s}, around);
        const AccessibleElement menu = controls.add({.role = u"AXMenu"_s, .title = u"Edit"_s}, bar);
        const AccessibleElement item = controls.add({.role = u"AXMenuItem"_s, .title = u"Select All"_s}, menu);
        controls.at(menu).onPress = controls.at(item).onPress = [this] { return ++presses > 0; };
        controls.add({.role = u"AXMenuItem"_s, .title = u"Date"_s}, menu);
        controls.add({.role = u"AXMenuItem"_s, .title = u"Date"_s}, controls.add({.role = u"AXMenu"_s, .title = u"Field"_s}, bar));
    }
    EXPECT_SAYS(said(macClickLabel({u"Select All"_s})), "OK:");
    EXPECT_SAYS(said(macClickLabel({u"Edit"_s})), "OK:");
    EXPECT_EQ(presses, 1);
    EXPECT_SAYS(said(macClickLabel({u"Date"_s})), "Date, in “Edit” · Date, in “Field”");
}

TEST_F(DesktopMacToolsTest, pressesReturnOnlyInASearchAndTheToolBarsOfAnOffice)
{
    controls.setting = Written::No;
    const AccessibleElement bar = controls.add({.role = u"AXToolbar"_s}, window);
    const AccessibleElement size = controls.add({.role = u"AXTextField"_s, .title = u"Font Size"_s, .frame = QRectF(10, 10, 80, 20), .isEditable = true}, bar);
    controls.takesFocus = true;
    keys.onPosted = [&](const QString &) { controls.at(size).details.value = u"8"_s; };
    for (const bool isOffice : {true, false}) {
        controls.isOffice = isOffice;
        EXPECT_SAYS(said(macSetField(u"Font Size"_s, u"8"_s, {})), "OK:");
        EXPECT_EQ(keys.posted.last(), isOffice ? u"\n"_s : u"8"_s);
    }
    controls.marks = {u"search"_s};
    EXPECT_SAYS(said(macSetField(u"Font Size"_s, u"8"_s, {})), "then Return");
    EXPECT_EQ(keys.posted.last(), u"\n"_s);
    controls.add({.role = u"AXTextField"_s, .title = u"To"_s, .isEditable = true}, controls.add({.role = u"AXGroup"_s}, bar));
    said(macSetField(u"Font Size"_s, u"8"_s, {}));
    EXPECT_EQ(keys.posted.last(), u"8"_s) << "a journey's search lacks its other place";
}

TEST_F(DesktopMacToolsTest, pressesWhatTheYesWasForThoughAnotherIsCalledTheSameByNow)
{
    int deleted = 0;
    controls.at(button("Delete")).onPress = [&] { return ++deleted > 0; };
    const auto aim = finish(aimToClick({u"Delete"_s}));
    const AccessibleElement dialog = controls.add({.role = u"AXDialog"_s, .title = u"Delete the account?"_s, .isModal = true});
    controls.at(controls.add({.role = u"AXButton"_s, .title = u"Delete"_s}, dialog)).onPress = [this] { return ++presses > 0; };
    EXPECT_EQ(finish(aimToClick({u"Delete"_s}, {aim->window.identity}))->control.element, aim->control.element);
    EXPECT_SAYS(said(macClickLabel({u"Delete"_s}, {}, aim->control)), "OK:");
    EXPECT_EQ(deleted, 1);
    EXPECT_EQ(presses, 0);
}
