#pragma once

#include <QList>
#include <QObject>

#include <functional>
#include <memory>

class AppLifecycle;
class AppState;
class AvatarStage;
class DictationWiring;
class HudWindows;
class NotificationDelegate;
class OnboardingWindowController;
class OnboardingWiring;
class OverlayController;
class PanelWindowController;
class QQmlEngine;
class StatusMenu;
class TalkHotkeys;

/// Starts the program's parts in their order and ends them again. It owns the windows and the one `AppState`.
class AppDelegate : public QObject
{
    Q_OBJECT

public:
    AppDelegate();
    ~AppDelegate() override;

    AppState &appState();

    /// False if another copy runs already. That copy shows itself, and this one must end.
    [[nodiscard]] static bool applicationWillFinishLaunching();
    void applicationDidFinishLaunching();
    void applicationWillTerminate();
    /// The user has started the program again while it runs.
    void applicationShouldHandleReopen();

private:
    struct Step
    {
        const char *name;
        std::function<void()> work;
    };
    static void run(const QList<Step> &steps);

    void startFullRuntime();
    void startDictation();
    void startCompanion();
    void startPostLaunchServices();
    void checkPermissions();
    void stopFullRuntimeServices();
    void quitApp();

    std::unique_ptr<AppState> m_appState;
    std::unique_ptr<NotificationDelegate> m_notificationDelegate;
    std::unique_ptr<QQmlEngine> m_engine; ///< all windows share it: QML knows `App` in one engine only
    std::unique_ptr<AvatarStage> m_avatars; ///< outlives the windows that show its pages
    std::unique_ptr<PanelWindowController> m_panelController;
    std::unique_ptr<HudWindows> m_hudWindows;
    std::unique_ptr<OnboardingWindowController> m_onboardingWindowController;
    std::unique_ptr<OnboardingWiring> m_onboardingWiring;
    std::unique_ptr<AppLifecycle> m_lifecycle;
    std::unique_ptr<StatusMenu> m_statusMenu;
    std::unique_ptr<TalkHotkeys> m_talkHotkeys;
    std::unique_ptr<DictationWiring> m_dictationWiring;
    std::unique_ptr<OverlayController> m_dictationOverlay;
    bool m_fullRuntimeStarted = false;
};
