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
        EXPECT_EQ(method, injector.lastMethod());
        return method ? Cases::rawValue(*method) : u"none"_s;
    }
    TextPlace confirmed(const TextPlace &place)
    {
        QElapsedTimer sinceRelease;
        sinceRelease.start();
        return finish(injector.confirmed(place, sinceRelease));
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
        {{}, [](Desk desk) { desk.controls.replacing = Written::No; desk.field().selection = {0, 4}; desk.windows.activeWindow = 8; }, u"accessibility"_s, u"Next."_s, 0, keeps},
        {{}, [](Desk desk) { desk.field().selection = {0, 4}; }, u"appleScriptPaste"_s, u"Next."_s, 1, keeps}, // undone in one step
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
        // With a terminal beside its text, and connected to the server that builds: letters would complete themselves.
        {u"intellij-idea-community"_s, [](Desk desk) { desk.processes.running[desk.pid] = {.mayShowOtherMachine = true, .showsTerminal = true}; desk.controls.focused.reset(); }, u"appleScriptPaste"_s, u"Done."_s, 1, keeps},
        // It may show another machine, whose clipboard holds something else.
        {u"org.unknown.viewer"_s, [](Desk desk) { desk.processes.running[desk.pid].mayShowOtherMachine = true; desk.controls.focused.reset(); }, u"typedText"_s, u"Done."_s, next.size(), keeps},
        {u"org.unknown.viewer"_s, [](Desk desk) { desk.processes.running[desk.pid].mayShowOtherMachine = true; desk.controls.focused.reset(); desk.windows.activeWindow = 8; }, u"clipboardOnly"_s, u"Done."_s, 0, next},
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

TEST(TextInjector, anEditorInAPageThatDrawsItsTextItselfHasTakenIt)
{
    Dictating desk(u"org.chromium.Chromium"_s);
    desk.field().passesTextOn = true;
    desk.field().details = {.role = u"AXTextArea"_s, .frame = QRectF(40, 40, 2, 16), .isEditable = true};
    EXPECT_EQ(desk.insert(u"One."_s), u"appleScriptPaste"_s);
    EXPECT_EQ(desk.insert(u"Two"_s), u"appleScriptPaste"_s);
    EXPECT_EQ(desk.pasteboard.lent, u" Two"_s);
    desk.field().details = {.role = u"AXTextArea"_s, .frame = QRectF(40, 40, 1000, 16), .isShowing = false, .isEditable = true};
    EXPECT_EQ(desk.insert(u"Hidden"_s), u"appleScriptPaste"_s);
    desk.field().details = {.role = u"AXTextArea"_s, .value = QString(QChar::ObjectReplacementCharacter), .isEditable = true};
    EXPECT_EQ(desk.insert(u"Three"_s), u"appleScriptPaste"_s) << "its paragraph isn't told";
    desk.field().selection = {0, 0};
    desk.keys.onPosted = [&](const QString &) {
        desk.controls.at(desk.controls.add({.value = u"Four"_s, .isEditable = true}, desk.element)).selection = {4, 0};
    };
    desk.pasteboard.text = u"a link"_s;
    EXPECT_EQ(desk.insert(u"Four"_s), u"appleScriptPaste"_s);
    EXPECT_EQ(desk.pasteboard.text, u"a link"_s) << "its paragraph was made for the words, and shows them";
}

TEST(TextInjector, anEditorThatTellsOnlyWhatStandsAroundItsCaretGetsNoTextElsewhere)
{
    const struct { QString value; TextRange caret; QString after; } cases[] = {
        {u"four five six"_s, {9, 0}, u"four five Next six"_s}, // he has written on
        {u"six seven"_s, {3, 0}, u"six seven"_s}, // he has gone on to another line
    };
    for (const auto &[value, caret, after] : cases) {
        Dictating desk(u"com.microsoft.VSCode"_s);
        desk.field().details = {.role = u"AXTextArea"_s, .value = u"three four six"_s, .isEditable = true, .tellsOnlyPart = true};
        desk.field().selection = {10, 0};
        const TextPlace place = desk.finish(desk.injector.rememberTargetApp());
        desk.field().details.value = value;
        desk.field().selection = caret;
        desk.finish(desk.injector.insertAfterDelay({u"Next."_s, place, [] { return true; }}, 500ms));
        EXPECT_EQ(desk.field().details.value, after);
    }
}

TEST(TextInjector, whatHasNoRoomInAFieldLiesOnTheClipboard)
{
    for (const QString &app : {QString(), u"org.mozilla.firefox"_s}) {
        Dictating desk(app);
        desk.insert(u"It"_s);
        EXPECT_FALSE(desk.injector.lastErrorDetail());
        desk.field().longest = 12;
        desk.insert(u"works now"_s);
        EXPECT_EQ(desk.field().details.value, u"Done. It wor"_s);
        EXPECT_TRUE(desk.injector.lastErrorDetail());
        EXPECT_EQ(desk.pasteboard.text, u"works now"_s);
    }
}

TEST(TextInjector, aNumberFieldKeepsItsNumberForWordsAndGetsANumberWithoutAPeriod)
{
    for (const QString &app : {QString(), u"org.mozilla.firefox"_s}) {
        Dictating desk(app);
        desk.field().details = {.role = u"AXIncrementor"_s, .value = u"42"_s, .isEditable = true};
        desk.field().selection = {0, 2};
        EXPECT_EQ(desk.insert(u"Twenty apples."_s), u"clipboardOnly"_s);
        EXPECT_EQ(desk.field().details.value, u"42"_s);
        EXPECT_EQ(desk.pasteboard.text, u"Twenty apples."_s);
        EXPECT_EQ(desk.insert(u"2.5."_s), u"appleScriptPaste"_s);
        EXPECT_EQ(desk.field().details.value, u"2.5"_s);
    }
}

TEST(TextInjector, aSearchInEmacsGoesOnWithTheDictatedWord)
{
    Dictating desk;
    desk.applications.front->name = u"Emacs"_s;
    desk.controls.focused.reset();
    desk.insert(u"One"_s);
    desk.controls.add({.role = u"AXMenu"_s, .title = u"Isearch"_s});
    desk.insert(u"Two"_s);
    EXPECT_EQ(desk.keys.posted, (QStringList{u"paste"_s, u"yank"_s}));
}

TEST(TextInjector, aBrowserThatTellsNothingGetsLettersWhereItSendsTheUsersKeysOn)
{
    Dictating desk(u"org.chromium.Chromium"_s);
    desk.controls.focused.reset();
    EXPECT_EQ(desk.insert(u"Next"_s), u"appleScriptPaste"_s);
    EXPECT_EQ(desk.keys.posted, QStringList(u"paste key"_s)) << "which few programs of another machine know";
    desk.processes.running[desk.pid].used = {u"desktop"_s, u"chat"_s};
    EXPECT_EQ(desk.insert(u"Last"_s), u"typedText"_s);
    const TextPlace place = desk.finish(desk.injector.rememberTargetApp());
    desk.processes.running[desk.pid].used = {u"desktop"_s};
    EXPECT_TRUE(desk.confirmed(place).takesOnlyLetters);
    desk.processes.running[desk.pid].used = {u"mail"_s};
    EXPECT_FALSE(desk.confirmed(place).takesOnlyLetters) << "nothing was sent as the key came up";
    desk.controls.focused = desk.controls.add({.role = u"AXWebArea"_s});
    EXPECT_EQ(desk.insert(u"Page"_s), u"typedText"_s) << "of which no more is told";
}

TEST(TextInjector, aRemoteDesktopInAPageGetsLettersUntilTheUserClicks)
{
    Dictating desk(u"org.mozilla.firefox"_s);
    desk.field().details = {.role = u"AXCanvas"_s};
    EXPECT_EQ(desk.insert(u"Next"_s), u"typedText"_s);
    EXPECT_EQ(desk.pasteboard.text, QString());
    const auto clickAfterTwo = [&] {
        if (desk.keys.posted.size() == 6)
            Q_EMIT desk.keys.leftButtonPressed();
        return true;
    };
    EXPECT_EQ(desk.insert(u"Last"_s, clickAfterTwo), u"clipboardOnly"_s);
    EXPECT_EQ(desk.keys.posted.size(), 6);
}

TEST(TextInjector, wordsOnAnotherMachineAreNotTornByWhatTheUserTypesAndHeHearsOfLettersWithoutAKey)
{
    Dictating desk(u"org.unknown.viewer"_s);
    desk.processes.running[desk.pid].mayShowOtherMachine = true;
    desk.controls.focused.reset();
    desk.keys.onPosted = [&](const QString &letter) {
        if (letter == u"t")
            desk.keys.type(u"!"_s);
    };
    EXPECT_EQ(desk.insert(u"Hotels are open"_s), u"typedText"_s);
    EXPECT_EQ(desk.keys.posted.join(QString()), u"Hotels! are open"_s);
    EXPECT_EQ(desk.injector.lastErrorDetail(), std::nullopt);
    desk.insert(u"я"_s);
    EXPECT_TRUE(desk.injector.lastErrorDetail().value_or(QString()).contains(u'я'));
}

TEST(TextInjector, aPageThatTellsOfItsRemoteDesktopOnlyLateGetsLettersToo)
{
    Dictating desk(u"org.mozilla.firefox"_s);
    desk.field().details = {.role = u"AXCanvas"_s};
    const auto canvas = std::exchange(desk.controls.focused, std::nullopt);
    const TextPlace place = desk.finish(desk.injector.rememberTargetApp());
    EXPECT_FALSE(place.takesOnlyLetters);
    desk.controls.focused = canvas;
    EXPECT_TRUE(desk.confirmed(place).takesOnlyLetters);
}

TEST(TextInjector, spacesByItsLastTextWhereTheFieldCannotBeRead)
{
    Dictating desk(u"org.gnome.Evolution"_s);
    desk.controls.focused.reset();
    QObject::connect(&desk.keys, &Keys::keyEvent, [](KeyEvent &event) { event.isSwallowed = event.isEscape(); });
    desk.insert(u"One."_s);
    desk.keys.tap(Key::escape); // it cancels something of ours
    desk.insert(u"Two"_s);
    EXPECT_EQ(desk.pasteboard.lent, u" Two"_s);

    desk.keys.tap(0); // the user has written behind it
    desk.insert(u"three"_s);
    EXPECT_EQ(desk.pasteboard.lent, u" three"_s);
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
    const AccessibleElement first = desk.controls.add(paragraph, desk.element), second = desk.controls.add(paragraph, desk.element);
    desk.controls.at(first).selection = desk.controls.at(second).selection = {6, 0};
    const TextPlace place = desk.finish(desk.injector.rememberTargetApp());
    EXPECT_EQ(place.field.value().element, second);

    // What is pasted goes where the keys are.
    desk.controls.focused = second;
    desk.finish(desk.injector.insertAfterDelay({u"Next."_s, place, [] { return true; }}, 500ms));
    EXPECT_EQ(desk.controls.at(second).details.value, u"Hello. Next."_s);
    EXPECT_EQ(desk.controls.at(first).details.value, u"Hello."_s);
    EXPECT_EQ(desk.pasteboard.text, u"a picture"_s);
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
    desk.controls.focused = line; // where what is pasted lands
    desk.finish(desk.injector.insertAfterDelay({u"I will come."_s, place, [] { return true; }}, 500ms));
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
    desk.controls.focused = line; // where what is pasted lands
    desk.finish(desk.injector.insertAfterDelay({u"Next."_s, place, [] { return true; }}, 500ms));
    EXPECT_EQ(desk.controls.at(line).details.value, u"Hello. Next."_s);
    EXPECT_EQ(desk.pasteboard.text, u"a picture"_s);
}

TEST(TextInjector, knowsAPasswordsFieldAlsoWhenItsProgramNamesTheFormerOneFirst)
{
    Dictating desk;
    const TextPlace place = desk.finish(desk.injector.rememberTargetApp());
    desk.controls.focused = desk.controls.add({.role = u"AXTextField"_s, .isSecure = true});
    EXPECT_TRUE(desk.confirmed(place).isSecret());
    desk.keys.tap(48); // by which the user has left the field that he spoke into
    EXPECT_FALSE(desk.confirmed(place).isSecret());
}

TEST(TextInjector, keepsAPasswordSecretThatATerminalsPromptAsksFor)
{
    struct Prompt : Terminals
    {
        PasswordPrompt present = PasswordPrompt::None;
        PasswordPrompt passwordPrompt(const DesktopWindow &window) const override { return window.id == 7 ? present : PasswordPrompt::None; }
    };
    Dictating desk(u"com.apple.Terminal"_s);
    desk.controls.focused.reset(); // as xterm, which tells nothing
    auto &prompt = desk.platform.use<Prompt>(desk.platform.terminals);
    const TextPlace place = desk.finish(desk.injector.rememberTargetApp());
    EXPECT_FALSE(place.isSecret());
    prompt.present = PasswordPrompt::Sure; // a moment after the command's Return
    const TextPlace asking = desk.confirmed(place);
    EXPECT_TRUE(asking.isSecret());
    prompt.present = PasswordPrompt::None; // it waits no longer
    EXPECT_TRUE(desk.confirmed(asking).isSecret());
    desk.finish(desk.injector.insertAfterDelay({u"swordfish"_s, asking, [] { return true; }}, 500ms));
    EXPECT_TRUE(desk.keys.posted.isEmpty()) << "the shell would show it";
    EXPECT_FALSE(desk.pasteboard.text.contains(u"swordfish"_s));

    prompt.present = PasswordPrompt::Perhaps; // in a tab of an editor
    const TextPlace line = desk.finish(desk.injector.rememberTargetApp());
    EXPECT_TRUE(line.isSecret());
    prompt.present = PasswordPrompt::None; // since the sentence before this one stands there
    desk.finish(desk.injector.insertAfterDelay({u"See you."_s, line, [] { return true; }}, 500ms));
    EXPECT_EQ(desk.pasteboard.lent, u"See you."_s) << "it would be lost";
}

TEST(TextInjector, replacesASelectionAlsoWhereTheUserHasWrittenBeforeIt)
{
    Dictating desk;
    desk.field().selection = {0, 5};
    const TextPlace place = desk.finish(desk.injector.rememberTargetApp());
    desk.field().details.value = u"Not Done."_s;
    desk.field().selection = {4, 0};
    desk.finish(desk.injector.insertAfterDelay({.text = u"Finished."_s, .place = place, .shouldInsert = [] { return true; }, .mustFindSelection = true}, 500ms));
    EXPECT_EQ(desk.field().details.value, u"Not Finished."_s);
}

TEST(TextInjector, followsTheFirstLineOfAWebEditorIntoItsParagraph)
{
    Dictating desk;
    desk.field().details.value.clear();
    const TextPlace one = desk.finish(desk.injector.rememberTargetApp()), two = desk.finish(desk.injector.rememberTargetApp());
    const AccessibleElement line = desk.controls.add({.role = u"AXGroup"_s, .isEditable = true}, desk.element);
    desk.field().details.value = QChar::ObjectReplacementCharacter; // the user has pressed Return
    desk.finish(desk.injector.insertAfterDelay({u"One."_s, one, [] { return true; }}, 500ms));
    desk.finish(desk.injector.insertAfterDelay({u"Two."_s, two, [] { return true; }}, 500ms));
    EXPECT_EQ(desk.controls.at(line).details.value, u"One. Two."_s);
}

TEST(TextInjector, setsNoCaretInAPageThatIsOnlyRead)
{
    Dictating desk(u"org.mozilla.firefox"_s);
    const TextPlace place = desk.finish(desk.injector.rememberTargetApp());
    const AccessibleElement page = desk.controls.add({.role = u"AXWebArea"_s});
    desk.controls.focused = page; // the field was taken away, and a caret would bring the keys into the next one
    desk.finish(desk.injector.insertAfterDelay({u"Next."_s, place, [] { return true; }}, 500ms));
    EXPECT_EQ(desk.injector.lastMethod(), TextInjector::InsertMethod::ClipboardOnly);
    EXPECT_FALSE(desk.controls.at(page).selection);
}

TEST(TextInjector, givesAButtonItsKeysBack)
{
    Dictating desk(u"org.chromium.Chromium"_s);
    const TextPlace place = desk.finish(desk.injector.rememberTargetApp());
    desk.controls.takesFocus = true;
    const AccessibleElement button = desk.controls.add({.role = u"AXButton"_s});
    desk.controls.focused = button;
    desk.keys.onPosted = [&](const QString &) { desk.controls.focused = desk.element; }; // they went along with the caret
    desk.finish(desk.injector.insertAfterDelay({u"Next."_s, place, [] { return true; }}, 500ms));
    EXPECT_EQ(desk.controls.focused, button);
}

TEST(TextInjector, takesTheKeysOutOfNoPasswordsField)
{
    Dictating desk(u"org.chromium.Chromium"_s);
    const TextPlace place = desk.finish(desk.injector.rememberTargetApp());
    desk.controls.focused = desk.controls.add({.role = u"AXTextField"_s, .isSecure = true});
    desk.finish(desk.injector.insertAfterDelay({u"Next."_s, place, [] { return true; }}, 500ms));
    EXPECT_EQ(desk.injector.lastMethod(), TextInjector::InsertMethod::ClipboardOnly);
    EXPECT_FALSE(desk.field().selection);
    EXPECT_EQ(desk.pasteboard.text, u"Next."_s);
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

TEST(TextInjector, replacesASelectionOfSeveralParagraphsWholeOrNotAtAll)
{
    Dictating desk;
    desk.controls.isSelectionWide = true;
    desk.field().selection = {0, 5};
    const TextPlace place = desk.finish(desk.injector.rememberTargetApp());
    const auto insert = [&] { return desk.finish(desk.injector.insertAfterDelay({u"Next."_s, place, [] { return true; }}, 500ms)); };
    desk.field().selection = {2, 0}; // the user has clicked there
    EXPECT_EQ(insert(), TextInjector::InsertMethod::ClipboardOnly);
    EXPECT_EQ(desk.field().details.value, u"Done."_s);

    desk.field().selection = {0, 5};
    EXPECT_EQ(insert(), TextInjector::InsertMethod::AppleScriptPaste); // which the program itself puts in place of it all
    EXPECT_EQ(desk.field().details.value, u"Next."_s);
}

TEST(TextInjector, sentencesForOneCellOfASheetFollowEachOther)
{
    Dictating desk;
    desk.pasteboard.text = u"a picture"_s;
    desk.field().details = {.role = u"AXTable"_s, .isEditable = true};
    for (const QString &sentence : {u"Rent for May,"_s, u"with heat."_s}) {
        desk.field().selection = {0, 100}; // a paste replaces the cell's text
        desk.insert(sentence);
    }
    EXPECT_EQ(desk.field().details.value, u"Rent for May, with heat."_s);
    EXPECT_EQ(desk.pasteboard.text, u"a picture"_s);
    const TextPlace place = desk.finish(desk.injector.rememberTargetApp());
    desk.keys.tap(0); // as Return, which goes to the next cell
    desk.finish(desk.injector.insertAfterDelay({u"Late."_s, place, [] { return true; }}, 500ms));
    EXPECT_EQ(desk.injector.lastMethod(), TextInjector::InsertMethod::ClipboardOnly);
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
    for (const QString &app : {u"com.apple.Terminal"_s, u"jetbrains-idea"_s}) {
        SCOPED_TRACE(app.toStdString());
        Dictating desk(app);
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
        desk.keys.press(returnKey);
        desk.keys.release(returnKey);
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

TEST(TextAnchors, aPlaceMovesAlongWithTheWordsAroundIt)
{
    // "|" is the place, "[" and "]" a selection.
    const std::pair<QString, QString> cases[] = {
        {u"one| two"_s, u"and one| two"_s}, {u"one| two"_s, u"one| two three"_s}, {u"one |"_s, u"one |two"_s},
        {u"|"_s, u"|typed"_s}, {u"one| two"_s, u"|"_s}, {u"a [b c] d"_s, u"aa [b c] d"_s}, {u"one two| three"_s, u"one 2| three"_s},
        {u" beans|"_s, u" Beans| and leeks"_s}, {u"teh|"_s, u"the| path"_s},
    };
    const auto placeIn = [](QString &text) {
        const qsizetype start = text.indexOf(QRegularExpression(u"[|\\[]"_s));
        const qsizetype length = text.contains(u']') ? text.indexOf(u']') - start - 1 : 0;
        text.remove(QRegularExpression(u"[|\\[\\]]"_s));
        return std::pair(start, length);
    };
    for (auto [from, to] : cases) {
        const auto before = placeIn(from), after = placeIn(to);
        const TextRange moved = TextAnchors::moved({before.first, before.second}, from, to);
        EXPECT_EQ(std::pair(moved.location, moved.length), after) << to.toStdString();
    }
}
