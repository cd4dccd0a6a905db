#include "App/Onboarding/OnboardingCoordinator.h"

#include "App/AppState.h"
#include "App/Island/IslandState.h"
#include "App/Settings/Setup/BrainStepPage.h"
#include "App/Settings/Setup/DoneStepPage.h"
#include "App/Settings/Setup/PermissionStepPage.h"
#include "App/Settings/Setup/TutorialStepPage.h"
#include "App/Settings/Setup/VoiceSamplesStepPage.h"
#include "Dictation/DictationController.h"
#include "Platform/Facilities/Accessibility.h"
#include "Settings/BrainSettings.h"
#include "Settings/HotkeySettings.h"
#include "Settings/ProviderAddresses.h"
#include "Voice/Brains/BrainConfig.h"
#include "Voice/Enrollment/VoiceEnrollmentService.h"

#include "BackgroundWork.h"
#include "FakeMicrophone.h"
#include "FakePermissions.h"
#include "FakeTerminals.h"
#include "ScriptedBrain.h"
#include "TestCredentials.h"
#include "TestTutorial.h"

using namespace Qt::StringLiterals;
using namespace BrillhavenSettings;
using Path = OnboardingCoordinator::Path;
using Step = OnboardingStep;

struct Onboarding : TestCredentials
{
    ~Onboarding() override { settle(); }

    void settle() { finishBackgroundWork(app); }
    void start(Path path, Step step)
    {
        onboarding.start(Force::Yes, path);
        settle();
        onboarding.setStep(step);
    }
    QString check(const QString &provider)
    {
        onboarding.setProviderID(provider);
        onboarding.testProvider();
        settle();
        EXPECT_NE(onboarding.providerTested(), onboarding.providerError().has_value());
        return onboarding.providerError().value_or(u"passed"_s);
    }

    const TestVariable path{"PATH", "/nowhere"};
    const TestVariable home{"HOME", platform.folders.home.toUtf8()};
    FakePermissions &permissions = platform.use<FakePermissions>(platform.permissions);
    FakeMicrophone &microphone = platform.use<FakeMicrophone>(platform.microphone);
    AppState app;
    OnboardingCoordinator &onboarding = OnboardingCoordinator::shared();
};

TEST_F(Onboarding, comesBackUntilItIsFinished)
{
    onboarding.start(Force::No, Path::Default);
    ASSERT_TRUE(onboarding.isPresented());
    onboarding.skipAll();
    onboarding.start(Force::No, Path::Default);
    EXPECT_FALSE(onboarding.isPresented());
    EXPECT_TRUE(onboarding.needsOnboarding());

    onboarding.start(Force::Yes, Path::Default);
    onboarding.goToCrumb(Step::Brain);
    onboarding.back();
    EXPECT_EQ(onboarding.progressLabel(), u"1 / 4"_s);
    llmProvider.set(LLMProvider::Local);
    for (int step = 0; step < 4; ++step)
        onboarding.advance();
    EXPECT_FALSE(onboarding.isPresented());
    EXPECT_EQ(llmProvider(), LLMProvider::Local) << "a local server needs no provider of the setup";

    onboarding.start(Force::No, Path::Default);
    EXPECT_FALSE(onboarding.isPresented());
    onboarding.start(Force::Yes, Path::Default);
    onboarding.skipAll();
    EXPECT_FALSE(onboarding.needsOnboarding());
    persist(qint64(3), u"bh.onboarding.version");
    EXPECT_TRUE(onboarding.needsOnboarding());
}

TEST_F(Onboarding, programsShowTheirControlsOnceThatWasAllowed)
{
    struct Controls : Accessibility
    {
        void switchOn() const override { isOn = true; }
        mutable std::atomic_bool isOn = false;
    };
    const Controls &controls = platform.use<Controls>(platform.accessibility);
    start(Path::Default, Step::Microphone);
    onboarding.advance();
    settle();
    EXPECT_FALSE(controls.isOn);
    onboarding.advance();
    settle();
    EXPECT_TRUE(controls.isOn);
}

TEST_F(Onboarding, longPathWaitsForEachAnswer)
{
    auto &terminals = platform.use<FakeTerminals>(platform.terminals);
    const auto stopsAt = [this](Step expected) {
        while (onboarding.canAdvance() && onboarding.step() != Step::Done)
            onboarding.advance();
        EXPECT_EQ(Cases::rawValue(onboarding.step()), Cases::rawValue(expected));
    };
    start(Path::Full, Step::Welcome);
    stopsAt(Step::DefaultChoice);
    onboarding.setWantDefault(false);
    stopsAt(Step::VoiceSamples);
    onboarding.skipEnrollment();
    stopsAt(Step::Tutorial);
    onboarding.markDrillComplete(TutorialDrill::TypePaste);
    onboarding.back();
    onboarding.skipEnrollment();
    EXPECT_EQ(onboarding.tutorialDrill(), TutorialDrill::TalkConfirm);
    for (const TutorialDrill drill : Cases::all<TutorialDrill>())
        onboarding.markDrillComplete(drill);
    stopsAt(Step::Surface);
    onboarding.setCodingSurface(CodingSurfaceKind::Both);
    onboarding.advance();
    EXPECT_EQ(check(u"grok"_s), u"grok is not installed"_s);
    stopsAt(Step::Spawn);

    onboarding.spawnTest();
    onboarding.spawnTest();
    ASSERT_TRUE(waitUntil([this] { return !onboarding.isSpawning(); }));
    EXPECT_EQ(terminals.opened, (QList<FakeTerminals::NewWindow>{{{}, u"echo pong"_s}}));
    stopsAt(Step::Done);
    onboarding.advance();
    EXPECT_FALSE(OnboardingCoordinator::needsOnboarding());
    onboarding.setProviderID(u"claude"_s);
    EXPECT_FALSE(onboarding.spawnVerified()) << "that was another agent";
}

