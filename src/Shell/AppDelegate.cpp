/*
 * Takes the application from launch to exit. applicationWillFinishLaunching() asks the
 * single-instance gate, applicationDidFinishLaunching() starts the parts once, and
 * applicationWillTerminate() stops them if they were started. Starting and stopping are lists of
 * named steps that run() works through in order and times. The parts share one AppState, made at
 * the first call of appState(), and one QML engine, made in the constructor. Later steps use
 * members that earlier ones have filled, so the order matters.
 */
#include "Shell/AppDelegate.h"

#include "App/Activity/ActivityState.h"
#include "App/AppLifecycle.h"
#include "App/AppState.h"
#include "App/Automation/AutomationServer.h"
#include "App/Chat/ChatState.h"
#include "App/Dictation/DictationWiring.h"
#include "App/Health/HealthState.h"
#include "App/Hotkeys/TalkHotkeys.h"
#include "App/Island/SettingsUIState.h"
#include "App/Onboarding/OnboardingCoordinator.h"
#include "App/OnboardingWiring.h"
#include "App/Sessions/NotificationDelegate.h"
#include "App/StatusMenu/StatusMenu.h"
#include "App/Updates/AppUpdateService.h"
#include "Avatar/AvatarStage.h"
#include "Channels/MessagingGatewayService.h"
#include "Desktop/AccessibilityGate.h"
#include "Dictation/DictationController.h"
#include "Errands/Travel/TravelFareHarvest.h"
#include "HUD/HudWindows.h"
#include "Notch/AppForQml.h"
#include "Notch/Controls/AccessibleButton.h"
#include "Notch/Dictation/OverlayController.h"
#include "Notch/PanelWindowController.h"
#include "Onboarding/OnboardingWindowController.h"
#include "Perf/PerfJourney.h"
#include "Platform/Facilities/Accessibility.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Quota/QuotaFetchers.h"
#include "Screen/RegionScreenshotController.h"
#include "Settings/HotkeySettings.h"
#include "Settings/SpeechLexicon.h"
#include "Settings/VoiceSettings.h"
#include "Shell/SingleInstanceGate.h"
#include "WebEngine/HiddenPage.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

static void logLaunch()
{
    using BrillhavenSettings::loadHotkey;
    // Both labels are filled in by one call, so a percent sign in the first can't be taken for the
    // second place.
    log(u"[Brillhaven] launched — %1 Press-to-Type · %2 Press-to-Talk"_s.arg(loadHotkey(Hotkey::Type).label,
                                                                             loadHotkey(Hotkey::Talk).label));
}

static void startRegionScreenshotCapture(AppState &app)
{
    RegionScreenshotController &controller = RegionScreenshotController::shared();
    // The controller is shared and keeps this handler, so the chat is held by a QPointer, which
    // turns null when the chat is destroyed.
    controller.onCaptured = [chat = QPointer(app.chat())](const QString &path) {
        if (chat)
            chat->ingestRegionScreenshot(path);
    };
    controller.onStatus = [activity = QPointer(app.activity())](const QString &status) {
        if (activity)
            activity->setStatusMessage(status);
    };
    // Started after both handlers are set, so that no capture or status goes unheard.
    controller.start();
}

/// An engine that never compiles JavaScript. Qt would compile each function at its third call, mostly while the island
/// opens, and that takes longer than the short bindings ever gain by it.
static std::unique_ptr<QQmlEngine> makeInterpretingEngine()
{
    constexpr const char *variable = "QV4_FORCE_INTERPRETER";
    // The variable is set only around the constructor, so the engine has to be made between these
    // two calls.
    qputenv(variable, "1");
    auto engine = std::make_unique<QQmlEngine>();
    qunsetenv(variable); // not for the programs that Brillhaven starts
    return engine;
}

AppDelegate::AppDelegate() : m_engine(makeInterpretingEngine())
{
    m_engine->addImportPath(u"qrc:/"_s); // lets a QML file use those of other folders
    AccessibleButton::install();
    // Connected before any part is started, so a request may come when there is no island yet; the
    // handler checks for that.
    connect(Platform::current().applications.get(), &Applications::reopenRequested, this,
            &AppDelegate::applicationShouldHandleReopen);
}

// Defined here, where the types of the owned parts are complete, as deleting them requires.
AppDelegate::~AppDelegate() = default;

