#include "Dictation/Input/TextInjector.h"

#include "Platform/Facilities/Terminals.h"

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
        const auto method = finish(injector.insertAfterDelay({text, finish(injector.rememberTargetApp()), shouldInsert}, 500ms));
        return method ? Cases::rawValue(*method) : u"none"_s;
    }
    TextPlace confirmed(const TextPlace &place) { return finish(injector.confirmed(place)); }
    /// Into a place of some moments ago.
    QString insertAt(const TextPlace &place, const QString &text, bool mustFindSelection = false)
    {
        const TextInjector::Insertion insertion{.text = text, .place = place, .shouldInsert = [] { return true; }, .isSpeech = !mustFindSelection, .mustFindSelection = mustFindSelection};
        return Cases::rawValue(finish(injector.insertAfterDelay(insertion, 500ms)).value());
    }
    FakeControls::Control &field() { return controls.at(element); }

    AccessibleElement element = *(controls.focused = controls.add({.role = u"AXTextArea"_s, .value = u"Done."_s, .isEditable = true}));
    TextInjector injector;
};

} // namespace

TEST(TextInjector, takesTheRoadThatSuitsAndReportsOnlyWhatArrived)
{
    using Desk = Dictating &;
    const auto asItIs = [](Desk) {};
    const auto unreadable = [](Desk desk) { desk.platform.use<FakePermissions>(desk.platform.permissions).missing = {Permission::Accessibility}; };
    const QString keeps = u"a picture"_s, next = u"Next"_s;
    const struct { QString app; void (*prepare)(Desk); QString method, field; qsizetype pastes; QString clipboard; } cases[] = {
        {{}, asItIs, u"accessibility"_s, u"Done. Next"_s, 0, keeps},
        {{}, [](Desk desk) { desk.controls.replacing = Written::No; desk.windows.activeWindow = 8; }, u"accessibility"_s, u"Done. Next"_s, 0, keeps},
        {{}, [](Desk desk) { desk.field().selection = {0, 4}; }, u"appleScriptPaste"_s, u"Next."_s, 1, keeps}, // undone in one step
        {{}, [](Desk desk) { desk.controls.isSelectionWide = true; }, u"appleScriptPaste"_s, u"Done. Next"_s, 1, keeps}, // of several paragraphs
        {{}, [](Desk desk) { desk.controls.replacing = desk.controls.setting = Written::No; }, u"appleScriptPaste"_s, u"Done. Next"_s, 1, keeps},
        {{}, [](Desk desk) { desk.field().details.isSecure = true; }, u"appleScriptPaste"_s, u"Done.Next"_s, 1, keeps},
        {{}, [](Desk desk) { desk.field().details.isSecure = true; desk.pasteboard.isFetched = false; }, u"clipboardOnly"_s, u"Done."_s, 1, keeps},
        {{}, [](Desk desk) { desk.controls.replacing = Written::Unknown; }, u"clipboardOnly"_s, u"Done."_s, 0, next},
        {u"org.gnome.Evolution"_s, unreadable, u"clipboardPaste"_s, u"Done.Next"_s, 1, keeps},
        {u"com.apple.Terminal"_s, asItIs, u"terminalPaste"_s, u"Done.Next"_s, 1, keeps},
        {u"com.apple.Terminal"_s, [](Desk desk) { desk.keys.isAllowed = false; }, u"clipboardOnly"_s, u"Done."_s, 0, next},
        {u"com.apple.Terminal"_s, [](Desk desk) { desk.windows.activeWindow = 8; }, u"terminalPaste"_s, u"Done.Next"_s, 1, keeps},
        {u"com.microsoft.VSCode"_s, asItIs, u"appleScriptPaste"_s, u"Done. Next"_s, 1, keeps},
        {u"org.mozilla.firefox"_s, asItIs, u"appleScriptPaste"_s, u"Done. Next"_s, 1, keeps},
        {u"org.chromium.Chromium"_s, [](Desk desk) { desk.field().details.value = u"Next"_s; desk.field().selection = {0, 4}; }, u"appleScriptPaste"_s, u"Next"_s, 1, keeps},
        {u"org.mozilla.firefox"_s, [](Desk desk) { desk.pasteboard.isFetched = false; }, u"clipboardOnly"_s, u"Done."_s, 1, next},
        {u"org.mozilla.firefox"_s, unreadable, u"clipboardOnly"_s, u"Done."_s, 0, next},
        {u"org.unknown.shell"_s, [](Desk desk) { desk.processes.running[desk.pid].showsTerminal = true; desk.controls.focused.reset(); }, u"terminalPaste"_s, u"Done."_s, 1, keeps},
        {u"intellij-idea-community"_s, [](Desk desk) { desk.processes.running[desk.pid].showsTerminal = true; desk.controls.focused.reset(); }, u"appleScriptPaste"_s, u"Done."_s, 1, keeps}, // beside its text
        {u"org.remmina.Remmina"_s, [](Desk desk) { desk.controls.focused.reset(); }, u"clipboardOnly"_s, u"Done."_s, 0, next},
    };
    for (const auto &row : cases) {
        SCOPED_TRACE(&row - cases);
        Dictating desk(row.app);
        desk.pasteboard.text = keeps;
        row.prepare(desk);
        EXPECT_EQ(desk.insert(next), row.method);
        EXPECT_EQ(desk.field().details.value, row.field);
        EXPECT_EQ(desk.keys.posted.size(), row.pastes);
        EXPECT_EQ(desk.pasteboard.text, row.clipboard);
        EXPECT_EQ(desk.pasteboard.lentOn.contains(Pasteboard::Board::Selection), row.app.endsWith("Terminal"_L1) || row.app.endsWith("shell"_L1));
    }
}

