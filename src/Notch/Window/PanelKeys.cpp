#include "Notch/Window/PanelKeys.h"

#include "App/Island/IslandState.h"

#include <QQuickWindow>

#include <algorithm>

PanelKeys::PanelKeys(QQuickWindow &window, const IslandState &island, Windows &windows)
    : m_window(window), m_island(island), m_windows(windows)
{
    window.installEventFilter(this);
    for (const auto changed :
         {&IslandState::surfaceChanged, &IslandState::showSettingsChanged, &IslandState::showModelPickerChanged})
        connect(&island, changed, this, &PanelKeys::update, Qt::QueuedConnection);
    update();
}

PanelKeys::~PanelKeys()
{
    giveKeysBack();
}

bool PanelKeys::eventFilter(QObject *, QEvent *event)
{
    if (event->type() == QEvent::FocusOut) {
        m_wasClicked = false;
    } else if (event->type() == QEvent::MouseButtonPress) {
        m_wasClicked = true;
        if (m_wantsKeys)
            takeKeys();
        QMetaObject::invokeMethod(this, &PanelKeys::update, Qt::QueuedConnection);
    }
    return false;
}

void PanelKeys::update()
{
    if (!m_island.isExpanded())
        m_wasClicked = false;
    const bool wasCalled = m_island.holdExpandedUntilEngaged && !m_island.hasOpenedByItself;
    const bool wantsKeys = m_island.showSettings() || m_island.showModelPicker() || wasCalled || m_wasClicked;
    if (std::exchange(m_wantsKeys, wantsKeys) == wantsKeys)
        return;
    if (wantsKeys)
        takeKeys();
    else
        giveKeysBack();
}

void PanelKeys::takeKeys()
{
    if (m_window.isActive())
        return;
    if (const WindowId active = m_windows.active())
        m_former = active;
    m_window.requestActivate();
}

void PanelKeys::giveKeysBack()
{
    if (!m_window.isActive())
        return; // the user has already gone elsewhere
    const QList<DesktopWindow> shown = m_windows.onScreen();
    const bool isFormerShown = std::ranges::find(shown, m_former, &DesktopWindow::id) != shown.end();
    m_windows.activate(isFormerShown ? m_former : shown.value(0).id);
}
