#include "Dictation/OverlayPolicy.h"
#include "Dictation/PressToTypeLocalInsert.h"
#include "Dictation/Services/DictationHistory.h"
#include "Dictation/Take/DictatedText.h"
#include "Dictation/Take/SelectionRewrite.h"
#include "Dictation/Talk/TalkReview.h"
#include "Dictation/Text/DictionaryStore.h"
#include "Dictation/Text/SnippetStore.h"
#include "Platform/Facilities/Terminals.h"
#include "Platform/KeyFocus.h"
#include "Voice/Hearing/AudioCaptureService.h"

#include "Dictation/DictationDesk.h"
#include "FakeField.h"
#include "FakePermissions.h"
#include "ScriptedBrain.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Desk = DictationDesk &;

static QString overlayLine(const DictationDesk &desk)
{
    const DictationController &dictation = desk.dictation;
    return desk.isOverlayShown ? OverlayPolicy::displayLine({dictation.phase(), dictation.statusText(), dictation.livePreview()})
                               : u"(hidden)"_s;
}

TEST(DictationTake, goesFromTheKeyToTheField)
{
    DictationDesk desk;
    desk.settings.setPlaySounds(true);
    DictionaryStore::shared().add(u"lamp"_s, u"Lantern"_s);
    desk.engines->heard[TranscriptionEngine::Viridu] = u" um open lamp "_s;
    EXPECT_FALSE(desk.microphone.isOpen());

    desk.speak();
    EXPECT_FALSE(desk.isOverlayShown) << "The key may be AltGr, for a character";
    EXPECT_EQ(desk.dictation.statusText(), u"Listening… Right Alt"_s);
    const auto others = KeyFocus::shared().pauseInTyping({});
    EXPECT_FALSE(others.isReady()) << "Nobody takes the field away from the text";
    testing::internal::CaptureStdout();
    desk.letGo();
    const QString logged = QString::fromStdString(testing::internal::GetCapturedStdout());

    EXPECT_EQ(desk.typed(), u"open Lantern"_s);
    EXPECT_EQ(desk.dictation.statusText(), u"Inserted into Seed ✓"_s);
    EXPECT_EQ(desk.dictation.history().entries().value(0).text, u"open Lantern"_s);
    EXPECT_EQ(desk.sounds.played, (QList{Sound::Tink, Sound::Pop, Sound::Glass}));
    EXPECT_TRUE(logged.contains("[Dictation] paste method=accessibility target=Seed ax=true"_L1));
    EXPECT_FALSE(logged.contains("open"_L1));
    EXPECT_FALSE(desk.microphone.isOpen());
    EXPECT_EQ(desk.recordings(), QStringList());
    desk.pass(2s);
    EXPECT_TRUE(others.isReady());

    // The next one shows nothing of the last, and outlasts its linger.
    desk.speak();
    desk.pass(2s);
    desk.microphone.hearTone(2);
    EXPECT_EQ(overlayLine(desk), u"Listening…"_s);
    desk.letGo();
    desk.pass(1600ms);
    EXPECT_FALSE(desk.isOverlayShown);
}

TEST(DictationTake, eachFaultHasItsLineAndTheNextPressWorks)
{
    const auto nothing = [](Desk) {};
    const struct { void (*before)(Desk), (*meanwhile)(Desk); QString line, kept; } cases[] = {
        {[](Desk desk) { desk.microphone.failure = {MicrophoneError::NoDevice}; }, nothing, u"No microphone found"_s, {}},
        {[](Desk desk) { desk.engines->heard.first() = u"um"_s; }, nothing, u"(no speech detected)"_s, {}},
        {nothing, [](Desk desk) { desk.processes.running.clear(); }, u"Target closed - copied only"_s, u"hello"_s},
        {[](Desk desk) { desk.controls.replacing = Written::Unknown; }, nothing, u"Copied"_s, u"hello"_s},
    };
    for (const auto &row : cases) {
        SCOPED_TRACE(&row - cases);
        DictationDesk desk;
        desk.engines->heard[TranscriptionEngine::Viridu] = u"hello"_s;
        row.before(desk);
        desk.speak();
        row.meanwhile(desk);
        desk.letGo();
        EXPECT_EQ(overlayLine(desk), row.line);
        EXPECT_EQ(desk.pasteboard.text, row.kept);
        EXPECT_EQ(desk.dictation.history().entries().value(0).text, row.kept);
        EXPECT_FALSE(desk.microphone.isOpen());
        EXPECT_EQ(desk.recordings(), QStringList());

        desk.microphone.failure.reset();
        desk.controls.replacing.reset();
        desk.processes.running[desk.pid] = {};
        desk.dictate(u"again"_s);
        EXPECT_EQ(desk.typed(), u"again"_s);
        EXPECT_FALSE(desk.dictation.errorMessage());
    }
}

