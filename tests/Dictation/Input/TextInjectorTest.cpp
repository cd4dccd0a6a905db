#include "Dictation/Input/TextInjector.h"

#include "FakeControls.h"
#include "FakePermissions.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

struct Dictating : ControlledDesk
{
    using ControlledDesk::ControlledDesk;

    QString insert(const QString &text, const std::function<bool()> &shouldInsert = [] { return true; })
    {
        const auto method = finish(injector.insertAfterDelay(text, 500ms, shouldInsert));
        EXPECT_EQ(method, injector.lastMethod());
        return method ? Cases::rawValue(*method) : u"none"_s;
    }
    FakeControls::Control &field() { return controls.at(element); }

    AccessibleElement element = *(controls.focused = controls.add({.role = u"AXTextArea"_s, .value = u"Done."_s}));
    TextInjector injector;
};

} // namespace

TEST(TextInjector, takesTheRoadThatSuitsAndReportsOnlyWhatArrived)
{
    using Desk = Dictating &;
    const auto asItIs = [](Desk) {};
    const struct { QString app; void (*prepare)(Desk); QString method, field; qsizetype pastes; } cases[] = {
        {{}, asItIs, u"accessibility"_s, u"Done. Next"_s, 0},
        {{}, [](Desk desk) { desk.controls.replacing = Written::No; desk.field().selection = {0, 4}; }, u"accessibility"_s, u"Next."_s, 0},
        {{}, [](Desk desk) { desk.controls.replacing = desk.controls.setting = Written::No; }, u"appleScriptPaste"_s, u"Done. Next"_s, 1},
        {{}, [](Desk desk) { desk.controls.replacing = Written::No; desk.field().details.isSecure = true; }, u"appleScriptPaste"_s, u"Done.Next"_s, 1},
        {{}, [](Desk desk) { desk.controls.replacing = Written::Unknown; }, u"clipboardOnly"_s, u"Done."_s, 0},
        {{}, [](Desk desk) { desk.platform.use<FakePermissions>(desk.platform.permissions).missing = {Permission::Accessibility}; }, u"clipboardPaste"_s, u"Done.Next"_s, 1},
        {u"com.apple.Terminal"_s, asItIs, u"terminalPaste"_s, u"Done.Next"_s, 1},
        {u"com.apple.Terminal"_s, [](Desk desk) { desk.keys.isAllowed = false; }, u"clipboardOnly"_s, u"Done."_s, 0},
        {u"com.apple.Terminal"_s, [](Desk desk) { desk.windows.activeWindow = 8; }, u"clipboardOnly"_s, u"Done."_s, 0},
        {u"com.microsoft.VSCode"_s, asItIs, u"appleScriptPaste"_s, u"Done.Next"_s, 1},
        {u"org.mozilla.firefox"_s, asItIs, u"appleScriptPaste"_s, u"Done. Next"_s, 1},
        {u"org.mozilla.firefox"_s, [](Desk desk) { desk.pasteboard.isFetched = false; }, u"clipboardOnly"_s, u"Done."_s, 1},
        {u"org.mozilla.firefox"_s, [](Desk desk) { desk.platform.use<FakePermissions>(desk.platform.permissions).missing = {Permission::Accessibility}; }, u"clipboardOnly"_s, u"Done."_s, 0},
    };
    for (const auto &row : cases) {
        SCOPED_TRACE(&row - cases);
        Dictating desk(row.app);
        row.prepare(desk);
        EXPECT_EQ(desk.insert(u"Next"_s), row.method);
        EXPECT_EQ(desk.field().details.value, row.field);
        EXPECT_EQ(desk.keys.posted.size(), row.pastes);
        EXPECT_EQ(desk.pasteboard.text.trimmed(), u"Next"_s);
        EXPECT_EQ(desk.pasteboard.lentOn.contains(Pasteboard::Board::Selection), row.app.endsWith("Terminal"_L1) && desk.windows.activeWindow == 7);
    }
}

TEST(TextInjector, spacesByItsLastTextWhereTheFieldCannotBeRead)
{
    Dictating desk;
    desk.controls.focused.reset();
    desk.insert(u"One."_s);
    desk.insert(u"Two"_s);
    EXPECT_EQ(desk.pasteboard.text, u" Two"_s);
}

TEST(TextInjector, dictationsInARowDoNotStickTogetherInATerminal)
{
    Dictating desk(u"com.apple.Terminal"_s);
    const auto pasted = [&](const QString &text) {
        desk.insert(text);
        return desk.pasteboard.text;
    };
    constexpr KeyCode returnKey = 36;
    EXPECT_EQ(pasted(u"Fix the tests."_s), u"Fix the tests."_s);
    EXPECT_EQ(pasted(u"Then run them"_s), u" Then run them"_s);
    EXPECT_EQ(pasted(u"2 more times"_s), u" 2 more times"_s);
    desk.keys.press(returnKey);
    desk.keys.release(returnKey);
    EXPECT_EQ(pasted(u"git status"_s), u"git status"_s);
}

TEST(TextInjector, waitsForHeldModifiersAndCanBeAbandonedMeanwhile)
{
    Dictating desk;
    desk.keys.press(Key::rightOption);
    EXPECT_EQ(desk.insert(u"Next"_s, [&] { return desk.platform.clock->elapsed() < 400ms; }), u"none"_s);
    EXPECT_EQ(desk.field().details.value, u"Done."_s);
    EXPECT_EQ(desk.insert(u"Next"_s), u"accessibility"_s);
}

TEST(TextInjector, keepsItsTargetWhileOurOwnWindowIsInFront)
{
    Dictating desk;
    wait(desk.injector.rememberTargetApp());
    desk.processes.running[5] = {};
    desk.applications.front = {5, desk.platform.bundle.identifier, {}, {}, {}};
    desk.injector.preferTarget(*desk.applications.front);
    wait(desk.injector.rememberTargetApp());
    EXPECT_EQ(desk.injector.targetApp().value().pid, desk.pid);

    desk.processes.running.remove(desk.pid);
    wait(desk.injector.rememberTargetApp());
    EXPECT_FALSE(desk.injector.targetApp());
}