TEST(TextInjector, goesToTheCaretOfItsFieldAndIntoNoOther)
{
    using Desk = Dictating &;
    const struct { void (*meanwhile)(Desk); QString method, field; } cases[] = {
        {[](Desk desk) { desk.field().details.value = u"Done. And then"_s; }, u"appleScriptPaste"_s, u"Done. And then next."_s},
        {[](Desk desk) { desk.field().selection = {0, 0}; }, u"appleScriptPaste"_s, u"Next. Done."_s},
        {[](Desk desk) { desk.field().selection = {0, 4}; }, u"appleScriptPaste"_s, u"Done next."_s}, // what was selected since stays
        // In these, the user has gone on to another field.
        {[](Desk desk) { desk.controls.focused = desk.controls.add({.role = u"AXTextField"_s, .isEditable = true}); }, u"clipboardOnly"_s, u"Done."_s},
        {[](Desk desk) { desk.controls.focused = desk.controls.add({.role = u"AXTextField"_s, .isSecure = true}); }, u"clipboardOnly"_s, u"Done."_s},
        {[](Desk desk) { desk.controls.focused = desk.controls.add({.role = u"AXWebArea"_s}); }, u"clipboardOnly"_s, u"Done."_s},
    };
    for (const auto &row : cases) {
        SCOPED_TRACE(&row - cases);
        Dictating desk(u"org.mozilla.firefox"_s);
        const TextPlace place = desk.finish(desk.injector.rememberTargetApp());
        row.meanwhile(desk);
        EXPECT_EQ(desk.insertAt(place, u"Next."_s), row.method);
        EXPECT_EQ(desk.field().details.value, row.field);
        EXPECT_EQ(desk.pasteboard.text, row.method == "clipboardOnly"_L1 ? u"Next."_s : QString());
    }
}

TEST(TextInjector, givesTheCaretBackAsSoonAsTheTextStandsBeforeWhatWasTyped)
{
    Dictating desk(u"org.mozilla.firefox"_s);
    desk.field().selection = {5, 0};
    const TextPlace place = desk.finish(desk.injector.rememberTargetApp());
    desk.controls.insert(desk.element, u" Thanks"_s);
    desk.pasteboard.isCaretBack = false;
    desk.insertAt(place, u"Next."_s);
    EXPECT_TRUE(*desk.pasteboard.isCaretBack);
    desk.controls.insert(desk.element, u"!"_s);
    EXPECT_EQ(desk.field().details.value, u"Done. Next. Thanks!"_s);
}

TEST(TextInjector, spacesByItsLastTextWhereTheFieldCannotBeRead)
{
    Dictating desk(u"org.gnome.Evolution"_s);
    desk.controls.focused.reset();
    QObject::connect(&desk.keys, &Keys::keyEvent, [](KeyEvent &event) { event.isSwallowed = event.isEscape(); });
    desk.insert(u"One."_s);
    desk.keys.tap(Key::escape); // it cancels something of this program
    desk.insert(u"Two"_s);
    EXPECT_EQ(desk.pasteboard.lent, u" Two"_s);

    desk.keys.tap(0); // the user has written behind it
    desk.insert(u"three"_s);
    EXPECT_EQ(desk.pasteboard.lent, u" three"_s);
    constexpr KeyCode slash = 44, space = 49;
    desk.keys.press(Key::leftShift); // "?" on many keyboards
    desk.keys.tap(slash);
    desk.keys.release(Key::leftShift);
    desk.keys.tap(space);
    desk.insert(u"The tests are slow."_s);
    EXPECT_EQ(desk.pasteboard.lent, u"The tests are slow."_s);
    Q_EMIT desk.keys.leftButtonPressed();
    desk.insert(u"four"_s);
    EXPECT_EQ(desk.pasteboard.lent, u"four"_s);
}