TEST(DictationTake, tellsAtOnceOfALostMicrophoneAndTypesWhatWasHeard)
{
    DictationDesk desk;
    desk.engines->heard[TranscriptionEngine::Viridu] = u"half a"_s;
    desk.speak();
    desk.microphone.unplug();
    desk.pass({});
    EXPECT_EQ(overlayLine(desk), u"Audio engine failed: The microphone was disconnected"_s);
    desk.letGo();
    EXPECT_EQ(desk.typed(), u"half a"_s);
    EXPECT_EQ(overlayLine(desk), u"The microphone was disconnected: words may be missing"_s);

    desk.speak();
    desk.pass(2s); // in which nothing comes, as from one without a cable
    desk.letGo();
    EXPECT_EQ(desk.typed(), u"half a half a"_s);
    EXPECT_EQ(overlayLine(desk), u"The microphone stopped in the middle: words may be missing"_s);
}

TEST(DictationTake, whatEndsAHoldClosesTheMicrophoneAndTypesNothing)
{
    constexpr KeyCode q = 12;
    const struct { void (*end)(Desk); QString status; } cases[] = {
        {[](Desk desk) { desk.keys.press(q); }, u"Hold Right Alt to type"_s},
        {[](Desk desk) { desk.settings.setEnabled(false); }, u"Press to Type off"_s},
        {[](Desk desk) { desk.dictation.cancelDictation(); }, u"Cancelled"_s},
        {[](Desk desk) { desk.dictation.shutDown(); }, u"Hold Right Alt to type"_s},
    };
    for (const auto &row : cases) {
        SCOPED_TRACE(&row - cases);
        DictationDesk desk;
        desk.speak();
        row.end(desk);
        EXPECT_FALSE(desk.microphone.isOpen());
        desk.letGo();
        EXPECT_EQ(desk.dictation.statusText(), row.status);
        EXPECT_FALSE(desk.isOverlayShown);
        EXPECT_EQ(desk.engines->asked, QStringList());
    }
}

TEST(DictationTake, aSlowAnswerSurvivesOtherPressesButNotACancel)
{
    DictationDesk desk;
    const Pending<bool> first = desk.engines->gate.emplace();
    desk.dictate(u"one"_s);
    desk.speak();
    desk.keys.press(12); // AltGr+Q
    desk.letGo();
    first.fulfil(true);
    desk.pass(1300ms); // a pause in typing
    EXPECT_EQ(desk.typed(), u"one"_s);

    const Pending<bool> second = desk.engines->gate.emplace();
    desk.dictate(u"two"_s);
    EXPECT_EQ(desk.recordings().size(), 1);
    desk.dictation.cancelDictation();
    desk.speak();
    EXPECT_EQ(desk.recordings(), QStringList());
    second.fulfil(true);
    desk.pass(100ms);
    EXPECT_EQ(desk.dictation.phase(), DictationPhase::Recording);
    EXPECT_EQ(desk.typed(), u"one"_s);
}