TEST_F(Onboarding, refusedMicrophoneStopsAndAnAbsentOneDoesNot)
{
    permissions.missing = permissions.undecided = {Permission::Microphone};
    start(Path::Default, Step::Microphone);
    PermissionStepPage page(app);
    page.refreshStatus();
    settle();
    EXPECT_FALSE(onboarding.canAdvance());

    microphone.failure = MicrophoneError{MicrophoneError::NoDevice};
    page.refreshStatus();
    settle();
    EXPECT_EQ(onboarding.step(), Step::Microphone);
    EXPECT_TRUE(onboarding.canAdvance());
    const DoneStepPage done(app);
    settle();
    EXPECT_EQ(done.missing().filter(u"Settings"_s).size(), 2) << "the brain and the speech engine";
    EXPECT_EQ(done.missing().filter(u"No microphone"_s).size(), 1);

    microphone.failure.reset();
    page.grantMicrophone();
    permissions.missing.clear();
    permissions.answered();
    settle();
    EXPECT_EQ(onboarding.step(), Step::Accessibility);
}

TEST_F(Onboarding, leavingTheSamplesClosesTheMicrophone)
{
    const std::function<void()> ways[] = {[this] { onboarding.back(); }, [this] { onboarding.skipEnrollment(); },
                                          [this] { onboarding.skipAll(); }};
    for (const auto &leave : ways) {
        start(Path::Full, Step::VoiceSamples);
        ASSERT_FALSE(VoiceEnrollmentService::shared().startSample());
        ASSERT_TRUE(microphone.isOpen());
        leave();
        EXPECT_FALSE(microphone.isOpen());
    }
}

TEST_F(Onboarding, movesToShiftWhileAnotherAppKeepsTheKeys)
{
    start(Path::Full, Step::DefaultChoice);
    onboarding.setDetected(OnboardingNeighbor::detect({}, {u"Wispr Flow"_s}));
    onboarding.setWantDefault(false);
    onboarding.advance();
    using enum HotkeyBinding::Mode;
    EXPECT_EQ(loadHotkey(Hotkey::Type), (HotkeyBinding{SingleModifier, 61, 60, 0xA0000, false, u"Right Shift + Right Alt"_s}));
    EXPECT_EQ(loadHotkey(Hotkey::Talk), (HotkeyBinding{SingleModifier, 54, 60, 0x120000, false, u"Right Shift + Right Super"_s}));

    onboarding.chooseBrillhavenForTalkAndType();
    EXPECT_EQ(loadHotkey(Hotkey::Talk), (HotkeyBinding{SingleModifier, 54, 0, 0x100000, false, u"Right Super"_s}));
}

TEST_F(Onboarding, onlyABrainThatCanAnswerPasses)
{
    llmProvider.set(LLMProvider::Nim);
    write(".claude/.credentials.json", R"({"claudeAiOauth":{"accessToken":"token"}})");
    write(".local/bin/codex", {});
    QFile::setPermissions(inHome(".local/bin/codex"), QFile::ReadOwner | QFile::ExeOwner);
    onboarding.setProviderKey(u"  "_s);
    const std::pair<QString, QString> refused[] = {
        {u"claude"_s, u"Paste a key. Nothing was saved."_s},
        {u"codex"_s, u"No "_s}, {u"grok"_s, u"grok is not installed"_s},
        {u"openrouter"_s, u"Paste a key. Nothing was saved."_s}, {u"Codex"_s, u"Unknown provider"_s},
    };
    for (const auto &[provider, reason] : refused)
        EXPECT_EQ(check(provider).left(reason.size()), reason);
    EXPECT_EQ(llmProvider(), LLMProvider::Nim);

    signInToChatGPT();
    EXPECT_EQ(check(u"codex"_s), u"passed"_s);
    EXPECT_EQ(llmProvider(), LLMProvider::OpenAI);

    onboarding.setProviderID(u"openrouter"_s);
    onboarding.setProviderKey(u"sk-or"_s);
    onboarding.testProvider();
    onboarding.setProviderKey(u" sk-or-1 "_s);
    settle();
    EXPECT_FALSE(onboarding.providerTested()) << "the key changed during the check";
    EXPECT_EQ(check(u"openrouter"_s), u"passed"_s);
    EXPECT_EQ(llmProvider(), LLMProvider::Local);
    EXPECT_EQ(llmLocalAPIKey(), u"sk-or-1"_s);
    start(Path::Default, Step::Brain);
    EXPECT_EQ(onboarding.providerID(), u"openrouter"_s);
    EXPECT_TRUE(onboarding.providerTested());

    onboarding.setProviderID(u"claude"_s);
    EXPECT_EQ(onboarding.providerKey(), QString());
    onboarding.setProviderKey(u"sk-ant-0123456789"_s);
    EXPECT_EQ(check(u"claude"_s), u"passed"_s);
    EXPECT_EQ(llmProvider(), LLMProvider::Claude);
    EXPECT_TRUE(BrainConfig::of(OrchestratorBrainScope::Snapshot::fromSettings()).missingCredential().isEmpty());
}

