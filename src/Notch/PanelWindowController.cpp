/*
 * Creates, places, raises, hides and destroys the island's window. The frame driver lives as long
 * as the controller, but the window and its helpers live in `Panel`, from `showPanel` to `close`,
 * so `m_panel` may be null when a signal or a query arrives. Changes of screen, workspace,
 * full-screen windows and surface lead to `orderFront`, which chooses between hiding and raising.
 * Clicks outside the island and the wizard's trip to the system settings have paths of their own.
 */
#include "Notch/PanelWindowController.h"

#include "App/AppState.h"
#include "App/Island/IslandHover.h"
#include "App/Island/IslandState.h"
#include "App/Onboarding/OnboardingCoordinator.h"
#include "App/Panel/PanelSubscriptions.h"
#include "Island/Panel/NotchDropRailController.h"
#include "Island/ScreenDetector.h"
#include "Notch/Controls/OpenPopovers.h"
#include "Notch/Window/CollapsedHoverTracker.h"
#include "Notch/Window/ExpansionTrace.h"
#include "Notch/Window/PanelKeys.h"
#include "Notch/Window/PanelShape.h"
#include "Notch/Window/PanelWindow.h"
#include "Perf/PerfJourney.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Facilities/Keys.h"
#include "Platform/Facilities/OverlayWindow.h"
#include "Platform/KeyFocus.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"

#include <QCoreApplication>
#include <QQuickItem>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

/// By then the launch is over, and the first sessions are listed.
constexpr auto warmUpDelay = 1s;

/// What exists only between `showPanel` and `close`.
struct PanelWindowController::Panel
{
    Panel(AppState &app, QQmlEngine &engine, PanelFrameDriver &driver, Platform &platform)
        : window(engine, driver, *platform.screens),
          shape(window, driver, *app.island()),
          hover(window, shape, *app.island()),
          keys(window, shape, *app.island()),
          subscriptions(app, driver, *platform.clock)
    {
        platform.clock->after(warmUpDelay, &window, [this] { window.warmUp(); });
        if (PerfSignposts::isOn())
            new ExpansionTrace(window, driver, *app.island(), *platform.clock);
    }

    // The order of these members matters. They are built from the top, and the later ones take
    // references to `window` and `shape`; they are destroyed from the bottom, so the window goes
    // last.
    PanelWindow window;
    PanelShape shape;
    CollapsedHoverTracker hover;
    PanelKeys keys;
    PanelSubscriptions subscriptions;
};

PanelWindowController::PanelWindowController(AppState &app, QQmlEngine &engine)
    : m_app(app), m_engine(engine), m_driver(app, *Platform::current().screens, *Platform::current().clock)
{
    const Platform &platform = Platform::current();
    connect(platform.screens.get(), &Screens::changed, this, &PanelWindowController::followScreens);
    connect(platform.windows.get(), &Windows::workspaceChanged, this, &PanelWindowController::orderFront);
    connect(platform.keys.get(), &Keys::leftButtonPressed, this, &PanelWindowController::handleClickAway);
    connect(&m_driver, &PanelFrameDriver::snapped, this, &PanelWindowController::publishDropBounds);
    connect(&m_driver, &PanelFrameDriver::motionFinished, this, &PanelWindowController::orderFront);
    // The two values are equal just when the window is in the wrong state: visible over a film
    // (both true) or hidden without one (both false).
    connect(platform.windows.get(), &Windows::fullScreenChanged, this, [this] {
        if (m_panel
            && m_panel->window.isVisible() == wouldCoverFilm()) // else it has its place already, below a menu say
            orderFront();
    });
    connect(app.island(), &IslandState::surfaceChanged, this, [this] {
        if (m_panel && m_app.island()->isExpanded())
            m_panel->window.setVisible(true); // at once, as it may be about to get the keys
    });
    // Registered after the connections are made. The destructor takes it back, so that the island
    // isn't left with a pointer to a dead controller.
    app.island()->setPanel(this);
}

PanelWindowController::~PanelWindowController()
{
    close();
    m_app.island()->setPanel(nullptr);
}

// Can be called again while the panel exists: the window is kept, placed and raised anew.
void PanelWindowController::showPanel()
{
    // Comes before `makePanel`, so that a new window is built on the present frame and needs no
    // motion to reach it.
    m_driver.applyFrameIfNeeded(Animated::No);
    if (!m_panel)
        makePanel();
    orderFront();
    publishDropBounds();
    PerfJourney::end(PerfJourney::ID::ColdLaunch);
}

void PanelWindowController::makePanel()
{
    Platform &platform = Platform::current();
    m_panel = std::make_unique<Panel>(m_app, m_engine, m_driver, platform);
    // These connections end with the panel's own subscriptions, so each new panel needs them made
    // again.
    connect(&m_panel->subscriptions, &PanelSubscriptions::surfaceApplied, this, &PanelWindowController::surfaceApplied);
    connect(&m_panel->subscriptions, &PanelSubscriptions::frontWanted, this, &PanelWindowController::orderFront);
    NotchDropRailController::shared().detach();

    const auto [x, y, width, height] = m_driver.frame();
    log("[Panel] Brillhaven panel shown on "_L1
        + ScreenDetector::signature(ScreenDetector::preferredScreen(*platform.screens)));
    log(u"[Brillhaven] panel frame=%1,%2 %3x%4"_s.arg(x).arg(y).arg(width).arg(height));
}