TEST(DictationTake, theNextSentencesWaitForTheirTurnAndStandWhereTheyWereSpoken)
{
    DictationDesk desk;
    desk.pasteboard.text = u"a picture"_s;
    desk.field().details.value = u"Dear Ann,\n"_s;
    desk.engines->inTurn = {u"One."_s, u"Two."_s, u"Three."_s, u"Elsewhere"_s};
    const Pending<bool> answer = desk.engines->gate.emplace();
    desk.dictate(u"One."_s);
    desk.dictate(u"Two."_s);
    EXPECT_EQ(desk.microphone.openings, 2);

    // The user writes on, and then speaks there.
    desk.controls.insert(desk.element, u"typed"_s);
    desk.dictate(u"Three."_s);
    const AccessibleElement former = desk.element;
    desk.element = *(desk.controls.focused = desk.controls.add({.role = u"AXTextArea"_s, .isEditable = true}));
    desk.speak();
    EXPECT_EQ(overlayLine(desk), u"Listening…"_s);
    desk.engines->gate.reset();
    answer.fulfil(true);
    desk.pass(100ms);
    EXPECT_EQ(overlayLine(desk), u"Listening…"_s) << "Earlier takes leave the strip to the one being spoken";
    desk.letGo();
    EXPECT_EQ(desk.controls.at(former).details.value, u"Dear Ann,\ntyped one. Two. Three."_s);
    EXPECT_EQ(desk.typed(), u"Elsewhere"_s);
    EXPECT_EQ(desk.pasteboard.text, u"a picture"_s);
    EXPECT_EQ(desk.dictation.history().entries().size(), 4);
}

TEST(DictationTake, whatIsTypedMeanwhileStandsBehindTheText)
{
    for (const QString &app : {QString(), u"org.mozilla.firefox"_s}) { // written and pasted
        DictationDesk desk(app);
        desk.field().details.value = u"Hi.\u00a0"_s;
        desk.field().selection = {4, 0};
        desk.engines->inTurn = {u"We meet at the station."_s, u"Bring the tent."_s};
        const Pending<bool> answer = desk.engines->gate.emplace();
        desk.dictate({});
        desk.dictate({});
        desk.field().details.value = u"Hi. "_s; // as a web page's editor does once something follows
        desk.controls.insert(desk.element, u" Bye."_s);
        answer.fulfil(true);
        desk.pass(1300ms);
        EXPECT_EQ(desk.typed(), u"Hi. We meet at the station. Bring the tent. Bye."_s);
        EXPECT_EQ(desk.field().selection, (TextRange{desk.typed().size(), 0})) << "there he goes on";

        const Pending<bool> nextAnswer = desk.engines->gate.emplace();
        desk.engines->inTurn = {u"Kind regards,"_s, u"It will rain."_s};
        desk.dictate({});
        EXPECT_FALSE(desk.keys.isKept(Key::enter)) << "it is the program's";
        desk.keys.tap(Key::enter);
        desk.keys.tap(Key::enter);
        desk.keys.tap(12);
        desk.controls.insert(desk.element, u"\n\nQ"_s);
        desk.dictate({});
        desk.controls.insert(desk.element, u" Yes."_s);
        nextAnswer.fulfil(true);
        desk.pass(1300ms);
        EXPECT_TRUE(desk.typed().endsWith(u"Bye. Kind regards,\n\nQ it will rain. Yes."_s)) << desk.typed().toStdString();
    }
}

TEST(DictationTake, findsItsPlaceAgainWhereverTheUserWritesMeanwhile)
{
    // "|" is the caret.
    const struct { QString spokenAt, now, after; } cases[] = {
        {u"Dear An,\nthanks.\n|"_s, u"Dear Ann|,\nthanks.\n"_s, u"Dear Ann|,\nthanks.\nWe meet."_s},
        {u"Dear An,\nthank you. |"_s, u"Dear Ann|,\nthank you. Bye"_s, u"Dear Ann|,\nthank you. We meet. Bye"_s},
        {u"Hi| Tom"_s, u"Good morning| Ann"_s, u"Good morning we meet.| Ann"_s}, // the place is gone
    };
    for (const QString &app : {QString(), u"org.mozilla.firefox"_s}) { // written and pasted
        for (const auto &[spokenAt, now, after] : cases) {
            DictationDesk desk(app);
            const auto show = [&desk](QString text) {
                desk.field().selection = {text.indexOf(u'|'), 0};
                desk.field().details.value = text.remove(u'|');
            };
            show(spokenAt);
            const Pending<bool> answer = desk.engines->gate.emplace();
            desk.dictate(u"We meet."_s);
            show(now);
            answer.fulfil(true);
            desk.pass(1300ms);
            desk.controls.insert(desk.element, u"|"_s);
            EXPECT_EQ(desk.typed(), after);
        }
    }
}