TEST_F(Onboarding, aSignInIsCheckedByAnAnswerToo)
{
    const TestServer server({Brain::says("OK")});
    ProviderAddresses::current().xAI = server.url().toString() + "v1"_L1;
    write(".grok/auth.json", R"({"https://auth.x.ai::a": {"key": "grok-token"}})");
    BrainStepPage page(app);
    page.selectProvider(u"grok"_s);
    page.check();
    EXPECT_TRUE(waitUntil([&page] { return page.news().startsWith("Grok responded"_L1); })) << page.error().toStdString();
}

TEST_F(Onboarding, lastStepAsksTheBrainAndKnowsKeysThatCannotBeHeard)
{
    const TestAnswer models{.pieces = {R"({"data":[{"id":"some"}]})"}};
    const TestAnswer refusal{.status = "401 Unauthorized", .pieces = {R"({"error":{"message":"Wrong key."}})"}};
    const TestServer server({models, refusal, models, Brain::says("OK")});
    Brain::choose(server);
    const TestVariable session{"WAYLAND_DISPLAY", "wayland-0"};

    DoneStepPage done(app);
    const auto hasAsked = [&done] { return !done.isAskingBrain(); };
    ASSERT_TRUE(waitUntil(hasAsked));
    EXPECT_TRUE(done.missing().first().contains(u"refuses this key or sign-in — HTTP 401: Wrong key):"_s));
    EXPECT_TRUE(done.missing().last().startsWith("Under Wayland"_L1));
    done.refreshStatus();
    ASSERT_TRUE(waitUntil(hasAsked));
    EXPECT_TRUE(done.missing().filter(u"brain"_s).isEmpty());
}

TEST_F(Onboarding, readyVoiceProfileCanBeRecordedAgain)
{
    start(Path::Full, Step::VoiceSamples);
    const QDateTime earlier = platform.clock->now().addSecs(-60);
    VoiceProfile profile = VoiceProfile::empty(earlier);
    for (const QString &phrase : VoiceEnrollmentService::enrollmentPhrases())
        profile.samples << VoiceSample{.prompt = phrase, .recordedAt = earlier};
    VoiceEnrollmentService::shared().setProfile(profile);
    EXPECT_TRUE(VoiceSamplesStepPage(app).isReady());

    onboarding.recordVoiceAgain();
    const VoiceSamplesStepPage page(app);
    EXPECT_FALSE(page.isReady());
    EXPECT_EQ(page.phrase(), u"Hey Ilvane"_s);
}

TEST_F(Onboarding, drillsFollowEachOtherThroughTheRunningProgram)
{
    const QString phrase = u"Remind me to call Mom Friday afternoon"_s;
    showDrill(TutorialDrill::TypePaste);
    TutorialStepPage page(app);
    DictationController::shared().setPhase(DictationPhase::Recording);
    DictationController::shared().setLivePreview(phrase);
    EXPECT_EQ(page.typePasteText(), phrase);
    DictationController::shared().setPhase(DictationPhase::Idle);
    page.editTypePasteText(phrase);
    page.editTypePasteText(u"never mind"_s);
    settle();
    EXPECT_TRUE(onboarding.isTypePasteDrillActive());
    page.editTypePasteText(phrase);
    settle();

    onboarding.ingestTalkDrillTranscript(u" what now "_s);
    EXPECT_EQ(page.talkText(), u"what now"_s);
    onboarding.ingestTalkDrillTranscript(u"Hey Ilvane, what's up?"_s);

    ASSERT_TRUE(onboarding.isSessionsDrillActive());
    EXPECT_TRUE(app.island()->isExpanded());
    EXPECT_EQ(app.island()->islandPane(), IslandPane::Chat);
    app.island()->setIslandPane(IslandPane::Sessions);
    EXPECT_EQ(page.counterLine(), u"Completed: 3 of 4"_s);
    page.markDrillComplete();
    EXPECT_TRUE(onboarding.canAdvance());
}