TEST(TextInjector, writesIntoTheParagraphOfARichTextWhereTheUserSpoke)
{
    constexpr QChar part = QChar::ObjectReplacementCharacter;
    Dictating desk(u"org.mozilla.firefox"_s);
    desk.pasteboard.text = u"a picture"_s;
    desk.field().details.value = QString(part) + part;
    desk.field().selection = {1, 0};
    const AccessibleDetails paragraph{.role = u"AXGroup"_s, .value = u"Hello."_s, .isEditable = true};
    const AccessibleElement first = desk.controls.add(paragraph, desk.element);
    const AccessibleElement table = desk.controls.add({.role = u"AXTable"_s, .value = part}, desk.element); // only its cells can be written in
    desk.controls.at(table).selection = {0, 0};
    const AccessibleElement second = desk.controls.add({.role = u"AXCell"_s, .value = u"Hello."_s, .isEditable = true}, table);
    desk.controls.at(first).selection = desk.controls.at(second).selection = {6, 0};
    const TextPlace place = desk.finish(desk.injector.rememberTargetApp());
    desk.keys.onPosted = [&](const QString &) { desk.controls.focused = second; }; // there lands what is pasted
    desk.insertAt(place, u"Next."_s);
    EXPECT_EQ(desk.controls.at(second).details.value, u"Hello. Next."_s);
    EXPECT_EQ(desk.controls.at(first).details.value, u"Hello."_s);
    EXPECT_EQ(desk.pasteboard.text, u"a picture"_s);
}

TEST(TextInjector, fillsTheEmptyFirstLineOfAMailWhileTheUserIsInTheSecond)
{
    // Chromium shows an empty first line as a break, or as a paragraph that doesn't tell of the caret.
    constexpr QChar part = QChar::ObjectReplacementCharacter;
    for (const QString &line : {u"\n"_s, QString(part)}) {
        SCOPED_TRACE(line.toStdString());
        Dictating desk(u"org.chromium.Chromium"_s);
        desk.field().details.value = line;
        desk.field().selection = {0, 0};
        const AccessibleDetails empty{.role = u"AXGroup"_s, .value = u"\n"_s, .isEditable = true};
        const AccessibleElement first = desk.controls.add(empty, desk.element);
        const TextPlace place = desk.finish(desk.injector.rememberTargetApp());

        const AccessibleElement second = desk.controls.add(empty, desk.element);
        desk.field().details.value += part;
        desk.field().selection = {1, 0};
        desk.controls.at(second).selection = {0, 0};
        const AccessibleElement changed = line == part ? first : desk.element;
        desk.keys.onPosted = [&](const QString &) {
            desk.controls.focused = changed;
            desk.controls.at(second).selection.reset();
        };
        desk.insertAt(place, u"Dear Ann,"_s);
        EXPECT_TRUE(desk.controls.at(changed).details.value.startsWith("Dear Ann,"_L1));
        EXPECT_EQ(desk.controls.at(second).selection, (TextRange{0, 0})) << "he types on there";
    }
}

TEST(TextInjector, findsTheLineOfAChatAlsoBehindATextThatIsNoParagraph)
{
    Dictating desk(u"com.microsoft.VSCode"_s);
    desk.pasteboard.text = u"a picture"_s;
    desk.field().details.value = u"Dear Ann,"_s + QChar::ObjectReplacementCharacter;
    desk.field().selection = {9, 0};
    desk.controls.add({.role = u"AXStaticText"_s, .value = u"Dear Ann,"_s, .isEditable = true}, desk.element);
    const AccessibleElement line = desk.controls.add({.role = u"AXGroup"_s, .isEditable = true}, desk.element);
    desk.controls.at(line).selection = {0, 0};
    const TextPlace place = desk.finish(desk.injector.rememberTargetApp());
    desk.keys.onPosted = [&](const QString &) { desk.controls.focused = line; };
    desk.insertAt(place, u"I will come."_s);
    EXPECT_EQ(desk.controls.at(line).details.value, u"I will come."_s);
    EXPECT_EQ(desk.pasteboard.text, u"a picture"_s);
}