TEST(DictationTake, staysInTheFirstLineOfAPagesEditorThatGetsASecond)
{
    DictationDesk desk;
    desk.field().details.value = u"Dear Ann,"_s;
    desk.field().selection = {9, 0};
    const Pending<bool> answer = desk.engines->gate.emplace();
    desk.dictate(u"We meet."_s);
    const AccessibleElement first = desk.controls.add({.role = u"AXGroup"_s, .value = u"Dear Ann,"_s, .isEditable = true}, desk.element);
    const AccessibleElement second = desk.controls.add({.role = u"AXGroup"_s, .value = u"Bye"_s, .isEditable = true}, desk.element);
    desk.controls.at(second).selection = {3, 0};
    desk.field().details.value = QString(2, QChar::ObjectReplacementCharacter);
    desk.field().selection = {1, 0};
    answer.fulfil(true);
    desk.pass(1300ms);
    EXPECT_EQ(desk.controls.at(first).details.value, u"Dear Ann, we meet."_s);
    EXPECT_EQ(desk.controls.at(second).details.value, u"Bye"_s);
}

TEST(DictationTake, replacesTheSelectedWordsThoughTheCaretHasMovedOn)
{
    DictationDesk desk;
    desk.field().details.value = u"Fix this bug now"_s;
    desk.field().selection = {4, 4};
    const Pending<bool> answer = desk.engines->gate.emplace();
    desk.dictate(u"that"_s);
    desk.field().selection = {16, 0};
    answer.fulfil(true);
    desk.pass(1300ms);
    EXPECT_EQ(desk.typed(), u"Fix that bug now"_s);
}

TEST(DictationTake, escapeIsTheProgramsAgainOnceTheUserTypesOn)
{
    DictationDesk desk;
    const Pending<bool> answer = desk.engines->gate.emplace();
    desk.dictate(u"one"_s);
    EXPECT_FALSE(desk.dictation.hasUserTyped());
    desk.keys.tap(12);
    desk.controls.insert(desk.element, u"q"_s);
    EXPECT_TRUE(desk.dictation.hasUserTyped());
    answer.fulfil(true);
    desk.pass(1300ms);
    EXPECT_EQ(desk.typed(), u"q one"_s);
}

TEST(DictationTake, aChatIsSentWithAllThatWasSpokenAndTyped)
{
    struct Case
    {
        QStringList spoken;
        QString typed;
        bool isReturnPressed;
        QStringList sent;
    };
    for (const Case &each :
         {Case{{u"Is it open"_s}, {}, false, {u"Is it open"_s}}, Case{{u"Is it open"_s}, u" today"_s, false, {}},
          Case{{u"Is it open"_s}, u" today"_s, true, {u"Is it open today"_s}},
          Case{{u"Write to"_s}, u" anna@"_s, false, {}},
          Case{{u"Is it open"_s, u"on Sunday"_s}, {}, false, {u"Is it open on Sunday"_s}},
          Case{{QString()}, u"Hi"_s, true, {u"Hi"_s}}}) {
        DictationDesk desk;
        FakeField composer(u"composerField"_s);
        QStringList sent;
        desk.dictation.setNotchExpanded(true);
        desk.dictation.hooks() = {.islandChatFieldFocused = [] { return true; },
                                  .onIslandChatDictation = [&](const QString &) {
                                      sent << composer.content();
                                      return true;
                                  }};
        desk.engines->inTurn = each.spoken;
        const Pending<bool> answer = desk.engines->gate.emplace();
        for (qsizetype take = 0; take < each.spoken.size(); ++take)
            desk.dictate({});
        if (!each.typed.isEmpty())
            desk.keys.tap(12);
        if (each.typed.contains(u'@')) { // the type key is AltGr there
            desk.keys.press(Key::rightOption);
            desk.keys.tap(12);
            desk.keys.release(Key::rightOption);
            EXPECT_TRUE(desk.dictation.hasUserTyped()) << "Escape stays the program's";
        }
        composer.write(each.typed);
        if (each.isReturnPressed)
            desk.keys.tap(Key::enter);
        EXPECT_EQ(sent, QStringList());
        answer.fulfil(true);
        desk.pass(1300ms);
        EXPECT_EQ(sent, each.sent);
        EXPECT_EQ(composer.content(), each.spoken.join(u' ') + each.typed);
    }
}