// May run without a panel, as the destructor calls it too: resetting an empty pointer does
// nothing. The driver outlives the window, so its pending frame has to be given up separately.
void PanelWindowController::close()
{
    m_panel.reset();
    m_driver.supersedeFrameApply();
}

// Null before `showPanel` and after `close`. The window belongs to `m_panel`, so the pointer must
// not be kept past `close`.
QQuickWindow *PanelWindowController::window() const
{
    return m_panel ? &m_panel->window : nullptr;
}

void PanelWindowController::syncFrameToCurrentSurface(Animated animated)
{
    if (m_panel)
        m_driver.syncFrameToCurrentSurface(animated);
}

/// Whether there is only the closed island to show, and a film or a presentation beneath it.
bool PanelWindowController::wouldCoverFilm()
{
    return !m_app.island()->isExpanded() && !m_driver.presentation().expanded()
        && m_app.island()->fullScreen() == FullScreen::Film;
}

/// Raises the window above other overlays. It is on every workspace and above full-screen windows anyway.
void PanelWindowController::orderFront()
{
    if (!m_panel)
        return;
    // Checked here, so that callers can ask for the front without looking for a film themselves.
    if (wouldCoverFilm())
        return m_panel->window.hide();
    m_panel->window.setVisible(true);
    OverlayWindow::raise(m_panel->window);
}

// Without a panel nothing is lost by returning, as `showPanel` applies the frame itself.
void PanelWindowController::followScreens()
{
    if (!m_panel)
        return;
    m_driver.supersedeFrameApply(); // a motion that runs would go on at its place on the old screen
    m_driver.applyFrameIfNeeded(Animated::No);
    m_panel->window.fitScreen();
    orderFront();
}

// Uses `m_panel` unchecked, because the signal comes from the panel's own subscriptions.
void PanelWindowController::surfaceApplied()
{
    if (!m_app.island()->isExpanded())
        OpenPopovers::of(m_panel->window).dismissAll();
    orderFront();
    publishDropBounds();
}

// Sorts a press by where it fell. One in the input region, or with no known pointer position,
// changes nothing; others close the popovers, and those far enough from the island collapse it
// too, unless a guard holds it open.
void PanelWindowController::handleClickAway()
{
    IslandState &island = *m_app.island();
    if (!m_panel || !island.isExpanded())
        return;
    const auto pointer = Platform::current().screens->pointer();
    if (!pointer || inputRegion().contains(m_panel->window.fromDesktop(*pointer)))
        return;
    OpenPopovers::of(m_panel->window).dismissAll();
    // The margin forgives a near miss: a press 10 outside the frame only closes popovers, while
    // one 20 outside goes on to the collapse.
    if (sharedVisualIslandFrame().grown(14).contains(*pointer))
        return;
    // A guard puts the collapse off and hands it to the hover watch armed here.
    if (island.collapseGuards().holdsAgainstClickAway()) {
        island.noteTurnedAway(); // it closes like one that the pointer has left
        return island.hover().armHoverLeaveWatch();
    }
    island.minimizeIsland();
    m_driver.supersedeFrameApply();
}

// Empty without a panel, so it contains no point.
QRegion PanelWindowController::inputRegion() const
{
    return m_panel ? m_panel->shape.inputRegion() : QRegion();
}

// The pointer comes in desktop coordinates and must be converted to the window's before the region
// is asked. Like the three queries after it, this answers false without a panel.
bool PanelWindowController::isOverPopover(QPointF pointer) const
{
    return m_panel && OpenPopovers::of(m_panel->window).inputRegion().contains(m_panel->window.fromDesktop(pointer));
}

bool PanelWindowController::hasPointer() const
{
    return m_panel && m_panel->window.hasPointer();
}

bool PanelWindowController::isStrip() const
{
    return m_panel && m_panel->window.isStrip();
}

bool PanelWindowController::isWriting() const
{
    return m_panel && KeyFocus::shared().isTypingIn(m_panel->window);
}

// Tells the drop rail where the island is. With a panel it passes the driver's frame and whether
// the island is expanded; without one, the shared frame and the screen are all it has to go by.
void PanelWindowController::publishDropBounds()
{
    using enum NotchDropRailController::Island;
    NotchDropRailController &rail = NotchDropRailController::shared();
    const Screen screen = ScreenDetector::preferredScreen(*Platform::current().screens);
    if (!m_panel)
        return rail.recalculateDropBounds(sharedPanelFrame(), screen);
    rail.updateDropBounds(m_driver.frame(), m_app.island()->isExpanded() ? Expanded : Collapsed,
                          NotchMetrics::of(screen).width);
}

void PanelWindowController::raiseSystemSettingsForWizard()
{
    // Where no settings come forward the user would never return from them, and the island would stay hidden.
    Applications &applications = *Platform::current().applications;
    const auto settings = applications.firstRunning(u"com.apple.systempreferences"_s);
    // The tests run from left to right, so settings are activated only if a panel exists and they
    // are running. The window is hidden only after that succeeded.
    if (!m_panel || !settings || !applications.activate(settings->pid))
        return;
    m_panel->window.hide();
    // Lets `restoreWizardPanelIfNeeded` tell this hiding from one for a film.
    m_notchHiddenForSystemSettings = true;
    Q_EMIT OnboardingCoordinator::shared().windowInTheWay();
}

void PanelWindowController::restoreWizardPanelIfNeeded()
{
    // Reads and clears the flag in one step, so a second call does nothing until the window has
    // been hidden for the settings again.
    if (!std::exchange(m_notchHiddenForSystemSettings, false))
        return;
    OnboardingCoordinator::shared().showWindow();
    orderFront();
}
