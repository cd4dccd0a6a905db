#include "App/Hotkeys/TalkHotkeys.h"

#include "App/AppState.h"
#include "App/Presentation/PresentationState.h"
#include "App/Talk/TalkState.h"
#include "Settings/HotkeySettings.h"
#include "Settings/VoiceSettings.h"

#include "Dictation/DictationController.h"
#include "Voice/Realtime/GPTRealtimeSession.h"

#include "BackgroundWork.h"
#include "FakeKeys.h"
#include "FakeMicrophone.h"
#include "FakeSpeaker.h"
#include "RealtimeServer.h"
#include "Support.h"
#include "TestPlatform.h"
#include "TestVariable.h"

#include <QCoreApplication>

using namespace std::chrono_literals;

namespace {

struct TalkHotkeysTest : testing::Test
{
    TalkHotkeysTest()
    {
        hotkeys.wireTalkHotkeys();
        hotkeys.wireHudTalkHotkeys();
        hotkeys.observeHotkeySettings();
    }

    /// Where the keys ask for talk; none if they don't.
    std::optional<TalkSurface> hold(const QList<KeyCode> &codes)
    {
        TalkState &talk = *app.talk();
        talk.talkSurface = TalkSurface::HudFinishing;
        for (const KeyCode code : codes)
            keys.press(code);
        platform.time().advance(200ms);
        finishBackgroundWork(app); // a toggle acts from the event loop
        const auto surface = talk.isListening() ? std::optional(talk.talkSurface) : std::nullopt;
        for (const KeyCode code : codes)
            keys.release(code);
        talk.stopListening(TalkState::Minimize::No);
        return surface;
    }

    TestPlatform platform;
    FakeKeys &keys = FakeKeys::installIn(platform);
    AppState app;
    TalkHotkeys hotkeys{app};
};

} // namespace

TEST_F(TalkHotkeysTest, eachKeyChoosesItsSurfaceButTheTalkKeysToggleDoesNot)
{
    EXPECT_EQ(hold({Key::rightCommand}), TalkSurface::Island);
    EXPECT_EQ(hold({Key::function, Key::leftControl}), TalkSurface::Hud);

    const TestVariable key("OPENAI_API_KEY", "sk-test");
    BrillhavenSettings::voiceBackend.set(BrillhavenSettings::VoiceBackend::OpenaiRealtime);
    app.presentation()->setVoiceBackend(BrillhavenSettings::VoiceBackend::OpenaiRealtime);
    EXPECT_EQ(hold({Key::rightCommand}), TalkSurface::HudFinishing);
    EXPECT_EQ(hold({Key::function, Key::leftControl}), TalkSurface::Hud);

    EXPECT_FALSE(keys.tap(Key::escape)); // it may be meant for one of the program's menus
    app.talk()->setIsListening(true);
    app.talk()->setStatus(AgentStatus::Speaking);
    EXPECT_TRUE(keys.tap(Key::escape));
    EXPECT_TRUE(app.talk()->isListening()) << "The model is silent, and hears the user";
    app.talk()->setStatus(AgentStatus::Listening);
    EXPECT_TRUE(keys.tap(Key::escape));
    EXPECT_FALSE(app.talk()->isListening());

    hotkeys.stop();
    EXPECT_EQ(hold({Key::rightCommand}), std::nullopt);
    EXPECT_EQ(hold({Key::function, Key::leftControl}), std::nullopt);
}

TEST_F(TalkHotkeysTest, escapeCancelsADictationAtAnyStage)
{
    DictationController &dictation = DictationController::shared();
    for (const DictationPhase phase : {DictationPhase::Recording, DictationPhase::Transcribing}) {
        EXPECT_FALSE(keys.isKept(Key::escape)) << "the editor in front needs it";
        dictation.setPhase(phase);
        EXPECT_TRUE(keys.isKept(Key::escape) && keys.tap(Key::escape));
        EXPECT_EQ(dictation.phase(), DictationPhase::Idle);
    }
    EXPECT_FALSE(keys.tap(Key::escape));

    keys.press(Key::rightOption);
    dictation.setPhase(DictationPhase::Recording);
    keys.tap(Key::escape);
    EXPECT_TRUE(keys.isKept(Key::escape)) << "Alt+Escape would change the window";
    keys.release(Key::rightOption);
    EXPECT_FALSE(keys.isKept(Key::escape));
}

TEST_F(TalkHotkeysTest, escapeDropsWhatIsRecordedByClick)
{
    auto &microphone = platform.use<FakeMicrophone>(platform.microphone);
    app.talk()->toggleListening();
    finishBackgroundWork(app);
    ASSERT_TRUE(microphone.isOpen() && app.talk()->talkSends());
    keys.press(Key::rightCommand);
    platform.time().advance(200ms);
    keys.tap(8);
    keys.release(Key::rightCommand);
    EXPECT_TRUE(microphone.isOpen() && app.talk()->talkSends()) << "Another program's shortcut drops nothing";
    EXPECT_TRUE(keys.isKept(Key::escape) && keys.tap(Key::escape));
    EXPECT_FALSE(microphone.isOpen() || app.talk()->talkSends());
}

TEST_F(TalkHotkeysTest, anEditorKeepsItsEscapeWhileAnOpenConversationListens)
{
    const TestVariable key("OPENAI_API_KEY", "sk-test");
    platform.use<FakeMicrophone>(platform.microphone);
    platform.use<FakeSpeaker>(platform.speaker);
    RealtimeServer server;
    server.takeOpenAIsPlace();
    GPTRealtimeSession &session = app.talk()->realtime();
    session.start(GPTRealtimeSession::ConversationMode::FullDuplex);
    ASSERT_TRUE(waitUntil([&] { return session.state() == GPTRealtimeSession::State::Listening; }));
    for (int answer = 0; answer < 2; ++answer) {
        EXPECT_FALSE(keys.isKept(Key::escape) || keys.tap(Key::escape));
        app.talk()->setStatus(AgentStatus::Speaking);
        EXPECT_TRUE(keys.isKept(Key::escape) && keys.tap(Key::escape)) << "It cuts in";
        app.talk()->setStatus(AgentStatus::Listening);
        platform.time().advance(2s);
    }
    EXPECT_TRUE(session.isLive());
    session.stop();
}

TEST_F(TalkHotkeysTest, changedBindingsHoldFromTheNextTurn)
{
    BrillhavenSettings::saveHotkey(Hotkey::Talk, {HotkeyBinding::Mode::KeyCombo, 49, 0, Modifier::command});
    BrillhavenSettings::saveHotkey(Hotkey::HudTalk, {HotkeyBinding::Mode::KeyCombo, 113});
    Q_EMIT HotkeyNotifications::shared().brillhavenHotkeysDidChange();
    EXPECT_EQ(hold({113}), std::nullopt);

    QCoreApplication::processEvents();
    EXPECT_EQ(hold({Key::rightCommand}), std::nullopt);
    EXPECT_EQ(hold({Key::leftCommand, 49}), TalkSurface::Island);
    EXPECT_EQ(hold({113}), TalkSurface::Hud);
}