TEST(DictationTake, aChatThatTheUserTurnsAwayFromIsSentUnlessHeHasTypedThere)
{
    for (const bool hasTyped : {false, true}) {
        DictationDesk desk;
        FakeField composer(u"composerField"_s);
        bool isFocused = true, isSent = false;
        desk.dictation.setNotchExpanded(true);
        desk.dictation.hooks() = {.islandChatFieldFocused = [&] { return isFocused; },
                                  .onIslandChatDictation = [&](const QString &) { return isSent = true; }};
        const Pending<bool> answer = desk.engines->gate.emplace();
        desk.dictate(u"Is it open"_s);
        if (hasTyped)
            desk.keys.tap(12);
        constexpr KeyCode tab = 48;
        desk.keys.press(Key::leftOption);
        desk.keys.tap(tab);
        desk.keys.release(Key::leftOption);
        isFocused = false;
        answer.fulfil(true);
        desk.pass(1300ms);
        EXPECT_EQ(isSent, !hasTyped);
    }
}

TEST(DictationTake, severalThatFindNoPlaceLieOnTheClipboardTogether)
{
    DictationDesk desk;
    desk.controls.replacing = Written::Unknown;
    desk.engines->inTurn = {u"One."_s, u"Two."_s};
    const Pending<bool> answer = desk.engines->gate.emplace();
    desk.dictate(u"One."_s);
    desk.dictate(u"Two."_s);
    desk.engines->gate.reset();
    answer.fulfil(true);
    desk.pass(100ms);
    EXPECT_EQ(desk.pasteboard.text, u"One. Two."_s);
    EXPECT_EQ(overlayLine(desk), u"Copied"_s);
}

TEST(DictationTake, oneThatIsCancelledHidesNoneThatFailed)
{
    DictationDesk desk;
    desk.controls.replacing = Written::Unknown;
    const Pending<bool> answer = desk.engines->gate.emplace();
    desk.dictate(u"One."_s);
    desk.speak();
    answer.fulfil(true);
    desk.pass(100ms);
    EXPECT_EQ(overlayLine(desk), u"Listening…"_s);
    desk.dictation.cancelDictation();
    EXPECT_EQ(overlayLine(desk), u"Copied"_s);
    EXPECT_FALSE(desk.microphone.isOpen());
}

TEST(DictationTake, aPasswordIsSeenNowhereButInItsField)
{
    struct Prompt : Terminals
    {
        bool readsUnseen(const DesktopWindow &) const override { return true; }
    };
    for (const auto &[app, isTaken] : {std::pair(u""_s, true), {u""_s, false}, {u"com.apple.Terminal"_s, true}, {u"com.apple.Terminal"_s, false}}) {
        DictationDesk desk(app);
        desk.platform.use<Prompt>(desk.platform.terminals);
        desk.settings.setTranscriptionEngine(TranscriptionEngine::AppleSpeech);
        desk.field().details.isSecure = app.isEmpty();
        desk.pasteboard.isFetched = isTaken;
        QStringList shown;
        const QObject listener;
        QObject::connect(&desk.dictation, &DictationController::livePreviewChanged, &listener, [&] { shown << desk.dictation.livePreview(); });
        desk.engines->heard[TranscriptionEngine::AppleSpeech] = u"swordfish"_s;
        desk.speak();
        desk.dictation.audio().onPartial(u"swordfish"_s);
        desk.letGo();
        EXPECT_EQ(desk.typed(), isTaken ? u"swordfish"_s : QString());
        EXPECT_FALSE(shown.join(u' ').contains("swordfish"_L1));
        EXPECT_EQ(desk.dictation.lastTranscript(), QString());
        EXPECT_EQ(desk.dictation.history().entries().size(), 0);
        EXPECT_EQ(desk.pasteboard.text, QString());
    }
}