TEST(TextInjector, seesItsTextInAMailWhosePageIsNotCalledEditable)
{
    Dictating desk;
    desk.pasteboard.text = u"a picture"_s;
    desk.controls.replacing = desk.controls.setting = Written::No;
    desk.field().details = {.role = u"AXWebArea"_s};
    desk.controls.add({.role = u"AXGroup"_s, .value = u"Dear Ann,"_s}, desk.element);
    const AccessibleElement line = desk.controls.add({.role = u"AXGroup"_s, .value = u"Hello."_s}, desk.element);
    desk.controls.at(line).selection = {6, 0};
    const TextPlace place = desk.finish(desk.injector.rememberTargetApp());
    desk.keys.onPosted = [&](const QString &) { desk.controls.focused = line; };
    desk.insertAt(place, u"Next."_s);
    EXPECT_EQ(desk.controls.at(line).details.value, u"Hello. Next."_s);
    EXPECT_EQ(desk.pasteboard.text, u"a picture"_s);
}

TEST(TextInjector, knowsAPasswordsFieldAlsoWhenItsProgramNamesTheFormerOneFirst)
{
    Dictating desk;
    const TextPlace place = desk.finish(desk.injector.rememberTargetApp());
    desk.controls.focused = desk.controls.add({.role = u"AXTextField"_s, .isSecure = true});
    EXPECT_TRUE(desk.confirmed(place).isSecret());
    desk.keys.tap(48); // Tab: the user has left the field of the dictation
    EXPECT_FALSE(desk.confirmed(place).isSecret());
}

TEST(TextInjector, keepsAPasswordSecretThatATerminalsPromptAsksFor)
{
    struct Prompt : Terminals
    {
        bool isAsking = false;
        bool readsUnseen(const DesktopWindow &window) const override { return window.id == 7 && isAsking; }
    };
    Dictating desk(u"com.apple.Terminal"_s);
    desk.controls.focused.reset(); // as xterm, which tells nothing
    auto &prompt = desk.platform.use<Prompt>(desk.platform.terminals);
    const TextPlace place = desk.finish(desk.injector.rememberTargetApp());
    EXPECT_FALSE(place.isSecret());
    prompt.isAsking = true; // a moment after the command's Return
    const TextPlace asking = desk.confirmed(place);
    EXPECT_TRUE(asking.isSecret());
    prompt.isAsking = false; // it waits no longer
    EXPECT_TRUE(desk.confirmed(asking).isSecret());
    desk.insertAt(asking, u"swordfish"_s);
    EXPECT_TRUE(desk.keys.posted.isEmpty()) << "the shell would show it";
    EXPECT_FALSE(desk.pasteboard.text.contains(u"swordfish"_s));
}

TEST(TextInjector, aRewrittenTextReplacesOnlyTheSelectionThatItWasMadeOf)
{
    const struct { QString now, after, clipboard; } cases[] = {{u"Done. Yes"_s, u"Finished. Yes"_s, {}}, {u"Gone. Yes"_s, u"Gone. Yes"_s, u"Finished."_s}};
    for (const auto &[now, after, clipboard] : cases) {
        Dictating desk;
        desk.field().selection = {0, 5};
        const TextPlace place = desk.finish(desk.injector.rememberTargetApp());
        desk.field().details.value = now;
        desk.field().selection = {9, 0};
        desk.insertAt(place, u"Finished."_s, true);
        EXPECT_EQ(desk.field().details.value, after);
        EXPECT_EQ(desk.pasteboard.text, clipboard);
    }
}

TEST(TextInjector, aPageThatTellsOfNoFieldTakesTheTextAllTheSame)
{
    Dictating desk(u"org.mozilla.firefox"_s);
    desk.field().details = {.role = u"AXWebArea"_s, .value = QString(QChar::ObjectReplacementCharacter)};
    const TextPlace place = desk.finish(desk.injector.rememberTargetApp());
    desk.controls.focused = desk.controls.add({.role = u"AXTextArea"_s, .isEditable = true}, desk.element); // known by now
    const auto method = desk.finish(desk.injector.insertAfterDelay({u"Next."_s, place, [] { return true; }}, 500ms));
    EXPECT_EQ(method, TextInjector::InsertMethod::AppleScriptPaste);
    EXPECT_EQ(desk.controls.at(*desk.controls.focused).details.value, u"Next."_s);
}