/// Starts all parts, in this order. Nothing here may wait: whatever takes time goes on in the service itself.
void AppDelegate::startFullRuntime()
{
    // Several steps build on earlier ones. The avatars take the island's window, the status menu
    // and the hotkey settings use objects made in steps before them, and the services connect the
    // companion's windows to the island. A step moved ahead of what it uses would meet a null
    // pointer.
    run({
        {"speech engine", BrillhavenSettings::applyRivuderoParakeetDefaultIfNeeded},
        {"island",
         [this] {
             m_panelController = std::make_unique<PanelWindowController>(appState(), *m_engine);
             m_panelController->showPanel();
         }},
        {"avatars",
         [this] { m_avatars = std::make_unique<AvatarStage>(appState(), *m_engine, m_panelController->window()); }},
        {"setup window",
         [this] { m_onboardingWindowController = std::make_unique<OnboardingWindowController>(*m_engine); }},
        {"status item",
         [this] {
             m_statusMenu = std::make_unique<StatusMenu>(appState());
             m_statusMenu->installStatusItem();
         }},
        {"launch line", logLaunch},
        {"status menu",
         [this] {
             // Both ways to quit, from the status menu and from the settings, end in quitApp().
             connect(m_statusMenu.get(), &StatusMenu::quitChosen, this, &AppDelegate::quitApp);
             connect(&SettingsUIState::shared(), &SettingsUIState::quitChosen, this, &AppDelegate::quitApp);
             m_statusMenu->installStatusMenu();
         }},
        {"talk hotkeys",
         [this] {
             m_talkHotkeys = std::make_unique<TalkHotkeys>(appState());
             m_talkHotkeys->wireTalkHotkeys();
             m_talkHotkeys->wireHudTalkHotkeys();
         }},
        {"dictation", [this] { startDictation(); }},
        {"lexicon", [] { SpeechLexicon::reloadProfileAliases(); }},
        {"services", [this] { startPostLaunchServices(); }},
        {"setup",
         [this] {
             m_onboardingWiring = std::make_unique<OnboardingWiring>(appState());
             m_onboardingWiring->scheduleOnboardingPresentation();
         }},
        {"hotkey settings", [this] { m_talkHotkeys->observeHotkeySettings(); }},
        {"permissions", [this] { checkPermissions(); }},
    });
}

void AppDelegate::startDictation()
{
    DictationController &dictation = DictationController::shared();
    // Wiring and overlay are made before bootstrap(), so they are in place when dictation begins
    // to work.
    m_dictationWiring = std::make_unique<DictationWiring>(appState());
    m_dictationOverlay = std::make_unique<OverlayController>(dictation, *appState().island());
    dictation.bootstrap();
}

void AppDelegate::startPostLaunchServices()
{
    Platform::current().shared<QuotaFetchers>().install(QProcessEnvironment::systemEnvironment());
    // The bound function holds a plain pointer to the engine and doesn't own it, so it may be
    // called only while this delegate's engine lives.
    Platform::current().shared<TravelFareHarvest>().loadInnerText =
        std::bind_front(HiddenPage::loadInnerText, m_engine.get());
    m_lifecycle = std::make_unique<AppLifecycle>(appState());
    m_lifecycle->start();
    startCompanion();
    startRegionScreenshotCapture(appState());
    // Set before start(), so that the call is not missed if the server listens at once. The
    // gateway is told to allow messages only when the server reports that it listens.
    AutomationServer::shared().onListening = [] { MessagingGatewayService::shared().allowMessages(); };
    AutomationServer::shared().start(appState());
    MessagingGatewayService::shared().startIfNeeded();
    AppUpdateService::shared().checkOnLaunchIfNeeded();
}

// Needs the island's controller, since a raised head brings the island's panel to the front again.
// The connection is made before attach(), so that a head raised by attaching is already followed.
void AppDelegate::startCompanion()
{
    CompanionHudController &hud = *appState().companion()->hud();
    m_hudWindows = std::make_unique<HudWindows>(hud, *m_engine);
    connect(m_hudWindows.get(), &HudWindows::headRaised, m_panelController.get(), &PanelWindowController::orderFront);
    hud.attach();
}