TEST(DictationTake, wordsThatNoEngineCouldReadAreTriedAgainByATap)
{
    DictationDesk desk;
    const auto tap = [&desk] {
        desk.pass(60ms);
        desk.keys.press(Key::rightOption);
        desk.letGo();
    };
    for (int sentence = 0; sentence < 2; ++sentence) {
        desk.speak();
        desk.pass(600ms);
        desk.letGo();
        EXPECT_EQ(overlayLine(desk), u"Your words are kept: tap Right Alt to try again. viridu missed"_s);
    }
    EXPECT_EQ(desk.recordings().size(), 2);
    tap(); // in vain
    EXPECT_EQ(desk.recordings().size(), 2);
    desk.engines->inTurn = {u"One."_s, u"New."_s, u"Two."_s};
    tap();
    desk.speak();
    desk.pass(600ms);
    desk.letGo();
    tap();
    EXPECT_EQ(desk.typed(), u"One. New. Two."_s);
    EXPECT_EQ(desk.recordings(), QStringList());
    tap();
    EXPECT_EQ(overlayLine(desk), u"Recording too short — hold a bit longer while speaking"_s);

    desk.speak();
    desk.letGo();
    desk.pass(11min); // by now the tap may mean something else
    desk.engines->inTurn = {u"Forgotten."_s};
    tap();
    EXPECT_EQ(desk.typed(), u"One. New. Two."_s);
    EXPECT_EQ(desk.pasteboard.text, u"Forgotten."_s);

    const Pending<bool> end = desk.engines->gate.emplace(); // it hangs
    for (int sentence = 0; sentence < 2; ++sentence) {
        desk.speak();
        desk.letGo();
    }
    desk.pass(11s);
    desk.dictation.cancelDictation();
    EXPECT_EQ(overlayLine(desk), u"Your words are kept: tap Right Alt to try again. The recognizer took too long"_s);
    desk.engines->gate.reset();
    desk.engines->inTurn = {u"Three."_s, u"Four."_s};
    tap();
    tap();
    EXPECT_EQ(desk.typed(), u"One. New. Two. Three. Four."_s);
    end.fulfil(true);

    desk.field().details.isSecure = true;
    desk.speak();
    desk.letGo();
    EXPECT_EQ(overlayLine(desk), u"viridu missed"_s);
    EXPECT_EQ(desk.recordings(), QStringList());
}

TEST(DictationTake, rewritesTheSelectionOnce)
{
    DictationDesk desk;
    desk.settings.setMode(DictationMode::Rewrite);
    desk.field().details.value = u"make me loud"_s;
    desk.dictate(u"upper case"_s);
    EXPECT_EQ(desk.dictation.statusText(), u"Select text for rewrite"_s);

    desk.field().selection = {8, 4};
    desk.pass(60ms);
    desk.keys.press(Key::rightOption);
    desk.letGo(); // before the selection has been read
    EXPECT_EQ(desk.microphone.openings, 0);

    desk.controls.isSelectionWide = true;
    desk.dictate(u"upper case"_s);
    EXPECT_EQ(desk.dictation.statusText(), u"Select one paragraph"_s);
    EXPECT_EQ(desk.typed(), u"make me loud"_s);

    desk.controls.isSelectionWide = false;
    desk.speak();
    desk.microphone.hearTone(0.3);
    desk.field().selection = {5, 7}; // by now the user has selected something else
    desk.letGo();
    EXPECT_EQ(desk.typed(), u"make me LOUD"_s);
    EXPECT_EQ(desk.engines->asked, QStringList{u"viridu transcribe"_s});
}