TEST(TextInjector, aCellIsFilledAsByTypingUnlessTheUserMayHaveGoneOn)
{
    Dictating desk;
    desk.field().details = {.role = u"AXTable"_s, .isEditable = true};
    for (const QString &text : {u"Rent for May"_s, u"800"_s}) {
        desk.field().selection = {0, 100}; // a paste replaces the cell's text
        desk.insert(text);
    }
    EXPECT_EQ(desk.field().details.value, u"800"_s);
    const TextPlace place = desk.finish(desk.injector.rememberTargetApp());
    desk.keys.tap(0); // as Return, which goes to the next cell
    const auto method = desk.finish(desk.injector.insertAfterDelay({u"Late."_s, place, [] { return true; }}, 500ms));
    EXPECT_EQ(method, TextInjector::InsertMethod::ClipboardOnly);
    desk.insert(u"1200"_s);
    EXPECT_EQ(desk.pasteboard.lent, u"1200"_s);
}

TEST(TextInjector, noControlCharacterReachesATerminal)
{
    Dictating desk(u"com.apple.Terminal"_s);
    desk.insert(u"rm -r\u0003 old\nls\r\u001b[31m"_s);
    EXPECT_EQ(desk.pasteboard.lent, u"rm -r old ls [31m"_s);
}

TEST(TextInjector, dictationsInARowDoNotStickTogetherWhereNothingTellsWhatStandsThere)
{
    for (const QString &app : {u"com.apple.Terminal"_s, u"jetbrains-idea"_s, u"com.microsoft.VSCode"_s}) {
        SCOPED_TRACE(app.toStdString());
        Dictating desk(app);
        desk.field().details.value.clear(); // as an editor that draws its text itself
        desk.field().passesTextOn = true;
        if (app.startsWith("jetbrains"_L1))
            desk.controls.focused.reset();
        const auto pasted = [&](const QString &text) {
            desk.insert(text);
            return desk.pasteboard.lent;
        };
        constexpr KeyCode returnKey = 36;
        EXPECT_EQ(pasted(u"Fix the tests."_s), u"Fix the tests."_s);
        EXPECT_EQ(pasted(u"Then run them"_s), u" Then run them"_s);
        desk.windows.activeWindow = 8;
        desk.keys.tap(0); // in another window
        desk.windows.activeWindow = 7;
        EXPECT_EQ(pasted(u"2 more times"_s), u" 2 more times"_s);
        constexpr KeyCode letter = 0, slash = 44, backspace = 51;
        for (const auto &[last, text] : {std::pair(letter, u" and stop"_s), {slash, u"and stop"_s}, {backspace, u" and stop"_s}}) {
            desk.keys.tap(last);
            EXPECT_EQ(pasted(u"and stop"_s), text) << "behind what he has typed";
        }
        desk.keys.onPosted = [&](const QString &) { // the user presses it as soon as the text is there
            QMetaObject::invokeMethod(&desk.keys, [&] { desk.keys.tap(returnKey); }, Qt::QueuedConnection);
        };
        desk.insert(u"Run them."_s);
        desk.keys.onPosted = [](const QString &) {};
        EXPECT_EQ(pasted(u"git status"_s), u"git status"_s);
    }
}

TEST(TextInjector, waitsForHeldModifiersAndCanBeAbandonedMeanwhile)
{
    Dictating desk(u"com.apple.Terminal"_s);
    desk.keys.press(Key::rightOption);
    EXPECT_EQ(desk.insert(u"Next"_s, [&] { return desk.platform.clock->elapsed() < 400ms; }), u"none"_s);
    EXPECT_EQ(desk.field().details.value, u"Done."_s);
    EXPECT_EQ(desk.insert(u"Next"_s), u"terminalPaste"_s);
}

TEST(TextInjector, whileOurOwnWindowIsInFrontTheOneWhereTheUserWasLastGetsTheText)
{
    Dictating desk;
    desk.finish(desk.injector.rememberTargetApp());
    desk.processes.running[5] = {};
    desk.applications.front = {5, desk.platform.bundle.identifier, {}, {}, {}};
    EXPECT_EQ(desk.finish(desk.injector.rememberTargetApp()).app.value().pid, desk.pid);

    desk.processes.running[6] = {};
    desk.applications.owners = {{.pid = 6, .name = u"Letter"_s}};
    desk.windows.windows << DesktopWindow{.id = 9, .ownerPid = 6};
    desk.windows.activeWindow = 9;
    EXPECT_EQ(desk.finish(desk.injector.rememberTargetApp()).app.value().pid, 6);

    desk.processes.running.remove(6);
    EXPECT_FALSE(desk.finish(desk.injector.rememberTargetApp()).app);
}