void AppDelegate::checkPermissions()
{
    // The last step of the start. It writes the state of the accessibility permission and the
    // identity of the application to the log, then refreshes the health strip.
    Platform::current().accessibility->followFocusIfOn();
    log("[Brillhaven] "_L1 + AccessibilityGate::statusLine());
    log("[Brillhaven] identity "_L1 + AccessibilityGate::appIdentity());
    appState().health()->refreshHealthStrip();
}

/// Ends all parts, in this order. Each step must allow a second call.
void AppDelegate::stopFullRuntimeServices()
{
    // The members are used without a check, so this may run only after startFullRuntime(). After
    // quitApp(), the hotkeys and the lifecycle are stopped here for the second time.
    run({
        {"setup window", [this] { m_onboardingWindowController->hide(); }},
        {"companion", [this] { appState().companion()->hud()->shutdown(); }},
        {"automation", [] { AutomationServer::shared().stop(); }},
        {"gateway",
         [] {
             MessagingGatewayService::shared().stopGateway();
             MessagingGatewayService::shared().stopPolling();
         }},
        {"region screenshots", [] { RegionScreenshotController::shared().stop(); }},
        {"talk hotkeys", [this] { m_talkHotkeys->stop(); }},
        {"dictation", [] { DictationController::shared().shutDown(); }},
        {"state", [this] { m_lifecycle->stop(); }},
        {"island", [this] { m_panelController->close(); }},
    });
}

// Refuses reopening first, so that no request brings the island back while the program ends.
// Hotkeys and lifecycle are stopped at once, before the event loop is left; the other parts wait
// for applicationWillTerminate().
void AppDelegate::quitApp()
{
    Platform::current().applications->refuseReopening();
    m_talkHotkeys->stop();
    m_lifecycle->stop();
    QCoreApplication::exit(0); // not quit(): a window may refuse to close
}

// Steps run one after another on the calling thread, and a slow one is reported, not cut short.
// With 350 ms the island step logs "island took 350 ms"; exactly 200 ms logs nothing.
void AppDelegate::run(const QList<Step> &steps)
{
    const Clock &clock = *Platform::current().clock;
    for (const Step &step : steps) {
        const auto begin = clock.elapsed();
        step.work();
        if (const auto taken = clock.elapsed() - begin; taken > 200ms)
            log(u"[Brillhaven] %1 took %2 ms"_s.arg(QLatin1String(step.name)).arg(taken.count()));
    }
}

// Makes the state at the first call and hands QML a plain pointer to it before any caller gets the
// reference. The delegate remains the owner.
AppState &AppDelegate::appState()
{
    if (!m_appState) {
        m_appState = std::make_unique<AppState>();
        AppForQml::state = m_appState.get();
    }
    return *m_appState;
}

// Gives true if this process got the gate. If not, the measurement of the cold launch is ended
// here, since no part will be started to end it.
bool AppDelegate::applicationWillFinishLaunching()
{
    if (SingleInstanceGate::acquireOrHandoff())
        return true;
    PerfJourney::end(PerfJourney::ID::ColdLaunch);
    return false;
}

void AppDelegate::applicationDidFinishLaunching()
{
    // Sets the flag and tests its old value in one go, so a second call returns before it makes
    // anything twice.
    if (std::exchange(m_fullRuntimeStarted, true))
        return;
    // Made ahead of the steps, so it is there before the first part starts.
    m_notificationDelegate = std::make_unique<NotificationDelegate>(appState());
    startFullRuntime();
}

// Shows the panel in either case. While the setup is presented its window comes forward and the
// island is not opened.
void AppDelegate::applicationShouldHandleReopen()
{
    if (!m_panelController)
        return;
    m_panelController->showPanel();
    if (OnboardingCoordinator &setup = OnboardingCoordinator::shared(); setup.isPresented())
        setup.showWindow();
    else
        appState().island()->open(IslandState::Opening::FromAfar);
}

// Also runs when the full start never happened, for which the flag is checked: the parts to be
// stopped would not exist. Ending the measurement and refusing to reopen apply either way.
void AppDelegate::applicationWillTerminate()
{
    PerfJourney::end(PerfJourney::ID::ColdLaunch);
    Platform::current().applications->refuseReopening();
    if (m_fullRuntimeStarted)
        stopFullRuntimeServices();
}

#include "moc_AppDelegate.cpp"