TEST(DictationTake, keepsHesitationsWhileCleanupIsOff)
{
    DictationDesk desk;
    desk.settings.setCleanupEnabled(false);
    desk.dictate(u"um diese Zeit"_s);
    EXPECT_EQ(desk.typed(), u"um diese Zeit"_s);
}

TEST(DictationTake, typesASnippetAsItWasStored)
{
    DictationDesk desk;
    SnippetStore::shared().add(u"our address"_s, u"The Old Mill."_s);
    desk.field().details.value = u"We meet at"_s;
    desk.dictate(u"Our address."_s);
    EXPECT_EQ(desk.typed(), u"We meet at The Old Mill."_s);
    desk.dictate(u"The same day."_s);
    EXPECT_EQ(desk.typed(), u"We meet at The Old Mill. The same day."_s);
}

TEST(DictationTake, translatesOnlyWithWhisper)
{
    DictationDesk desk;
    desk.settings.setMode(DictationMode::Translate);
    desk.dictate(u"hallo"_s);
    EXPECT_EQ(desk.dictation.statusText(), u"Translate needs Whisper"_s);
    desk.settings.setTranscriptionEngine(TranscriptionEngine::Whisper);
    desk.dictate(u"hello"_s);
    EXPECT_EQ(desk.engines->asked, QStringList{u"whisper/small translate"_s});
}

TEST(DictationTake, findsItsPlaceInsideTheProgram)
{
    struct Surfaces : DictationWizard, DictationHud
    {
        bool isTutorial = false, isDrill = false, isHud = false;
        QString got;

        bool isWizardTutorialOpen() const override { return isTutorial || isDrill; }
        bool isWizardTypePasteDrillActive() const override { return isDrill; }
        void setTutorialDraft(const QString &text) override { got = u"wizard "_s + text; }
        bool shouldReceivePressToType() const override { return isHud; }
        void appendDictatedText(const QString &text) override { got = u"hud "_s + text; }
    };
    const QString paused = u"Type paused outside the wizard test field"_s;
    const struct { QString atPress, atRelease; bool autoPaste; QString got, status; } cases[] = {
        {u"hud"_s, {}, true, u"hud hi"_s, u"Inserted into Floating Ilvane ✓"_s},
        {u"hud"_s, u"hud"_s, false, {}, u"Copied"_s},
        {{}, {}, false, {}, u"Copied"_s},
        {u"drill"_s, u"drill"_s, false, u"wizard hi"_s, u"Typed into the wizard test field ✓"_s},
        {u"drill"_s, {}, true, {}, paused},
        {u"hud"_s, u"tutorial"_s, true, {}, paused},
        {u"tutorial"_s, {}, true, {}, paused},
    };
    for (const auto &row : cases) {
        SCOPED_TRACE(&row - cases);
        Surfaces surfaces;
        const auto open = [&surfaces](const QString &name) {
            surfaces.isHud = name == "hud"_L1;
            surfaces.isDrill = name == "drill"_L1;
            surfaces.isTutorial = name == "tutorial"_L1;
        };
        DictationDesk desk;
        desk.dictation.setWizard(&surfaces);
        desk.dictation.setHud(&surfaces);
        desk.settings.setAutoPaste(row.autoPaste);
        desk.engines->heard[TranscriptionEngine::Viridu] = u"hi"_s;
        open(row.atPress);
        desk.speak();
        open(row.atRelease);
        desk.letGo();
        EXPECT_EQ(surfaces.got, row.got);
        EXPECT_EQ(desk.dictation.statusText(), row.status);
        EXPECT_EQ(desk.pasteboard.text, row.status == "Copied"_L1 ? u"hi"_s : QString());
        EXPECT_EQ(desk.typed(), QString());
    }
}

