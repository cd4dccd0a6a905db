/*
 * Shows the setup in a window of its own while the coordinator presents it. The coordinator's
 * signals lead to `show` and `hide`; the first `show` that finds the setup presented makes the
 * window, and later ones reuse it. The window's close event is caught as well: it only hides the
 * window, and calls `skipAll` if the setup is still presented.
 */
#include "Onboarding/OnboardingWindowController.h"

#include "App/Onboarding/OnboardingCoordinator.h"
#include "Onboarding/SetupPalette.h"
#include "Platform/Facilities/WindowHints.h"

#include <QQuickView>
#include <QScreen>

using namespace Qt::StringLiterals;

constexpr QSize usualSize(900, 720);
constexpr QSize smallestSize(780, 600);
constexpr QMargins roomForFrame(8, 70, 8, 16); // so that its title bar stands below the closed island

OnboardingWindowController::OnboardingWindowController(QQmlEngine &engine) : m_engine(engine)
{
    OnboardingCoordinator *onboarding = &OnboardingCoordinator::shared();
    connect(onboarding, &OnboardingCoordinator::windowWanted, this, &OnboardingWindowController::show);
    connect(onboarding, &OnboardingCoordinator::windowInTheWay, this, &OnboardingWindowController::hide);
    connect(onboarding, &OnboardingCoordinator::isPresentedChanged, this, [this, onboarding] {
        if (!onboarding->isPresented())
            hide();
        else if (!m_window || !m_window->isVisible())
            show();
    });
}

// Defined here because the header only declares `QQuickView`, and `unique_ptr` needs the whole
// type to delete it.
OnboardingWindowController::~OnboardingWindowController() = default;

void OnboardingWindowController::show()
{
    if (!OnboardingCoordinator::shared().isPresented())
        return;
    if (!m_window)
        makeWindow();
    // Placed only when it appears: each spoken turn brings the window forward, and must leave it where the user has put
    // it.
    if (!m_window->isVisible()) {
        const QRect room = m_window->screen()->availableGeometry() - roomForFrame;
        // The minimum shrinks too, or it would keep the window larger than a small screen's room:
        // 1366 x 640 free leaves 1350 x 554, so the minimum becomes 780 x 554.
        m_window->setMinimumSize(smallestSize.boundedTo(room.size()));
        QRect place({}, m_window->size().boundedTo(room.size()));
        place.moveCenter(room.center());
        m_window->setGeometry(place);
    }
    // Clears only the minimized flag, so that a maximized window stays maximized.
    m_window->setWindowStates(m_window->windowStates() & ~Qt::WindowMinimized);
    m_window->setVisible(true);
    m_window->raise();
    m_window->requestActivate();
}

void OnboardingWindowController::hide()
{
    if (m_window)
        m_window->hide();
}

void OnboardingWindowController::makeWindow()
{
    m_window = std::make_unique<QQuickView>(&m_engine, nullptr);
    m_window->setTitle(u"Brillhaven Setup"_s);
    m_window->setColor(SetupPalette::panelFill());
    m_window->resize(usualSize);
    m_window->setResizeMode(QQuickView::SizeRootObjectToView);
    m_window->setSource(QUrl(u"qrc:/Brillhaven/Onboarding/OnboardingPaneView.qml"_s));
    m_window->installEventFilter(this);
    WindowHints::darkenTitleBar(*m_window);
    WindowHints::keepUntiled(*m_window);
}

bool OnboardingWindowController::eventFilter(QObject *, QEvent *event)
{
    if (event->type() != QEvent::Close)
        return false;
    // The event goes no further, so the view and its loaded page remain for the next `show`.
    event->ignore();
    hide();
    if (OnboardingCoordinator::shared().isPresented())
        OnboardingCoordinator::shared().skipAll();
    return true;
}
