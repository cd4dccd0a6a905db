/*
 * Shows one window of fixed size while `HealthState` reports that talk is blocked, and gives its
 * QML page the list of extra copies. Signals from `HealthState` drive it: a wish for the window
 * leads to `presentIfNeeded`, a new report refreshes the page's list, and the end of the block
 * hides the window. An attempt to close it only asks `HealthState` to look again.
 */
#include "Shell/TCCPoisonWindowController.h"

#include "App/Health/HealthState.h"
#include "Desktop/AccessibilityGate.h"
#include "Dictation/PermissionDoctor.h"
#include "Platform/Platform.h"

#include <QQuickView>

using namespace Qt::StringLiterals;

constexpr QSize windowSize(640, 560);

TCCPoisonWindowController::TCCPoisonWindowController(HealthState &health, QQmlEngine &engine)
    : m_health(health), m_engine(engine)
{
    connect(&health, &HealthState::repairWindowWanted, this, &TCCPoisonWindowController::presentIfNeeded);
    connect(&health, &HealthState::tccPoisonReportChanged, this, &TCCPoisonWindowController::reportChanged);
    // Acts on the end of the block only. A window that was never made needs no hiding.
    connect(&health, &HealthState::tccTalkBlockedChanged, this, [this] {
        if (m_window && !m_health.tccTalkBlocked())
            m_window->hide();
    });
}

// Stands here because the header only declares `QQuickView`, and `unique_ptr` needs the full type
// to delete it.
TCCPoisonWindowController::~TCCPoisonWindowController() = default;

QVariantList TCCPoisonWindowController::otherCopies() const
{
    QVariantList rows;
    const ExtraCopyReport report = m_health.tccPoisonReport().value_or(ExtraCopyReport());
    for (const ExtraBrillhavenCopy &copy : report.extras)
        rows << QVariantMap{{u"path"_s, InstallPathPolicy::shownPath(copy.path)}, {u"isRunning"_s, copy.isRunning}};
    return rows;
}

void TCCPoisonWindowController::presentIfNeeded()
{
    if (!m_health.tccTalkBlocked())
        return;
    if (!m_window)
        makeWindow();
    // Half the window's size is taken from the middle of the usable screen area. With 1920 x 1040
    // at the origin that is (959, 519) - (319, 279) = (640, 240).
    m_window->setPosition(m_window->screen()->availableGeometry().center() - QRect({}, windowSize).center());
    m_window->showNormal();
    m_window->raise();
    m_window->requestActivate();
}

void TCCPoisonWindowController::makeWindow()
{
    m_window = std::make_unique<QQuickView>(&m_engine, nullptr);
    m_window->setTitle(u"Use one Brillhaven"_s);
    m_window->setColor(QColor(13, 13, 13));
    // With equal minimum and maximum the user can't resize the window.
    m_window->setMinimumSize(windowSize);
    m_window->setMaximumSize(windowSize);
    m_window->resize(windowSize);
    m_window->setResizeMode(QQuickView::SizeRootObjectToView);
    // Must come before `setSource`, which creates the page: its `controller` is then set from the
    // start.
    m_window->setInitialProperties({{u"controller"_s, QVariant::fromValue(this)}});
    m_window->setSource(QUrl(u"qrc:/Brillhaven/Shell/TCCPoisonPaneView.qml"_s));
    m_window->installEventFilter(this);
}

void TCCPoisonWindowController::recheck()
{
    m_health.refreshTCCPoisonState(HealthState::PresentIfBlocked::Yes);
}

/// A request to close only checks again: what the check finds hides the window, or brings it to the front.
bool TCCPoisonWindowController::eventFilter(QObject *, QEvent *event)
{
    if (event->type() != QEvent::Close)
        return false;
    // Ignoring the event keeps the window open, and returning true keeps the event from the
    // window's own handler.
    event->ignore();
    recheck();
    return true;
}

#include "moc_TCCPoisonWindowController.cpp"