TEST(DictationTake, thePasteTestSaysHowItWent)
{
    DictationDesk desk(u"com.apple.Terminal"_s);
    const auto statusOfATest = [&desk] {
        desk.dictation.testPasteNow();
        desk.pass(300ms);
        return desk.dictation.statusText();
    };
    EXPECT_EQ(statusOfATest(), u"Test paste → Seed ✓"_s);
    EXPECT_TRUE(desk.typed().startsWith(u"Brillhaven Press-to-Type paste OK — "));

    desk.keys.isAllowed = false;
    EXPECT_EQ(statusOfATest(), u"Test failed — text on clipboard; press Ctrl+Shift+V in Seed"_s);
    EXPECT_EQ(desk.dictation.errorMessage(), u"Paste blocked"_s);
}

TEST(DictatedText, takesItsStepsInOrder)
{
    const TestPlatform platform;
    DictionaryStore &dictionary = DictionaryStore::shared();
    dictionary.add(u"lamp"_s, u"lantern"_s);
    SnippetStore::shared().add(u"my lantern"_s, u"um a lamp"_s);
    using enum DictationMode;
    const struct { QString heard; DictatedText::Treatment treatment; QString text; } cases[] = {
        {u"uh my lamp"_s, {}, u"um a lamp"_s},
        {u"My lamp."_s, {}, u"um a lamp"_s},
        {u"um hello"_s, {Transcribe, false}, u"um hello"_s},
        {u"um hello"_s, {Articulate, false}, u"hello"_s},
        {u"upper case"_s, {Rewrite}, u"upper case"_s},
    };
    for (const auto &row : cases)
        EXPECT_EQ(DictatedText::prepared(row.heard, row.treatment, dictionary, SnippetStore::shared()).text, row.text);
}

TEST(SelectionRewrite, changesTheLetterCaseAndLeavesAllElseToABrain)
{
    const TestPlatform platform;
    const QString source = u"\tIF the fox:\n\t\tUM = 1\n"_s;
    const std::pair<QString, std::optional<QString>> cases[] = {
        {u"Title please"_s, Text::capitalized(source)}, {u"Please make it upper case."_s, source.toUpper()},
        {u"Can you put this in lowercase?"_s, source.toLower()}, {u"lower case"_s, source.toLower()},
        {u"the follower count was wrong"_s, {}}, {u"Use the lower bound."_s, {}}, {u"Can you make this shorter?"_s, {}},
        {u"Summarize this in one sentence."_s, {}}, {u"say this in its place"_s, {}},
    };
    for (const auto &[said, text] : cases)
        EXPECT_EQ(SelectionRewrite::applyRewrite(source, said), text) << said.toStdString();

    const auto ask = [&source](const TestServer &server) {
        Brain::choose(server);
        return wait(SelectionRewrite::rewritten(source, u"Can you make this shorter?"_s, {}));
    };
    EXPECT_EQ(*ask(TestServer({Brain::says("Shorter: <new>\nIF fox\n</new>")})), u"\tIF fox\n"_s);
    for (const char *answer : {"NO EDIT", "", "<new></new>", "I'm sorry, I can't help with that.", "<new>IF f"})
        EXPECT_FALSE(ask(TestServer({Brain::says(answer)}))) << answer;
}

TEST(PressToTypeLocalInsertPolicy, mergesWithOneGap)
{
    const struct { QString existing, dictated, merged; } cases[] = {
        {u" "_s, u" hello "_s, u"hello"_s}, {u" Hi."_s, u"there"_s, u" Hi. there"_s},
        {u"Hi\n"_s, u"there"_s, u"Hi\nthere"_s}, {u"Hi "_s, u" "_s, u"Hi "_s},
    };
    for (const auto &row : cases)
        EXPECT_EQ(PressToTypeLocalInsertPolicy::merge(row.existing, row.dictated), row.merged);
}

TEST(DictationTake, anAltGrCharacterLeavesATalkReviewOpen)
{
    DictationDesk desk;
    auto review = desk.dictation.review().requestTalkApproval(u"write to ann"_s, {});
    desk.speak();
    desk.keys.press(12); // AltGr+Q
    desk.keys.release(12);
    desk.letGo();
    EXPECT_TRUE(desk.dictation.isAwaitingApproval());
    EXPECT_FALSE(desk.microphone.isOpen());

    desk.dictate(u"one"_s);
    EXPECT_EQ(wait(std::move(review)), std::nullopt);
}
